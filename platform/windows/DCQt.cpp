// What device contexts need Qt for: letters, pictures for fine screens, and the pixels of the screen.

#include "platform/windows/DCState.h"
#include "platform/windows/QtFont.h"
#include "platform/windows/WindowSurface.h"

#include <QApplication>
#include <QPainter>
#include <QScreen>
#include <QTextLayout>

#include <unordered_map>

namespace {

QString ToQString(std::u16string_view text) {
    return ToReadable(QString(reinterpret_cast<const QChar*>(text.data()), static_cast<qsizetype>(text.size())));
}

// A drawn word or line. Most of what a window shows is the same at the next repaint, so they are kept.
struct DrawnText {
    QImage image;   // with straight alpha
    int width = 0;  // in ours
    int before = 0; // left of the first letter's place, for slanted ones
};

const DrawnText& Drawn(const MeasuredFont& letters, COLORREF colour, std::u16string_view text, double scale) {
    constexpr std::size_t Longest = 2000; // far more than any screen shows
    constexpr qsizetype Most = 8 << 20;   // bytes kept
    thread_local std::unordered_map<std::u16string, DrawnText> kept;
    thread_local qsizetype bytes = 0;

    text = text.substr(0, Longest);
    const struct {
        const MeasuredFont* font; // lives as long as the thread
        std::uint64_t colour;
        double scale;
    } look = {&letters, colour, scale};
    std::u16string key(reinterpret_cast<const char16_t*>(&look), sizeof(look) / sizeof(char16_t));
    key += text;
    if (const auto found = kept.find(key); found != kept.end()) {
        return found->second;
    }
    if (bytes > Most) {
        kept.clear();
        bytes = 0;
    }
    const QString words = ToQString(text);
    const int before = letters.height / 2;
    const QSizeF size(letters.metrics.horizontalAdvance(words) + 2 * before, letters.height);
    QImage image((size * scale).toSize(), QImage::Format_ARGB32_Premultiplied);
    image.fill(Qt::transparent);
    QPainter painter(&image);
    painter.scale(scale, scale); // letters keep their places, and get finer
    painter.setFont(letters.font);
    painter.setPen(QColor(GetRValue(colour), GetGValue(colour), GetBValue(colour)));
    painter.drawText(before, letters.ascent, words);
    painter.end();
    bytes += image.sizeInBytes();
    return kept
        .emplace(std::move(key),
                 DrawnText{image.convertToFormat(QImage::Format_ARGB32), static_cast<int>(size.width()), before})
        .first->second;
}

// One line of text whose top left corner is at `at`, as far as it lies in `within`.
void DrawLine(Canvas& canvas, const MeasuredFont& font, COLORREF colour, CPoint at, std::u16string_view text,
              const CRect& within) {
    if (text.empty()) {
        return;
    }
    const double scale = canvas.GetSurface().scale;
    const DrawnText& drawn = Drawn(font, colour, text, scale);
    const QImage& image = drawn.image;
    const Surface pixels(
        {const_cast<BYTE*>(image.constBits()), image.width(), image.height(), image.bytesPerLine(), 4, true},
        CSize(drawn.width, font.height), scale);
    const CRect place(CPoint(at.x - drawn.before, at.y), pixels.size);
    const CRect visible = place & within;
    canvas.Blend(visible, pixels.Part(visible - place.TopLeft()).pixels, 255, false);
}

// A text as DrawText shows it.
struct TextBlock {
    std::vector<std::u16string> lines;
    std::size_t markedLine = 0;
    std::size_t marked = std::u16string::npos; // the letter to underline
};

// Takes the "&" out of a text and answers the place of the letter behind the last single one.
std::size_t TakeMark(std::u16string& text) {
    std::size_t marked = std::u16string::npos;
    for (std::size_t i = 0; i < text.size(); ++i) {
        if (text[i] == u'&') {
            text.erase(i, 1);
            marked = text[i] == u'&' || i == text.size() ? marked : i;
        }
    }
    return marked;
}

// Fills up to the next tab stop with blanks.
void ExpandTabs(std::u16string& line, const QFontMetrics& metrics) {
    const int stop = 8 * std::max(1, metrics.averageCharWidth());
    const int blank = std::max(1, metrics.horizontalAdvance(u' '));
    for (std::size_t tab; (tab = line.find(u'\t')) != std::u16string::npos;) {
        const int missing = stop - metrics.horizontalAdvance(ToQString(line).left(static_cast<qsizetype>(tab))) % stop;
        line.replace(tab, 1, static_cast<std::size_t>((missing + blank / 2) / blank), u' ');
    }
}

// Leaves out the middle of a path, or the end of another text, when it is too long.
std::u16string Shortened(const std::u16string& line, const QFontMetrics& metrics, int width, bool path) {
    const QString whole = ToQString(line);
    if (metrics.horizontalAdvance(whole) <= width) {
        return line;
    }
    const std::size_t slash = path ? line.find_last_of(u"/\\") : std::u16string::npos;
    if (slash == std::u16string::npos) {
        return metrics.elidedText(whole, path ? Qt::ElideMiddle : Qt::ElideRight, width).toStdU16String();
    }
    const QString name = whole.mid(static_cast<qsizetype>(slash));
    const int rest = width - metrics.horizontalAdvance(name);
    const QString folder = metrics.elidedText(whole.left(static_cast<qsizetype>(slash)), Qt::ElideRight, rest);
    return (folder.isEmpty() ? metrics.elidedText(u'\u2026' + name, Qt::ElideRight, width) : folder + name)
        .toStdU16String();
}

// Cuts a paragraph where its words no longer fit; answers where each line begins, and the end.
std::vector<std::size_t> LineBreaks(std::u16string_view text, const QFont& font, int width) {
    QTextLayout layout(ToQString(text), font);
    layout.beginLayout();
    std::vector<std::size_t> breaks;
    for (QTextLine line = layout.createLine(); line.isValid(); line = layout.createLine()) {
        line.setLineWidth(width);
        breaks.push_back(static_cast<std::size_t>(line.textStart()));
    }
    layout.endLayout();
    breaks.push_back(text.size());
    return breaks;
}

TextBlock LayOut(const CString& given, const MeasuredFont& letters, int width, UINT format) {
    std::u16string text(given.View());
    std::erase(text, u'\r');
    TextBlock block;
    const std::size_t marked = format & DT_NOPREFIX ? std::u16string::npos : TakeMark(text);
    const auto add = [&](std::size_t first, std::size_t end) {
        if (marked >= first && marked < end) {
            block.markedLine = block.lines.size();
            block.marked = marked - first;
        }
        std::u16string line = text.substr(first, end - first);
        if (format & DT_WORDBREAK) { // the blank where a line was cut does not count
            line.erase(line.find_last_not_of(u' ') + 1);
        }
        if (format & DT_EXPANDTABS) {
            ExpandTabs(line, letters.metrics);
        }
        if (format & (DT_PATH_ELLIPSIS | DT_END_ELLIPSIS)) {
            line = Shortened(line, letters.metrics, width, format & DT_PATH_ELLIPSIS);
        }
        block.lines.push_back(std::move(line));
    };
    if (format & DT_SINGLELINE) {
        std::ranges::replace(text, u'\n', u' ');
        add(0, text.size());
        return block;
    }
    for (std::size_t first = 0; first <= text.size();) {
        const std::size_t end = std::min(text.find(u'\n', first), text.size());
        if (format & DT_WORDBREAK && end > first) {
            const auto paragraph = std::u16string_view(text).substr(first, end - first);
            const std::vector<std::size_t> breaks = LineBreaks(paragraph, letters.font, width);
            for (std::size_t i = 0; i + 1 < breaks.size(); ++i) {
                add(first + breaks[i], first + breaks[i + 1]);
            }
        } else {
            add(first, end);
        }
        first = end + 1;
    }
    return block;
}

} // namespace

