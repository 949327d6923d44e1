#include "app/timeline/ObjectHeader.h"

#include "app/document/KestravaDoc.h"
#include "app/edits/Selected.h"
#include "app/edits/ValueCmds.h"
#include "app/timeline/AttributesMenu.h"
#include "app/timeline/ObjectController.h"
#include "app/timeline/Texts.h"
#include "app/timeline/TimelineControl.h"
#include "platform/windows/DC.h"
#include "ui/controls/UiHelpers.h"
#include "ui/program/ImageLists.h"

namespace TimelineUI {

using namespace OrvanAV;

namespace {

enum Command : int { Command_Attributes = 200, Command_Opacity = 300, Command_BlendMode, Command_Gain, Command_Pan };

CPoint Below(const OUI::Box& button) {
    return button.LocalToScreen({0, button.GetRect().Height()});
}

template<class Cmd, class Value>
void SetValue(const ObjectController& object, const Value& value) {
    const Kernel::CPtr<Cmd> command(new Cmd(value));
    command->SetSelection(*object.CreateSelection());
    ExecuteCmd(command, GetOpenDocument());
}

} // namespace

ObjectHeader::ObjectHeader(ObjectController& controller) : UIHeader(controller, true) {}

ObjectController& ObjectHeader::GetObject() const {
    return static_cast<ObjectController&>(GetController());
}

void ObjectHeader::CreateExtraButtons() {
    CreateButton(m_attributes, IDS_ATTRIBUTES_BUTTON, Command_Attributes, GetImageLists().GetTimelineIcons(), 2);
}

void ObjectHeader::CreateSlider(Slider& slider, int command, UINT labelId) {
    COLORREF light = 0, dark = 0;
    GetController().GetEdgeColours(light, dark);
    slider.Create(this, command, labelId);
    slider.SetColours(light, dark);
}

void ObjectHeader::SetRect(const CRect& rect) {
    UIHeader::SetRect(rect);
    const CRect attributes = m_mute.GetRect() + CPoint(-m_mute.GetRect().Width() - 6, 0);
    m_attributes.SetRect(attributes);
    m_name.right = attributes.left;
}

CRect ObjectHeader::GetLineRect(int line) const {
    const CRect rect(4, 22 + 22 * line, GetRect().Width(), 46 + 22 * line);
    return rect.bottom <= GetController().GetHeight() ? rect : CRect();
}

void ObjectHeader::Refresh() {
    UIHeader::Refresh();
    m_attributes.SetImage(GetObject().GetAttributesImage());
}

bool ObjectHeader::IsSelectionOwner() const {
    const Selection* const selection = GetSelected();
    return selection && selection->GetOwner() == &GetObject().GetTimeObject();
}

void ObjectHeader::OnDraw(CDC& dc) {
    UIHeader::OnDraw(dc);
    if (const CRect& mute = m_mute.GetRect(); !mute.IsRectEmpty()) {
        COLORREF light = 0, dark = 0;
        GetController().GetEdgeColours(light, dark);
        const CRect separator(mute.left - 3, mute.top + 2, mute.left - 1, mute.bottom - 2);
        dc.Draw3dRect(&separator, dark, light);
    }
}

void ObjectHeader::OnCommand(int id) {
    if (id == Command_Attributes) {
        CAttributesMenu::Show(GetObject().GetTimeObject(), Below(m_attributes), GetWnd());
    } else {
        UIHeader::OnCommand(id);
    }
}

// --- Sound -----------------------------------------------------------------------------------------------------------
Timeline::CAudioObject& AudioObjectHeader::GetSound() const {
    return static_cast<Timeline::CAudioObject&>(GetObject().GetMediaObject());
}

void AudioObjectHeader::CreateExtraButtons() {
    ObjectHeader::CreateExtraButtons();
    CreateSlider(m_gain, Command_Gain, IDS_GAIN_SLIDER);
    CreateSlider(m_pan, Command_Pan, IDS_PAN_SLIDER);
}

void AudioObjectHeader::SetRect(const CRect& rect) {
    ObjectHeader::SetRect(rect);
    for (const auto& [slider, line] : {std::pair<Slider*, int>(&m_gain, 0), {&m_pan, 1}}) {
        CRect place = GetLineRect(line);
        place.DeflateRect(0, 0, 4, 0);
        slider->SetRect(place);
    }
}

void AudioObjectHeader::Refresh() {
    ObjectHeader::Refresh();
    m_gain.SetValue(GetSound().GetGain().GetFaderPos());
    m_pan.SetValue(GetSound().GetPan());
}

void AudioObjectHeader::OnCommand(int id) {
    switch (id) {
    case Command_Gain:
        return SetValue<GainCmd>(GetObject(), CGain::FromFaderPos(m_gain.GetValue()));
    case Command_Pan:
        return SetValue<PanCmd>(GetObject(), PanSetting{m_pan.GetValue(), GetSound().GetPanMode()});
    default:
        return ObjectHeader::OnCommand(id);
    }
}

// --- Pictures --------------------------------------------------------------------------------------------------------
Timeline::CVideoObject& VideoObjectHeader::GetPicture() const {
    return static_cast<Timeline::CVideoObject&>(GetObject().GetMediaObject());
}

void VideoObjectHeader::CreateExtraButtons() {
    ObjectHeader::CreateExtraButtons();
    CreateSlider(m_opacity, Command_Opacity, IDS_OPACITY_SLIDER);
    CreateButton(m_blendMode, IDS_BLEND_MODE_BUTTON, Command_BlendMode, GetImageLists().GetTimelineIcons(), 5);
}

void VideoObjectHeader::SetRect(const CRect& rect) {
    ObjectHeader::SetRect(rect);
    const CRect line = GetLineRect(0);
    const int split = m_mute.GetRect().left;
    m_opacity.SetRect({line.left, line.top, split, line.bottom});
    m_blendMode.SetRect(GetObject().GetTimeObject().IsTrack() ? CRect(split, line.top, line.right, line.bottom)
                                                              : CRect());
}

void VideoObjectHeader::Refresh() {
    ObjectHeader::Refresh();
    m_opacity.SetValue(GetPicture().GetOpacity());
    m_blendMode.SetCheck(GetPicture().GetBlendMode() != LayerBlend_Normal);
}

void VideoObjectHeader::OnCommand(int id) {
    switch (id) {
    case Command_Opacity:
        return SetValue<OpacityCmd>(GetObject(), m_opacity.GetValue());
    case Command_BlendMode:
        if (auto mode = GetPicture().GetBlendMode(); ChooseBlendMode(Below(m_blendMode), mode) && !IsRetired()) {
            ExecuteCmd(new BlendModeCmd(VideoObjectSelection(GetPicture()), mode), GetOpenDocument());
        }
        return;
    default:
        return ObjectHeader::OnCommand(id);
    }
}

} // namespace TimelineUI
