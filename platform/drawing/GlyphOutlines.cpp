#include "platform/drawing/GlyphOutlines.h"

#include "platform/windows/QtFont.h"

#include <QGlyphRun>
#include <QImage>
#include <QPainterPath>
#include <QRawFont>
#include <QTextBoundaryFinder>
#include <QTextLayout>
#include <QtEndian>

#include <cstring>
#include <map>
#include <memory>
#include <mutex>
#include <string>

namespace {

constexpr int Em = 1000;

QFont GetEmFont(LOGFONTW font) {
    font.lfHeight = -Em;
    QFont result = ToQFont(font);
    result.setHintingPreference(QFont::PreferNoHinting); // letters keep their shape and width at every size
    return result;
}

// How large the font is for outlines of 1000 units.
double GetScale(const LOGFONTW& font) {
    if (font.lfHeight <= 0) {
        return -static_cast<double>(font.lfHeight) / Em;
    }
    const QFontMetricsF metrics(GetEmFont(font));
    return font.lfHeight / (metrics.ascent() + metrics.descent());
}

// The room between lines that the font asks for. Newer versions of the toolkit know it of few fonts.
double GetLeading(const QFont& font) {
    const double known = QFontMetricsF(font).leading();
    const QRawFont raw = known == 0 ? QRawFont::fromFont(font) : QRawFont();
    const QByteArray lines = raw.fontTable("hhea"), system = raw.fontTable("OS/2");
    constexpr int Gap = 8, Flags = 62, HasOwnLines = 0x80; // which are known, then
    if (lines.size() < Gap + 2 || system.size() < Flags + 2 ||
        qFromBigEndian<quint16>(system.constData() + Flags) & HasOwnLines) {
        return known;
    }
    return qFromBigEndian<qint16>(lines.constData() + Gap) * raw.pixelSize() / raw.unitsPerEm();
}

O2DDblPoint ToPoint(const QPainterPath::Element& element) {
    return {element.x, element.y};
}

O2DPolyCurve ToCurve(const QPainterPath& path) {
    O2DPolyCurve curve;
    for (int i = 0; i < path.elementCount(); ++i) {
        const QPainterPath::Element& element = path.elementAt(i);
        if (element.isMoveTo()) {
            if (i) {
                curve.ClosePath();
            }
            curve.MoveTo(ToPoint(element));
        } else if (element.isLineTo()) {
            curve.LineTo(ToPoint(element));
        } else {
            curve.CubicTo(ToPoint(element), ToPoint(path.elementAt(i + 1)), ToPoint(path.elementAt(i + 2)));
            i += 2;
        }
    }
    if (!curve.IsEmpty()) {
        curve.ClosePath();
    }
    return curve;
}

struct Letter {
    O2DPolyCurve outline;
    std::unique_ptr<const GlyphPicture> picture;
    O2DDblRect box;
};

// Fonts of emoji have pictures in the place of outlines. The letter's box is where they lie. Null for spaces.
std::unique_ptr<const GlyphPicture> GetPicture(QRawFont font, quint32 glyph, O2DDblRect& box) {
    constexpr int Height = 320; // larger than those that the usual fonts have
    font.setPixelSize(Height);
    const QImage image = font.alphaMapForGlyph(glyph, QRawFont::PixelAntialiasing);
    if (image.isNull() || image.depth() != 32) {
        return nullptr;
    }
    const QRectF place = font.boundingRect(glyph);
    constexpr double Scale = double{Em} / Height;
    box = {place.left() * Scale, place.top() * Scale, place.right() * Scale, place.bottom() * Scale};
    const auto copy = [](const QImage& from) {
        const Kernel::CPtr<OrvanGDI::CLtBitmap> to = new OrvanGDI::CLtBitmap(from.width(), from.height(), from.depth());
        for (int y = 0; y < from.height(); ++y) {
            std::memcpy(to->GetBits({0, y}), from.constScanLine(y),
                        static_cast<std::size_t>(to->GetBytesPerPixel()) * static_cast<std::size_t>(from.width()));
        }
        return to;
    };
    return std::make_unique<GlyphPicture>(copy(image.convertToFormat(QImage::Format_ARGB32)),
                                          copy(image.convertToFormat(QImage::Format_Alpha8)));
}

// Each glyph's outline is made once. The font that was asked for belongs to its name: Qt slants and thickens letters
// where a font has no such face.
const Letter& GetLetter(const QRawFont& font, quint32 glyph, const LOGFONTW& asked) {
    static const Letter nothing;
    // Qt's own boxes, on a system without fonts, pretend to have every character. They have not even a name.
    if (font.fontTable("head").isEmpty() && font.supportsCharacter(QChar(0xFFFF))) {
        return nothing;
    }
    static std::mutex lock; // guards outlines
    static auto& outlines = *new std::map<std::pair<std::string, quint32>, Letter>;
    const std::string name = font.familyName().toStdString() + '/' + font.styleName().toStdString() + '/' +
                             std::to_string(asked.lfWeight) + (asked.lfItalic ? "/i" : "");
    const std::lock_guard guard(lock);
    const auto [place, isNew] = outlines.try_emplace({name, glyph});
    if (isNew) {
        place->second.outline = ToCurve(font.pathForGlyph(glyph));
        place->second.box = place->second.outline.GetBBox();
        if (place->second.outline.IsEmpty()) {
            place->second.picture = GetPicture(font, glyph, place->second.box);
        }
    }
    return place->second;
}

// Scripts that are written from right to left know no slanted letters, and slanted fonts lack them.
bool HasItalics(QChar character) {
    return character.direction() != QChar::DirR && character.direction() != QChar::DirAL;
}

QList<QTextLayout::FormatRange> GetFormats(const QString& text, std::span<const FontRun> runs) {
    QList<QTextLayout::FormatRange> formats;
    int start = 0;
    for (const FontRun& run : runs) {
        const int end = std::min(start + run.length, static_cast<int>(text.size()));
        while (start < end) {
            const bool italics = HasItalics(text[start]);
            int next = start + 1;
            while (next < end && HasItalics(text[next]) == italics) {
                ++next;
            }
            QFont font = GetEmFont(run.font);
            font.setItalic(run.font.lfItalic && italics);
            if (!formats.isEmpty() && formats.last().format.font() == font) {
                formats.last().length += next - start; // letters join where nothing about the font changes
            } else {
                QTextCharFormat format;
                format.setFont(font);
                formats.append({start, next - start, format});
            }
            start = next;
        }
    }
    return formats;
}

// Characters that share their glyphs.
struct Cluster {
    int first, count;
    double left, width; // as if all fonts had the same height
    const FontRun* run;
    QList<QGlyphRun> glyphs;
};

bool AreSameGlyphs(const QList<QGlyphRun>& a, const QList<QGlyphRun>& b) {
    return a.size() == b.size() && a[0].glyphIndexes() == b[0].glyphIndexes() && a[0].positions() == b[0].positions() &&
           a[0].rawFont() == b[0].rawFont();
}

// In the order from left to right.
std::vector<Cluster> GetClusters(const QTextLine& line, std::span<const FontRun> runs, int length) {
    std::vector<Cluster> clusters;
    int character = 0;
    for (const FontRun& run : runs) {
        for (const int end = std::min(character + run.length, length); character < end; ++character) {
            QList<QGlyphRun> glyphs = line.glyphRuns(character, 1);
            if (glyphs.isEmpty() || glyphs[0].positions().isEmpty()) {
                continue;
            }
            if (!clusters.empty() && AreSameGlyphs(clusters.back().glyphs, glyphs)) {
                ++clusters.back().count;
                continue;
            }
            const double left = glyphs[0].positions()[0].x();
            clusters.push_back({character, 1, left, 0, &run, std::move(glyphs)});
        }
    }
    std::ranges::stable_sort(clusters, {}, &Cluster::left);
    for (std::size_t i = 0; i + 1 < clusters.size(); ++i) {
        clusters[i].width = clusters[i + 1].left - clusters[i].left;
    }
    if (!clusters.empty()) {
        for (const QGlyphRun& run : clusters.back().glyphs) {
            for (const QPointF& advance : run.rawFont().advancesForGlyphIndexes(run.glyphIndexes())) {
                clusters.back().width += advance.x();
            }
        }
    }
    return clusters;
}

} // namespace

