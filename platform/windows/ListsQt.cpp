// Lists of texts: always open, or dropping down from a field.

#include "platform/windows/ControlsQt.h"
#include "platform/windows/Look.h"

#include <QAbstractItemView>
#include <QComboBox>
#include <QLineEdit>
#include <QListView>
#include <QPainter>
#include <QStandardItemModel>
#include <QStyledItemDelegate>

#include <algorithm>
#include <optional>

namespace {

constexpr int DataRole = Qt::UserRole;

// --- What both kinds have in common: the items ---------------------------------------------------------------------
int IndexToInsert(const QAbstractItemModel& model, const QString& text) {
    int index = 0;
    while (index < model.rowCount() &&
           QString::localeAwareCompare(model.index(index, 0).data().toString(), text) <= 0) {
        ++index;
    }
    return index;
}

// Goes round from the item after `after`.
int FindItem(const QAbstractItemModel& model, int after, const QString& wanted, bool whole) {
    const int count = model.rowCount();
    for (int step = 1; step <= count; ++step) {
        const int index = (std::max(after, -1) + step) % count;
        const QString text = model.index(index, 0).data().toString();
        if (text.startsWith(wanted, Qt::CaseInsensitive) && (!whole || text.size() == wanted.size())) {
            return index;
        }
    }
    return CB_ERR;
}

// Nothing: not one of these messages.
std::optional<LRESULT> AnswerItems(QAbstractItemModel& model, bool sort, UINT message, WPARAM wParam, LPARAM lParam) {
    const auto index = static_cast<int>(wParam);
    const QModelIndex item = model.index(index, 0);
    switch (message) {
    case CB_ADDSTRING: {
        const QString text = TextAt(lParam);
        const int place = sort ? IndexToInsert(model, text) : model.rowCount();
        model.insertRow(place);
        model.setData(model.index(place, 0), text);
        return place;
    }
    case CB_DELETESTRING:
        return model.removeRow(index) ? model.rowCount() : CB_ERR;
    case CB_RESETCONTENT:
        return model.removeRows(0, model.rowCount()), 0;
    case CB_GETCOUNT:
        return model.rowCount();
    case CB_GETLBTEXT:
        return item.isValid() ? PutText(item.data().toString(), lParam) : LRESULT{CB_ERR};
    case CB_GETITEMDATA:
        return item.isValid() ? static_cast<LRESULT>(item.data(DataRole).toLongLong()) : LRESULT{CB_ERR};
    case CB_SETITEMDATA:
        return model.setData(item, static_cast<qlonglong>(lParam), DataRole) ? 0 : CB_ERR;
    case CB_FINDSTRINGEXACT:
        return FindItem(model, index, TextAt(lParam), true);
    }
    return std::nullopt;
}

// --- The field with a list -----------------------------------------------------------------------------------------
class OwnDrawnItems final : public QStyledItemDelegate {
public:
    explicit OwnDrawnItems(QComboBox* combo) : QStyledItemDelegate(combo), m_combo(combo) {}

    void paint(QPainter* painter, const QStyleOptionViewItem& option, const QModelIndex& index) const override {
        Draw(*painter, option.rect, index, option.state & QStyle::State_Selected ? ODS_SELECTED : 0);
    }
    QSize sizeHint(const QStyleOptionViewItem& option, const QModelIndex& index) const override {
        const QSize usual = QStyledItemDelegate::sizeHint(option, index);
        return itemHeight ? QSize(usual.width(), itemHeight) : usual;
    }
    void Draw(QPainter& painter, const QRect& place, const QModelIndex& index, UINT state) const {
        if (const Window* window = Window::Of(m_combo)) {
            DRAWITEMSTRUCT item;
            item.CtlType = ODT_COMBOBOX;
            item.itemID = static_cast<UINT>(index.row());
            item.itemState = state | (m_combo->isEnabled() ? 0 : ODS_DISABLED);
            item.itemData = static_cast<UINT_PTR>(index.data(DataRole).toLongLong());
            DrawOwnItem(*window, painter, place, item);
        }
    }

