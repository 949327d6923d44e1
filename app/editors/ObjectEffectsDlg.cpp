#include "app/editors/ObjectEffectsDlg.h"

#include "app/document/KestravaDoc.h"
#include "app/document/SelectionCreators.h"
#include "app/editors/ChoosePresets.h"
#include "app/editors/Texts.h"
#include "app/edits/DeleteCmds.h"
#include "app/edits/Paster.h"
#include "app/edits/Selected.h"
#include "app/edits/ValueCmds.h"
#include "app/panes/ChooserDlg.h"
#include "app/program/MainWindow.h"
#include "app/storyboard/Storyboard.h"
#include "app/timeline/TimelineControl.h"
#include "platform/base/Translation.h"
#include "ui/program/Program.h"

using namespace Timeline;
namespace Text = EditorText;

namespace {

enum : UINT { ListId = 100, MoveUpId, MoveDownId, DeleteId, AddId, SelectId, ReplaceId, SaveId, MuteId };

constexpr struct ButtonRow {
    UINT id;
    UINT text;
    EditorButton::Image image;
} Buttons[] = {{AddId, Text::AddEffect, EditorButton::Add},
               {ReplaceId, Text::Replace, EditorButton::Replace},
               {DeleteId, Text::Delete, EditorButton::Delete},
               {MoveUpId, Text::MoveUp, EditorButton::MoveUp},
               {MoveDownId, Text::MoveDown, EditorButton::MoveDown},
               {MuteId, Text::Muted, EditorButton::Mute},
               {SaveId, Text::Save, EditorButton::Save},
               {SelectId, Text::Select, EditorButton::Select}};

} // namespace

IMPLEMENT_DYNAMIC(ObjectEffectsDlg, PropDlg)

BEGIN_MESSAGE_MAP(ObjectEffectsDlg, PropDlg)
ON_CONTROL(CN_LIST_CHOSEN, ListId, Refresh)
ON_COMMAND(AddId, OnAdd)
ON_COMMAND(ReplaceId, OnReplace)
ON_COMMAND(DeleteId, OnDelete)
ON_COMMAND_RANGE(MoveUpId, MoveDownId, OnMove)
ON_COMMAND(MuteId, OnMute)
ON_COMMAND(SaveId, OnSave)
ON_COMMAND(SelectId, OnSelect)
END_MESSAGE_MAP()

ObjectEffectsDlg::ObjectEffectsDlg() : m_buttonColumn(C1DContainer::Start, 0) {
    SetHeading(LoadResourceString(Text::Effects) + u":");
    SetHelpId(136);
    for (const ButtonRow& row : Buttons) {
        m_buttonColumn.AddItem(m_buttons.emplace_back(row.text, row.image), static_cast<int>(row.id));
    }
    m_listRow.AddItem(m_list, ListId);
    m_listRow.AddItem(m_buttonColumn);
    AddItem(m_listRow);
    AddItem(m_parameters);
}

bool ObjectEffectsDlg::IsOfUse(const CEffectGroup& effects) {
    return effects.GetChild() || CEffectChooserDlg::HasEffects(effects.IsAudio());
}

CEffectGroup* ObjectEffectsDlg::GetGroup() const {
    return m_groups.size() == 1 ? m_groups.front() : nullptr;
}

CEffectBase* ObjectEffectsDlg::GetSelected() const {
    const auto line = static_cast<std::size_t>(m_list.GetCurSel());
    return line < m_listed.size() ? m_listed[line] : nullptr;
}

EditorButton& ObjectEffectsDlg::GetButton(UINT id) {
    return m_buttons[static_cast<std::size_t>(std::ranges::find(Buttons, id, &ButtonRow::id) - Buttons)];
}

// --- Showing ---------------------------------------------------------------------------------------------------------
void ObjectEffectsDlg::UpdateControls() {
    UpdateList();
    UpdateButtons();
    auto* const effect = dynamic_cast<CEffect*>(GetSelected());
    m_parameters.Show(effect ? &effect->GetEnvelope() : nullptr, *this);
}

