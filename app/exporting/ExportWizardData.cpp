#include "app/exporting/ExportWizardData.h"

#include "app/document/KestravaDoc.h"
#include "app/exporting/FilmExport.h"
#include "app/exporting/Texts.h"
#include "engine/foundation/PictureUtilities.h"
#include "engine/templates/OptionIds.h"
#include "engine/templates/TemplateChoice.h"
#include "engine/templates/TemplateInterpreters.h"
#include "platform/windows/MessageBox.h"
#include "ui/program/AppAttributesMgr.h"

#include <algorithm>
#include <cmath>

using namespace OrvanAV;

namespace {

std::vector<const char16_t*> GetTypesOf(ExportKind kind) {
    switch (kind) {
    case ExportKind::File:
        return {u"AVI", u"MPG", u"WAV", u"WMV", u"WMA", u"MOV", u"MP4", u"PNG", u"STV"};
    case ExportKind::DVD:
    case ExportKind::VCD:
    case ExportKind::HDV:
        return {u"MPG"};
    case ExportKind::DV:
        return {u"AVI"};
    case ExportKind::Player:
        return {u"MP4"};
    case ExportKind::Sharing:
        return {u"WMV"};
    }
    return {};
}

} // namespace

CKVExportFileTypeFactory::CKVExportFileTypeFactory(ExportKind kind, CKestravaDoc& document)
    : CExportFileTypeFactoryXML(u"Export Plugins", *document.GetTimeline()->GetVideoMaster()->GetStreamInfo(),
                                *document.GetTimeline()->GetAudioMaster()->GetStreamInfo()),
      m_kind(kind), m_document(document) {
    for (const char16_t* const type : GetTypesOf(kind)) {
        AddFileType(type);
    }
}

CString CKVExportFileTypeFactory::GetSubType(const CString&) const {
    return m_kind == ExportKind::DV ? u"DV" : u"";
}

bool CKVExportFileTypeFactory::ValidatePathName() const {
    if (IsUsedByFilm(m_document, GetPathName())) {
        AfxMessageBox(Text_FileInUse, MB_OK | MB_ICONWARNING);
        return false;
    }
    return true;
}

std::unique_ptr<CKVExportFileTypeFactory> CreateFileTypeFactory(ExportKind kind, CKestravaDoc& document) {
    auto factory = std::make_unique<CKVExportFileTypeFactory>(kind, document);
    return factory->SelectFileType(0) ? std::move(factory) : nullptr;
}

double GetTelevisionRate(double filmRate) {
    constexpr double Pal = 25, Ntsc = 30'000 / 1'001.0;
    for (const double rate : {Pal, Ntsc}) {
        if (std::fabs(filmRate - rate) <= 0.001) {
            return rate;
        }
    }
    const CString local = GetAppAttributesMgr().GetString(u"Default Video Format");
    return local.CompareNoCase(u"NTSC") == 0 ? Ntsc : Pal;
}

bool SuitsKind(const CMediaTemplate& candidate, ExportKind kind) {
    const CMTBurningInfo mpeg = CMTBurningInfo::GetInfo(candidate);
    switch (kind) {
    case ExportKind::DVD:
        return mpeg.type == Mpeg_DVD;
    case ExportKind::VCD: // players know no wide pictures
        return mpeg.type == Mpeg_VCD && std::min(std::fabs(mpeg.pixelAspect - PixelAspect::Pal),
                                                 std::fabs(mpeg.pixelAspect - PixelAspect::Ntsc)) <= 0.001;
    case ExportKind::DV:
        return candidate.GetCategory() == u"DV";
    case ExportKind::HDV:
        return mpeg.type == Mpeg_HDV1 || mpeg.type == Mpeg_HDV2;
    case ExportKind::Player: {
        const std::int32_t type = ReadTemplate(candidate, CExportOptions::Mp4)->GetOr(GUID_OptionMP4Type, 0);
        return type == MP4_iPod || type == MP4_PSP;
    }
    default:
        return true;
    }
}

CExportFileType* ExportWizardData::GetFileType() const {
    return fileTypeFactory ? fileTypeFactory->GetCurrentFileType() : nullptr;
}

CExportTemplate* ExportWizardData::GetTemplate() const {
    return GetFileType() ? GetFileType()->GetCurrentTemplate() : nullptr;
}