    int itemHeight = 0;

private:
    QComboBox* const m_combo;
};

class Combo final : public QComboBox {
public:
    explicit Combo(DWORD style) {
        setEditable((style & CBS_TYPEMASK) != CBS_DROPDOWNLIST);
        setInsertPolicy(NoInsert);
        setMaxVisibleItems(20);
        setSizeAdjustPolicy(AdjustToMinimumContentsLengthWithIcon);
        if (style & CBS_OWNERDRAWFIXED) {
            m_ownItems = new OwnDrawnItems(this);
            setItemDelegate(m_ownItems);
        }
        if (isEditable()) {
            setCompleter(nullptr);
            connect(lineEdit(), &QLineEdit::textEdited, this, [this] { TellParent(this, CBN_EDITCHANGE); });
        }
        connect(this, &QComboBox::activated, this, [this] {
            TellParent(this, CBN_SELENDOK);
            TellParent(this, CBN_SELCHANGE);
        });
    }

    int FieldHeight() const { return m_fieldHeight ? m_fieldHeight : sizeHint().height(); }
    void SetItemHeight(int index, int height) {
        constexpr int Frame = 6;
        if (index == -1) {
            m_fieldHeight = height + Frame;
        } else if (m_ownItems) {
            m_ownItems->itemHeight = height;
        }
    }
    void showPopup() override {
        TellParent(this, CBN_DROPDOWN);
        QComboBox::showPopup();
        if (isEditable()) { // marks what is written in the field
            view()->setCurrentIndex(model()->index(findText(currentText()), modelColumn()));
        }
    }
    void hidePopup() override {
        const bool wasOpen = view()->isVisible();
        QComboBox::hidePopup();
        if (wasOpen) {
            TellParent(this, CBN_CLOSEUP);
        }
    }

protected:
    void paintEvent(QPaintEvent* event) override {
        QComboBox::paintEvent(event);
        if (m_ownItems && !isEditable() && currentIndex() >= 0) {
            QStyleOptionComboBox option;
            initStyleOption(&option);
            const QRect field =
                style()->subControlRect(QStyle::CC_ComboBox, &option, QStyle::SC_ComboBoxEditField, this);
            QPainter painter(this);
            m_ownItems->Draw(painter, field.adjusted(1, 1, -1, -1), model()->index(currentIndex(), 0),
                             ODS_COMBOBOXEDIT);
        }
    }

private:
    OwnDrawnItems* m_ownItems = nullptr;
    int m_fieldHeight = 0;
};

// A combo box is made with the height of its open list, but only the field stands in the window.
void FitToField(Window& window, const Combo& combo) {
    if (window.rect.Height() != combo.FieldHeight()) {
        window.Place({window.rect.TopLeft(), CSize(window.rect.Width(), combo.FieldHeight())});
    }
}

LRESULT AnswerCombo(Window& window, UINT message, WPARAM wParam, LPARAM lParam) {
    auto& combo = static_cast<Combo&>(*window.widget);
    const auto number = static_cast<int>(wParam);
    switch (message) {
    case WM_GETDLGCODE:
        return DLGC_WANTARROWS | (combo.isEditable() ? DLGC_HASSETSEL : 0);
    case WM_SETFOCUS:
        TellParent(&combo, CBN_SETFOCUS);
        break;
    case WM_KILLFOCUS:
        TellParent(&combo, CBN_KILLFOCUS);
        break;
    case WM_SETFONT:
        DefaultControlMessage(window, message, wParam, lParam);
        return FitToField(window, combo), 0;
    case WM_SIZE:
        FitToField(window, combo);
        break;
    case WM_SETTEXT:
        return combo.isEditable() ? (combo.setEditText(TextAt(lParam)), TRUE) : CB_ERR;
    case WM_GETTEXT:
        return PutText(combo.currentText(), lParam);

    case CB_ADDSTRING: { // Qt would select the first item that comes
        const int selected = combo.currentIndex();
        const auto place =
            static_cast<int>(*AnswerItems(*combo.model(), window.style & CBS_SORT, message, wParam, lParam));
        combo.setCurrentIndex(selected < 0 ? -1 : selected + (place <= selected));
        return place;
    }
    case CB_GETCURSEL:
        return combo.currentIndex();
    case CB_SETCURSEL:
        combo.setCurrentIndex(number < combo.count() ? number : -1);
        return combo.currentIndex();
    case CB_SELECTSTRING: {
        const int found = FindItem(*combo.model(), number, TextAt(lParam), false);
        if (found >= 0) {
            combo.setCurrentIndex(found);
        }
        return found;
    }
    case EM_SETSEL:
        if (QLineEdit* line = combo.lineEdit()) {
            const auto end = static_cast<int>(lParam);
            line->setSelection(std::max(number, 0), (end < 0 ? static_cast<int>(line->text().size()) : end) - number);
        }
        return TRUE;
    case CB_LIMITTEXT:
        if (QLineEdit* line = combo.lineEdit()) {
            line->setMaxLength(number ? number : 32767);
        }
        return TRUE;
    case CB_GETDROPPEDSTATE:
        return combo.view()->isVisible();
    case CB_SETDROPPEDWIDTH:
        return combo.view()->setMinimumWidth(number), number;
    case CB_SETITEMHEIGHT:
        combo.SetItemHeight(number, static_cast<int>(lParam));
        return FitToField(window, combo), 0;
    }
    const auto answer = AnswerItems(*combo.model(), window.style & CBS_SORT, message, wParam, lParam);
    return answer ? *answer : DefaultControlMessage(window, message, wParam, lParam);
}

// --- The open list -------------------------------------------------------------------------------------------------
class List final : public QListView {
public:
    explicit List(DWORD style) {
        setModel(new QStandardItemModel(0, 1, this));
        setEditTriggers(NoEditTriggers);
        setUniformItemSizes(true);
        setSelectionMode(style & LBS_EXTENDEDSEL ? ExtendedSelection : SingleSelection);
        connect(this, &QAbstractItemView::doubleClicked, this, [this] { TellParent(this, LBN_DBLCLK); });
    }
    void Select(int index) {
        m_byProgram = true;
        setCurrentIndex(model()->index(index, 0));
        m_byProgram = false;
    }

protected:
    void currentChanged(const QModelIndex& now, const QModelIndex& before) override {
        QListView::currentChanged(now, before);
        if (!m_byProgram) {
            TellParent(this, LBN_SELCHANGE);
        }
    }
    // A click beside the items would take the mark from the one that is still chosen.
    QItemSelectionModel::SelectionFlags selectionCommand(const QModelIndex& index, const QEvent* event) const override {
        const bool keeps = selectionMode() == SingleSelection && !index.isValid();
        return keeps ? QItemSelectionModel::NoUpdate : QListView::selectionCommand(index, event);
    }

private:
    bool m_byProgram = false;
};

LRESULT AnswerList(Window& window, UINT message, WPARAM wParam, LPARAM lParam) {
    auto& list = static_cast<List&>(*window.widget);
    switch (message) {
    case WM_GETDLGCODE:
        return DLGC_WANTARROWS;
    case WM_SETFOCUS:
        TellParent(&list, LBN_SETFOCUS);
        break;
    case WM_KILLFOCUS:
        TellParent(&list, LBN_KILLFOCUS);
        break;
    case CB_GETCURSEL:
        return list.currentIndex().row();
    case CB_SETCURSEL:
        list.Select(static_cast<int>(wParam));
        return list.currentIndex().row();
    case CB_RESETCONTENT: // the mark would move on by itself, as if the user had moved it
        list.Select(-1);
        break;
    case CB_DELETESTRING:
        if (static_cast<int>(wParam) == list.currentIndex().row()) {
            list.Select(-1);
        }
        break;
    case CB_SELECTSTRING: {
        const int found = FindItem(*list.model(), static_cast<int>(wParam), TextAt(lParam), false);
        if (found >= 0) {
            list.Select(found);
        }
        return found;
    }
    }
    const auto answer = AnswerItems(*list.model(), window.style & LBS_SORT, message, wParam, lParam);
    return answer ? *answer : DefaultControlMessage(window, message, wParam, lParam);
}

const bool listsAdded =
    (AddWindowClass({.name = u"COMBOBOX",
                     .makeWidget = [](const CREATESTRUCTW& create) -> QWidget* { return new Combo(create.style); },
                     .makeObject = []() -> CWnd* { return new CComboBox; },
                     .answer = AnswerCombo}),
     AddWindowClass({.name = u"LISTBOX",
                     .makeWidget = [](const CREATESTRUCTW& create) -> QWidget* { return new List(create.style); },
                     .makeObject = []() -> CWnd* { return new CListBox; },
                     .answer = AnswerList}),
     true);

} // namespace
