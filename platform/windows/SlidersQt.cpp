// Scroll bars, sliders, up-down arrows and progress bars.

#include "platform/windows/ControlsQt.h"

#include <QKeyEvent>
#include <QPointer>
#include <QProgressBar>
#include <QScrollBar>
#include <QSlider>
#include <QStyleOption>
#include <QStylePainter>
#include <QTimer>

#include <algorithm>
#include <map>

namespace {

// --- Scroll bars and sliders ---------------------------------------------------------------------------------------
int ScrollCode(int action) {
    static const std::map<int, int> codes = {
        {QAbstractSlider::SliderSingleStepAdd, SB_LINEDOWN}, {QAbstractSlider::SliderSingleStepSub, SB_LINEUP},
        {QAbstractSlider::SliderPageStepAdd, SB_PAGEDOWN},   {QAbstractSlider::SliderPageStepSub, SB_PAGEUP},
        {QAbstractSlider::SliderToMinimum, SB_TOP},          {QAbstractSlider::SliderToMaximum, SB_BOTTOM},
        {QAbstractSlider::SliderMove, SB_THUMBTRACK},
    };
    const auto found = codes.find(action);
    return found == codes.end() ? SB_ENDSCROLL : found->second;
}

// The parent is told of a wish, and moves the bar itself.
class Bar final : public QScrollBar {
public:
    explicit Bar(bool vertical) : QScrollBar(vertical ? Qt::Vertical : Qt::Horizontal) {
        connect(this, &QAbstractSlider::actionTriggered, this, [this](int action) {
            m_info.nTrackPos = sliderPosition();
            if (action != SliderMove) {
                setSliderPosition(value()); // until the parent sets another
            }
            Tell(ScrollCode(action), m_info.nTrackPos);
        });
        connect(this, &QAbstractSlider::sliderReleased, this, [this] { Tell(SB_THUMBPOSITION, value()); });
    }

    void Set(const SCROLLINFO& info) {
        if (info.fMask & SIF_RANGE) {
            m_info.nMin = info.nMin;
            m_info.nMax = info.nMax;
        }
        if (info.fMask & SIF_PAGE) {
            m_info.nPage = info.nPage;
        }
        const int page = static_cast<int>(m_info.nPage);
        const int last = std::max(m_info.nMin, m_info.nMax - std::max(page - 1, 0));
        setRange(m_info.nMin, last);
        setPageStep(std::max(page, 1));
        if (info.fMask & SIF_POS) {
            setValue(info.nPos);
        }
        setEnabled(last > m_info.nMin);
    }
    void Get(SCROLLINFO& info) const {
        const UINT mask = info.fMask;
        info = m_info;
        info.fMask = mask;
        info.nPos = value();
        info.nTrackPos = isSliderDown() ? sliderPosition() : value();
    }

protected:
    void mouseReleaseEvent(QMouseEvent* event) override {
        QScrollBar::mouseReleaseEvent(event);
        Tell(SB_ENDSCROLL, value());
    }

private:
    void Tell(int code, int position) { TellParentScroll(this, orientation() == Qt::Vertical, code, position); }

    SCROLLINFO m_info;
};

LRESULT AnswerBar(Window& window, UINT message, WPARAM wParam, LPARAM lParam) {
    auto& bar = static_cast<Bar&>(*window.widget);
    switch (message) {
    case SBM_SETSCROLLINFO:
        bar.Set(*reinterpret_cast<const SCROLLINFO*>(lParam));
        return bar.value();
    case SBM_GETSCROLLINFO:
        return bar.Get(*reinterpret_cast<SCROLLINFO*>(lParam)), TRUE;
    }
    return DefaultControlMessage(window, message, wParam, lParam);
}

// Moves by itself, and then tells the parent.
class Slider final : public QSlider {
public:
    explicit Slider(DWORD style) : QSlider(style & TBS_VERT ? Qt::Vertical : Qt::Horizontal) {
        setRange(0, 100);
        setPageStep(20);
        setInvertedAppearance(style & TBS_VERT); // the least value is at the top
        setTickPosition(!(style & TBS_AUTOTICKS) || style & TBS_NOTICKS ? NoTicks
                        : style & TBS_BOTH                              ? TicksBothSides
                        : style & TBS_TOP                               ? TicksAbove
                                                                        : TicksBelow);
        setTickInterval(1);
        connect(this, &QAbstractSlider::actionTriggered, this, [this](int action) { m_code = ScrollCode(action); });
        connect(this, &QAbstractSlider::valueChanged, this, [this] {
            if (m_code >= 0) {
                Tell(std::exchange(m_code, -1));
            }
        });
        connect(this, &QAbstractSlider::sliderReleased, this, [this] { Tell(SB_THUMBPOSITION); });
    }
    void SetByProgram(int position) {
        m_code = -1;
        setValue(position);
    }

protected:
    void mouseReleaseEvent(QMouseEvent* event) override {
        QSlider::mouseReleaseEvent(event);
        Tell(SB_ENDSCROLL);
    }
    void keyReleaseEvent(QKeyEvent* event) override {
        QSlider::keyReleaseEvent(event);
        Tell(SB_ENDSCROLL);
    }

private:
    void Tell(int code) { TellParentScroll(this, orientation() == Qt::Vertical, code, value()); }

