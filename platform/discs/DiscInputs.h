#pragma once

// Inside this folder: what programs that put a disc together read. Films and the pages of menus are film0.mpg,
// film1.mpg, menu0.mpg and so on, and no name or text of the user gets into what describes the disc.

#include "platform/discs/DiscTask.h"

class DiscInputs {
public:
    DiscInputs(const OrvanBurnAS::CDiscProject& project, DiscTask& task); // makes the pages

    // Runs it beside these files, with the description in disc.xml.
    void Author(ChildCommand command, const CString& description, DiscTask& task,
                const std::function<void(const CString&)>& onLine) const;

private:
    void Link(const CString& name, const CString& path) const;

    const TemporaryFolder m_pages; // these may be large
    const TemporaryFolder m_links; // elsewhere, since the disk with the scratch folder may know no links
};
