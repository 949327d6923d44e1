#include "engine/video/MediaSource.h"

#include "engine/mining/MineRequest.h"

namespace OrvanAV {

CVideoRequestTarget MediaSource::GetRequestTarget() const {
    return frame >= 0 ? CVideoRequestTarget(fileName, stream, format, frame)
                      : CVideoRequestTarget(fileName, stream, format, time);
}

} // namespace OrvanAV
