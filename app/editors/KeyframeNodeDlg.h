#pragma once

// The base of the dialogs of one selected key. Derived dialogs show its value; this one has what all keys share:
//
//   Parameters
//   what AddParamsItem was given
//   More: [Add Keyframe] [<] [>], time, interpolation, mode

#include "app/editors/InterpolationRow.h"
#include "app/properties/PropDlg.h"
#include "ui/rows/MappedCtrls.h"
#include "ui/rows/PropSection.h"

class IndexSelection;

class KeyframeNodeDlg : public PropDlg {
    DECLARE_DYNAMIC(KeyframeNodeDlg)
public:
    static constexpr int NoHelp = -1;

    ~KeyframeNodeDlg() override;

    virtual void SetSelection(const IndexSelection& keys); // keeps a copy; the first key is shown
    void ShowOnlyParams(bool withHeading);                 // before it has a window
    bool HasParamsItems() const { return !m_paramsSection.IsEmpty(); }

    void MergeFrom(PropDlg& other) override;
    void OnUpdate(HintObject& hint) override;

protected:
    explicit KeyframeNodeDlg(int helpTopic);

    void AddParamsItem(CArrangeItems& item, int id = 0) { m_paramsSection.AddItem(item, id); }
    const IndexSelection* GetKeySelection() const; // null without a key, or when undoing has taken it away

    void UpdateControls() override;

    DECLARE_MESSAGE_MAP()

private:
    std::optional<OrvanAV::CTPos> FindTimeForNewKey() const;
    void OnAddKey();
    void OnSelectKey(UINT id);
    void OnTime();
    void OnInterpolation();
    void OnMode();

    std::unique_ptr<IndexSelection> m_keys;
    bool m_showsOnlyParams = false;

    CPropSection m_paramsSection;
    CPropSection m_keySection;
    CHorzContainer m_keyButtons;
    CImageButtonDlgCtrl m_add, m_previous, m_next;
    CTimeLabelSpinEdit m_time;
    InterpolationRow m_interpolation;
    TLabelledCtrl<CComboDlgCtrl> m_mode;
};

// The dialog that edits the keys of this envelope, without a window; null when they have none.
std::unique_ptr<KeyframeNodeDlg> CreateKeyDialog(const IndexSelection& keys);