void ShapeLine(const CString& text, std::span<const FontRun> runs, std::vector<PlacedGlyph>& glyphs) {
    glyphs.clear();
    const QString string = QString::fromUtf16(text.GetString(), text.GetLength());
    QTextLayout layout(string);
    layout.setFormats(GetFormats(string, runs));
    layout.beginLayout();
    QTextLine line = layout.createLine();
    if (!line.isValid()) {
        return;
    }
    line.setLineWidth(1e9);
    layout.endLayout();

    double x = 0;
    for (const Cluster& cluster : GetClusters(line, runs, text.GetLength())) {
        const double scale = GetScale(cluster.run->font);
        double advance = cluster.width * scale;
        for (const QGlyphRun& run : cluster.glyphs) {
            for (qsizetype i = 0; i < run.glyphIndexes().size(); ++i) {
                const QPointF at = run.positions()[i];
                const O2DDblPoint place(x + (at.x() - cluster.left) * scale, (at.y() - line.ascent()) * scale);
                const Letter& letter = GetLetter(run.rawFont(), run.glyphIndexes()[i], cluster.run->font);
                glyphs.push_back({&letter.outline, letter.picture.get(), scale, place, std::exchange(advance, 0),
                                  cluster.first, cluster.count, run.isRightToLeft(), letter.box});
            }
        }
        x += cluster.width * scale;
    }
}

