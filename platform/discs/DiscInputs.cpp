#include "platform/discs/DiscInputs.h"

#include "platform/base/Path.h"
#include "platform/base/Translation.h"
#include "platform/discs/MenuButtons.h"
#include "platform/discs/MenuStream.h"

#include <unistd.h>
#include <utility>

using namespace OrvanBurnAS;

namespace {

CString Numbered(const char16_t* pattern, std::size_t number) {
    CString name;
    name.Format(pattern, number);
    return name;
}

} // namespace

DiscInputs::DiscInputs(const CDiscProject& project, DiscTask& task)
    : m_pages(project.scratchFolder), m_links(GetTempPathW()) {
    const DiscStreamFormat format(project);
    for (std::size_t i = 0; i < project.menus.size(); ++i) {
        const CString name = Numbered(u"menu%d.mpg", i);
        CDiscMenu menu = project.menus[i];
        if (menu.draw) {
            menu.draw = [&task, draw = menu.draw](double seconds, BYTE* pixels) {
                return task.AskOwner([&] { return draw(seconds, pixels); });
            };
        }
        WriteMenuStream(menu, format, m_pages.GetPath(name), [&, i](double share) {
            task.SetProgress((static_cast<double>(i) + share) / static_cast<double>(project.menus.size()));
        });
        if (format.isDVD) {
            AddButtons(project.menus[i], project, m_pages, name, task);
        }
        Link(name, m_pages.GetPath(name));
    }
    for (std::size_t i = 0; i < project.movies.size(); ++i) {
        Link(Numbered(u"film%d.mpg", i), project.movies[i].path);
    }
}

void DiscInputs::Link(const CString& name, const CString& path) const {
    if (symlink(ToNative(FullPath(path)).c_str(), ToNative(m_links.GetPath(name)).c_str()) != 0) {
        throw DiscFailure{FormatTranslated(u"No link can be made in the folder \"%s\".", m_links.GetPath())};
    }
}

void DiscInputs::Author(ChildCommand command, const CString& description, DiscTask& task,
                        const std::function<void(const CString&)>& onLine) const {
    CStdioFile file;
    file.OpenOrThrow(m_links.GetPath(u"disc.xml"), CFile::modeCreate | CFile::modeWrite);
    file.WriteString(description);
    file.Close();
    command.folder = m_links.GetPath();
    task.Run(command, onLine);
}
