#include "platform/windows/Look.h"

#include "platform/windows/ControlLook.h"
#include "platform/windows/QtFont.h"

#include <QApplication>
#include <QPalette>
#include <QScreen>

// The panes are 235, 233, 237, and lines between them 132, 132, 132. Everything else is that grey, lighter or darker,
// and one blue for what is selected.
COLORREF GetSysColor(int index) {
    switch (index) {
    case COLOR_BTNFACE:
        return RGB(235, 233, 237);
    case COLOR_MENU:
        return RGB(246, 245, 247);
    case COLOR_WINDOW:
    case COLOR_HIGHLIGHTTEXT:
    case COLOR_BTNHIGHLIGHT:
    case COLOR_INFOTEXT:
        return RGB(255, 255, 255);
    case COLOR_WINDOWTEXT:
    case COLOR_BTNTEXT:
    case COLOR_MENUTEXT:
        return RGB(30, 29, 33);
    case COLOR_GRAYTEXT:
        return RGB(138, 136, 142);
    case COLOR_HIGHLIGHT:
        return RGB(56, 112, 190);
    case COLOR_3DLIGHT:
    case COLOR_SCROLLBAR:
        return RGB(222, 220, 225);
    case COLOR_BTNSHADOW:
        return RGB(168, 166, 172);
    case COLOR_3DDKSHADOW:
    case COLOR_WINDOWFRAME:
        return RGB(132, 132, 132);
    case COLOR_INFOBK:
        return RGB(58, 56, 62);
    default:
        return RGB(0, 0, 0);
    }
}

int GetSystemMetrics(int index) {
    switch (index) {
    case SM_CXSCREEN:
        return QGuiApplication::primaryScreen()->geometry().width();
    case SM_CYSCREEN:
        return QGuiApplication::primaryScreen()->geometry().height();
    case SM_CXFULLSCREEN:
        return QGuiApplication::primaryScreen()->availableGeometry().width();
    case SM_CYFULLSCREEN:
        return QGuiApplication::primaryScreen()->availableGeometry().height();
    case SM_CXVSCROLL: // as Qt's style draws them
    case SM_CYHSCROLL:
        return 14;
    case SM_CXSMICON:
    case SM_CYSMICON:
        return 16;
    case SM_CYCAPTION:
    case SM_CYMENU:
        return 20;
    case SM_CXICON:
    case SM_CYICON:
        return 32;
    case SM_CXBORDER:
    case SM_CYBORDER:
        return 1;
    case SM_CXEDGE:
    case SM_CYEDGE:
        return 2;
    case SM_CXFRAME:
    case SM_CYFRAME:
    case SM_CXDRAG:
    case SM_CYDRAG:
        return 4;
    default:
        return 0;
    }
}

UINT GetDoubleClickTime() {
    return 400;
}

const LOGFONTW& GetInterfaceFont() {
    static constexpr LOGFONTW Font = {.lfHeight = -12, .lfWeight = 400, .lfFaceName = u"Liberation Sans"};
    return Font;
}

CRect FromDialogUnits(const CRect& rect) {
    static const CSize base = [] {
        const MeasuredFont& font = GetMeasuredFont(GetInterfaceFont());
        const QString letters = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz";
        return CSize((font.metrics.horizontalAdvance(letters) / 26 + 1) / 2, font.height);
    }();
    const auto x = [](int units) { return (units * base.cx + 2) / 4; };
    const auto y = [](int units) { return (units * base.cy + 4) / 8; };
    return {x(rect.left), y(rect.top), x(rect.right), y(rect.bottom)};
}

void ApplyLook() {
    const auto colour = [](int index) {
        const COLORREF c = GetSysColor(index);
        return QColor(GetRValue(c), GetGValue(c), GetBValue(c));
    };
    QPalette palette(colour(COLOR_BTNTEXT), colour(COLOR_BTNFACE), colour(COLOR_BTNHIGHLIGHT), colour(COLOR_3DDKSHADOW),
                     colour(COLOR_BTNSHADOW), colour(COLOR_WINDOWTEXT), colour(COLOR_BTNHIGHLIGHT),
                     colour(COLOR_WINDOW), colour(COLOR_BTNFACE));
    palette.setColor(QPalette::AlternateBase, colour(COLOR_MENU));
    palette.setColor(QPalette::Midlight, colour(COLOR_3DLIGHT));
    palette.setColor(QPalette::Highlight, colour(COLOR_HIGHLIGHT));
    palette.setColor(QPalette::HighlightedText, colour(COLOR_HIGHLIGHTTEXT));
    palette.setColor(QPalette::Link, colour(COLOR_HIGHLIGHT));
    palette.setColor(QPalette::ToolTipBase, colour(COLOR_INFOBK));
    palette.setColor(QPalette::ToolTipText, colour(COLOR_INFOTEXT));
    palette.setColor(QPalette::PlaceholderText, colour(COLOR_GRAYTEXT));
    for (const QPalette::ColorRole role : {QPalette::WindowText, QPalette::Text, QPalette::ButtonText}) {
        palette.setColor(QPalette::Disabled, role, colour(COLOR_GRAYTEXT));
    }
    palette.setColor(QPalette::Disabled, QPalette::Highlight, colour(COLOR_BTNSHADOW));
    QApplication::setStyle(MakeControlLook());
    QApplication::setPalette(palette);
    QApplication::setFont(ToQFont(GetInterfaceFont()));
    QApplication::setDoubleClickInterval(static_cast<int>(GetDoubleClickTime()));
    QApplication::setStartDragDistance(GetSystemMetrics(SM_CXDRAG));
}
