#pragma once

// The film as a whole: its formats, its disc, and what the media pane does.

#include "app/document/Film.h"
#include "app/document/KestravaCmd.h"
#include "app/edits/Exchange.h"

class CDocSettingsCmd : public CKestravaCmd {
public:
    // Either may be null: then it stays as it is. A video format without a steady frame rate takes that of the project.
    CDocSettingsCmd(CKestravaDoc& document, const OrvanAV::CAudioStreamInfo* audio,
                    const OrvanAV::CVideoStreamInfo* video);
    CString GetDescription(int lengthLimit) const override;
    bool IsNoOp() const override;

protected:
    void Change() override;
    void Exchange() override;
    void TellBefore() const override;
    void TellAfter() const override;

private:
    void SwapFormats();

    CKestravaDoc& m_document;
    std::unique_ptr<OrvanAV::CMediaStreamInfo> m_audio, m_video; // the other ones, or null
    SavedValues<Timeline::CKeyframeEnvelope, double> m_scales;
};

class DVDLayoutCmd : public CKestravaCmd {
public:
    explicit DVDLayoutCmd(const DiscSettings& disc) : m_disc(disc) {}
    CString GetDescription(int) const override { return {}; }

protected:
    void Exchange() override { std::swap(CurrentFilm()->disc, m_disc); }
    void TellBefore() const override {}
    void TellAfter() const override {}

private:
    DiscSettings m_disc; // the other one
};

// The caret goes behind what was put there, where the next one follows. It comes back with the undo, so that another
// try begins at the same place; not if the user has moved it since.
class MoveCaretCmd : public CKestravaCmd {
public:
    explicit MoveCaretCmd(OrvanAV::CTPos target);
    CString GetDescription(int) const override { return {}; }

protected:
    void Exchange() override;
    void TellBefore() const override {}
    void TellAfter() const override {}

private:
    OrvanAV::CTPos m_from, m_to;
};

// Something that the media pane does and takes back.
class GalleryAction : public Kernel::CRefCount {
public:
    virtual void Do() = 0;
    virtual void Undo() = 0;
};

class CGalleryCmd : public CKestravaCmd {
public:
    explicit CGalleryCmd(GalleryAction* action) : m_action(action) {}
    CString GetDescription(int lengthLimit) const override;
    void Do() override { m_action->Do(); }
    void Undo() override { m_action->Undo(); }
    void Redo() override { m_action->Do(); }

private:
    const Kernel::CPtr<GalleryAction> m_action;
};
