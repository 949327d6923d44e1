#include "platform/discs/MenuButtons.h"

#include "platform/base/Path.h"
#include "platform/discs/MenuStream.h"
#include "platform/media/StillImage.h"

#include <QImage>

#include <algorithm>
#include <cmath>
#include <utility>

using namespace OrvanBurnAS;

std::vector<CDiscButton> GetRealButtons(const CDiscMenu& menu) {
    std::vector<CDiscButton> buttons = menu.buttons;
    std::erase_if(buttons, [](const CDiscButton& button) {
        return button.area.IsRectEmpty() || button.link.kind == CDiscLink::None;
    });
    return buttons;
}

// --- Keys ------------------------------------------------------------------------------------------------------------
// The nearest one that way; where there is none, the next or the one before.
int FindNeighbour(const std::vector<CDiscButton>& buttons, int button, Key key) {
    const auto count = static_cast<int>(buttons.size());
    const bool isForward = key == Key::Down || key == Key::Right;
    const CPoint from = buttons[static_cast<std::size_t>(button)].area.CenterPoint();
    int best = (button + (isForward ? 1 : count - 1)) % count;
    double bestDistance = 1e9;
    for (int i = 0; i < count; ++i) {
        const CPoint to = buttons[static_cast<std::size_t>(i)].area.CenterPoint();
        int along = to.y - from.y, across = to.x - from.x;
        if (key == Key::Left || key == Key::Right) {
            std::swap(along, across);
        }
        along = isForward ? along : -along;
        if (const double distance = std::hypot(along, across); std::abs(across) < along && distance < bestDistance) {
            best = i;
            bestDistance = distance;
        }
    }
    return best;
}

namespace {

// --- What lights up --------------------------------------------------------------------------------------------------
// Blue in the mask becomes the colour of the highlight; the rest is clear.
QImage MakeHighlight(const CDiscMenu& menu, const CSize& size) {
    CString reason;
    const std::shared_ptr<const DecodedPicture> mask = ReadStillImage(menu.mask, false, reason);
    QImage highlight(size.cx, size.cy, QImage::Format_ARGB32);
    if (!mask || !mask->Write(highlight.bits(), highlight.bytesPerLine(), 4, size)) {
        throw DiscFailure{reason};
    }
    const QRgb lit = qRgba(GetRValue(menu.highlight), GetGValue(menu.highlight), GetBValue(menu.highlight),
                           std::clamp(menu.highlightPercent, 0, 100) * 255 / 100);
    for (int y = 0; y < size.cy; ++y) {
        auto* const row = reinterpret_cast<QRgb*>(highlight.scanLine(y));
        std::transform(row, row + size.cx, row,
                       [=](QRgb pixel) { return qBlue(pixel) > 127 && qRed(pixel) < 128 ? lit : 0; });
    }
    return highlight;
}

// On an old television a wide picture gets bars above and below; the highlight must follow it there.
struct Shape {
    bool hasBars;

    int Move(int y, int height) const { return hasBars ? y * 3 / 4 + height / 8 : y; }
    QImage Fit(const QImage& picture) const {
        if (!hasBars) {
            return picture;
        }
        const int height = picture.height();
        QImage fitted(picture.size(), picture.format());
        fitted.fill(0);
        for (int y = 0; y < height * 3 / 4; ++y) {
            std::copy_n(picture.constScanLine(y * 4 / 3), picture.bytesPerLine(), fitted.scanLine(y + height / 8));
        }
        return fitted;
    }
};

CString Describe(const std::vector<CDiscButton>& buttons, const CSize& size, const Shape& shape,
                 const CString& format) {
    CString text;
    text.Format(u"<subpictures format=\"%s\"><stream>\n<spu start=\"00:00:00.00\" force=\"yes\" highlight=\"lit.png\" "
                u"select=\"lit.png\">\n",
                format);
    for (int i = 0; i < static_cast<int>(buttons.size()); ++i) {
        CRect area = buttons[static_cast<std::size_t>(i)].area;
        area.IntersectRect(area, CRect({}, size));
        text.AppendFormat(u"<button name=\"b%d\" x0=\"%d\" y0=\"%d\" x1=\"%d\" y1=\"%d\" ", i, area.left,
                          shape.Move(area.top, size.cy) & ~1, area.right, (shape.Move(area.bottom, size.cy) + 1) & ~1);
        text.AppendFormat(u"up=\"b%d\" down=\"b%d\" left=\"b%d\" right=\"b%d\"/>\n", FindNeighbour(buttons, i, Key::Up),
                          FindNeighbour(buttons, i, Key::Down), FindNeighbour(buttons, i, Key::Left),
                          FindNeighbour(buttons, i, Key::Right));
    }
    return text + u"</spu>\n</stream></subpictures>\n";
}

} // namespace

void AddButtons(const CDiscMenu& menu, const CDiscProject& project, const TemporaryFolder& work, const CString& stream,
                DiscTask& task) {
    const std::vector<CDiscButton> buttons = GetRealButtons(menu);
    if (buttons.empty()) {
        return;
    }
    const CSize size = DiscStreamFormat(project).size;
    const QImage highlight = MakeHighlight(menu, size);
    for (const bool hasBars : {false, true}) {
        if (hasBars && !project.isWidescreen) {
            break;
        }
        const Shape shape{hasBars};
        shape.Fit(highlight).save(QString::fromStdString(ToNative(work.GetPath(u"lit.png"))), "PNG");
        CStdioFile description;
        description.OpenOrThrow(work.GetPath(u"buttons.xml"), CFile::modeCreate | CFile::modeWrite);
        description.WriteString(Describe(buttons, size, shape, project.format == TVFormat::PAL ? u"PAL" : u"NTSC"));
        description.Close();

        bool isAdded = false; // it ends well even without its picture
        const CString with = work.GetPath(u"with.mpg"), without = work.GetPath(stream);
        task.Run({.program = "spumux",
                  .arguments = {"-m", "dvd", "-s", hasBars ? "1" : "0", "buttons.xml"},
                  .folder = work.GetPath(),
                  .input = without,
                  .output = with},
                 [&isAdded](const CString& line) { isAdded |= line.Find(u"1 subtitles added") >= 0; });
        if (!isAdded) {
            throw DiscFailure{u"The buttons of a menu could not be written."};
        }
        DeleteFileW(without);
        MoveFileW(with, without);
    }
}
