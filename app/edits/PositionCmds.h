#pragma once

// Where clips lie, how long they are, and which part of their media they show:
//
//   move, stretch   CMoveSizeCmd           |  [clip]      |   ->   |      [clip]  |
//   trim            TrimCmd                |  [abcdef]    |   ->   |    [cdef]    |   the picture keeps its place
//   start and end   StartEndCmd            |  [abcdef]    |   ->   |  [abcdef..]  |   the media keeps its part
//   slip            InOutCmd               |  [abcdef]    |   ->   |  [cdefgh]    |
//
// Keys that are tied to the ends of a clip go with them.

#include "app/document/KestravaCmd.h"
#include "app/document/Positions.h"
#include "app/edits/Exchange.h"

class SourceCmd : public CKestravaCmd {
public:
    virtual void SetSelection(const SourceSelection& clips) { m_selection = clips; }
    const SourceSelection* GetSelection() const override { return &m_selection; }

protected:
    SourceSelection m_selection;
};

// Notes the positions of the clips before ChangePositions(), and brings them back.
class PositionsCmd : public SourceCmd {
protected:
    virtual void ChangePositions() = 0;
    void Change() override;
    void Exchange() override;

private:
    void FitKeys();

    Timeline::CObjectPositions m_positions;
    std::vector<EnvelopeKeys> m_keys;
};

// Moves the start and the end of each clip; the lengths are those of the timeline.
class RangeCmd : public PositionsCmd {
public:
    void SetStartOrEnd(bool start, OrvanAV::CTDur by) { (start ? m_startDelta : m_endDelta) = by; }
    bool IsNoOp() const override;

protected:
    void ChangePositions() override;
    // Here in the clip's own time.
    virtual void ChangeObject(Timeline::CSource& clip, OrvanAV::CTDur startDelta, OrvanAV::CTDur endDelta) = 0;

    OrvanAV::CTDur m_startDelta, m_endDelta;
};

class StartEndCmd : public RangeCmd {
public:
    CString GetDescription(int lengthLimit) const override;
    bool IsValid() const override; // no clip becomes shorter than a millisecond

protected:
    void ChangeObject(Timeline::CSource& clip, OrvanAV::CTDur startDelta, OrvanAV::CTDur endDelta) override;
};

class InOutCmd : public RangeCmd {
public:
    CString GetDescription(int lengthLimit) const override;

protected:
    void ChangePositions() override;
    void ChangeObject(Timeline::CSource& clip, OrvanAV::CTDur startDelta, OrvanAV::CTDur endDelta) override;
};

class TrimCmd : public RangeCmd {
public:
    void SetPoint(bool in, OrvanAV::CTPos position) { (in ? m_in : m_out) = position; } // on the timeline
    CString GetDescription(int lengthLimit) const override;
    bool IsNoOp() const override;
    bool IsValid() const override;

protected:
    void ChangePositions() override;
    void ChangeObject(Timeline::CSource& clip, OrvanAV::CTDur startDelta, OrvanAV::CTDur endDelta) override;

private:
    OrvanAV::CTRange GetTrimmed(const Timeline::CSource& clip) const; // on the timeline
    OrvanAV::CTRange FitToPicture(const Timeline::CSource& sound, const Timeline::CSource* picture) const;

    std::optional<OrvanAV::CTPos> m_in, m_out;
};

// The part of their media that all the clips show.
class InOutMediaCmd : public PositionsCmd {
public:
    explicit InOutMediaCmd(const OrvanAV::CTRange& mediaRange) : m_mediaRange(mediaRange) {}
    CString GetDescription(int lengthLimit) const override;
    bool IsNoOp() const override;

protected:
    void ChangePositions() override;

private:
    const OrvanAV::CTRange m_mediaRange;
};

// How long still pictures, titles and the like last. Moving pictures and sound keep their length.
class DurationCmd : public PositionsCmd {
public:
    explicit DurationCmd(OrvanAV::CTDur duration) : m_duration(duration) {}
    CString GetDescription(int lengthLimit) const override;
    bool IsNoOp() const override;
    bool IsValid() const override { return m_duration > 0; }

protected:
    void ChangePositions() override;

private:
    const OrvanAV::CTDur m_duration;
};

