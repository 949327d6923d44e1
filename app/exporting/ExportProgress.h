#pragma once

// One export of the open film, with a window that shows how far it is.

#include "engine/exporting/ExportFile.h"

class CKestravaDoc;

// True when the file is complete. False when it was given up or failed; the user has been told why.
bool ExportFilm(CKestravaDoc& document, OrvanAV::CExportConfig& config, const CString& path,
                const OrvanAV::CTRange& range, int quality);
