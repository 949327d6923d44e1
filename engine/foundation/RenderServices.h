#pragma once

// What graphs that make pictures and sound ask of the engine that they belong to.

#include "platform/base/Types.h"

class CString;

namespace Kernel {
template<class T>
class CPtr;
}

namespace OrvanAV {

class CAudioEffectCache;
class CAudioLevelsCache;
class CBitmapAllocator;
class CEffectCache;
class CMediaFileStreamsInfo;
class CMine;

class CTPos;

class RenderServices {
public:
    virtual ~RenderServices() = default;
    virtual CMine* GetMine() = 0;
    virtual CBitmapAllocator* GetBitmapAllocator() = 0;
    virtual CEffectCache* GetVideoEffectCache() = 0;
    virtual CAudioEffectCache* GetAudioEffectCache() = 0;
    virtual CAudioLevelsCache* GetAudioLevelsCache() = 0;
    // The streams of a file, waiting for them if need be. False when they did not come in time.
    virtual bool GetFileFormats(Kernel::CPtr<CMediaFileStreamsInfo>& streams, const CString& fileName,
                                int milliseconds) = 0;
    virtual CTPos GetPlaybackTime() = 0; // of the clock; 0 or less while nothing plays
    // Of a film that is being made: the file's drive gives errors or does not answer, or it has changed meanwhile, or,
    // with E_OUTOFMEMORY, there was no memory for it or, without a name, for a frame. Any thread.
    virtual void OnUnreadableFile(const CString&, HRESULT) {}
};

} // namespace OrvanAV
