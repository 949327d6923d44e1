#include "platform/windows/ControlLook.h"

#include "platform/windows/ControlsQt.h"
#include "platform/windows/Picture.h"

#include <QAbstractSpinBox>
#include <QComboBox>
#include <QPainter>
#include <QPainterPath>
#include <QProxyStyle>
#include <QPushButton>
#include <QStyleOption>

#include <algorithm>
#include <cmath>
#include <map>

namespace {

constexpr QRgb Accent = 0xFF3870BE, AccentLight = 0xFF4A81CE, AccentDark = 0xFF2C5C9F;
constexpr QRgb Border = 0xFFB2B0B6, BorderUnderMouse = 0xFF86848C, BorderDisabled = 0xFFD0CED4;
constexpr QRgb Face = 0xFFFBFAFC, FaceUnderMouse = 0xFFFFFFFF, FacePressed = 0xFFDAD8DE, FaceChecked = 0xFFCDDDF1;
constexpr QRgb Disabled = 0xFFE6E4E9;
constexpr QRgb Track = 0xFFE0DEE4; // of progress
constexpr QRgb Sign = 0xFF56545C;  // arrows
constexpr QRgb Thumb = 0xFFA8A6AC, ThumbUnderMouse = 0xFF86848C, ThumbPressed = 0xFF6C6A72;

// Where a screen has 1.5 pixels for each that the program counts, lines stay sharp and equally thick on all sides. The
// edges of windows are rounded like this, too.
QRectF OnPixels(const QPainter& painter, const QRectF& place) {
    const QTransform toDevice = painter.deviceTransform();
    const QRectF exact = toDevice.mapRect(place);
    const QPointF topLeft(std::round(exact.left()), std::round(exact.top()));
    const QPointF bottomRight(std::round(exact.right()), std::round(exact.bottom()));
    return toDevice.inverted().mapRect(QRectF(topLeft, bottomRight));
}

double LineWidth(const QPainter& painter) {
    const double scale = std::max(painter.deviceTransform().m11(), 1.0);
    return std::floor(scale) / scale;
}

void FillRounded(QPainter& painter, const QRectF& place, double radius, const QColor& colour) {
    painter.setPen(Qt::NoPen);
    painter.setBrush(colour);
    painter.drawRoundedRect(place, radius, radius);
}

void DrawBox(QPainter& painter, const QRectF& wanted, double radius, const QColor& line, const QColor& fill) {
    const QRectF place = OnPixels(painter, wanted);
    const double width = LineWidth(painter);
    FillRounded(painter, place, radius, line);
    FillRounded(painter, place.adjusted(width, width, -width, -width), radius - width, fill);
}

void DrawLine(QPainter& painter, const QColor& colour, double width, std::initializer_list<QPointF> points) {
    painter.setPen(QPen(colour, width, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
    painter.setBrush(Qt::NoBrush);
    painter.drawPolyline(points.begin(), static_cast<int>(points.size()));
}

void DrawArrow(QPainter& painter, const QRectF& place, int quarterTurns, const QColor& colour) { // 0: down
    const double half = std::clamp(std::min(place.width(), place.height()) / 2 - 1, 2.0, 3.5);
    painter.save();
    painter.translate(place.center());
    painter.rotate(90 * quarterTurns);
    DrawLine(painter, colour, 1.4, {{-half, -half / 2}, {0, half / 2}, {half, -half / 2}});
    painter.restore();
}

class Look final : public QProxyStyle {
public:
    Look() : QProxyStyle("Fusion") {}

    void drawPrimitive(PrimitiveElement element, const QStyleOption* option, QPainter* painter,
                       const QWidget* widget) const override {
        painter->save();
        painter->setRenderHint(QPainter::Antialiasing);
        if (!Draw(element, *option, *painter, widget)) {
            painter->restore();
            return QProxyStyle::drawPrimitive(element, option, painter, widget);
        }
        painter->restore();
    }

    void drawControl(ControlElement element, const QStyleOption* option, QPainter* painter,
                     const QWidget* widget) const override {
        if (element == CE_PushButtonLabel && IsFilled(*option)) {
            QStyleOptionButton white = static_cast<const QStyleOptionButton&>(*option);
            white.palette.setColor(QPalette::ButtonText, Qt::white);
            return QProxyStyle::drawControl(element, &white, painter, widget);
        }
        if (const auto* const item = qstyleoption_cast<const QStyleOptionMenuItem*>(option);
            item && (element == CE_MenuItem || element == CE_MenuBarItem)) {
            return DrawMenuItem(element, *item, *painter, widget);
        }
        painter->save();
        painter->setRenderHint(QPainter::Antialiasing);
        const bool isDrawn = Draw(element, *option, *painter);
        painter->restore();
        if (!isDrawn) {
            QProxyStyle::drawControl(element, option, painter, widget);
        }
    }

    void drawComplexControl(ComplexControl control, const QStyleOptionComplex* option, QPainter* painter,
                            const QWidget* widget) const override {
        painter->save();
        painter->setRenderHint(QPainter::Antialiasing);
        switch (control) {
        case CC_ScrollBar:
            DrawScrollBar(static_cast<const QStyleOptionSlider&>(*option), *painter, widget);
            break;
        case CC_Slider:
            DrawSlider(static_cast<const QStyleOptionSlider&>(*option), *painter, widget);
            break;
        case CC_ComboBox:
            DrawComboBox(static_cast<const QStyleOptionComboBox&>(*option), *painter, widget);
            break;
        case CC_SpinBox:
            DrawField(*option, *painter);
            DrawArrow(*painter, proxy()->subControlRect(control, option, SC_SpinBoxUp, widget), 2, SignColour(*option));
            DrawArrow(*painter, proxy()->subControlRect(control, option, SC_SpinBoxDown, widget), 0,
                      SignColour(*option));
            break;
        default:
            painter->restore();
            return QProxyStyle::drawComplexControl(control, option, painter, widget);
        }
        painter->restore();
    }

    // Lines of lists have some air between them.
    QSize sizeFromContents(ContentsType type, const QStyleOption* option, const QSize& contents,
                           const QWidget* widget) const override {
        const QSize size = QProxyStyle::sizeFromContents(type, option, contents, widget);
        return type == CT_ItemViewItem ? size + QSize(0, 2) : size;
    }

    int pixelMetric(PixelMetric metric, const QStyleOption* option, const QWidget* widget) const override {
        return metric == PM_TabBarTabShiftVertical ? 0 : QProxyStyle::pixelMetric(metric, option, widget);
    }

    int styleHint(StyleHint hint, const QStyleOption* option, const QWidget* widget,
                  QStyleHintReturn* details) const override {
        return hint == SH_DialogButtonBox_ButtonsHaveIcons ? 0 : QProxyStyle::styleHint(hint, option, widget, details);
    }

    QIcon standardIcon(StandardPixmap icon, const QStyleOption* option, const QWidget* widget) const override {
        static const std::map<StandardPixmap, const char*> ours = {
            {SP_ArrowBack, "back"},
            {SP_ArrowForward, "forward"},
            {SP_FileDialogToParent, "up"},
            {SP_FileDialogNewFolder, "new-folder"},
            {SP_FileDialogListView, "icons"},
            {SP_FileDialogDetailedView, "details"},
            {SP_MediaPlay, "play"},
            {SP_MediaPause, "pause"},
            {SP_MessageBoxCritical, "error"},
            {SP_MessageBoxInformation, "information"},
            {SP_MessageBoxQuestion, "question"},
            {SP_MessageBoxWarning, "warning"},
        };
        const auto found = ours.find(icon);
        return found == ours.end() ? QProxyStyle::standardIcon(icon, option, widget) : OwnIcon(found->second);
    }

private:
    // The button that Enter presses.
    static bool IsFilled(const QStyleOption& option) {
        const auto* const button = qstyleoption_cast<const QStyleOptionButton*>(&option);
        return button && button->features & QStyleOptionButton::DefaultButton && option.state & State_Enabled;
    }

    bool Draw(PrimitiveElement element, const QStyleOption& option, QPainter& painter, const QWidget* widget) const {
        switch (element) {
        case PE_PanelButtonCommand:
            DrawButton(option, painter);
            return true;
        case PE_IndicatorCheckBox:
        case PE_IndicatorRadioButton:
            DrawCheck(option, painter, element == PE_IndicatorRadioButton);
            return true;
        case PE_PanelLineEdit: {
            const QWidget* const parent = widget ? widget->parentWidget() : nullptr;
            if (!qobject_cast<const QComboBox*>(parent) && !qobject_cast<const QAbstractSpinBox*>(parent)) {
                const auto* const frame = qstyleoption_cast<const QStyleOptionFrame*>(&option);
                if (frame && frame->lineWidth > 0) {
                    DrawField(option, painter);
                } else {
                    painter.fillRect(option.rect, option.palette.base());
                }
            }
            return true;
        }
        case PE_PanelItemViewItem: {
            if (!(option.state & State_Selected)) {
                return false;
            }
            const QPalette::ColorGroup group = !(option.state & State_Enabled) ? QPalette::Disabled
                                               : option.state & State_Active   ? QPalette::Normal
                                                                               : QPalette::Inactive;
            painter.fillRect(OnPixels(painter, option.rect), option.palette.brush(group, QPalette::Highlight));
            return true;
        }
        case PE_Frame: { // around lists and long texts
            const QRectF place = OnPixels(painter, option.rect);
            const double half = LineWidth(painter) / 2;
            painter.setPen(QPen(BorderColour(option), 2 * half));
            painter.setBrush(Qt::NoBrush);
            painter.drawRect(place.adjusted(half, half, -half, -half));
            return true;
        }
        case PE_FrameFocusRect: // buttons and marked lines show by themselves where the keys go
            if (option.state & State_KeyboardFocusChange && !(option.state & State_Selected) &&
                !qobject_cast<const QPushButton*>(widget)) {
                painter.setPen(QColor(Accent));
                painter.setBrush(Qt::NoBrush);
                painter.drawRoundedRect(QRectF(option.rect).adjusted(0.5, 0.5, -0.5, -0.5), 3, 3);
            }
            return true;
        case PE_FrameTabBarBase: {
            const QRectF place = OnPixels(painter, option.rect);
            const double width = LineWidth(painter);
            painter.fillRect(QRectF(place.left(), place.bottom() - width, place.width(), width),
                             QColor(BorderDisabled));
            return true;
        }
        case PE_IndicatorBranch:
            if (option.state & State_Children) {
                DrawArrow(painter, option.rect, option.state & State_Open ? 0 : 3,
                          option.state & State_Selected ? QColor(Qt::white) : SignColour(option));
            }
            return true;
        case PE_IndicatorArrowDown:
        case PE_IndicatorArrowLeft:
        case PE_IndicatorArrowUp:
        case PE_IndicatorArrowRight: {
            const int turns = element == PE_IndicatorArrowDown   ? 0
                              : element == PE_IndicatorArrowLeft ? 1
                              : element == PE_IndicatorArrowUp   ? 2
                                                                 : 3;
            DrawArrow(painter, option.rect, turns, SignColour(option));
            return true;
        }
        default:
            return false;
        }
    }

    static QColor SignColour(const QStyleOption& option) { return option.state & State_Enabled ? Sign : Border; }

    static QColor BorderColour(const QStyleOption& option) {
        return !(option.state & State_Enabled)  ? BorderDisabled
               : option.state & State_HasFocus  ? Accent
               : option.state & State_MouseOver ? BorderUnderMouse
                                                : Border;
    }

    static void DrawButton(const QStyleOption& option, QPainter& painter) {
        const bool isDown = option.state & State_Sunken, isUnderMouse = option.state & State_MouseOver;
        if (IsFilled(option)) {
            const QColor fill = isDown ? AccentDark : isUnderMouse ? AccentLight : Accent;
            DrawBox(painter, option.rect, 4, fill, fill);
            if (option.state & State_HasFocus && option.state & State_KeyboardFocusChange) {
                DrawBox(painter, QRectF(option.rect).adjusted(2, 2, -2, -2), 2.5, Qt::white, fill);
            }
            return;
        }
        const QColor fill = !(option.state & State_Enabled) ? Disabled
                            : isDown                        ? FacePressed
                            : option.state & State_On       ? FaceChecked
                            : isUnderMouse                  ? FaceUnderMouse
                                                            : Face;
        DrawBox(painter, option.rect, 4, BorderColour(option), fill);
    }

    static void DrawField(const QStyleOption& option, QPainter& painter) {
        const bool canWrite = option.state & State_Enabled && !(option.state & State_ReadOnly);
        DrawBox(painter, option.rect, 3, BorderColour(option),
                canWrite ? option.palette.color(QPalette::Base) : QColor(Disabled));
    }

    static void DrawCheck(const QStyleOption& option, QPainter& painter, bool isRound) {
        const int side = std::min(option.rect.width(), option.rect.height());
        QRectF box = OnPixels(painter, QRectF(option.rect.topLeft(), QSizeF(side, side)));
        box.setHeight(box.width());
        const double radius = isRound ? side / 2.0 : 3;
        const bool isEnabled = option.state & State_Enabled;
        if (!(option.state & (State_On | State_NoChange))) {
            DrawBox(painter, box, radius, BorderColour(option),
                    !isEnabled                    ? Disabled
                    : option.state & State_Sunken ? FacePressed
                                                  : FaceUnderMouse);
            return;
        }
        FillRounded(painter, box, radius,
                    !isEnabled                       ? option.palette.color(QPalette::Dark)
                    : option.state & State_Sunken    ? QColor(AccentDark)
                    : option.state & State_MouseOver ? QColor(AccentLight)
                                                     : QColor(Accent));
        const auto at = [&](double x, double y) { return box.topLeft() + QPointF(x, y) * box.width(); };
        if (isRound) {
            const double inset = side * 0.31;
            FillRounded(painter, box.adjusted(inset, inset, -inset, -inset), side, Qt::white);
        } else if (option.state & State_NoChange) {
            DrawLine(painter, Qt::white, side / 8.0, {at(0.27, 0.5), at(0.73, 0.5)});
        } else {
            DrawLine(painter, Qt::white, side / 8.0, {at(0.25, 0.52), at(0.43, 0.7), at(0.76, 0.32)});
        }
    }

    bool Draw(ControlElement element, const QStyleOption& option, QPainter& painter) const {
        switch (element) {
        case CE_ProgressBarGroove:
            FillRounded(painter, OnPixels(painter, option.rect), 3, Track);
            return true;
        case CE_ProgressBarContents: {
            const auto& bar = static_cast<const QStyleOptionProgressBar&>(option);
            if (bar.maximum <= bar.minimum || !(bar.state & State_Horizontal)) {
                return false;
            }
            QRectF done = OnPixels(painter, bar.rect);
            QPainterPath groove;
            groove.addRoundedRect(done, 3, 3);
            painter.setClipPath(groove, Qt::IntersectClip);
            done.setWidth(done.width() * (1.0 * bar.progress - bar.minimum) / (1.0 * bar.maximum - bar.minimum));
            painter.fillRect(done, bar.palette.highlight());
            return true;
        }
        case CE_TabBarTabShape: { // a line marks the open page
            const QRectF place = OnPixels(painter, option.rect);
            const bool isOpen = option.state & State_Selected;
            if (isOpen || (option.state & State_MouseOver && option.state & State_Enabled)) {
                painter.fillRect(QRectF(place.left() + 4, place.bottom() - 3, place.width() - 8, 2),
                                 QColor(isOpen ? Accent : Border));
            }
            return true;
        }
        case CE_HeaderSection: {
            const QRectF place = OnPixels(painter, option.rect);
            painter.fillRect(place, option.state & State_Sunken      ? QColor(FacePressed)
                                    : option.state & State_MouseOver ? QColor(FaceUnderMouse)
                                                                     : option.palette.color(QPalette::AlternateBase));
            const double width = LineWidth(painter);
            painter.fillRect(QRectF(place.left(), place.bottom() - width, place.width(), width),
                             QColor(BorderDisabled));
            painter.fillRect(QRectF(place.right() - width, place.top() + 4, width, place.height() - 8),
                             QColor(BorderDisabled));
            return true;
        }
        default:
            return false;
        }
    }

    // A light mark leaves pictures and keys as readable as in the other lines.
    void DrawMenuItem(ControlElement element, const QStyleOptionMenuItem& item, QPainter& painter,
                      const QWidget* widget) const {
        QStyleOptionMenuItem plain = item;
        plain.state &= ~(State_Selected | State_Sunken);
        const bool isSeparator = item.menuItemType == QStyleOptionMenuItem::Separator;
        const bool isMarked = item.state & State_Selected && item.state & State_Enabled && !isSeparator;
        if (element == CE_MenuBarItem) {
            painter.fillRect(item.rect, item.palette.window());
            plain.rect.adjust(0, 0, 1, 0); // the line below has no gaps at 150 %
        }
        if (isMarked) {
            painter.save();
            painter.setRenderHint(QPainter::Antialiasing);
            FillRounded(painter, OnPixels(painter, QRectF(item.rect).adjusted(2, 1, -2, -1)), 4, FaceChecked);
            painter.restore();
        }
        QProxyStyle::drawControl(element, &plain, &painter, widget);
    }

    void DrawComboBox(const QStyleOptionComboBox& box, QPainter& painter, const QWidget* widget) const {
        if (box.editable) {
            DrawField(box, painter);
        } else if (box.frame) {
            DrawButton(box, painter);
        }
        const QRect arrow = proxy()->subControlRect(CC_ComboBox, &box, SC_ComboBoxArrow, widget);
        DrawArrow(painter, QRectF(QPointF(), QSizeF(9, 9)).translated(QRectF(arrow).center() - QPointF(4.5, 4.5)), 0,
                  SignColour(box));
    }

    void DrawScrollBar(const QStyleOptionSlider& bar, QPainter& painter, const QWidget* widget) const {
        const bool canMove = bar.state & State_Enabled && bar.maximum > bar.minimum;
        painter.fillRect(bar.rect, canMove ? QColor(Disabled) : bar.palette.color(QPalette::Window));
        if (!canMove) {
            return;
        }
        const bool isFlat = bar.orientation == Qt::Horizontal;
        const auto colour = [&](SubControl part) {
            const bool isActive = bar.activeSubControls & part;
            return QColor(isActive && bar.state & State_Sunken      ? ThumbPressed
                          : isActive && bar.state & State_MouseOver ? ThumbUnderMouse
                                                                    : Thumb);
        };
        const auto arrow = [&](SubControl part, int turns) {
            const QRect place = proxy()->subControlRect(CC_ScrollBar, &bar, part, widget);
            DrawArrow(painter, QRectF(place).adjusted(3, 3, -3, -3), turns, colour(part).darker(130));
        };
        arrow(SC_ScrollBarSubLine, isFlat ? 1 : 2);
        arrow(SC_ScrollBarAddLine, isFlat ? 3 : 0);
        const QRectF place = proxy()->subControlRect(CC_ScrollBar, &bar, SC_ScrollBarSlider, widget);
        FillRounded(painter, OnPixels(painter, isFlat ? place.adjusted(1, 3, -1, -3) : place.adjusted(3, 1, -3, -1)), 4,
                    colour(SC_ScrollBarSlider));
    }

    void DrawSlider(const QStyleOptionSlider& slider, QPainter& painter, const QWidget* widget) const {
        if (slider.subControls & SC_SliderTickmarks) {
            QStyleOptionSlider marks = slider;
            marks.subControls = SC_SliderTickmarks;
            QProxyStyle::drawComplexControl(CC_Slider, &marks, &painter, widget);
        }
        const QRectF handle = proxy()->subControlRect(CC_Slider, &slider, SC_SliderHandle, widget);
        const QRectF groove = proxy()->subControlRect(CC_Slider, &slider, SC_SliderGroove, widget);
        const bool isFlat = slider.orientation == Qt::Horizontal, isEnabled = slider.state & State_Enabled;
        const QPointF middle = handle.center();
        const QRectF line = OnPixels(painter, isFlat ? QRectF(groove.left(), middle.y() - 2, groove.width(), 4)
                                                     : QRectF(middle.x() - 2, groove.top(), 4, groove.height()));
        FillRounded(painter, line, 2, isEnabled ? Border : BorderDisabled);
        if (isEnabled) { // from the least value to the handle
            QRectF done = line;
            if (isFlat) {
                if (slider.upsideDown) {
                    done.setLeft(middle.x());
                } else {
                    done.setRight(middle.x());
                }
            } else {
                if (slider.upsideDown) {
                    done.setTop(middle.y());
                } else {
                    done.setBottom(middle.y());
                }
            }
            FillRounded(painter, done, 2, Accent);
        }
        const bool isActive = slider.activeSubControls & SC_SliderHandle;
        const bool isMarked = isActive && slider.state & (State_Sunken | State_MouseOver);
        const double side = std::min({handle.width(), handle.height(), 14.0});
        DrawBox(painter, QRectF(middle - QPointF(side, side) / 2, QSizeF(side, side)), side / 2,
                !isEnabled                                  ? BorderDisabled
                : isMarked || slider.state & State_HasFocus ? Accent
                                                            : BorderUnderMouse,
                isActive && slider.state & State_Sunken ? FaceChecked : FaceUnderMouse);
    }
};

} // namespace

QIcon OwnIcon(const char* name) {
    const std::string file = std::string("platform/windows/") + name + ".png";
    return ToPixmap(Picture::FromFile(file.c_str()).GetPixels());
}

QStyle* MakeControlLook() {
    return new Look;
}
