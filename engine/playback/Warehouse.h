#pragma once

// Holds finished frames, in order, between the thread that makes them and those who show, play or write them. A frame
// that has been taken keeps its room until it is returned, so nobody makes more than is used. A null frame is the end
// of the stream.
//
// Any thread. Frames are only taken in while the state is not Stop and no flush is under way; each flush or stop
// empties the warehouse.

#include "engine/foundation/MediaFrame.h"
#include "engine/foundation/TimeRange.h"
#include "engine/playback/Playable.h"

#include <deque>

namespace OrvanAV {

class CWarehouse : public CPlayable {
public:
    explicit CWarehouse(CRenderEngine* engine = nullptr, int capacity = 6) : CPlayable(engine), m_capacity(capacity) {}

    void SetCapacity(int capacity);
    // The same frame stored again and again for one range after another lengthens its entry, at most so many times in a
    // row; negative: without limit.
    void SetMergeLimit(int limit);

    // Waits for room, at most so long; afterwards the frame is stored even without. False when the warehouse does not
    // take it in: it stays with the caller.
    bool StoreFrame(CMediaFrame* frame, const CTRange& range, DWORD ms);
    bool TryStoreFrame(CMediaFrame* frame, const CTRange& range); // false also when there is no room
    bool PutEndMarker(DWORD ms) { return StoreFrame(nullptr, {}, ms); }

    // The next frame, and when it plays. False when there was none in time.
    bool GetFrame(CContextPtr<CMediaFrame>& frame, CTRange* range, DWORD ms);
    bool TakeFrame(CContextPtr<CMediaFrame>& frame, CTRange* range) { return GetFrame(frame, range, 0); }
    void ReturnFrame(const CMediaFrame* frame); // one that was taken; others change nothing

    // The frame that is seen at that time; null: it isn't here. It stays in the warehouse.
    CContextPtr<CMediaFrame> FindFrame(CTPos playback) const;

    void DropFrom(CTPos playback); // the frames from then on, but for taken ones, and the end mark

    int GetCount() const;                               // taken or not
    bool HasStock() const;                              // is there a frame to take?
    HANDLE GetFrameEvent() const { return m_hasStock; } // signalled while there is
    HANDLE GetSpaceEvent() const { return m_hasSpace; } // signalled while there is room

    void EndFlush() override;

protected:
    bool StopToPause() override;
    void PauseToStop() override;

    // As GetFrame, for warehouses of one kind of frame. One of another kind comes out as null.
    template<class Frame>
    bool GetFrameAs(CContextPtr<Frame>& frame, CTRange* range, DWORD ms) {
        CContextPtr<CMediaFrame> taken;
        const bool isTaken = GetFrame(taken, range, ms);
        frame = dynamic_cast<Frame*>(taken.Get());
        return isTaken;
    }

private:
    struct Entry {
        CContextPtr<CMediaFrame> frame;
        CTRange range;
    };

    bool Lengthen(const CMediaFrame* frame, const CTRange& range);
    void Append(CMediaFrame* frame, const CTRange& range);
    void Clear();
    void UpdateEvents();

    mutable std::mutex m_lock; // guards what follows
    int m_capacity;
    int m_mergeLimit = -1;
    int m_merges = 0; // in a row
    std::deque<Entry> m_entries;
    std::size_t m_taken = 0; // the first ones
    int m_clears = 0;        // how often it was emptied
    CEvent m_hasStock{false, true};
    CEvent m_hasSpace{true, true};
};

class CAudioWarehouse : public CWarehouse {
public:
    explicit CAudioWarehouse(CRenderEngine* engine = nullptr) : CWarehouse(engine, 2) {}
    bool GetAudioFrame(CContextPtr<CAudioFrame>& frame, CTRange* range, DWORD ms) {
        return GetFrameAs(frame, range, ms);
    }
    bool TakeAudioFrame(CContextPtr<CAudioFrame>& frame, CTRange* range) { return GetFrameAs(frame, range, 0); }
};

class CVideoWarehouse : public CWarehouse {
public:
    explicit CVideoWarehouse(CRenderEngine* engine = nullptr) : CWarehouse(engine, 5) {}
    bool GetVideoFrame(CContextPtr<CVideoFrame>& frame, CTRange* range, DWORD ms) {
        return GetFrameAs(frame, range, ms);
    }
    bool TakeVideoFrame(CContextPtr<CVideoFrame>& frame, CTRange* range) { return GetFrameAs(frame, range, 0); }
};

} // namespace OrvanAV
