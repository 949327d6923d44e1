#include "app/editors/KeyframeNodeDlg.h"

#include "app/document/Hints.h"
#include "app/document/KestravaDoc.h"
#include "app/edits/KeyframeCmds.h"
#include "app/edits/Selected.h"
#include "app/program/MainWindow.h"
#include "app/storyboard/Storyboard.h"
#include "app/timeline/TimelineControl.h"
#include "ui/controls/RulerUnit.h"
#include "ui/controls/UiHelpers.h"
#include "ui/program/Ids.h"
#include "ui/program/Program.h"

using namespace OrvanAV;
namespace Text = EditorText;

namespace {

constexpr int SectionIndent = 10;
enum : int { Image_PreviousKey = 4, Image_NextKey = 5, Image_AddKey = 11 };
enum : UINT { PreviousId = 203, NextId = 204, AddId = 205, TimeId = 208, InterpolationId = 211, ModeId = 212 };

} // namespace

IMPLEMENT_DYNAMIC(KeyframeNodeDlg, PropDlg)

BEGIN_MESSAGE_MAP(KeyframeNodeDlg, PropDlg)
ON_COMMAND(AddId, OnAddKey)
ON_COMMAND_RANGE(PreviousId, NextId, OnSelectKey)
ON_CONTROL(CN_VALUE_CHANGED, TimeId, OnTime)
ON_CONTROL(CN_COMBO_CHOSEN, InterpolationId, OnInterpolation)
ON_CONTROL(CN_COMBO_CHOSEN, ModeId, OnMode)
END_MESSAGE_MAP()

KeyframeNodeDlg::KeyframeNodeDlg(int helpTopic)
    : m_keySection(Text::More, u"ShowProperties Keyframe"), m_add(Text::AddKeyframe, Image_AddKey),
      m_previous(Text::PreviousKeyTips, Image_PreviousKey), m_next(Text::NextKeyTips, Image_NextKey),
      m_time(Text::KeyframeTime),
      m_mode(Text::KeyframeMode, {Text::Absolute, Text::Proportional, Text::RelativeToStart, Text::RelativeToEnd}) {
    SetHelpId(helpTopic);
    m_add.SetText(Text::AddKeyframe);
    m_keyButtons.AddItem(m_add, AddId);
    m_keyButtons.AddItem(m_previous, PreviousId);
    m_keyButtons.AddItem(m_next, NextId);
    m_keySection.AddItem(m_keyButtons);
    m_keySection.AddItem(m_time, TimeId);
    m_keySection.AddItem(m_interpolation, InterpolationId);
    m_keySection.AddItem(m_mode, ModeId);
    m_paramsSection.SetIndent(SectionIndent);
    AddItem(m_paramsSection);
    AddItem(m_keySection);
}

KeyframeNodeDlg::~KeyframeNodeDlg() = default;

std::unique_ptr<KeyframeNodeDlg> CreateKeyDialog(const IndexSelection& keys) {
    std::unique_ptr<CDialog> any = Timeline::CreateEnvelopeDialog(*keys.GetEnvelope());
    if (!dynamic_cast<KeyframeNodeDlg*>(any.get())) {
        return nullptr;
    }
    std::unique_ptr<KeyframeNodeDlg> dialog(static_cast<KeyframeNodeDlg*>(any.release()));
    dialog->SetSelection(keys);
    return dialog;
}

void KeyframeNodeDlg::ShowOnlyParams(bool withHeading) {
    m_showsOnlyParams = true;
    if (!withHeading) {
        HideHeader();
        m_paramsSection.SetIndent(0);
    }
}

// --- Which key -------------------------------------------------------------------------------------------------------
void KeyframeNodeDlg::SetSelection(const IndexSelection& keys) {
    m_keys.reset(static_cast<IndexSelection*>(keys.Clone().release()));
}

void KeyframeNodeDlg::MergeFrom(PropDlg& other) {
    SetSelection(*static_cast<KeyframeNodeDlg&>(other).m_keys);
}

const IndexSelection* KeyframeNodeDlg::GetKeySelection() const {
    const auto exists = [this](int key) { return key < m_keys->GetEnvelope()->GetKeyCount(); };
    return m_keys && !m_keys->IsEmpty() && std::ranges::all_of(m_keys->GetAll(), exists) ? m_keys.get() : nullptr;
}

