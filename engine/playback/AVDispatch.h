#pragma once

// Takes the finished pictures and the sound out of the engine's warehouses to where they are shown, heard or written.

#include "engine/playback/Playable.h"

namespace OrvanAV {

class CAudioDevice;
class CClock;
class CPCMFormat;
class CTPos;
class CVideoStreamInfo;
class CWarehouse;

// The engine, as its dispatchers see it. Any thread.
class CAVDispatchObserver {
public:
    virtual void NotifyEndOfStream() = 0; // once for pictures and once for sound, each after its last frame
    virtual void TidyAudioLevelsCache(CTPos position) = 0; // what was heard before it is of no use any more

protected:
    ~CAVDispatchObserver() = default;
};

// Shows how loud the film is.
class CLevelsMeter {
public:
    virtual void Update() = 0; // more sound goes out; on the thread that sends it

protected:
    ~CLevelsMeter() = default;
};

class CAVDispatch : public CPlayable {
public:
    using CPlayable::CPlayable;

    virtual CWarehouse* GetAudioWarehouse() const = 0;
    virtual CWarehouse* GetVideoWarehouse() const = 0;
    virtual void SetAudioWarehouse(CWarehouse* warehouse) = 0;
    virtual void SetVideoWarehouse(CWarehouse* warehouse) = 0;
    virtual CAudioDevice* GetAudioDevice() const = 0; // or null
    virtual void SetAudioDevice(CAudioDevice* device) = 0;
    virtual CClock* GetClock() const = 0; // or null
    virtual void SetClock(CClock* clock) = 0;
    virtual CVideoStreamInfo GetVideoFormat() const = 0;
    virtual CPCMFormat GetAudioFormat() const = 0;
    virtual void SetVideoFormat(const CVideoStreamInfo& format) = 0;
    virtual bool SetAudioFormat(const CPCMFormat& format) = 0; // false when no device can play it
};

} // namespace OrvanAV
