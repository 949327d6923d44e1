#pragma once

// The sound of a file, read by a thread that may wait for it.

#include "engine/description/RenderTypes.h"
#include "engine/foundation/MediaFrame.h"
#include "platform/media/ReadingOrder.h"

namespace OrvanAV {

class RenderServices;

// The first audio stream of a file. Without info there is none, or the file cannot be read.
struct SoundStream {
    int index = -1;
    std::shared_ptr<const CAudioStreamInfo> info;
};
SoundStream FindSound(RenderServices& engine, const CString& path);

// A stretch of it, counted in samples: interleaved, 16 bits, with silence where the file has none. It waits for the
// file. CmdNotReady: that took too long, or the exit event came; ask again later.
CmdResult ReadSound(Kernel::CPtr<CAudioBuffer>& sound, RenderServices& engine, const CString& path,
                    const SoundStream& stream, const CTRange& samples, HANDLE exitEvent, ReadingOrder::Rank rank);

} // namespace OrvanAV
