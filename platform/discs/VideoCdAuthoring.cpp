// vcdxbuild does the work. It reads what the disc is to be from an XML file.

#include "platform/discs/VideoCdAuthoring.h"

#include "platform/base/Path.h"
#include "platform/base/Translation.h"
#include "platform/common/FileName.h"
#include "platform/common/ReadWhole.h"
#include "platform/discs/DiscInputs.h"
#include "platform/discs/MenuButtons.h"

#include <algorithm>
#include <array>
#include <numeric>

using namespace OrvanBurnAS;

namespace {

// Only these letters are allowed.
CString MakeVolumeName(const CString& label, int most) {
    CString name = label.Left(most).MakeUpper();
    for (int i = 0; i < name.GetLength(); ++i) {
        if (const char16_t letter = name[i];
            !(letter >= u'A' && letter <= u'Z') && !(letter >= u'0' && letter <= u'9')) {
            name.SetAt(i, u'_');
        }
    }
    return name;
}

// --- What the disc does ----------------------------------------------------------------------------------------------
// Players know lists: of a menu, and one for each chapter, which plays from there to the end of the film.
CString GetListId(const CDiscLink& link) {
    CString id = u"end";
    if (link.kind == CDiscLink::Menu) {
        id.Format(u"menu%d", link.index);
    } else if (link.kind == CDiscLink::Movie) {
        id.Format(u"film%d-%d", link.index, link.chapter);
    }
    return id;
}

CString DescribeFilmStream(const CDiscMovie& movie, int index) {
    CString film;
    film.Format(u"<sequence-item src=\"film%d.mpg\" id=\"stream%d-0\">", index, index);
    for (std::size_t i = 0; i < movie.chapters.size(); ++i) {
        film.AppendFormat(u"<entry id=\"stream%d-%d\">%.3f</entry>", index, i + 1, movie.chapters[i]);
    }
    return film + u"</sequence-item>\n";
}

CString DescribeChapter(const CDiscMovie& movie, int index, int chapter) {
    const CString next = GetListId(movie.next);
    CString list;
    list.Format(u"<playlist id=\"%s\"><next ref=\"%s\"/><return ref=\"%s\"/><wait>0</wait>"
                u"<play-item ref=\"stream%d-%d\"/></playlist>\n",
                GetListId({CDiscLink::Movie, index, chapter}), next, next, index, chapter);
    return list;
}

// Buttons that lead to films have the numbers from 1; a player has keys for the other pages.
CString DescribeMenu(const CDiscProject& project, int index) {
    CString keys, numbers;
    const auto addKey = [&keys](const char16_t* key, int page) {
        keys.AppendFormat(u"<%s ref=\"menu%d\"/>", key, page);
    };
    if (index > 0) {
        addKey(u"prev", index - 1);
    }
    if (index + 1 < static_cast<int>(project.menus.size())) {
        addKey(u"next", index + 1);
    }
    addKey(u"return", 0);
    for (const CDiscButton& button : GetRealButtons(project.menus[static_cast<std::size_t>(index)])) {
        if (button.link.kind == CDiscLink::Movie) {
            numbers += u"<select ref=\"" + GetListId(button.link) + u"\"/>";
        }
    }
    CString menu;
    menu.Format(u"<selection id=\"menu%d\"><bsn>1</bsn>%s<wait>-1</wait><loop jump-timing=\"immediate\">0</loop>"
                u"<play-item ref=\"page%d\"/>%s</selection>\n",
                index, keys, index, numbers);
    return menu;
}

CString Describe(const CDiscProject& project) {
    CString pages, streams;
    std::vector<CString> lists;
    for (int i = 0; i < static_cast<int>(project.menus.size()); ++i) {
        pages.AppendFormat(u"<segment-item src=\"menu%d.mpg\" id=\"page%d\"/>\n", i, i);
        lists.push_back(DescribeMenu(project, i));
    }
    for (int i = 0; i < static_cast<int>(project.movies.size()); ++i) {
        const CDiscMovie& movie = project.movies[static_cast<std::size_t>(i)];
        streams += DescribeFilmStream(movie, i);
        for (int chapter = 0; chapter <= static_cast<int>(movie.chapters.size()); ++chapter) {
            lists.push_back(DescribeChapter(movie, i, chapter));
        }
    }
    // A player begins with the list that stands first.
    const CString first = u" id=\"" + GetListId(project.first) + u"\"";
    std::ranges::stable_partition(lists, [&](const CString& list) { return list.Find(first) >= 0; });
    if (!pages.IsEmpty()) {
        pages = u"<segment-items>\n" + pages + u"</segment-items>\n";
    }
    // Where nothing leads anywhere, players go through the chapters by themselves with the keys "Next" and "Previous".
    CString playback;
    if (project.first.kind == CDiscLink::Menu || project.movies.back().next.kind != CDiscLink::None) {
        playback =
            std::accumulate(lists.begin(), lists.end(), CString(u"<pbc>\n")) + u"<endlist id=\"end\"/>\n</pbc>\n";
    }
    CString disc;
    disc.FormatMessage(u"<?xml version=\"1.0\"?>\n<!DOCTYPE videocd PUBLIC \"-//GNU//DTD VideoCD//EN\" "
                       u"\"http://www.gnu.org/software/vcdimager/videocd.dtd\">\n<videocd "
                       u"xmlns=\"http://www.gnu.org/software/vcdimager/1.0/\" "
                       u"class=\"vcd\" version=\"2.0\">\n<info><album-id>%1</album-id>"
                       u"<volume-count>1</volume-count><volume-number>1</volume-number></info>\n"
                       u"<pvd><volume-id>%2</volume-id></pvd>\n%3<sequence-items>\n%4</sequence-items>\n%5</videocd>\n",
                       MakeVolumeName(project.label, 16), MakeVolumeName(project.label, 32), pages, streams, playback);
    return disc;
}

} // namespace

