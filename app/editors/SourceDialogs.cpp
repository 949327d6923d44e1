// The settings of backgrounds and shapes.

#include "app/document/FilmPicture.h"
#include "app/editors/ParamsRows.h"
#include "engine/effects/ColourParams.h"
#include "engine/effects/QuickShapeParams.h"
#include "platform/base/Translation.h"
#include "ui/controls/QuickShapeCtrl.h"
#include "ui/fills/FillDlg.h"
#include "ui/fills/FillResources.h"
#include "ui/rows/SwatchCtrls.h"

#include <numeric>

using namespace OrvanAV::Sources;

namespace {

constexpr int ColourHelp = 36, QuickShapeHelp = 89;

// A button for the fill and one for the transparency.
template<class Params>
class TFilledSourceDlg : public TSimpleParamsDlg<Params> {
protected:
    using TSimpleParamsDlg<Params>::TSimpleParamsDlg;

    void FillButtons() {
        FillButtonRow<CFillDlg>(m_fill, &Params::GetFill, &Params::SetFill);
        FillButtonRow<CTransDlg>(m_transparency, &Params::GetTrans, &Params::SetTrans);
    }

private:
    void ParamsChanged(UINT) override { TSimpleParamsDlg<Params>::ParamsChanged(); } // no sliders: each is a step

    template<class Dialog>
    void FillButtonRow(CFillButtonDlgCtrl& button, auto get, auto set) {
        this->Custom(
            button, [&button, get](const Params& params) { button.SetFill((params.*get)()); },
            [get, set](Params& params) {
                Dialog dialog((params.*get)());
                const bool accepted = dialog.DoModal() == IDOK;
                if (accepted) {
                    (params.*set)(&dialog.GetResult());
                }
                return accepted;
            });
    }

    CFillButtonDlgCtrl m_fill{Text_EditFill, Text_EditFill};
    CFillButtonDlgCtrl m_transparency{Text_EditTransparency, Text_EditTransparency};
};

class CQuickShapeDlgCtrl : public TDlgCtrl<CQuickShapeCtrl> {
public:
    CQuickShapeDlgCtrl() { SetSizes({100, 140}, {300, 300}); }

private:
    bool CreateWnd(int id, CWnd* parent) override { return Create(parent, static_cast<UINT>(id)); }
};

// In the order of the list. Films may hold 32 too, a plain rectangle without handles.
const std::vector<int> offeredShapes = [] {
    std::vector<int> types(33);
    std::iota(types.begin(), types.end(), 0);
    types.back() = 33;
    return types;
}();

double GetFrameShape() {
    const CSize frame = GetDocumentSquarePixelSize();
    return frame.cy ? static_cast<double>(frame.cx) / frame.cy : 1;
}

} // namespace

PARAMS_DIALOG_ON(ColourKFPropDlg, TFilledSourceDlg<CColourParams>, ColourHelp) {
    FillButtons();
}

class CQuickShapeDlg : public TFilledSourceDlg<CQuickShapeParams> {
    DECLARE_DYNCREATE(CQuickShapeDlg)
    CQuickShapeDlg();

    void InitControls() override;
    void ShowType(const P& params);
    bool ChangeType(P& params) const;
    void ShowShape(const P& params);
    bool ChangeShape(P& params) const;

    TLabelledCtrl<CComboDlgCtrl> m_type{Text_QuickShapeType};
    CQuickShapeDlgCtrl m_shape;
};

IMPLEMENT_DYNCREATE(CQuickShapeDlg, CSimpleParamsDialog)

CQuickShapeDlg::CQuickShapeDlg() : TFilledSourceDlg(QuickShapeHelp) {
    Custom(m_type, std::bind_front(&CQuickShapeDlg::ShowType, this),
           std::bind_front(&CQuickShapeDlg::ChangeType, this));
    FillButtons();
    Check(Text_StretchToProject, &P::IsProjectAspect, &P::SetProjectAspect);
    Custom(m_shape, std::bind_front(&CQuickShapeDlg::ShowShape, this),
           std::bind_front(&CQuickShapeDlg::ChangeShape, this));
}

void CQuickShapeDlg::InitControls() {
    for (const int type : offeredShapes) {
        m_type->AddString(Translated(O2DQuickShapesLibrary::Instance().GetQuickShape(type)->GetName()));
    }
    TFilledSourceDlg::InitControls();
}

void CQuickShapeDlg::ShowType(const P& params) {
    const auto found =
        std::ranges::find(offeredShapes, params.GetQuickShape() ? params.GetQuickShape()->GetType() : -1);
    m_type->SetCurSel(found == offeredShapes.end() ? -1 : static_cast<int>(found - offeredShapes.begin()));
}

bool CQuickShapeDlg::ChangeType(P& params) const {
    const int item = m_type->GetCurSel();
    if (item >= 0) {
        params.SetType(offeredShapes[static_cast<std::size_t>(item)]);
    }
    return item >= 0;
}

void CQuickShapeDlg::ShowShape(const P& params) {
    m_shape.SetShape(params.GetQuickShape(), params.GetScaleX(), params.GetScaleY(),
                     params.IsProjectAspect() ? GetFrameShape() : 1);
}

bool CQuickShapeDlg::ChangeShape(P& params) const {
    if (m_shape.GetShape()) {
        params.ReplaceQuickShape(*m_shape.GetShape());
    }
    return m_shape.GetShape();
}
