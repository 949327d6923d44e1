#include "app/editors/TextDlgs.h"

#include "app/editors/ChoosePresets.h"
#include "app/editors/EndAttributeDlgs.h"
#include "app/edits/AnimationCmds.h"
#include "app/edits/Selected.h"
#include "app/preview/PreviewPane.h"
#include "app/program/MainWindow.h"
#include "app/storyboard/Storyboard.h"
#include "app/timeline/TimelineControl.h"
#include "ui/controls/UiHelpers.h"
#include "ui/program/Program.h"

using namespace Timeline;
namespace Text = EditorText;

namespace {

constexpr UINT BarId = 100;

// The numbers of the end are one more than those of the start.
enum : UINT { SelectId = 100, GalleryId = 102, ResetId = 106, InDurationId = 110, OutDurationId = 120 };

} // namespace

// --- TextFormatDlg ---------------------------------------------------------------------------------------------------
IMPLEMENT_DYNAMIC(TextFormatDlg, PropDlg)

TextFormatDlg::TextFormatDlg() : m_barItem(m_bar, {}, {}) {
    HideHeader();
    AddItem(m_barItem);
}

void TextFormatDlg::InitControls() {
    m_bar.Create(*this, BarId, GetPreviewPane()->GetVideoWnd());
    m_barItem.SetSizes(m_bar.GetBestSize(), {1000, 1000});
}

// --- TextObjectAnimationDlg ------------------------------------------------------------------------------------------
TextObjectAnimationDlg::Panel::Panel(bool out)
    : titleId(out ? Text::OutAnimation : Text::InAnimation),
      section(titleId, out ? u"ShowProperties Animation Out" : u"ShowProperties Animation In"),
      gallery(Text::Gallery, EditorButton::Gallery), reset(Text::Reset, EditorButton::Reset),
      select(Text::Select, EditorButton::Select), duration(Text::Duration) {
    buttons.AddItem(gallery, GalleryId + out);
    buttons.AddItem(reset, ResetId + out);
    buttons.AddItem(select, SelectId + out);
    section.AddItem(buttons);
    section.AddItem(duration, out ? OutDurationId : InDurationId);
    section.AddItem(parameters);
}

void TextObjectAnimationDlg::Panel::Show(const AnimationSelection& animations, CWnd& dialog) {
    const CAnimation* const single = animations.GetSingle();
    const CString title = LoadResourceString(titleId);
    section.SetTitle(single ? FormatText(u"%s (%s)", title, single->GetName()) : title);
    select.SetHidden(IsStoryboardMode());
    select.EnableControls(single != nullptr);
    duration.EnableControls(!animations.IsEmpty());
    ShowDuration(duration, {animations.begin(), animations.end()});
    parameters.Show(single ? single->GetEnvelope() : nullptr, dialog);
}

IMPLEMENT_DYNAMIC(TextObjectAnimationDlg, PropDlg)

BEGIN_MESSAGE_MAP(TextObjectAnimationDlg, PropDlg)
ON_COMMAND_RANGE(SelectId, SelectId + 1, OnSelect)
ON_COMMAND_RANGE(GalleryId, GalleryId + 1, OnGallery)
ON_COMMAND_RANGE(ResetId, ResetId + 1, OnReset)
ON_CONTROL(CN_VALUE_CHANGED, InDurationId, OnInDuration)
ON_CONTROL(CN_VALUE_CHANGED, OutDurationId, OnOutDuration)
END_MESSAGE_MAP()

TextObjectAnimationDlg::TextObjectAnimationDlg() {
    SetHeading(LoadResourceString(Text::Animation) + u":");
    for (Panel& panel : m_panels) {
        AddItem(panel.section);
    }
}

// With any other page, the preview shows the title at rest.
void TextObjectAnimationDlg::OnActivate(bool) {
    GetPreviewPane()->GetTitlePreview().Refresh();
}

AnimationSelection TextObjectAnimationDlg::GetAnimations(bool out) const {
    AnimationSelection animations;
    for (const CDrawObject* object : m_objects) {
        if (CAnimation* const animation = object->GetAnimation(out)) {
            animations.Add(animation);
        }
    }
    return animations;
}

void TextObjectAnimationDlg::UpdateControls() {
    for (const bool out : {false, true}) {
        m_panels[out].Show(GetAnimations(out), *this);
    }
}

void TextObjectAnimationDlg::OnGallery(UINT id) {
    ChooseAnimation(m_objects, id != GalleryId);
}

void TextObjectAnimationDlg::OnReset(UINT id) {
    SetAnimation(m_objects, id != ResetId, nullptr);
}

void TextObjectAnimationDlg::OnSelect(UINT id) {
    SelectAndNotify(GetAnimations(id != SelectId).Clone());
    GetTimelineControl()->RefreshSelectedAttribute();
}

void TextObjectAnimationDlg::SetDuration(bool out) {
    auto* const change = new AnimationDurationCmd(GetAnimations(out));
    change->SetDuration(OrvanAV::CTDur(m_panels[out].duration.GetValue()));
    ExecuteCmd(change);
}
