#pragma once

// Where on the timeline the film stands at each moment of playing. Playing begins at 0 with each seek; from some moment
// on it may have another speed. Any thread.

#include "engine/foundation/TimeTransform.h"

#include <map>
#include <mutex>
#include <optional>

namespace OrvanAV {

class PlaybackMap {
public:
    void Seek(CTPos timeline); // from now until Start() it stands there, whatever the playback time
    void Start();
    bool SetRate(double rate, CTPos from); // false when it is the rate already

    double GetRate() const;
    CTPos GetTimelineTime(CTPos playback) const;
    CTimeXForm GetTransform(CTPos playback) const; // from playback to timeline time
    // When the film, as it plays now, comes to a place or is beyond it; not before `earliest`. Never: nothing.
    std::optional<CTPos> FindArrival(CTPos timeline, CTPos earliest) const;

private:
    const CTimeXForm& Find(CTPos playback) const;

    mutable std::mutex m_lock;                                         // guards what follows
    std::map<CTPos, CTimeXForm> m_transforms{{CTPos(), CTimeXForm()}}; // by the playback time from which on they hold
    double m_rate = 1;
    bool m_isSeeking = false;
};

} // namespace OrvanAV
