#include "app/document/DocumentEngine.h"

#include "app/document/FileSource.h"
#include "app/document/Media.h"
#include "engine/playback/RenderEngine.h"

#include <algorithm>
#include <cstdlib>

using namespace OrvanAV;

Kernel::CPtr<const CMediaFileStreamsInfo> GetFileFormats(CRenderEngine* engine, const CString& path) {
    constexpr int LongestWait = 30'000; // milliseconds
    Kernel::CPtr<CMediaFileStreamsInfo> streams;
    return engine && engine->GetFileFormats(streams, path, LongestWait) ? streams : nullptr;
}

bool FitsClip(const CMediaFileStreamsInfo& file, const Timeline::CFileSource& clip) {
    const CMediaStreamInfo* const known = clip.GetMediaObject()->GetStreamInfo();
    if (!known) {
        return true;
    }
    const auto* const picture = dynamic_cast<const CVideoStreamInfo*>(known);
    const auto* const video = picture ? file.GetPrimaryVideo() : nullptr;
    const CMediaStreamInfo* const stream =
        picture ? video : static_cast<const CMediaStreamInfo*>(file.GetPrimaryAudio());
    if (!stream || (picture && video->GetDIBFormat().GetFrameSize() != picture->GetDIBFormat().GetFrameSize())) {
        return false;
    }
    const auto isNear = [](std::int64_t a, std::int64_t b) { return std::abs(a - b) <= std::max(a, b) / 10; };
    const std::int64_t count = known->GetSampleCount();
    return isNear(stream->GetDuration().GetSamples(), known->GetDuration().GetSamples()) ||
           (count > 0 && isNear(stream->GetSampleCount(), count)); // the user has set another rate
}
