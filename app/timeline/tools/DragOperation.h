#pragma once

// One drag that changes clips. Every move of the mouse shows the edit as it would be, with its cross-fades; the release
// makes it one undo step, with the rippling that follows from it; a cancel leaves the film as it was. The kinds
// (ClipOperations.h) say which command that is, and where the dragged edge may go.

#include "app/edits/ClipEdits.h"
#include "app/timeline/tools/EditPreview.h"
#include "app/timeline/tools/Handler.h"
#include "app/timeline/tools/Snapper.h"

namespace TimelineUI {

struct DraggedClips {
    ToolLayout& area;
    Timeline::CSource& clicked;
    SourceSelection selected;
    SourceSelection all; // with those that are linked to them
};

class CDragOperation {
public:
    virtual ~CDragOperation() = default;

    void Begin(const TimePoint& start);
    void Update(const DragDelta& drag);
    void Finish(const DragDelta& drag);
    virtual void Cancel() { m_preview.Cancel(); }

    virtual void DrawFeedback(CDC&) const {}
    CString GetStatusText() const { return FormatStatus(m_delta); }

protected:
    // What is linked moves together. Other edits leave captions to be fitted to their clips in the end.
    explicit CDragOperation(const DraggedClips& clips, RippleCmd::Kind kind = RippleCmd::Resizes);

    // --- From the way of the mouse to that of the edge, in this order, on the film as it was at the press ---
    virtual void Follow(const DragDelta&) {} // up and down
    virtual bool IsReversed() const { return false; }
    virtual void Snap(Snapper& snapper, OrvanAV::CTDur delta) = 0;
    virtual std::vector<OrvanAV::CTPos> GetEdges() const { return {GetMovingEdge()}; } // that look for any cut
    virtual void QuantizeDelta(OrvanAV::CTDur& delta) const {
        QuantizeMove(MovesStart() ? m_aligned.GetLeft() : m_aligned.GetRight(), delta);
    }
    virtual void Clamp(OrvanAV::CTDur& delta) const = 0;

    // --- The edit ---
    virtual Kernel::CPtr<SourceCmd> CreateCommand(OrvanAV::CTDur delta) const = 0;
    virtual bool ShowInstead(OrvanAV::CTDur) { return false; } // true: frames show it, the film stays as it is
    virtual void Prepare(AutoXFadeEdit&) {}                    // what comes before the command, at the release
    virtual bool MovesStart() const { return true; }
    virtual bool AllowsAutoCrossfade() const { return true; }
    virtual bool CanRipple() const { return true; }
    virtual CString FormatStatus(OrvanAV::CTDur delta) const = 0; // on the film as it is shown

    OrvanAV::CTPos GetMovingEdge() const { return MovesStart() ? m_range.GetLeft() : m_range.GetRight(); }
    const ClipTargets& GetNeighbours(const Timeline::CTimeObject& track);
    const TimePoint& GetStart() const { return m_start; }
    OrvanAV::CTDur GetDelta() const { return m_delta; } // of the last step

    const RippleCmd::Kind m_kind;
    const DraggedClips m_clips;
    const SourceSelection m_changed;  // all of them, or without their captions
    const OrvanAV::CTRange m_range;   // of the clicked clip, at the press
    const OrvanAV::CTRange m_aligned; // of its picture: sound may begin between frames

private:
    OrvanAV::CTDur Adjust(const DragDelta& drag);
    Kernel::CPtr<SourceCmd> MakeCommand(OrvanAV::CTDur delta) const;
    Timeline::OverlapMap GetOverlaps() const;

    EditPreview m_preview;
    TimePoint m_start;
    OrvanAV::CTDur m_delta;
    OrvanAV::CTDur m_shownDelta; // as far as the film shows it
    PtrSelection<Timeline::CTrack> m_fadingTracks;
    Timeline::OverlapMap m_overlaps; // on these, at the press
    std::map<const Timeline::CTimeObject*, ClipTargets> m_neighbours;
    std::optional<std::vector<OrvanAV::CTPos>> m_cuts; // of all other clips
};

} // namespace TimelineUI
