// dvdauthor does the work. It reads what the disc is to be from an XML file, in which no name or text of the user
// stands: a file name that ends with "|" would be run as a command.

#include "platform/discs/DvdAuthoring.h"

#include "platform/base/Path.h"

#include <unistd.h>

using namespace OrvanBurnAS;

namespace {

// What a DVD can hold. dvdauthor itself writes more without a word, and players stumble over it.
constexpr std::size_t mostTitles = 99;
constexpr std::size_t mostChapters = 99; // of a title

void CheckLimits(const CDiscProject& project) {
    if (project.movies.empty()) {
        throw DiscFailure{u"There is no film for the disc."};
    }
    if (project.movies.size() > mostTitles) {
        throw DiscFailure{u"A DVD can't have more than 99 films."};
    }
    for (const CDiscMovie& movie : project.movies) {
        if (movie.chapters.size() + 1 > mostChapters) {
            throw DiscFailure{u"A film on a DVD can't have more than 99 chapters."};
        }
    }
}

// Links to the films, by names of our own.
void LinkFilms(const CDiscProject& project, const TemporaryFolder& work) {
    for (std::size_t i = 0; i < project.movies.size(); ++i) {
        CString name;
        name.Format(u"film%d.mpg", i);
        if (symlink(ToNative(FullPath(project.movies[i].path)).c_str(), ToNative(work.GetPath(name)).c_str()) != 0) {
            throw DiscFailure{u"No link can be made in the folder \"" + work.GetPath() + u"\"."};
        }
    }
}

// Titles and chapters are counted from 1.
CString MakeJump(const CDiscLink& link) {
    CString jump;
    if (link.kind == CDiscLink::Movie) {
        jump.Format(u"jump title %d", link.index + 1);
        if (link.chapter > 0) {
            jump.AppendFormat(u" chapter %d", link.chapter + 1);
        }
        jump += u';';
    }
    return jump;
}

CString DescribeFilm(const CDiscMovie& movie, int index) {
    CString chapters = u"0";
    for (const double seconds : movie.chapters) {
        chapters.AppendFormat(u",%.3f", seconds);
    }
    CString film;
    film.Format(u"<pgc><vob file=\"film%d.mpg\" chapters=\"%s\"/>", index, chapters);
    if (const CString next = MakeJump(movie.next); !next.IsEmpty()) {
        film += u"<post>" + next + u"</post>";
    }
    return film + u"</pgc>\n";
}

CString Describe(const CDiscProject& project) {
    const CString format = project.format == TVFormat::PAL ? u"pal" : u"ntsc";
    CString films;
    for (std::size_t i = 0; i < project.movies.size(); ++i) {
        films += DescribeFilm(project.movies[i], static_cast<int>(i));
    }
    CString disc; // what the streams themselves tell, dvdauthor finds there
    disc.FormatMessage(u"<dvdauthor format=\"%1\">\n<vmgm><fpc>%2</fpc></vmgm>\n<titleset><titles>\n"
                       u"<video format=\"%1\" aspect=\"%3\"/>\n%4</titles></titleset>\n</dvdauthor>\n",
                       format, MakeJump(project.first), project.isWidescreen ? u"16:9" : u"4:3", films);
    return disc;
}

// It copies the films, then goes through the copy again:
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
        constexpr double copyShare = 0.7;
        if (const int percent = line.Find(u", "); line.Find(u"fixing VOBU") >= 0 && percent >= 0) {
            m_task.SetProgress(copyShare + (1 - copyShare) * _wtoi(line.Mid(percent + 2)) / 100);
        } else if (const int place = line.Find(u" at "); line.Find(u"STAT: VOBU") >= 0 && place >= 0) {
            m_task.SetProgress(copyShare * _wtoi(line.Mid(place + 4)) / m_megabytes);
        }
    }

private:
    DiscTask& m_task;
    double m_megabytes = 1;
};

} // namespace

void AuthorDvd(const CDiscProject& project, const CString& folder, DiscTask& task) {
    CheckLimits(project);
    const TemporaryFolder work(GetTempPathW()); // not the scratch folder: its disk may know no links
    LinkFilms(project, work);
    CStdioFile description;
    description.OpenOrThrow(work.GetPath(u"disc.xml"), CFile::modeCreate | CFile::modeWrite);
    description.WriteString(Describe(project));
    description.Close();
    task.Run(
        {.program = "dvdauthor", .arguments = {"-o", ToNative(folder), "-x", "disc.xml"}, .folder = work.GetPath()},
        Progress(project, task));
}
