// The dialogs of one key of a Transform or a Crop envelope.

#include "app/document/Hints.h"
#include "app/document/Selections.h"
#include "app/document/VideoObjects.h"
#include "app/editors/ParamsDialog.h"
#include "app/properties/CanvasTools.h"
#include "app/properties/KeyEdit.h"
#include "app/properties/MotionRows.h"
#include "app/properties/PictureTexts.h"
#include "app/properties/crop/CropRows.h"
#include "engine/parameters/CropParams.h"
#include "engine/parameters/MotionParams.h"

using namespace OrvanAV;
using namespace Timeline;

// Their rows are the same as in the properties of a clip, and make the same undo steps.
template<class Params, class Owner>
class TPictureKeyDlg : public CParamsDialog {
protected:
    TPictureKeyDlg(int helpTopic, UINT undoText) : CParamsDialog(helpTopic), m_undoText(undoText) {}

    virtual void Show(Owner& owner, int key, const Params& params) = 0;
    virtual bool Change(UINT id, int code, const Owner& owner, Params& params) const = 0;

    CKeyframeEnvelope& GetEnvelope() const {
        return dynamic_cast<CKeyframeEnvelope&>(*GetKeySelection()->GetEnvelope());
    }
    Owner* GetEditedOwner() const { // null while there is nothing to edit
        return GetKeySelection() && GetParams() ? dynamic_cast<Owner*>(GetEnvelope().GetMediaObject()) : nullptr;
    }

    void UpdateControls() override {
        CParamsDialog::UpdateControls();
        if (Owner* const owner = GetEditedOwner()) {
            Show(*owner, GetKeySelection()->GetAt(0), static_cast<const Params&>(*GetParams()));
        }
    }

private:
    bool CanEdit(const CParams& params) const override { return dynamic_cast<const Params*>(&params); }

    bool RouteCommand(UINT id, int code, void* extra, HandlerInfo* info) override {
        if (const Owner* const owner = info ? nullptr : GetEditedOwner()) {
            if (Params params = static_cast<const Params&>(*GetParams()); Change(id, code, *owner, params)) {
                ChangeKey(GetEnvelope(), GetKeySelection()->GetAt(0), params, m_undoText, code == BN_CLICKED ? 0 : id);
                Refresh();
                return true;
            }
        }
        return CParamsDialog::RouteCommand(id, code, extra, info);
    }

    const UINT m_undoText;
};

// The preview has handles meanwhile.
class CMotionDlg : public TPictureKeyDlg<CMotionParams, CVideoObject> {
    DECLARE_DYNCREATE(CMotionDlg)
    CMotionDlg() : TPictureKeyDlg(43, PictureText::Transform) { AddParamsItem(m_rows); }

    void Show(CVideoObject& object, int key, const CMotionParams& motion) override {
        m_rows.Show(motion);
        if (const std::pair shown(&object, key); std::exchange(m_withTool, shown) != shown) {
            m_tools.Remove();
            m_tools.SetContextTool(m_tools.MakeHandles<CMotionTool>(object, key), true);
        }
    }
    bool Change(UINT id, int code, const CVideoObject&, CMotionParams& motion) const override {
        return m_rows.Change(id, code, motion);
    }
    void OnUpdate(HintObject& hint) override {
        CParamsDialog::OnUpdate(hint);
        m_tools.OnHint(hint);
    }
    void OnRetire() override { m_tools.Remove(); }

    MotionRows m_rows;
    CanvasTools m_tools;
    std::pair<CVideoObject*, int> m_withTool;
};
IMPLEMENT_DYNCREATE(CMotionDlg, CParamsDialog)

class CCropDlg : public TPictureKeyDlg<CCropParams, CVideoFileSource> {
    DECLARE_DYNCREATE(CCropDlg)
    CCropDlg() : TPictureKeyDlg(87, PictureText::Crop) { AddParamsItem(m_rows); }

    void Show(CVideoFileSource& clip, int key, const CCropParams& crop) override {
        m_rows.Show(clip, GetEnvelope().GetKeyTime(key), crop);
    }
    bool Change(UINT id, int code, const CVideoFileSource& clip, CCropParams& crop) const override {
        return m_rows.Change(id, code, clip, crop);
    }
    void OnUpdate(HintObject& hint) override {
        if (hint.GetID() == Hint_FormatChanged) {
            Refresh();
        } else {
            CParamsDialog::OnUpdate(hint);
        }
    }

    CropRows m_rows;
};
IMPLEMENT_DYNCREATE(CCropDlg, CParamsDialog)
