#include "platform/discs/DiscProject.h"

#include "platform/base/File.h"
#include "platform/base/Path.h"
#include "platform/common/FileName.h"
#include "platform/common/XMLUtils.h"

#include <pugixml.hpp>
#include <sstream>

namespace OrvanBurnAS {

namespace {

constexpr char RootName[] = "disc";
constexpr int FormatVersion = 1;

} // namespace

// It names no files, so that one from elsewhere can't point at any.
void CQDIInfo::Write(const CDiscProject& project, const CString& path) {
    pugi::xml_document document;
    pugi::xml_node root = document.append_child(RootName);
    root.append_attribute("version") = FormatVersion;
    OCXMLUtils::CAttributeMap map(root);
    map.SetString("name", project.label);
    map.SetString("type", project.type == ProjectType::DVD ? u"DVD" : u"VCD");
    map.SetString("format", project.format == TVFormat::PAL ? u"PAL" : u"NTSC");
    map.SetBool("widescreen", project.isWidescreen);
    std::ostringstream text;
    document.save(text);
    CFile file(path, CFile::modeCreate | CFile::modeWrite);
    file.Write(text.str().data(), static_cast<UINT>(text.str().size()));
    file.Close();
}

std::optional<CQDIInfo> CQDIInfo::Read(const CString& path) {
    pugi::xml_document document;
    if (!document.load_file(ToNative(path).c_str())) {
        return std::nullopt;
    }
    const OCXMLUtils::CAttributeMap map(document.document_element());
    if (!OCXMLUtils::ValidateNodeName(document.document_element(), RootName) ||
        map.GetLong("version") != FormatVersion) {
        return std::nullopt;
    }
    return CQDIInfo{.name = map.GetString("name"),
                    .type = map.GetString("type") == u"VCD" ? ProjectType::VCD : ProjectType::DVD,
                    .format = map.GetString("format") == u"NTSC" ? TVFormat::NTSC : TVFormat::PAL,
                    .isWidescreen = map.GetBool("widescreen"),
                    .folder = OCFileName::GetPath(FullPath(path))};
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
