#pragma once

// The parts of the properties of clips: where and how fast they play, and what they are made of.

#include "app/edits/ClipEdits.h"
#include "app/properties/DialogPart.h"
#include "ui/rows/ImageButtonDlgCtrl.h"
#include "ui/rows/MappedCtrls.h"

class SourceCmd;
class SourceSelection;
namespace Timeline {
class CDrawSource;
class CFileSource;
class CProcSource;
class CSource;
class CVideoFileSource;
} // namespace Timeline

// Of every clip. Edits also take along the clips that are linked to them.
class CSourceDialogPart : public TDialogPart<Timeline::CSource> {
public:
    CSourceDialogPart();

private:
    void PlaceControls() override;
    void UpdateControls() override;
    void GetContextCommands(std::vector<UINT>& commands) const override;

    Timeline::CDrawSource* GetCaption() const; // or null
    void ExecuteAndRipple(SourceCmd* command, RippleCmd::Kind kind = RippleCmd::Resizes);
    void OnStart();
    void OnDuration();
    void OnSpeed();
    void OnMatchClip();

    CCheckBoxDlgCtrl m_matchClip;
    CTimeLabelSpinEdit m_duration;
    CDoubleLabelSpinEdit m_speed;
    CTimeLabelSpinEdit m_start;

    DECLARE_MESSAGE_MAP()
};

// Of clips whose file has a running time.
class CTimeFileSourceDialogPart : public TDialogPart<Timeline::CFileSource> {
public:
    CTimeFileSourceDialogPart();

private:
    void PlaceControls() override;
    void UpdateControls() override;

    void ExecuteForSelected(SourceCmd* command);
    void OnReverse();
    void OnExtend();
    void OnRepeatMode(UINT id);

    CCheckBoxDlgCtrl m_reverse;
    CCheckBoxDlgCtrl m_extend;
    CVertContainer m_modes;
    CRadioDlgCtrl m_static;
    CRadioDlgCtrl m_loop;

    DECLARE_MESSAGE_MAP()
};

class CFileSourceDialogPart : public TDialogPart<Timeline::CFileSource> {
public:
    CFileSourceDialogPart();

private:
    void PlaceControls() override;
    void UpdateControls() override {}
    void GetContextCommands(std::vector<UINT>& commands) const override;

    std::vector<Timeline::CFileSource*> GetWithOtherStreams() const;
    void OnMediaProperties();

    CImageButtonDlgCtrl m_properties;

    DECLARE_MESSAGE_MAP()
};

class CVideoFileSourceDialogPart : public TDialogPart<Timeline::CVideoFileSource> {
public:
    CVideoFileSourceDialogPart();

private:
    void PlaceControls() override;
    void UpdateControls() override;

    void OnUndersampling();
    void OnAdvanced();

    CDoubleLabelSliderEdit m_undersampling;
    CImageButtonDlgCtrl m_advanced;

    DECLARE_MESSAGE_MAP()
};

// Has no controls: it keeps the settings of a made picture in the media pane.
class CProcSourceDialogPart : public TDialogPart<Timeline::CProcSource> {
    void PlaceControls() override {}
    void UpdateControls() override {}
    bool CanAddToLibrary(bool& toMediaPane) const override;
    void AddToLibrary() override;
};
