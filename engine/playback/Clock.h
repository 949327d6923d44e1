#pragma once

// How far playing has got since the last start or seek. The sound that has been heard is the time; threads can have
// themselves woken when it reaches a point.

#include "engine/foundation/TimeBase.h"
#include "engine/playback/Playable.h"

#include <map>

namespace OrvanAV {

class CAudioDevice;

class CClock : public OCWorkerThread, public CPlayable {
public:
    explicit CClock(CRenderEngine* engine = nullptr);
    ~CClock() override;

    CTPos GetPlaybackTime() const; // 0 during a flush

    // Signals the event when the time is reached, or at once when it is. False during a flush: it will not come.
    static constexpr std::uint64_t AlreadyDue = ~std::uint64_t{0};
    bool AdvisePlaybackTime(CTPos due, HANDLE event, std::uint64_t* cookie);
    bool Unadvise(std::uint64_t cookie); // the event is not used any more; false when it has been signalled

    void SetAudioDevice(CAudioDevice* device);

    void StartFlush() override;
    void EndFlush() override; // nobody is woken any more; the time is 0
    void Go() override;

protected:
    bool StopToPause() override;
    void PauseToPlay() override;
    void PlayToPause() override;
    void PauseToStop() override;

private:
    using Advise = std::pair<CTPos, std::uint64_t>; // due, cookie

    CTPos GetDeviceTime() const;
    void SetTimer(CTPos due, CTPos now);
    void SignalDue();

    const HANDLE m_timer;
    CCriticalSection m_adviseLock; // guards what follows; taken before the time lock
    std::map<Advise, HANDLE> m_advises;
    std::uint64_t m_nextCookie = 0;

    mutable CCriticalSection m_timeLock; // guards what follows
    Kernel::CPtr<CAudioDevice> m_device;
    bool m_isRunning = false;
    CTPos m_storedTime; // when it was paused
};

} // namespace OrvanAV
