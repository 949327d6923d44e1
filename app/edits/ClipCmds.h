#pragma once

// Properties of clips: their media file, direction, repeating, their track.

#include "app/edits/PositionCmds.h"
#include "app/edits/ValueCmds.h"

#include <map>

class RepeatModeCmd : public PositionsCmd {
public:
    explicit RepeatModeCmd(Timeline::CFileSource::RepeatMode mode) : m_mode(mode) {}
    CString GetDescription(int lengthLimit) const override;
    bool IsNoOp() const override;

protected:
    void ChangePositions() override;

private:
    const Timeline::CFileSource::RepeatMode m_mode;
};

class ReverseCmd : public PositionsCmd {
public:
    explicit ReverseCmd(bool reverse) : m_reverse(reverse) {}
    CString GetDescription(int lengthLimit) const override;
    bool IsNoOp() const override;

protected:
    void ChangePositions() override;

private:
    const bool m_reverse;
};

// What the user says of the media: its frame rate, its pixels.
class StreamInfoCmd : public PositionsCmd {
public:
    explicit StreamInfoCmd(const OrvanAV::CMediaStreamInfo& info) : m_info(info.Clone()) {}
    CString GetDescription(int lengthLimit) const override;
    bool IsNoOp() const override;

protected:
    void ChangePositions() override;

private:
    const std::unique_ptr<OrvanAV::CMediaStreamInfo> m_info;
};

// Puts clips onto other tracks, where they come last.
class SourceParentCmd : public PositionsCmd {
public:
    void AddMove(Timeline::CSource* clip, Timeline::CTimeObject* newParent);
    CString GetDescription(int lengthLimit) const override;
    bool IsValid() const override; // sound stays among sound
    bool IsNoOp() const override { return m_moves.empty(); }
    void Notify(int hint) const override;

protected:
    void ChangePositions() override;

private:
    std::vector<std::pair<Timeline::CSource*, Timeline::CTimeObject*>> m_moves;
    TimeObjectSelection m_parents; // old and new
};

// What a clip shows of which file.
struct ShownMedia {
    CString path;
    std::int32_t stream;
    bool offline;
    std::unique_ptr<OrvanAV::CMediaStreamInfo> info; // or null
    OrvanAV::CTRange range;
    OrvanAV::CTPos start;

    static ShownMedia Get(const Timeline::CFileSource& clip);
    static void Set(Timeline::CFileSource& clip, const ShownMedia& media);
};

// Another file in the place of that of a clip, also for the sound that belongs to it.
class ReplaceMediaCmd : public CKestravaCmd {
public:
    ReplaceMediaCmd(Timeline::CSource& clip, const CString& path);
    CString GetDescription(int lengthLimit) const override;
    bool IsNoOp() const override;
    bool IsValid() const override; // the file has a stream of the kind
    const Selection* GetSelection() const override { return &m_selection; }

protected:
    void Change() override;
    void Exchange() override;

private:
    const SourceSelection m_selection;
    const CString m_path;
    std::vector<Timeline::CFileSource*> m_files; // of the picture, and of its sound
    SavedValues<Timeline::CFileSource, ShownMedia> m_media;
    SavedValues<Timeline::CSource, CString> m_name;
};

// Files are elsewhere now, for all their clips. What the user has set for these stays, unless it is another medium.
class MoveMediaCmd : public CKestravaCmd {
public:
    explicit MoveMediaCmd(const std::map<CString, CString>& moved) : m_moved(moved) {} // from, to
    CString GetDescription(int lengthLimit) const override;
    const Selection* GetSelection() const override { return &m_selection; }

protected:
    void Change() override;
    void Exchange() override { m_media.Exchange(ShownMedia::Get, ShownMedia::Set); }

private:
    const std::map<CString, CString> m_moved;
    SourceSelection m_selection;
    SavedValues<Timeline::CFileSource, ShownMedia> m_media;
};

struct AdvancedVideoSettings {
    std::int32_t spatialResampling, temporalResampling, deInterlaceMethod;
    friend bool operator==(const AdvancedVideoSettings&, const AdvancedVideoSettings&) = default;
};

class VFSAdvancedCmd : public ValueCmd<Timeline::CVideoFileSource, AdvancedVideoSettings> {
public:
    VFSAdvancedCmd(Timeline::CVideoFileSource& clip, const AdvancedVideoSettings& settings)
        : ValueCmd(PtrSelection<Timeline::CVideoFileSource>(clip), settings) {}
    CString GetDescription(int lengthLimit) const override;
    bool CanMerge(OCCmd*) const override { return false; }

protected:
    AdvancedVideoSettings Get(const Timeline::CVideoFileSource& clip) const override;
    void Set(Timeline::CVideoFileSource& clip, const AdvancedVideoSettings& settings) const override;
};

// Which part of its frames a clip shows: with 0.5, every other one, twice as long.
class UndersampleCmd : public ValueCmd<Timeline::CVideoFileSource, double> {
public:
    UndersampleCmd(const PtrSelection<Timeline::CVideoFileSource>& clips, double part)
        : ValueCmd(clips, part), m_selection(clips) {}
    CString GetDescription(int lengthLimit) const override;
    const Selection* GetSelection() const override { return &m_selection; }

protected:
    double Get(const Timeline::CVideoFileSource& clip) const override { return clip.GetUndersampling(); }
    void Set(Timeline::CVideoFileSource& clip, const double& part) const override { clip.SetUndersampling(part); }
    bool IsSame(const double& a, const double& b) const override { return std::abs(a - b) <= 1e-6; }

private:
    const SourceSelection m_selection;
};

class VideoSourceRotateCmd : public CKestravaCmd {
public:
    VideoSourceRotateCmd(const PtrSelection<Timeline::CVideoFileSource>& clips, std::int32_t quarterTurns);
    CString GetDescription(int lengthLimit) const override;
    bool IsNoOp() const override { return m_clips.IsEmpty() || m_quarterTurns % 4 == 0; }
    const Selection* GetSelection() const override { return &m_selection; }

protected:
    void Exchange() override;

private:
    const PtrSelection<Timeline::CVideoFileSource> m_clips;
    const SourceSelection m_selection;
    std::int32_t m_quarterTurns; // of the next exchange
};
