#pragma once

// The templates that come with the program. Films keep their names, so these never change.

#include "engine/exporting/ExportFileTypes.h"

namespace OrvanAV {

std::unique_ptr<CMediaTemplates> CreateShippedTemplates(const CExportFileTypeInfo& type);

// Keeps the film's size, rate and sound. Null when files of the type cannot have them.
std::unique_ptr<CMediaTemplate> CreateProjectTemplate(const CExportFileTypeInfo& type, const CVideoStreamInfo& video,
                                                      const CAudioStreamInfo& audio);

} // namespace OrvanAV