void AuthorVideoCd(const CDiscProject& project, const DiscInputs& inputs, const CString& folder, DiscTask& task) {
    const TemporaryFolder work(project.scratchFolder);
    const CString image = OCFileName::Join(folder, videoCdImage), sheet = work.GetPath(videoCdSheet);
    // "#write[2/3]: 300/1270 (24%)", in sectors
    const auto listen = [&task](const CString& line) {
        if (const int done = line.Find(u"]: "), slash = line.Find(u'/', done);
            line.Find(u"#write") >= 0 && slash >= 0) {
            task.SetProgress(_wtof(line.Mid(done + 3)) / std::max(_wtof(line.Mid(slash + 1)), 1.0));
        }
    };
    inputs.Author(
        {.program = "vcdxbuild", .arguments = {"--progress", "-c", ToNative(sheet), "-b", ToNative(image), "disc.xml"}},
        Describe(project), task, listen);
    CopyCueSheet(sheet, OCFileName::Join(folder, videoCdSheet), videoCdImage);
}

// --- Cue sheets ------------------------------------------------------------------------------------------------------
CString GetCueSheetPath(const CString& imagePath) {
    return OCFileName::Join(OCFileName::GetPath(imagePath), OCFileName::GetTitle(imagePath) + u".cue");
}

// Puts the image's new name into the first line, which reads: FILE "disc.bin" BINARY
void CopyCueSheet(const CString& from, const CString& to, const CString& imageName) {
    CStdioFile source, target;
    source.OpenOrThrow(from, CFile::modeRead);
    target.OpenOrThrow(to, CFile::modeCreate | CFile::modeWrite);
    CString line;
    source.ReadString(line);
    target.WriteString(u"FILE \"" + imageName + u"\" BINARY\n");
    while (source.ReadString(line)) {
        // Chapters are no marks there: cdrdao stumbles over some, and players find them elsewhere.
        if (const CString mark = CString(line).Trim(); mark.Left(6) != u"INDEX " || _wtoi(mark.Mid(6)) < 2) {
            target.WriteString(line + u"\n");
        }
    }
    target.Close();
}

static bool IsCueSheetOf(const CString& imageName, const CString& path) {
    CStdioFile sheet;
    if (!sheet.Open(path, CFile::modeRead)) {
        return false;
    }
    CString line;
    int files = 0;
    for (bool isFirst = true; sheet.ReadString(line); isFirst = false) {
        files += line.Trim().Left(4).CompareNoCase(u"FILE") == 0;
        if (isFirst && line != u"FILE \"" + imageName + u"\" BINARY") {
            return false;
        }
    }
    return files == 1;
}

void CheckCueSheet(const CString& path, const CString& imageName) {
    if (!OCFileName::Exists(path)) {
        throw DiscFailure{FormatTranslated(u"This image can't be written without its cue sheet, \"%s\".", path)};
    }
    if (!IsCueSheetOf(imageName, path)) {
        throw DiscFailure{FormatTranslated(u"\"%s\" belongs to another image.", path)};
    }
}

CString OrvanBurnAS::FindForeignCueSheet(const CString& imagePath) {
    const CString sheet = GetCueSheetPath(imagePath);
    return OCFileName::Exists(sheet) && !IsCueSheetOf(OCFileName::GetFile(imagePath), sheet) ? sheet : CString();
}

// Its sectors are raw.
bool OrvanBurnAS::IsVideoCdImage(const CString& path) {
    std::array<BYTE, 12> start{}, mark{};
    mark.fill(0xFF);
    mark.front() = mark.back() = 0;
    CFile file;
    return file.Open(path, CFile::modeRead) && ReadWhole(file, start.data(), start.size()) && start == mark;
}
