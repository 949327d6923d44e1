#pragma once

// Frames on their way to an encoder. Turning pixels into what it takes costs as much as making some frames, so those
// who make them do it, several at once.

#include "engine/foundation/MediaFrame.h"
#include "platform/media/DecodedPicture.h"

namespace OrvanAV {

// The same frame, with the encoder's picture attached.
Kernel::CPtr<CVideoFrame> PrepareForEncoder(const CVideoFrame& frame, const PictureFormat& format);
// The attached picture, or one made now. Null when there is no memory.
std::shared_ptr<const DecodedPicture> GetPictureFor(const CVideoFrame& frame, const PictureFormat& format);

} // namespace OrvanAV