    int m_code = -1; // what the user has just done; -1: nothing
};

LRESULT AnswerSlider(Window& window, UINT message, WPARAM wParam, LPARAM lParam) {
    auto& slider = static_cast<Slider&>(*window.widget);
    const auto number = static_cast<int>(lParam);
    switch (message) {
    case WM_GETDLGCODE:
        return DLGC_WANTARROWS;
    case TBM_GETPOS:
        return slider.value();
    case TBM_SETPOS:
        return slider.SetByProgram(number), 0;
    case TBM_SETRANGEMIN:
        return slider.setMinimum(number), 0;
    case TBM_SETRANGEMAX:
        return slider.setMaximum(number), 0;
    case TBM_SETPAGESIZE:
        return slider.setPageStep(number), 0;
    case TBM_SETLINESIZE:
        return slider.setSingleStep(number), 0;
    }
    return DefaultControlMessage(window, message, wParam, lParam);
}

// --- Up-down arrows ------------------------------------------------------------------------------------------------
class Arrows final : public QWidget {
public:
    explicit Arrows(DWORD style) : m_style(style) {
        setMouseTracking(true);
        connect(&m_repeat, &QTimer::timeout, this, [this] {
            m_repeat.start(50);
            Step(m_pressed);
        });
    }

    void Step(int direction) { // 1: the upper arrow
        ReadBuddy();
        NMUPDOWN change;
        change.iPos = position;
        change.iDelta = upper >= lower ? direction : -direction;
        const QPointer<Arrows> self(this);
        if (TellParent(this, UDN_DELTAPOS, &change.hdr) || !self) {
            return;
        }
        SetPosition(position + change.iDelta);
        TellParentScroll(this, !(m_style & UDS_HORZ), SB_THUMBPOSITION, position);
    }
    void SetPosition(int wanted) {
        const auto [least, most] = std::minmax(lower, upper);
        const bool wraps = m_style & UDS_WRAP && (wanted < least || wanted > most);
        position = wraps ? (wanted < least ? most : least) : std::clamp(wanted, least, most);
        if (m_style & UDS_SETBUDDYINT && IsWindow(buddy)) {
            CWnd::FromHandle(buddy)->SetWindowText(FromQt(QString::number(position)));
        }
    }
    void SetBuddy(Window* window) {
        buddy = window ? window->handle : nullptr;
        if (window && m_style & UDS_ARROWKEYS) {
            window->widget->installEventFilter(this);
        }
    }

    int lower = 100, upper = 0, position = 0;
    HWND buddy = nullptr;

protected:
    bool eventFilter(QObject*, QEvent* event) override {
        if (event->type() == QEvent::KeyPress) {
            const int key = static_cast<QKeyEvent*>(event)->key();
            if (key == Qt::Key_Up || key == Qt::Key_Down) {
                return Step(key == Qt::Key_Up ? 1 : -1), true;
            }
        }
        return false;
    }
    void mousePressEvent(QMouseEvent* event) override {
        const QPointF place = event->position();
        m_pressed = (m_style & UDS_HORZ ? place.x() >= width() / 2 : place.y() < height() / 2) ? 1 : -1;
        m_repeat.start(400);
        update();
        Step(m_pressed);
    }
    void mouseReleaseEvent(QMouseEvent*) override {
        m_pressed = 0;
        m_repeat.stop();
        update();
        TellParentScroll(this, !(m_style & UDS_HORZ), SB_ENDSCROLL, position);
    }
    void mouseMoveEvent(QMouseEvent* event) override { SetPointer(event->position().toPoint()); }
    void leaveEvent(QEvent*) override { SetPointer(Nowhere); }
    void paintEvent(QPaintEvent*) override {
        const QRect upperHalf = m_style & UDS_HORZ ? QRect(width() / 2, 0, width() - width() / 2, height())
                                                   : QRect(0, 0, width(), height() / 2);
        PaintArrow(upperHalf, m_style & UDS_HORZ ? QStyle::PE_IndicatorArrowRight : QStyle::PE_IndicatorArrowUp, 1);
        const QRect lowerHalf = m_style & UDS_HORZ ? QRect(0, 0, width() / 2, height())
                                                   : QRect(0, height() / 2, width(), height() - height() / 2);
        PaintArrow(lowerHalf, m_style & UDS_HORZ ? QStyle::PE_IndicatorArrowLeft : QStyle::PE_IndicatorArrowDown, -1);
    }

private:
    static constexpr QPoint Nowhere{-1, -1};

