#pragma once

// The parts of properties that tracks, groups and clips share: the name, and what is set for a picture or a sound.

#include "app/properties/DialogPart.h"
#include "ui/rows/ImageButtonDlgCtrl.h"
#include "ui/rows/MappedCtrls.h"

namespace Timeline {
class CAudioObject;
class CTimeObject;
class CVideoObject;
} // namespace Timeline

// Has no controls of its own: it uses the dialog's name field.
class CTimeObjectDialogPart : public TDialogPart<Timeline::CTimeObject> {
    void PlaceControls() override {}
    void UpdateControls() override;
    void GetContextCommands(std::vector<UINT>& commands) const override;
    void OnName();
    DECLARE_MESSAGE_MAP()
};

// Mute and Solo.
template<class Media>
class CMediaDialogPart : public TDialogPart<Media> {
protected:
    CMediaDialogPart(int muteId, int soloId);
    void UpdateControls() override;
    bool HoldsTracksOrGroups() const; // not what lies on them
    void OnMute();
    void OnSolo();

    CHorzContainer m_buttons;

private:
    CImageButtonDlgCtrl m_mute;
    CImageButtonDlgCtrl m_solo;
};

class CVideoDialogPart : public CMediaDialogPart<Timeline::CVideoObject> {
public:
    CVideoDialogPart();

private:
    void PlaceControls() override;
    void UpdateControls() override;
    void OnOpacity();
    void OnBlendMode();
    DECLARE_MESSAGE_MAP()

private:
    CDoubleLabelSliderEdit m_opacity;
    TLabelledCtrl<CComboDlgCtrl> m_blendMode;
};

class CAudioDialogPart : public CMediaDialogPart<Timeline::CAudioObject> {
public:
    CAudioDialogPart();

private:
    void PlaceControls() override;
    void UpdateControls() override;
    void OnGain();
    void OnPan();
    DECLARE_MESSAGE_MAP()

private:
    CDoubleLabelSliderEdit m_gain;
    CDoubleLabelSliderEdit m_pan;
};