// --- Showing ---------------------------------------------------------------------------------------------------------
void KeyframeNodeDlg::OnUpdate(HintObject& hint) {
    if (hint.GetID() == Hint_CaretMoved) {
        m_add.EnableControls(FindTimeForNewKey().has_value());
    }
    PropDlg::OnUpdate(hint);
}

void KeyframeNodeDlg::UpdateControls() {
    m_keySection.SetHidden(m_showsOnlyParams || IsStoryboardMode());
    const IndexSelection* const keys = GetKeySelection();
    if (!keys) {
        return;
    }
    const Timeline::CEnvelope& envelope = *keys->GetEnvelope();
    const KeyPlace& key = envelope.GetKeyPlace(keys->GetAt(0));
    const CTPos time = envelope.GetTimelineXForm().ApplyTo(key.time, Round_Nearest);
    const bool tellsWhichKey = m_keySection.IsHidden() && envelope.GetKeyCount() > 1;
    SetHeading(tellsWhichKey ? LoadAndFormat(Text::ParametersOfKey, FormatTime(time))
                             : LoadResourceString(Text::Parameters));
    m_add.EnableControls(FindTimeForNewKey().has_value());
    m_previous.EnableControls(envelope.GetKeyCount() > 1);
    m_next.EnableControls(envelope.GetKeyCount() > 1);
    m_time.SetValue(time);
    m_interpolation.SetValue(key.interpolation);
    m_interpolation.EnableControls(envelope.IsContinuous());
    m_mode->SetCurSel(key.mode);
}

// The caret's time, unless a key is there already, or the clip is not. Tracks and groups go on for ever.
std::optional<CTPos> KeyframeNodeDlg::FindTimeForNewKey() const {
    if (!GetKeySelection()) {
        return {};
    }
    const Timeline::CEnvelope& envelope = *m_keys->GetEnvelope();
    const CTPos time = envelope.GetTimelineXForm().GetInverse().ApplyTo(GetShownCaret(), Round_Nearest);
    const Timeline::CTimeObject* const owner = envelope.GetOwnerObject();
    const bool isBounded = owner && (owner->IsSource() || dynamic_cast<const Timeline::CDrawObject*>(owner));
    const CTRange range = envelope.GetAttributeRange();
    const bool isOutside = isBounded && (time < range.GetLeft() || time > range.GetRight());
    return isOutside || envelope.FindKeyAt(time) != Timeline::CEnvelope::NoKey ? std::nullopt : std::optional(time);
}

// --- Changing --------------------------------------------------------------------------------------------------------
void KeyframeNodeDlg::OnAddKey() {
    if (const std::optional<CTPos> time = FindTimeForNewKey()) {
        const EnvelopeSelection envelope(*m_keys->GetEnvelope());
        ExecuteCmd(new AddKeyframeCmd(*envelope.GetSingle(), *time));
        GetTimelineControl()->RefreshSelectedAttribute();
        HintObject selectAtCaret(Hint_AttributeSelected, &envelope);
        GetOpenDocument()->SendHint(selectAtCaret);
    }
}

void KeyframeNodeDlg::OnSelectKey(UINT id) {
    SendCommand(id == NextId ? ID_KEY_NEXT : ID_KEY_PREVIOUS);
}

void KeyframeNodeDlg::OnTime() {
    if (const IndexSelection* const keys = GetKeySelection()) {
        auto* const move = new MoveKeyframeCmd(*keys);
        move->SetPosition(m_time.GetValue());
        ExecuteCmd(move);
    }
}

void KeyframeNodeDlg::OnInterpolation() {
    if (const IndexSelection* const keys = GetKeySelection(); keys && m_interpolation.GetValue()) {
        ExecuteCmd(new ChangeKeyframeTypeCmd(*keys, *m_interpolation.GetValue()));
    }
}

void KeyframeNodeDlg::OnMode() {
    if (const IndexSelection* const keys = GetKeySelection(); keys && m_mode->GetCurSel() >= 0) {
        ExecuteCmd(new ScaleKeyframeCmd(*keys, static_cast<KeyMode>(m_mode->GetCurSel())));
    }
}