// Where titles begin and end on the timeline. What moves in them begins anew.
class PlaceTitlesCmd : public PositionsCmd {
public:
    void SetPlace(Timeline::CSource* title, const OrvanAV::CTRange& place) {
        m_selection.Add(title);
        m_places[title] = place;
    }
    CString GetDescription(int) const override { return {}; } // a part of the edit of their clips
    bool IsNoOp() const override { return m_selection.IsEmpty(); }

protected:
    void ChangePositions() override;

private:
    std::map<const Timeline::CSource*, OrvanAV::CTRange> m_places;
};

// Gives each clip another time map. Refused when a clip would start before 0.
class CTransformSelectionCmd : public PositionsCmd {
public:
    void SetSelection(const SourceSelection& clips) override;
    bool IsNoOp() const override;
    bool IsValid() const override;
    void Notify(int hint) const override;

protected:
    virtual OrvanAV::CTimeXForm GetNewXForm(const Timeline::CSource& clip) const = 0;
    virtual bool IsPureMove() const { return false; }
    void ChangePositions() override;

private:
    OrvanAV::CTimeXForm GetLimitedXForm(const Timeline::CSource& clip) const;

    MarkerSelection m_markers; // that hang on the clips
};

class CMoveSizeCmd : public CTransformSelectionCmd {
public:
    explicit CMoveSizeCmd(bool isStretch = false) : m_isStretch(isStretch) {}
    explicit CMoveSizeCmd(const OrvanAV::CTimeXForm& change, bool isStretch = false)
        : m_change(change), m_isStretch(isStretch) {}
    void SetTransform(const OrvanAV::CTimeXForm& change) { m_change = change; } // in the time of the timeline
    // Each clip its own change; those without one stay as they are.
    void SetObjectTransform(const Timeline::CTimeObject* clip, const OrvanAV::CTimeXForm& change) {
        m_changes.insert_or_assign(clip, change);
    }
    CString GetDescription(int lengthLimit) const override;

protected:
    OrvanAV::CTimeXForm GetNewXForm(const Timeline::CSource& clip) const override;
    bool IsPureMove() const override { return !m_isStretch && !m_change.HasScale(); }

private:
    OrvanAV::CTimeXForm m_change;
    const bool m_isStretch;
    std::map<const Timeline::CTimeObject*, OrvanAV::CTimeXForm> m_changes;
};

// 2 plays twice as fast, and half as long. The start stays where it is; of linked clips, that of the first picture.
class CPlaySpeedCmd : public CTransformSelectionCmd {
public:
    explicit CPlaySpeedCmd(double speed) : m_speed(std::clamp(speed, 0.01, 1000.0)) {}
    void SetSelection(const SourceSelection& clips) override;
    CString GetDescription(int lengthLimit) const override;
    bool IsNoOp() const override;
    bool CanMerge(OCCmd* newer) const override;
    void Merge(OCCmd* newer) override { m_speed = static_cast<CPlaySpeedCmd*>(newer)->m_speed; }

protected:
    OrvanAV::CTimeXForm GetNewXForm(const Timeline::CSource& clip) const override;

private:
    double m_speed;
    std::map<std::int32_t, OrvanAV::CTPos> m_starts; // by link ids
};

// What was moved there begins at 0: cut, or whole when nothing would be left. A step of its own.
void CutBeforeZero(const SourceSelection& clips);
bool HasTimedMedia(const Timeline::CTimeObject& clip); // a file with a running time: no still picture
// On the timeline, where the first moment of its file would lie: the same for a picture and the sound of its moment.
OrvanAV::CTPos GetFileStart(const Timeline::CSource& clip);
// Cuts a clip, or uncovers what it lacks up to the ends of its media. The range is in its own time.
void TrimTimedClip(Timeline::CSource& clip, Timeline::CFileSource& file, OrvanAV::CTRange range);