CSize CDC::GetTextExtent(const CString& text) const {
    const MeasuredFont& letters = GetMeasuredFont(m_state->font->GetLogFont());
    return {letters.metrics.horizontalAdvance(ToQString(text.View())), letters.height};
}

bool CDC::TextOut(int x, int y, const CString& text) {
    const CPoint place = CPoint(x, y) + m_state->origin;
    m_state->Paint([&](Canvas& canvas) {
        if (m_state->backMode == OPAQUE) {
            canvas.Fill({place, GetTextExtent(text)}, PlainInk(m_state->backColour));
        }
        DrawLine(canvas, GetMeasuredFont(m_state->font->GetLogFont()), m_state->textColour, place, text.View(),
                 canvas.Bounds());
    });
    return true;
}

int CDC::DrawText(const CString& text, RECT* rect, UINT format) {
    const MeasuredFont& font = GetMeasuredFont(m_state->font->GetLogFont());
    const QFontMetrics& metrics = font.metrics;
    const CRect given = *rect;
    const TextBlock block = LayOut(text, font, given.Width(), format);
    const int height = static_cast<int>(block.lines.size()) * font.height;
    const auto widthOf = [&](const std::u16string& line) { return metrics.horizontalAdvance(ToQString(line)); };
    if (format & DT_CALCRECT) {
        rect->right = rect->left;
        for (const std::u16string& line : block.lines) {
            rect->right = std::max(rect->right, rect->left + widthOf(line));
        }
        rect->bottom = rect->top + height;
        return height;
    }

    CRect area = m_state->ToDevice(given);
    int top = area.top;
    if (format & DT_SINGLELINE && format & (DT_VCENTER | DT_BOTTOM)) {
        const int spare = area.Height() - height;
        top += format & DT_BOTTOM ? spare : spare / 2;
    }
    m_state->Paint([&](Canvas& canvas) {
        const CRect within = format & DT_NOCLIP ? canvas.Bounds() : area;
        for (std::size_t i = 0; i < block.lines.size(); ++i, top += font.height) {
            const std::u16string& line = block.lines[i];
            const int width = widthOf(line);
            const int spare = area.Width() - width;
            const int left = area.left + (format & DT_CENTER ? spare / 2 : format & DT_RIGHT ? spare : 0);
            if (m_state->backMode == OPAQUE) {
                canvas.Fill(CRect(CPoint(left, top), CSize(width, font.height)) & within,
                            PlainInk(m_state->backColour));
            }
            DrawLine(canvas, font, m_state->textColour, {left, top}, line, within);
            if (block.marked < line.size() && block.markedLine == i) {
                const int from = left + widthOf(line.substr(0, block.marked));
                const int to = left + widthOf(line.substr(0, block.marked + 1));
                const int y = top + font.ascent + 1;
                canvas.Fill(CRect(from, y, to, y + 1) & within, PlainInk(m_state->textColour));
            }
        }
    });
    return height;
}

