#pragma once

// What has been chosen so far in the export wizard, which all its pages share.

#include "app/document/ExportRecord.h"
#include "engine/exporting/ExportFileTypes.h"

#include <set>

class CKestravaDoc;

enum class ExportKind : std::int32_t { File, DVD, VCD, DV, HDV, Player, Sharing };

// The types of files of one kind of export.
class CKVExportFileTypeFactory : public OrvanAV::CExportFileTypeFactoryXML {
public:
    CKVExportFileTypeFactory(ExportKind kind, CKestravaDoc& document);
    bool ValidatePathName() const override; // the project and its media are never overwritten

private:
    CString GetSubType(const CString& type) const override;

    const ExportKind m_kind;
    CKestravaDoc& m_document;
};

// With its first type selected; null when the kind has none.
std::unique_ptr<CKVExportFileTypeFactory> CreateFileTypeFactory(ExportKind kind, CKestravaDoc& document);

// Of the two that television shows, 25 or 29.97, where that is also the film's. Else the one of the user's country:
// players in many countries know only that.
double GetTelevisionRate(double filmRate);

bool SuitsKind(const OrvanAV::CMediaTemplate& candidate, ExportKind kind);

struct ExportWizardData {
    OrvanAV::CTRange GetExportRange() const { return useSelectedRange ? selectedRange : wholeRange; }
    bool IsFileExport() const { return exportKind == ExportKind::File; }
    bool IsForTelevision() const { return exportKind >= ExportKind::DVD && exportKind <= ExportKind::HDV; }
    // Either may be null.
    OrvanAV::CExportFileType* GetFileType() const;
    OrvanAV::CExportTemplate* GetTemplate() const;

    std::unique_ptr<CKVExportFileTypeFactory> fileTypeFactory;
    OrvanAV::CTRange selectedRange; // between the markers; all when there are none
    OrvanAV::CTRange wholeRange;
    bool useSelectedRange = false;
    OrvanAV::CTDur longest; // that can be exported; 0: any
    CString title;          // of the film, for players that show it
    ExportKind exportKind = ExportKind::File;
    ExportRecord record;
    std::set<CString> acceptedMissing; // media that the user can do without
};
