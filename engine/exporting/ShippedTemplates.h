#pragma once

// The templates that come with the program. Films keep their names, so names never change. All else may, and one more
// line is one more template: each start takes these as they are here, and the user's own beside them.

#include "engine/exporting/ExportFileTypes.h"

namespace OrvanAV {

std::unique_ptr<CMediaTemplates> CreateShippedTemplates(const CExportFileTypeInfo& type);

// Keeps the film's size, rate and sound. Null when files of the type cannot have them.
std::unique_ptr<CMediaTemplate> CreateProjectTemplate(const CExportFileTypeInfo& type, const CVideoStreamInfo& video,
                                                      const CAudioStreamInfo& audio);

} // namespace OrvanAV
