#pragma once

// The types of files that films are exported to, and for each the templates that come with the program.

#include "engine/foundation/StreamInfo.h"
#include "engine/templates/MediaTemplates.h"

#include <span>

namespace OrvanAV {

struct ExportFileType {
    const char16_t* type; // in templates and films
    const char16_t* description;
    const char16_t* extension;
    CExportOptions::FileType options;
};
std::span<const ExportFileType> GetExportFileTypes();
const ExportFileType* FindExportFileType(const CString& type); // null: there is none

struct TemplateFolder {
    CString name;
    std::vector<CMediaTemplate> templates;
};
std::vector<TemplateFolder> GetBuiltInTemplates(const ExportFileType& type);

// A template that keeps the film's size, rate and sound, for files that can have any.
CMediaTemplate MakeTemplateFor(const ExportFileType& type, const CVideoStreamInfo& film, const CAudioStreamInfo& sound);

} // namespace OrvanAV