void CDC::DrawPixels(const PixelView& pixels, const RECT& rect, int opacity, bool grey) {
    m_state->Paint([&](Canvas& canvas) {
        const CRect place = m_state->ToDevice(rect);
        PixelView shown = pixels;
        QImage fitting; // holds what is shown
        if (const Surface& surface = canvas.GetSurface(); pixels.doubled && surface.scale > 1) {
            shown = pixels.Doubled();
            const CSize size = surface.ToPixels(place).Size();
            if (size != CSize(shown.width, shown.height) && size.cx > 0 && size.cy > 0) {
                fitting = QImage(shown.bits, shown.width, shown.height, shown.stride, QImage::Format_ARGB32)
                              .scaled(size.cx, size.cy, Qt::IgnoreAspectRatio, Qt::SmoothTransformation)
                              .convertToFormat(QImage::Format_ARGB32);
                shown = {fitting.constBits(), size.cx, size.cy, fitting.bytesPerLine(), 4, true};
            }
        }
        if (shown.hasAlpha || opacity < 255 || grey) {
            canvas.Blend(place, shown, opacity, grey);
        } else {
            canvas.Copy(place, shown, R2_COPYPEN);
        }
    });
}

// In Wayland sessions nobody sees more than the program's own windows: the rest is black, or can't be had at all.
static COLORREF GetScreenPixel(const QPoint& at) {
    QImage shot;
    QPoint place;
    const QWidget* const window = QApplication::topLevelAt(at);
    if (const QImage* const shown = window ? GetShownPicture(*window) : nullptr) {
        shot = *shown;
        place = (QPointF(window->mapFromGlobal(at)) * window->devicePixelRatioF()).toPoint();
    } else if (QScreen* const screen = QGuiApplication::screenAt(at);
               screen && !qEnvironmentVariableIsSet("WAYLAND_DISPLAY")) {
        const QPoint inside = at - screen->geometry().topLeft();
        shot = screen->grabWindow(0, inside.x(), inside.y(), 1, 1).toImage();
    }
    if (!shot.valid(place)) {
        return CLR_INVALID;
    }
    const QRgb pixel = shot.pixel(place);
    return RGB(qRed(pixel), qGreen(pixel), qBlue(pixel));
}

COLORREF CDC::GetPixel(int x, int y) const {
    const CPoint at = CPoint(x, y) + m_state->origin;
    if (m_state->screen) {
        return GetScreenPixel({at.x, at.y});
    }
    COLORREF colour = CLR_INVALID;
    m_state->WithSurface([&](const Surface& surface) {
        if (surface.Bounds().PtInRect(at)) {
            const CPoint middle = surface.ToPixels(CRect(at, CSize(1, 1))).CenterPoint();
            const BYTE* pixel = surface.pixels.At(middle.x, middle.y);
            colour = RGB(pixel[2], pixel[1], pixel[0]);
        }
        return CRect();
    });
    return colour;
}
