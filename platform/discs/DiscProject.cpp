#include "platform/discs/DiscProject.h"

namespace OrvanBurnAS {

std::optional<CQDIInfo> CQDIInfo::Read(const CString&) {
    return std::nullopt;
}

CDiscProject CQDIInfo::CreateProject(const CString& scratchFolder) const {
    CDiscProject project;
    project.type = type;
    project.format = format;
    project.isWidescreen = isWidescreen;
    project.label = name;
    project.scratchFolder = scratchFolder;
    project.readyFolder = folder;
    return project;
}

} // namespace OrvanBurnAS
