#pragma once

// Takes the finished pictures and the sound out of the engine's warehouses to where they are shown and heard, or
// written.

#include "engine/playback/Playable.h"

namespace OrvanAV {

class CAudioWarehouse;
class CTPos;
class CVideoWarehouse;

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
    virtual void SetAudioWarehouse(CAudioWarehouse* warehouse) = 0;
    virtual void SetVideoWarehouse(CVideoWarehouse* warehouse) = 0;
};

} // namespace OrvanAV