    void SetPointer(QPoint place) {
        m_pointer = place;
        update();
    }
    // The user may have written another number.
    void ReadBuddy() {
        if (m_style & UDS_SETBUDDYINT && IsWindow(buddy)) {
            bool isNumber = false;
            const int number = ToQt(CWnd::FromHandle(buddy)->GetWindowText()).toInt(&isNumber);
            position = isNumber ? number : position;
        }
    }
    void PaintArrow(const QRect& place, QStyle::PrimitiveElement arrow, int direction) {
        QStylePainter painter(this);
        QStyleOption option;
        option.initFrom(this);
        if (m_pressed == direction || (place.contains(m_pointer) && isEnabled())) {
            painter.setRenderHint(QPainter::Antialiasing);
            painter.setPen(Qt::NoPen);
            painter.setBrush(palette().color(m_pressed == direction ? QPalette::Mid : QPalette::Midlight));
            painter.drawRoundedRect(place.adjusted(1, 0, -1, 0), 2, 2);
        }
        option.rect = place;
        painter.drawPrimitive(arrow, option);
    }

    const DWORD m_style;
    QTimer m_repeat;
    int m_pressed = 0; // the arrow under the mouse button, as for Step
    QPoint m_pointer = Nowhere;
};

// Finds the control made just before, and takes the right end of its place.
void MeetBuddy(Window& window, Arrows& arrows, Window* buddy) {
    arrows.SetBuddy(buddy);
    if (buddy && window.style & UDS_ALIGNRIGHT) {
        const int width = std::min<int>(window.rect.Width() ? window.rect.Width() : 17, buddy->rect.Width());
        CRect place = buddy->rect;
        place.right -= width;
        buddy->Place(place);
        window.Place({CPoint(place.right, place.top), CSize(width, place.Height())});
    }
}

LRESULT AnswerArrows(Window& window, UINT message, WPARAM wParam, LPARAM lParam) {
    auto& arrows = static_cast<Arrows&>(*window.widget);
    switch (message) {
    case WM_CREATE:
        if (window.style & UDS_AUTOBUDDY && window.parent) {
            const std::vector<Window*>& order = window.parent->children;
            const auto self = std::ranges::find(order, &window);
            MeetBuddy(window, arrows, self == order.begin() ? nullptr : *(self - 1));
        }
        return 0;
    case UDM_SETBUDDY:
        return MeetBuddy(window, arrows, Window::Find(reinterpret_cast<HWND>(wParam))), 0;
    case UDM_GETBUDDY:
        return reinterpret_cast<LRESULT>(IsWindow(arrows.buddy) ? arrows.buddy : nullptr);
    case UDM_SETRANGE:
        arrows.upper = GET_X_LPARAM(lParam);
        arrows.lower = GET_Y_LPARAM(lParam);
        return 0;
    case UDM_SETRANGE32:
        arrows.lower = static_cast<int>(wParam);
        arrows.upper = static_cast<int>(lParam);
        return 0;
    case UDM_SETPOS:
    case UDM_SETPOS32: {
        const int before = arrows.position;
        arrows.SetPosition(message == UDM_SETPOS ? GET_X_LPARAM(lParam) : static_cast<int>(lParam));
        return before;
    }
    case UDM_GETPOS:
    case UDM_GETPOS32:
        return arrows.position;
    }
    return DefaultControlMessage(window, message, wParam, lParam);
}

// --- Progress bars -------------------------------------------------------------------------------------------------
class Progress final : public QProgressBar {
public:
    Progress() {
        setRange(0, 100);
        setValue(0);
        setTextVisible(false);
    }
};

LRESULT AnswerProgress(Window& window, UINT message, WPARAM wParam, LPARAM lParam) {
    auto& progress = static_cast<Progress&>(*window.widget);
    const int before = progress.value();
    const auto number = static_cast<int>(wParam);
    const auto moveTo = [&](int position) {
        progress.setValue(std::clamp(position, progress.minimum(), progress.maximum()));
        return before;
    };
    switch (message) {
    case PBM_SETPOS:
        return moveTo(number);
    case PBM_GETPOS:
        return before;
    case PBM_SETRANGE32:
        progress.setRange(number, static_cast<int>(lParam));
        return moveTo(before);
    }
    return DefaultControlMessage(window, message, wParam, lParam);
}

template<class Widget>
QWidget* MakeStyled(const CREATESTRUCTW& create) {
    return new Widget(create.style);
}

const bool slidersAdded = (AddWindowClass({.name = u"SCROLLBAR",
                                           .makeWidget = [](const CREATESTRUCTW& create) -> QWidget* {
                                               return new Bar(create.style & SBS_VERT);
                                           },
                                           .makeObject = []() -> CWnd* { return new CScrollBar; },
                                           .answer = AnswerBar}),
                           AddWindowClass({.name = u"msctls_trackbar32",
                                           .makeWidget = MakeStyled<Slider>,
                                           .makeObject = []() -> CWnd* { return new CSliderCtrl; },
                                           .answer = AnswerSlider}),
                           AddWindowClass({.name = u"msctls_updown32",
                                           .makeWidget = MakeStyled<Arrows>,
                                           .makeObject = []() -> CWnd* { return new CSpinButtonCtrl; },
                                           .answer = AnswerArrows}),
                           AddWindowClass({.name = u"msctls_progress32",
                                           .makeWidget = [](const CREATESTRUCTW&) -> QWidget* { return new Progress; },
                                           .makeObject = []() -> CWnd* { return new CProgressCtrl; },
                                           .answer = AnswerProgress}),
                           true);

} // namespace
