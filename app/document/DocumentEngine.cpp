#include "app/document/DocumentEngine.h"

#include "engine/playback/RenderEngine.h"

Kernel::CPtr<const OrvanAV::CMediaFileStreamsInfo> GetFileFormats(OrvanAV::CRenderEngine* engine, const CString& path) {
    constexpr int LongestWait = 30'000; // milliseconds
    Kernel::CPtr<OrvanAV::CMediaFileStreamsInfo> streams;
    return engine && engine->GetFileFormats(streams, path, LongestWait) ? streams : nullptr;
}
