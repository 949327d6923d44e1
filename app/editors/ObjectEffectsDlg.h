#pragma once

// The page "Effects": those of a clip, a track or a group of effects in the order in which they work, buttons to change
// that list, and the parameters of the one that is selected in it.

#include "app/editors/EditorButton.h"
#include "app/editors/EmbeddedParams.h"

#include <deque>

namespace Timeline {
class CEffectBase;
class CEffectGroup;
} // namespace Timeline

class ObjectEffectsDlg : public PropDlg {
    DECLARE_DYNAMIC(ObjectEffectsDlg)
public:
    ObjectEffectsDlg();
    static bool IsOfUse(const Timeline::CEffectGroup& effects); // there are some, or some can be added
    void AddObject(Timeline::CEffectGroup* effects) { m_groups.push_back(effects); }
    void AddEffect() { OnAdd(); } // asks for one
    void MergeFrom(PropDlg& other) override { m_groups = static_cast<ObjectEffectsDlg&>(other).m_groups; }

private:
    Timeline::CEffectGroup* GetGroup() const; // null when several objects are selected
    Timeline::CEffectBase* GetSelected() const;
    EditorButton& GetButton(UINT id);

    void UpdateControls() override;
    void UpdateList();
    void UpdateButtons();

    void OnAdd();
    void OnReplace();
    void OnDelete();
    void OnMove(UINT id);
    void OnMute();
    void OnSave();
    void OnSelect();
    DECLARE_MESSAGE_MAP()

    std::vector<Timeline::CEffectGroup*> m_groups;
    std::vector<Timeline::CEffectBase*> m_listed;
    std::vector<CString> m_lines; // what the list shows

    CHorzContainer m_listRow;
    CListDlgCtrl m_list;
    CVertContainer m_buttonColumn;
    std::deque<EditorButton> m_buttons;
    EmbeddedParams m_parameters{true};
};
