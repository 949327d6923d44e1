#include "platform/windows/MenuQt.h"

#include "platform/windows/ControlsQt.h"
#include "platform/windows/Menu.h"
#include "platform/windows/QtFocus.h"
#include "platform/windows/QtInput.h"
#include "platform/windows/QtPump.h"
#include "platform/windows/WindowTable.h"

#include <QActionGroup>
#include <QApplication>
#include <QKeyEvent>
#include <QKeySequence>
#include <QMenuBar>

#include <algorithm>

namespace {

std::function<PixelView(UINT)> pictureOfCommand;

QString TextOf(const CMenu::Item& item) {
    return QString::fromUtf16(item.text.GetString(), item.text.GetLength());
}

QIcon PictureOf(const CMenu::Item& item) {
    const PixelView pixels = pictureOfCommand && item.picture ? pictureOfCommand(item.picture) : PixelView();
    return pixels.bits ? QIcon(ToPixmap(pixels)) : QIcon();
}

// A popup as Qt shows it. Its items are made anew whenever it opens, after its owner has brought them up to date.
class Popup final : public QMenu {
public:
    Popup(CMenu& menu, int index, HWND owner, QWidget* parent, bool ownerUpdates)
        : QMenu(parent), m_menu(menu), m_index(index), m_owner(owner), m_ownerUpdates(ownerUpdates) {
        connect(this, &QMenu::aboutToShow, this, [this] { BringUpToDate(); });
        connect(this, &QMenu::hovered, this, [this](const QAction* action) {
            PostMessage(m_owner, WM_MENUSELECT, action->data().toUInt(), reinterpret_cast<LPARAM>(&m_menu));
        });
        connect(this, &QMenu::aboutToHide, this, [this] { PostMessage(m_owner, WM_MENUSELECT); });
        Fill(); // Qt does not open an empty one
    }

private:
    // Qt would go back to the bar, where nobody sees that the space bar opens the menu again.
    void keyPressEvent(QKeyEvent* event) override {
        if (event->key() == Qt::Key_Escape && qobject_cast<QMenuBar*>(parent())) {
            close();
        } else {
            QMenu::keyPressEvent(event);
        }
    }

    void BringUpToDate() {
        const SignalHandler handler;
        if (m_ownerUpdates) {
            SendMessage(m_owner, WM_INITMENUPOPUP, reinterpret_cast<WPARAM>(m_menu.GetSafeHmenu()),
                        MakeLParam(m_index, 0));
        }
        Fill();
    }

    void Fill() {
        clear();
        qDeleteAll(findChildren<QMenu*>(Qt::FindDirectChildrenOnly));
        int index = 0;
        for (const CMenu::Item& item : m_menu.Items()) {
            Add(item, index++);
        }
    }

    void Add(const CMenu::Item& item, int index) {
        if (item.separator) {
            addSeparator();
            return;
        }
        QAction* const action =
            item.popup ? addMenu(new Popup(*item.popup, index, m_owner, this, m_ownerUpdates)) : addAction(QString());
        action->setText(TextOf(item));
        action->setData(item.id);
        action->setEnabled(item.enabled);
        action->setIcon(PictureOf(item));
        if (item.checked) {
            action->setCheckable(true);
            action->setChecked(true);
        }
        if (item.radio) {
            (new QActionGroup(action))->addAction(action); // shown with a dot
        }
    }

    CMenu& m_menu;
    const int m_index; // in the menu above
    const HWND m_owner;
    const bool m_ownerUpdates;
};

} // namespace

void SetMenuPictures(std::function<PixelView(UINT command)> pictureOf) {
    pictureOfCommand = std::move(pictureOf);
}

bool CloseMenus() {
    bool any = false;
    while (QWidget* const popup = QApplication::activePopupWidget()) {
        any = popup->close();
        if (!any) {
            break;
        }
    }
    return any;
}

