#pragma once

// Named formats of projects: the frame, the frame rate and the sampling rate. The program brings some; once the user
// changes them, they are read from a file of the user's.

#include "engine/foundation/StreamInfo.h"
#include "engine/templates/PersistentTemplates.h"

struct Film;

// False: the file is damaged. It is set aside then, and the program's own take its place.
bool LoadDocumentTemplates(OrvanAV::CPersistentMediaTemplates& templates);
bool SaveDocumentTemplates(OrvanAV::CPersistentMediaTemplates& templates);

// Both leave formats that a film can have, whatever was typed or stored. All else in the descriptions stays.
void ReadDocumentTemplate(const OrvanAV::CMediaTemplate& from, OrvanAV::CVideoStreamInfo& video,
                          OrvanAV::CAudioStreamInfo& audio);
CSize LimitFrameSize(const CSize& size); // one that is too large keeps its shape, with even sides
void LimitProjectFormats(OrvanAV::CVideoStreamInfo& video, OrvanAV::CAudioStreamInfo& audio);

bool IsDefaultDocumentTemplateWide();
void ApplyDefaultDocumentTemplate(Film& film); // to a new one; nothing happens when the user's default is not there
