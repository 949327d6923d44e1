// dvdauthor does the work. It reads what the disc is to be from an XML file, and would run a file name there that ends
// with "|" as a command.

#include "platform/discs/DvdAuthoring.h"

#include "platform/base/Path.h"
#include "platform/base/Translation.h"
#include "platform/discs/DiscInputs.h"
#include "platform/discs/MenuButtons.h"
#include "platform/discs/MenuStream.h"

using namespace OrvanBurnAS;

namespace {

// What a DVD can hold. dvdauthor itself writes more without a word, and players stumble over it.
constexpr std::size_t MostTitles = 99;
constexpr std::size_t MostChapters = 99; // of a title
constexpr std::size_t MostButtons = 36, MostWideButtons = 18;

void CheckLimits(const CDiscProject& project) {
    if (project.movies.empty()) {
        throw DiscFailure{Translated(u"There is no film for the disc.")};
    }
    if (project.movies.size() > MostTitles) {
        throw DiscFailure{Translated(u"A DVD can't have more than 99 films.")};
    }
    for (const CDiscMovie& movie : project.movies) {
        if (movie.chapters.size() + 1 > MostChapters) {
            throw DiscFailure{Translated(u"A film on a DVD can't have more than 99 chapters.")};
        }
    }
    const std::size_t most = project.isWidescreen ? MostWideButtons : MostButtons;
    for (const CDiscMenu& menu : project.menus) {
        if (GetRealButtons(menu).size() > most) {
            throw DiscFailure{FormatTranslated(u"A page of this menu can't have more than %d buttons.", most)};
        }
    }
}

// --- What the disc does ----------------------------------------------------------------------------------------------
// Titles, chapters and menus are counted from 1. The first menu only leads to the page in g1, where a player's key for
// the menu leads too: the one that was seen last. A film that has ended may lead to another.
CString MakeJump(const CDiscLink& link) {
    CString jump;
    if (link.kind == CDiscLink::Movie) {
        jump.Format(u"jump title %d", link.index + 1);
        if (link.chapter > 0) {
            jump.AppendFormat(u" chapter %d", link.chapter + 1);
        }
        jump += u';';
    } else if (link.kind == CDiscLink::Menu) {
        jump.Format(u"jump menu %d;", link.index + 2);
    }
    return jump;
}

constexpr char16_t ChooseFirst[] = u"button=1024; ";

CString DescribeStart(const CDiscProject& project) {
    if (project.menus.empty()) {
        return u"<vmgm><fpc>" + MakeJump(project.first) + u"</fpc></vmgm>\n";
    }
    const CString toMenu = u"jump titleset 1 menu entry root;";
    CString start = toMenu;
    if (project.first.kind == CDiscLink::Movie) {
        start.Format(u"g1=%d; %s", project.movies[static_cast<std::size_t>(project.first.index)].next.index,
                     MakeJump(project.first));
    }
    return u"<vmgm><fpc>" + start + u"</fpc>\n<menus><pgc entry=\"title\"><pre>" + ChooseFirst + u"g1=0; " + toMenu +
           u"</pre></pgc></menus></vmgm>\n";
}

// Players keep the number of the chosen button, and on another page that is another one: there the first is chosen.
CString MakePress(const CDiscLink& link) {
    return link.kind == CDiscLink::Menu ? CString(u"{ ") + ChooseFirst + MakeJump(link) + u" }" : MakeJump(link);
}

CString DescribePage(const CDiscMenu& menu, std::size_t index) {
    const bool isStill = !menu.draw && menu.audio.IsEmpty();
    CString page;
    page.Format(u"<pgc><pre>g1=%d;</pre><vob file=\"menu%d.mpg\"%s/>\n", index, index,
                isStill ? u" pause=\"inf\"" : u"");
    const std::vector<CDiscButton> buttons = GetRealButtons(menu);
    for (std::size_t i = 0; i < buttons.size(); ++i) {
        page.AppendFormat(u"<button name=\"b%d\">%s</button>\n", i, MakePress(buttons[i].link));
    }
    return page + (isStill ? u"</pgc>\n" : u"<post>jump cell 1;</post></pgc>\n"); // the chosen button stays chosen
}

CString DescribeMenus(const CDiscProject& project, const CString& format) {
    CString choice, pages;
    for (std::size_t i = 0; i < project.menus.size(); ++i) {
        choice.AppendFormat(i == 0 ? u"" : u"if (g1 eq %d) jump menu %d; ", i, i + 2);
        pages += DescribePage(project.menus[i], i);
    }
    const CString pictures = project.isWidescreen
                                 ? u" aspect=\"16:9\" widescreen=\"nopanscan\"/>\n<subpicture><stream id=\"0\" "
                                   u"mode=\"widescreen\"/><stream id=\"1\" mode=\"letterbox\"/></subpicture>\n"
                                 : u" aspect=\"4:3\"/>\n";
    return u"<menus><video format=\"" + format + u"\"" + pictures + u"<pgc entry=\"root\"><pre>" + choice +
           u"jump menu 2;</pre></pgc>\n" + pages + u"</menus>\n";
}

CString DescribeFilm(const CDiscMovie& movie, std::size_t index, double frameRate) {
    CString after = MakeJump(movie.next);
    if (movie.next.kind == CDiscLink::Menu) {
        after.Format(u"if (g1 ne %d) %sg1=%d; call menu entry root;", movie.next.index, ChooseFirst, movie.next.index);
    }
    CString chapters = u"0";
    for (const double seconds : movie.chapters) { // in the middle of their first picture: a moment earlier is another's
        chapters.AppendFormat(u",%.3f", seconds + 0.5 / frameRate);
    }
    CString film;
    film.Format(u"<pgc><vob file=\"film%d.mpg\" chapters=\"%s\"/>", index, chapters);
    return film + (after.IsEmpty() ? CString() : u"<post>" + after + u"</post>") + u"</pgc>\n";
}

CString Describe(const CDiscProject& project) {
    const CString format = project.format == TVFormat::PAL ? u"pal" : u"ntsc";
    CString films;
    for (std::size_t i = 0; i < project.movies.size(); ++i) {
        films += DescribeFilm(project.movies[i], i, DiscStreamFormat(project).frameRate);
    }
    CString disc; // what the streams themselves tell, dvdauthor finds there
    disc.FormatMessage(u"<dvdauthor format=\"%1\">\n%2<titleset>%3<titles>\n"
                       u"<video format=\"%1\" aspect=\"%4\"/>\n%5</titles></titleset>\n</dvdauthor>\n",
                       format, DescribeStart(project),
                       project.menus.empty() ? CString() : DescribeMenus(project, format),
                       project.isWidescreen ? u"16:9" : u"4:3", films);
    return disc;
}

// --- Its work --------------------------------------------------------------------------------------------------------
// After the menus, which are small, it copies the films, then goes through the copy again:
//   STAT: Processing film0.mpg...
//   STAT: VOBU 529 at 250MB, 1 PGCs
//   STAT: fixing VOBU at 250MB (529/1024, 51%)
class Progress {
public:
    Progress(const CDiscProject& project, DiscTask& task) : m_task(task) {
        for (const CDiscMovie& movie : project.movies) {
            CFileStatus status;
            CFile::GetStatus(movie.path, status);
            m_megabytes += static_cast<double>(status.m_size) / (1 << 20);
        }
    }

    void operator()(const CString& line) {
        constexpr double CopyShare = 0.7;
        m_hasFilms |= line.Find(u"Processing film") >= 0;
        if (!m_hasFilms) {
            m_task.SetProgress(0);
        } else if (const int percent = line.Find(u", "); line.Find(u"fixing VOBU") >= 0 && percent >= 0) {
            m_task.SetProgress(CopyShare + (1 - CopyShare) * _wtoi(line.Mid(percent + 2)) / 100);
        } else if (const int place = line.Find(u" at "); line.Find(u"STAT: VOBU") >= 0 && place >= 0) {
            m_task.SetProgress(CopyShare * _wtoi(line.Mid(place + 4)) / m_megabytes);
        }
    }

private:
    DiscTask& m_task;
    double m_megabytes = 1;
    bool m_hasFilms = false;
};

} // namespace

void AuthorDvd(const CDiscProject& project, const DiscInputs& inputs, const CString& folder, DiscTask& task) {
    CheckLimits(project);
    inputs.Author({.program = "dvdauthor", .arguments = {"-o", ToNative(folder), "-x", "disc.xml"}}, Describe(project),
                  task, Progress(project, task));
}
