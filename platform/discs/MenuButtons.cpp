#include "platform/discs/MenuButtons.h"

#include "platform/base/Path.h"
#include "platform/base/Translation.h"
#include "platform/discs/MenuStream.h"
#include "platform/media/StillImage.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <utility>
#include <zlib.h>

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
struct Picture { // from the top; each pixel is red, green, blue, alpha
    explicit Picture(const CSize& of) : size(of), bytes(static_cast<std::size_t>(of.cx * of.cy * 4)) {}
    std::size_t GetRowBytes() const { return static_cast<std::size_t>(size.cx) * 4; }

    CSize size;
    std::vector<BYTE> bytes;
};

// Blue in the mask becomes the colour of the highlight; the rest is clear.
Picture MakeHighlight(const CDiscMenu& menu, const CSize& size) {
    CString reason;
    const std::shared_ptr<const DecodedPicture> mask = ReadStillImage(menu.mask, false, reason);
    Picture highlight(size);
    if (!mask || !mask->Write(highlight.bytes.data(), size.cx * 4, 4, size)) {
        throw DiscFailure{reason};
    }
    const std::array lit{GetRValue(menu.highlight), GetGValue(menu.highlight), GetBValue(menu.highlight),
                         static_cast<BYTE>(std::clamp(menu.highlightPercent, 0, 100) * 255 / 100)};
    for (auto pixel = highlight.bytes.begin(); pixel != highlight.bytes.end(); pixel += 4) {
        const bool isBlue = pixel[0] > 127 && pixel[2] < 128;
        std::ranges::copy(isBlue ? lit : std::array<BYTE, 4>{}, pixel);
    }
    return highlight;
}

// On an old television a wide picture gets bars above and below; the highlight must follow it there.
struct Shape {
    bool hasBars;

    int Move(int y, int height) const { return hasBars ? y * 3 / 4 + height / 8 : y; }
    Picture Fit(const Picture& picture) const {
        if (!hasBars) {
            return picture;
        }
        Picture fitted(picture.size);
        const std::size_t rowBytes = picture.GetRowBytes(), height = static_cast<std::size_t>(picture.size.cy);
        for (std::size_t y = 0; y < height * 3 / 4; ++y) {
            std::copy_n(&picture.bytes[y * 4 / 3 * rowBytes], rowBytes, &fitted.bytes[(y + height / 8) * rowBytes]);
        }
        return fitted;
    }
};

// As PNG, which spumux wants.
class PngFile : CFile {
public:
    explicit PngFile(const CString& path) : CFile(path, modeCreate | modeWrite) { Write("\x89PNG\r\n\x1A\n", 8); }

    void Save(const Picture& picture) {
        constexpr BYTE EightBits = 8, WithAlpha = 6;
        std::vector<BYTE> head = Number(static_cast<DWORD>(picture.size.cx));
        std::ranges::copy(Number(static_cast<DWORD>(picture.size.cy)), std::back_inserter(head));
        head.insert(head.end(), {EightBits, WithAlpha, 0, 0, 0});
        AddChunk("IHDR", head);

        std::vector<BYTE> rows;
        for (std::size_t at = 0; at < picture.bytes.size(); at += picture.GetRowBytes()) {
            rows.push_back(0); // as it is
            rows.insert(rows.end(), &picture.bytes[at], &picture.bytes[at] + picture.GetRowBytes());
        }
        uLongf size = compressBound(rows.size());
        std::vector<BYTE> packed(size);
        compress(packed.data(), &size, rows.data(), rows.size());
        packed.resize(size);
        AddChunk("IDAT", packed);
        AddChunk("IEND", {});
        Close();
    }

private:
    static std::vector<BYTE> Number(DWORD value) {
        return {static_cast<BYTE>(value >> 24), static_cast<BYTE>(value >> 16), static_cast<BYTE>(value >> 8),
                static_cast<BYTE>(value)};
    }
    void AddChunk(const char* name, const std::vector<BYTE>& data) {
        std::vector<BYTE> chunk(name, name + 4);
        chunk.insert(chunk.end(), data.begin(), data.end());
        Write(Number(static_cast<DWORD>(data.size())).data(), 4);
        Write(chunk.data(), static_cast<UINT>(chunk.size()));
        Write(Number(static_cast<DWORD>(crc32(0, chunk.data(), static_cast<uInt>(chunk.size())))).data(), 4);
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
        const std::array<int, 4>& given = buttons[static_cast<std::size_t>(i)].neighbours;
        const auto getNext = [&](Key key) {
            const int next = given[static_cast<std::size_t>(key)];
            return next >= 0 && next < static_cast<int>(buttons.size()) ? next : FindNeighbour(buttons, i, key);
        };
        text.AppendFormat(u"up=\"b%d\" down=\"b%d\" left=\"b%d\" right=\"b%d\"/>\n", getNext(Key::Up),
                          getNext(Key::Down), getNext(Key::Left), getNext(Key::Right));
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
    const Picture highlight = MakeHighlight(menu, size);
    for (const bool hasBars : {false, true}) {
        if (hasBars && !project.isWidescreen) {
            break;
        }
        const Shape shape{hasBars};
        PngFile(work.GetPath(u"lit.png")).Save(shape.Fit(highlight));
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
            throw DiscFailure{Translated(u"The buttons of a menu could not be written.")};
        }
        DeleteFileW(without);
        MoveFileW(with, without);
    }
}