std::vector<PlacedGlyph> ShapeLine(const CString& text, const LOGFONTW& font) {
    const FontRun run{font, text.GetLength()};
    std::vector<PlacedGlyph> glyphs;
    ShapeLine(text, {&run, 1}, glyphs);
    return glyphs;
}

O2DPolyCurve GetOutline(std::span<const PlacedGlyph> glyphs) {
    O2DPolyCurve result;
    for (const PlacedGlyph& glyph : glyphs) {
        O2DPolyCurve letter = *glyph.outline;
        letter.Transform(glyph.GetTransform());
        result.Append(letter);
    }
    return result;
}

O2DDblRect GetBBox(std::span<const PlacedGlyph> glyphs) {
    O2DArrayDblPoint corners;
    for (const PlacedGlyph& glyph : glyphs) {
        if (!glyph.box.IsRectEmpty()) {
            corners.AppendRect(glyph.GetTransform().ApplyTo(glyph.box));
        }
    }
    return GetBBox(corners);
}

O2DPolyCurve GetTextOutline(const CString& text, const LOGFONTW& font) {
    return GetOutline(ShapeLine(text, font));
}

std::vector<int> FindLineBreaks(const CString& text) {
    const QString string = QString::fromUtf16(text.GetString(), text.GetLength());
    QTextBoundaryFinder finder(QTextBoundaryFinder::Line, string);
    std::vector<int> breaks;
    while (finder.toNextBoundary() >= 0) {
        breaks.push_back(static_cast<int>(finder.position()));
    }
    return breaks;
}

FontMetrics GetFontMetrics(const LOGFONTW& font) {
    const QFontMetricsF metrics(GetEmFont(font));
    const double scale = GetScale(font);
    return {metrics.ascent() * scale, metrics.descent() * scale, GetLeading(GetEmFont(font)) * scale,
            metrics.underlinePos() * scale, metrics.lineWidth() * scale};
}