// Selects a new effect. If the selected one is gone, the effect that is in its place now is selected.
void ObjectEffectsDlg::UpdateList() {
    std::vector<CEffectBase*> effects;
    std::vector<CString> lines;
    if (!GetGroup()) {
        lines.push_back(LoadResourceString(Text::MultipleSelection));
    }
    for (CEffectBase* one = GetGroup() ? GetGroup()->GetChild() : nullptr; one; one = one->GetRightSibling()) {
        effects.push_back(one);
        lines.push_back(one->IsMuted() ? FormatTranslated(u"%s [mute]", one->GetName()) : one->GetName());
    }
    if (effects == m_listed && lines == m_lines) {
        return;
    }
    auto selected = std::ranges::find_if(effects, [this](auto* one) { return !std::ranges::count(m_listed, one); });
    if (selected == effects.end()) {
        selected = std::ranges::find(effects, GetSelected());
    }
    const int line = static_cast<int>(selected != effects.end()
                                          ? selected - effects.begin()
                                          : std::min<std::ptrdiff_t>(m_list.GetCurSel(), std::ssize(effects) - 1));
    m_listed = std::move(effects);
    m_lines = std::move(lines);
    m_list.ResetContent();
    for (const CString& text : m_lines) {
        m_list.AddString(text);
    }
    m_list.SetCurSel(line);
}

void ObjectEffectsDlg::UpdateButtons() {
    CEffectBase* const selected = GetSelected();
    const bool canAdd = GetGroup() && CEffectChooserDlg::HasEffects(GetGroup()->IsAudio());
    m_list.EnableControls(GetGroup() != nullptr);
    GetButton(AddId).EnableControls(canAdd);
    GetButton(ReplaceId).EnableControls(canAdd && dynamic_cast<const CEffect*>(selected));
    GetButton(MoveUpId).EnableControls(selected && selected->GetLeftSibling());
    GetButton(MoveDownId).EnableControls(selected && selected->GetRightSibling());
    GetButton(SaveId).EnableControls(selected && HasGalleryCategory(selected->GetEnvelope()));
    for (const UINT id : {DeleteId, MuteId, SelectId}) {
        GetButton(id).EnableControls(selected != nullptr);
    }
    GetButton(SelectId).SetHidden(IsStoryboardMode());
    GetButton(MuteId).ShowMuted(!m_groups.front()->IsAudio(), selected && selected->IsMuted());
}

// --- Changing --------------------------------------------------------------------------------------------------------
void ObjectEffectsDlg::OnAdd() {
    ChooseEffect(*GetGroup());
}

void ObjectEffectsDlg::OnReplace() {
    ChooseEffectInstead(static_cast<CEffect&>(*GetSelected()));
}

void ObjectEffectsDlg::OnDelete() {
    ExecuteCmd(new DeleteEffectCmd(*SelectionOf(*GetSelected())));
}

void ObjectEffectsDlg::OnMove(UINT id) {
    CEffectBase& effect = *GetSelected();
    const std::unique_ptr<Selection> moved = SelectionOf(effect);
    const CmdTransaction transaction(GetOpenDocument(), LoadResourceString(Text::MoveEffect));
    VPaster paster(*moved, VPaster::Move | VPaster::DontSelect, id == MoveUpId ? VPaster::Before : VPaster::After);
    (id == MoveUpId ? effect.GetLeftSibling() : effect.GetRightSibling())->Accept(paster);
}

void ObjectEffectsDlg::OnMute() {
    ExecuteCmd(new MuteCmd(MutableSelection(*GetSelected())));
}

void ObjectEffectsDlg::OnSave() {
    AddToGallery(GetSelected()->GetEnvelope());
}

void ObjectEffectsDlg::OnSelect() {
    SelectAndNotify(SelectionOf(*GetSelected()));
    GetTimelineControl()->RefreshSelectedAttribute();
}
