#include "app/properties/crop/ObjectCropDlg.h"

#include "app/document/CropAspect.h"
#include "app/document/Envelope.h"
#include "app/document/Hints.h"
#include "app/document/VideoObjects.h"
#include "app/edits/KeyframeCmds.h"
#include "app/program/MainWindow.h"
#include "app/properties/KeyEdit.h"
#include "app/properties/PictureTexts.h"
#include "ui/program/Ids.h"
#include "ui/program/Program.h"

using namespace OrvanAV;
using namespace Timeline;

namespace {

enum : UINT { IDC_EASE_IN = 104, IDC_EASE_OUT, IDC_CLOSE, IDC_RESET, IDC_PREVIEW };
constexpr int CropHelp = 133, PanAndZoomHelp = 132;

// By whether the move starts slowly, and whether it ends so.
constexpr KeyInterpolation Easing[2][2] = {{KeyInterpolation_Linear, KeyInterpolation_QuadraticFast},
                                           {KeyInterpolation_QuadraticSlow, KeyInterpolation_CubicSmooth}};

} // namespace

BEGIN_MESSAGE_MAP(CObjectCropDlg, PropDlg)
ON_COMMAND(IDC_EASE_IN, OnEase)
ON_COMMAND(IDC_EASE_OUT, OnEase)
ON_COMMAND(IDC_CLOSE, OnCloseFrame)
ON_COMMAND(IDC_RESET, OnReset)
ON_COMMAND(IDC_PREVIEW, OnPreview)
END_MESSAGE_MAP()

CObjectCropDlg::Side::Side(UINT titleId, UINT easeId) : title(titleId, true), ease(easeId) {
    AddItems(title, panel, ease);
}

CObjectCropDlg::CObjectCropDlg(CVideoFileSource& clip)
    : m_clip(&clip), m_sides{{PictureText::Start, PictureText::EaseIn}, {PictureText::End, PictureText::EaseOut}},
      m_close(PictureText::Close), m_reset(PictureText::ResetCrop), m_preview(PictureText::Preview) {
    m_sides[0].ease.SetFixedId(IDC_EASE_IN);
    m_sides[1].ease.SetFixedId(IDC_EASE_OUT);
    m_sideBySide.AddItems(m_sides[0], m_sides[1]);
    m_buttons.AddItem(m_close, IDC_CLOSE);
    m_buttons.AddItem(m_reset, IDC_RESET);
    m_buttons.AddItem(m_preview, IDC_PREVIEW);
    AddItems(m_sideBySide, m_buttons);
    SetPanning(GetKeys().size() > 1);
}

std::vector<int> CObjectCropDlg::GetKeys() const {
    std::vector<int> keys = GetKeysByTime(GetCropEnvelope(*m_clip));
    keys.resize(std::min(keys.size(), std::size(m_sides)));
    return keys;
}

void CObjectCropDlg::MergeFrom(PropDlg& other) {
    const auto& newer = static_cast<const CObjectCropDlg&>(other);
    if (std::exchange(m_clip, newer.m_clip) != newer.m_clip && newer.m_panning != m_panning) {
        OnCloseFrame(); // it was opened for the other task
    }
}

void CObjectCropDlg::OnUpdate(HintObject& hint) {
    if (hint.GetID() == Hint_FormatChanged) {
        Refresh();
    } else {
        PropDlg::OnUpdate(hint);
    }
}

CString CObjectCropDlg::GetTitle() const {
    return LoadResourceString(m_panning ? PictureText::PanAndZoom : PictureText::Crop);
}

void CObjectCropDlg::SetPanning(bool panning) {
    m_panning = panning;
    m_sides[0].title.SetHidden(!panning);
    m_sides[0].ease.SetHidden(!panning);
    m_sides[1].SetHidden(!panning);
    SetHelpId(panning ? PanAndZoomHelp : CropHelp);
}

void CObjectCropDlg::UpdateControls() {
    const CKeyframeEnvelope& envelope = GetCropEnvelope(*m_clip);
    const std::vector<int> keys = GetKeys();
    if (m_panning != (keys.size() > 1)) {
        SetPanning(!m_panning);
        UpdateExtraPropCaption();
    }
    SetHeading(m_clip->GetName());
    for (std::size_t side = 0; side < keys.size(); ++side) {
        if (const auto* const crop = dynamic_cast<const CCropParams*>(envelope.GetKeyParams(keys[side]))) {
            m_sides[side].panel.Show(*m_clip, m_panning ? envelope.GetKeyTime(keys[side]) : GetCaretIn(envelope),
                                     *crop);
        }
    }
    if (m_panning) {
        const KeyInterpolation curve = envelope.GetKeyInterpolation(keys[0]);
        m_sides[0].ease.SetCheck(curve == Easing[1][0] || curve == Easing[1][1]);
        m_sides[1].ease.SetCheck(curve == Easing[0][1] || curve == Easing[1][1]);
    }
}

bool CObjectCropDlg::RouteCommand(UINT id, int code, void* extra, HandlerInfo* info) {
    CKeyframeEnvelope& envelope = GetCropEnvelope(*m_clip);
    const std::vector<int> keys = GetKeys();
    for (std::size_t side = 0; side < keys.size() && !info; ++side) {
        const auto* const before = dynamic_cast<const CCropParams*>(envelope.GetKeyParams(keys[side]));
        if (CCropParams crop; before && m_sides[side].panel.Change(id, code, *m_clip, crop = *before)) {
            ChangeKey(envelope, keys[side], crop, PictureText::Crop);
            Refresh();
            return true;
        }
    }
    return PropDlg::RouteCommand(id, code, extra, info);
}

void CObjectCropDlg::OnEase() {
    const KeyframeSelection first(&GetCropEnvelope(*m_clip), {GetKeys().front()});
    ExecuteCmd(new ChangeKeyframeTypeCmd(first, Easing[m_sides[0].ease.IsChecked()][m_sides[1].ease.IsChecked()]));
}

void CObjectCropDlg::OnCloseFrame() {
    HideExtraPropFrame();
}

void CObjectCropDlg::OnReset() {
    OnCloseFrame();
    SendCommand(ID_FIT_AUTOMATIC);
}

void CObjectCropDlg::OnPreview() {
    PlayFilm(m_clip->GetTimelineRange());
}
