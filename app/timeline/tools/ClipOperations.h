#pragma once

// The ways in which clips are dragged; app/edits/PositionCmds.h draws what each does. None stops at a neighbour: clips
// that overlap fade into each other.

#include "app/timeline/tools/DragDropSession.h"
#include "app/timeline/tools/DragOperation.h"
#include "app/timeline/tools/TrackList.h"

namespace TimelineUI {

// In time, and the selected clips also onto other tracks; with Shift, only there. Frames show that until the release.
class CMoveOperation : public CDragOperation {
public:
    explicit CMoveOperation(const DraggedClips& clips)
        : CDragOperation(clips, RippleCmd::Moves), m_tracks(clips.area) {}
    ~CMoveOperation() override { SetFrames({}); }
    void DrawFeedback(CDC& dc) const override;

protected:
    void Follow(const DragDelta& drag) override;
    void Snap(Snapper& snapper, OrvanAV::CTDur delta) override;
    std::vector<OrvanAV::CTPos> GetEdges() const override { return {m_range.GetLeft(), m_range.GetRight()}; }
    void Clamp(OrvanAV::CTDur& delta) const override;
    Kernel::CPtr<SourceCmd> CreateCommand(OrvanAV::CTDur delta) const override;
    bool ShowInstead(OrvanAV::CTDur delta) override;
    void Prepare(AutoXFadeEdit& edit) override;
    bool CanRipple() const override { return m_trackOffset == 0; }
    CString FormatStatus(OrvanAV::CTDur delta) const override;

private:
    Timeline::CTrack& GetDestination(Timeline::CSource& clip) const;
    bool FadesOthers(Timeline::CSource& clip, const Timeline::CTrack& pictures) const;
    bool LeavesItsClip(Timeline::CSource& caption) const;
    void SetFrames(std::vector<DragFrame> frames);

    const CTrackList m_tracks;
    int m_trackOffset = 0; // rows down
    std::vector<DragFrame> m_frames;
};

// Faster or slower: all clips are stretched about the far end of them all.
class CSizeOperation : public CDragOperation {
public:
    CSizeOperation(const DraggedClips& clips, bool start)
        : CDragOperation(clips), m_isStart(start), m_extent(clips.all.GetRange()) {}

protected:
    void Snap(Snapper& snapper, OrvanAV::CTDur delta) override;
    void Clamp(OrvanAV::CTDur& delta) const override;
    Kernel::CPtr<SourceCmd> CreateCommand(OrvanAV::CTDur delta) const override;
    bool MovesStart() const override { return m_isStart; }
    CString FormatStatus(OrvanAV::CTDur delta) const override;

private:
    OrvanAV::CTPos GetPivot() const { return m_isStart ? m_extent.GetRight() : m_extent.GetLeft(); }
    double GetSpan() const; // from the pivot to the dragged edge

    const bool m_isStart;
    const OrvanAV::CTRange m_extent; // of all clips
};

// One end of each clip, or of the part of the media that it uses.
class CRangeOperation : public CDragOperation {
public:
    enum Ends { Start, End, Both };
    CRangeOperation(const DraggedClips& clips, Ends ends) : CDragOperation(clips), m_ends(ends) {}

protected:
    virtual RangeCmd* NewRangeCommand() const = 0;
    void Clamp(OrvanAV::CTDur& delta) const override; // no clip starts before 0, or loses all its length
    Kernel::CPtr<SourceCmd> CreateCommand(OrvanAV::CTDur delta) const override;
    bool MovesStart() const override { return m_ends != End; }
    bool MovesEnd() const { return m_ends != Start; }

    virtual SourceSelection GetLimitingClips() const { return m_changed; }
    bool SnapToSurroundings(Snapper& snapper, OrvanAV::CTPos edge);
    CString FormatEdge(UINT startText, UINT endText, OrvanAV::CTDur delta) const;
    CString GetRepeatText() const;
    const Timeline::CFileSource* GetFile() const; // of the clicked clip; null without a running time

    const Ends m_ends;
};

class CStartEndOperation : public CRangeOperation {
public:
    using CRangeOperation::CRangeOperation;

protected:
    RangeCmd* NewRangeCommand() const override { return new StartEndCmd; }
    void Snap(Snapper& snapper, OrvanAV::CTDur delta) override;
    CString FormatStatus(OrvanAV::CTDur delta) const override;
};

class CTrimOperation : public CRangeOperation {
public:
    using CRangeOperation::CRangeOperation;

protected:
    RangeCmd* NewRangeCommand() const override { return new TrimCmd; }
    SourceSelection GetLimitingClips() const override; // sound follows its pictures
    void Snap(Snapper& snapper, OrvanAV::CTDur delta) override;
    void Clamp(OrvanAV::CTDur& delta) const override;
    CString FormatStatus(OrvanAV::CTDur delta) const override;
};

// With both ends a slip: the media is pushed along under the clip. The clips keep their places.
class CInOutOperation : public CRangeOperation {
public:
    using CRangeOperation::CRangeOperation;

protected:
    RangeCmd* NewRangeCommand() const override { return new InOutCmd; }
    bool IsReversed() const override { return m_ends == Both; }
    void Snap(Snapper& snapper, OrvanAV::CTDur delta) override;
    std::vector<OrvanAV::CTPos> GetEdges() const override { return {}; } // the clip stays where it is
    void QuantizeDelta(OrvanAV::CTDur&) const override {}
    void Clamp(OrvanAV::CTDur& delta) const override;
    bool AllowsAutoCrossfade() const override { return false; }
    bool CanRipple() const override { return false; }
    CString FormatStatus(OrvanAV::CTDur delta) const override;
};

} // namespace TimelineUI
