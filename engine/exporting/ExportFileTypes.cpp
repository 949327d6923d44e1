#include "engine/exporting/ExportFileTypes.h"

#include "engine/exporting/ShippedTemplates.h"
#include "engine/templates/CodecTables.h"
#include "engine/templates/OptionIds.h"
#include "engine/templates/TemplateChoice.h"
#include "platform/base/Translation.h"
#include "platform/common/AppUserFile.h"

#include <algorithm>

namespace OrvanAV {

namespace {

using ByIndex = CMediaTemplateVisitorGetTemplateFromIndex;
using ByName = CMediaTemplateVisitorGetTemplateFromName;

constexpr CExportFileTypeInfo FileTypes[] = {
    {u"AVI", ListText(u"AVI - for other editors and DV cameras"), CExportOptions::Avi},
    {u"MPG", ListText(u"MPEG - for discs and televisions"), CExportOptions::Mpeg},
    {u"WAV", ListText(u"WAV - sound only"), CExportOptions::Wav},
    {u"WMV", ListText(u"Windows Media Video"), CExportOptions::WindowsMediaVideo},
    {u"WMA", ListText(u"Windows Media Audio - sound only"), CExportOptions::WindowsMediaVideo},
    {u"MOV", ListText(u"QuickTime - for other editors"), CExportOptions::QuickTime},
    {u"PNG", ListText(u"PNG - a picture of each frame"), CExportOptions::ImageList},
    {u"STV", ListText(u"STV - pictures with their transparency, in one file"), CExportOptions::ImageList},
    {u"MP4", ListText(u"MP4 - for the web, players and telephones"), CExportOptions::Mp4},
};

CString XmlOf(const CMediaTemplate& mediaTemplate) {
    CString xml;
    mediaTemplate.SaveAsXmlString(xml);
    return xml;
}

} // namespace

const CExportFileTypeInfo* CExportFileTypeInfo::Find(const CString& type) {
    const auto found = std::ranges::find_if(
        FileTypes, [&](const CExportFileTypeInfo& info) { return type.CompareNoCase(info.GetType()) == 0; });
    return found == std::end(FileTypes) ? nullptr : found;
}

// --- CExportFileType -------------------------------------------------------------------------------------------------
void CExportFileType::Init(const CString& subType) {
    m_subType = subType;
    m_templates.LoadTemplates(m_xmlPath, CreateShippedTemplates(m_info));
}

void CExportFileType::SetFilm(const CVideoStreamInfo& video, const CAudioStreamInfo& audio) {
    m_filmFields = video.GetInterlacingType();
    GetTemplates().Add1stChild(CreateProjectTemplate(m_info, video, audio).release());
}

int CExportFileType::GetCount() const {
    return CMediaTemplateVisitorGetTemplateCount::StaticGetCount(m_templates.GetMediaTemplates(), m_subType);
}

const CMediaTemplate* CExportFileType::GetTemplate(int index) const {
    return index == GetCount() ? m_temporary.get()
                               : ByIndex::StaticGetTemplate(m_templates.GetMediaTemplates(), index, m_subType);
}

int CExportFileType::IndexOf(const CMediaTemplate* own) const {
    if (own && own == m_temporary.get()) {
        return GetCount();
    }
    return CMediaTemplateVisitorGetIndexFromTemplate::StaticGetTemplate(m_templates.GetMediaTemplates(), own,
                                                                        m_subType);
}

int CExportFileType::GetTemplateIndex(const CString& name) const {
    return IndexOf(ByName::StaticGetTemplate(m_templates.GetMediaTemplates(), name, m_subType));
}

int CExportFileType::FindNearestTemplateIndex(const CVideoStreamInfo& video, const CAudioStreamInfo& audio) const {
    CMTStreamInfoMatch match;
    match.SetCategory(m_subType);
    return std::max(IndexOf(match.MatchTemplate(m_templates.GetMediaTemplates(), video, audio, nullptr, false)), 0);
}

// One that comes with the program is the same whatever it says by now.
int CExportFileType::FindOrCreateTemporaryTemplate(const CMediaTemplate& wanted) {
    const int index = GetTemplateIndex(wanted.GetName());
    const CMediaTemplate* const own = GetTemplate(index);
    if (own && (wanted.IsCustomTemplate() ? XmlOf(*own) == XmlOf(wanted) : !own->IsCustomTemplate())) {
        return index;
    }
    Deselect(m_temporary.get());
    m_temporary = wanted.Clone();
    return GetCount();
}

CExportTemplate* CExportFileType::SelectExporter(int index) {
    m_selected = GetTemplate(index);
    m_current = m_selected ? CreateExporter(*m_selected) : nullptr;
    return m_current.get();
}

CExportTemplate* CExportFileType::SelectExporterFromTemplate(const CMediaTemplate* own) {
    return SelectExporter(IndexOf(own));
}

void CExportFileType::Deselect(const CMediaTemplate* gone) {
    if (gone == m_selected) {
        SelectExporter(-1);
    }
}

// Discs have their fields in either order. In the film's own they lose nothing, and are exported faster.
std::unique_ptr<CExportTemplate> CExportFileType::CreateExporter(const CMediaTemplate& mediaTemplate) const {
    auto made = std::make_unique<CExportTemplate>(mediaTemplate, m_info.GetOptionsType(), m_info.GetFileExtension());
    CExportOptions& options = *made->GetExportConfig()->GetExportOptions();
    const std::int32_t type = options.GetOr<std::int32_t>(GUID_OptionMpgType, Mpeg_1);
    if (!mediaTemplate.IsCustomTemplate() && (type == Mpeg_SVCD || type == Mpeg_DVD) &&
        m_filmFields != Interlace_None) {
        options.Set(GUID_OptionInterlacing, std::int32_t{m_filmFields});
        made->TakeOverOptions();
    }
    return made;
}

void CExportFileType::ModifyTemplate(CMediaTemplate& copy) const {
    if (!copy.IsCustomTemplate()) {
        copy.SetGenericTemplate(copy.GetName());
        copy.SetCustomTemplate(true);
    }
}

int CExportFileType::ReplaceTemplate(const CMediaTemplate& changed, CMediaTemplateObject* folder) {
    Deselect(ByName::StaticGetTemplate(&GetTemplates(), changed.GetName()));
    CMediaTemplate* const placed = GetTemplates().ReplaceTemplate(changed.Clone(), folder);
    m_templates.CommitChanges(placed);
    return IndexOf(placed);
}

bool CExportFileType::DeleteTemplate(int index) {
    Deselect(GetTemplate(index));
    if (index == GetCount()) {
        return std::exchange(m_temporary, nullptr) != nullptr;
    }
    return m_templates.DeleteTemplate(ByIndex::StaticGetTemplate(&GetTemplates(), index, m_subType));
}

bool CExportFileType::SaveTemplates() {
    return m_templates.SaveTemplates(m_xmlPath);
}

// --- CExportFileTypeFactoryXML ---------------------------------------------------------------------------------------
void CExportFileTypeFactoryXML::AddFileType(const CString& type) {
    if (const CExportFileTypeInfo* const info = CExportFileTypeInfo::Find(type)) {
        m_types.push_back(info);
    }
}

int CExportFileTypeFactoryXML::FindFileType(const CString& type) const {
    const auto found = std::ranges::find(m_types, CExportFileTypeInfo::Find(type));
    return found == m_types.end() ? -1 : static_cast<int>(found - m_types.begin());
}

CString CExportFileTypeFactoryXML::GetXMLPathName(int index) const {
    CString path;
    OCAppUserFile::Instance().GetUserRegFile(m_folder, GetFileTypeInfo(index).GetType(), path);
    return path;
}

std::unique_ptr<CExportFileType> CExportFileTypeFactoryXML::CreateFileType(int index) const {
    if (index < 0 || index >= GetFileTypeCount()) {
        return nullptr;
    }
    auto type = std::make_unique<CExportFileType>(GetFileTypeInfo(index), GetXMLPathName(index));
    type->Init(GetSubType(GetFileTypeInfo(index).GetType()));
    type->SetFilm(m_video, m_audio);
    return type;
}

CExportFileType* CExportFileTypeFactoryXML::SelectFileType(int index) {
    m_current = CreateFileType(index);
    m_currentIndex = m_current ? index : -1;
    return m_current.get();
}

} // namespace OrvanAV