// --- Anywhere --------------------------------------------------------------------------------------------------------
int CMenu::TrackPopupMenu(UINT flags, int x, int y, CWnd* owner, const RECT*) {
    const Window* const window = Window::Find(owner->GetSafeHwnd());
    if (!window || !window->widget) {
        return 0;
    }
    ReleaseCapture();
    const HWND handle = window->handle;
    const QPointer<Popup> popup = new Popup(*this, 0, handle, window->widget, !(flags & TPM_RETURNCMD));
    UINT chosen = 0;
    bool open = true;
    QObject::connect(popup, &QMenu::triggered, [&](const QAction* action) {
        chosen = action->data().toUInt();
        if (!(flags & TPM_RETURNCMD)) {
            PostMessage(handle, WM_COMMAND, chosen); // at once: keys that follow may be meant for its dialog
        }
    });
    QObject::connect(popup, &QMenu::aboutToHide, [&] {
        open = false;
        PostMessage(handle, WM_NULL); // the loop below may be waiting
    });
    const QSize size = popup->sizeHint();
    popup->popup({x - (flags & TPM_RIGHTALIGN    ? size.width()
                       : flags & TPM_CENTERALIGN ? size.width() / 2
                                                 : 0),
                  y - (flags & TPM_BOTTOMALIGN ? size.height() : 0)});
    GiveKeysToMenu();
    for (MSG message; open && popup && PumpMessage(message);) {
    }
    if (popup) {
        popup->disconnect();
        popup->close();
        popup->clear(); // late keys may still reach it, but the menu behind it is gone
        popup->deleteLater();
    }
    return flags & TPM_RETURNCMD ? static_cast<int>(chosen) : 1;
}

// --- Of a window -----------------------------------------------------------------------------------------------------
void SetMenu(HWND handle, CMenu* menu) {
    Window* const window = Window::Find(handle);
    if (!window || window->IsChild() || !window->widget) {
        return;
    }
    window->menu = menu;
    if (menu && !window->menuBar) {
        window->menuBar = new QMenuBar(window->widget);
        window->menuBar->setNativeMenuBar(false);
        window->menuBar->show();
    } else if (!menu) {
        delete window->menuBar;
    }
    DrawMenuBar(handle);
    window->Place(window->rect, SWP_FRAMECHANGED);
}

CMenu* GetMenu(HWND handle) {
    const Window* const window = Window::Find(handle);
    return window ? window->menu : nullptr;
}

void DrawMenuBar(HWND handle) {
    const Window* const window = Window::Find(handle);
    if (!window || !window->menuBar) {
        return;
    }
    QMenuBar* const bar = window->menuBar;
    bar->clear();
    qDeleteAll(bar->findChildren<QMenu*>(Qt::FindDirectChildrenOnly));
    int index = 0;
    for (const CMenu::Item& item : window->menu->Items()) {
        if (item.popup) {
            auto* const popup = new Popup(*item.popup, index, handle, bar, true);
            bar->addMenu(popup)->setText(TextOf(item));
        }
        ++index;
    }
    QObject::disconnect(bar, &QMenuBar::triggered, nullptr, nullptr);
    QObject::connect(bar, &QMenuBar::triggered,
                     [handle](const QAction* action) { PostMessage(handle, WM_COMMAND, action->data().toUInt()); });
}

int PlaceMenuBar(const Window& window) {
    if (!window.menuBar) {
        return 0;
    }
    const int height = window.menuBar->heightForWidth(window.rect.Width());
    window.menuBar->setGeometry(0, 0, window.rect.Width(), height);
    return height;
}

void LeaveMenuBar(const Window& window) {
    const Window* const focused = Window::Find(GetFocus());
    if (window.menuBar && window.menuBar->hasFocus() && focused) {
        focused->widget->setFocus(Qt::MouseFocusReason);
    }
}

bool OpenMenuByKey(const Window& window, char16_t letter) {
    if (!window.menuBar) {
        return false;
    }
    for (QAction* const action : window.menuBar->actions()) {
        const QKeySequence key = QKeySequence::mnemonic(action->text());
        if (!letter || key == QKeySequence(Qt::ALT | static_cast<Qt::Key>(QChar(letter).toUpper().unicode()))) {
            window.menuBar->setActiveAction(action);
            if (action->menu() && letter) {
                // As a person would, so that a popup at the top stays closed.
                QKeyEvent down(QEvent::KeyPress, Qt::Key_Down, Qt::NoModifier);
                QCoreApplication::sendEvent(action->menu(), &down);
            }
            GiveKeysToMenu();
            return true;
        }
    }
    return false;
}
