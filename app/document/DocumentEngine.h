#pragma once

// What is in media files, as the render engine finds out. Without an engine nothing is known and nothing happens.

#include "engine/foundation/MediaFileStreams.h"

namespace OrvanAV {
class CRenderEngine;
}
namespace Timeline {
class CFileSource;
}

// By the user, among those that are installed. False: all stays as it was. The codec manager answers it.
bool ChooseDecoders();

// What is in a media file; it may take up to 30 seconds to find out. Null when nobody can tell.
Kernel::CPtr<const OrvanAV::CMediaFileStreamsInfo> GetFileFormats(OrvanAV::CRenderEngine* engine, const CString& path);
// False when it must be another medium than the one that the clip has shown. Lengths may only be estimated.
bool FitsClip(const OrvanAV::CMediaFileStreamsInfo& file, const Timeline::CFileSource& clip);
