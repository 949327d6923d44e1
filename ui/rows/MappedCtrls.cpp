#include "ui/rows/MappedCtrls.h"

#include "ui/controls/EditParser.h"
#include "ui/controls/RulerUnit.h"

using OrvanAV::CTPos;

namespace {

constexpr int SliderLength = 200;

template<class Control>
std::unique_ptr<CMapper<double, Control>> Scaled(double scale, std::unique_ptr<CMapper<double, Control>> shown) {
    return std::make_unique<CViaMapper<double, double, Control>>(std::make_unique<CLinearMapper<double, double>>(scale),
                                                                 std::move(shown));
}

} // namespace

// --- The slider ------------------------------------------------------------------------------------------------------
CMappedFlyoutSliderDlgCtrl::CMappedFlyoutSliderDlgCtrl(std::function<void()> onMoved)
    : TDlgCtrl(SliderLength, true), m_onMoved(std::move(onMoved)) {
    SetSizes({17, RowHeight}, {17, RowHeight});
}

bool CMappedFlyoutSliderDlgCtrl::CreateWnd(int id, CWnd* parent) {
    return Create({}, parent, static_cast<UINT>(id));
}

void CMappedFlyoutSliderDlgCtrl::SetControlValue(const int& position) {
    SetPos(position);
    m_shown = GetPos();
}

bool CMappedFlyoutSliderDlgCtrl::OnChildNotify(UINT message, WPARAM wParam, LPARAM, LRESULT*) {
    if (message != WM_COMMAND || HIWORD(wParam) != CN_SLIDER_MOVED) {
        return false;
    }
    if (!IsChanged()) {
        return true; // only opened, or let go
    }
    m_onMoved();
    return false;
}

// --- Rows with arrows ------------------------------------------------------------------------------------------------
template<class T>
CMappedLabelSpinEdit<T>::CMappedLabelSpinEdit(UINT labelId) : CLabelledHorz(labelId) {
    AddItems(m_edit, m_spin);
}

template<class T>
void CMappedLabelSpinEdit<T>::Commit(const T& value) {
    if (value != GetValue() || m_edit.IsEdited() || m_edit.GetWindowText().IsEmpty()) {
        SetValue(value);
        NotifyParentOfChange(m_edit);
    }
}

// A double click takes the whole value: "20" typed over a part of "0.000" would make 0.2.
template<class T>
LRESULT CMappedLabelSpinEdit<T>::Edit::WindowProc(UINT message, WPARAM wParam, LPARAM lParam) {
    const LRESULT result = CMappedEditDlgCtrl<T>::WindowProc(message, wParam, lParam);
    if (message == WM_LBUTTONDBLCLK) {
        this->SetSel(0, -1);
    }
    return result;
}

template class CMappedLabelSpinEdit<double>;
template class CMappedLabelSpinEdit<CTPos>;

CTimeLabelSpinEdit::CTimeLabelSpinEdit(UINT labelId) : CMappedLabelSpinEdit(labelId) {
    GetEdit().SetMapper(std::make_unique<CTimeStringMapper>());
    GetEdit().SetSizes({75, RowHeight}, {SizeLimits::Unlimited, RowHeight});
}

void CTimeLabelSpinEdit::OnSpin(int delta) {
    if (CWnd::GetFocus() != &GetEdit()) {
        GetEdit().SetFocus();
        GetEdit().SetSel(0, -1);
    }
    const std::unique_ptr<EditParser> parser = GetRulerUnit()->CreateEditParser(GetEdit());
    const HWND edit = GetEdit().m_hWnd;
    Commit(GetValue() - OrvanAV::CTDur(delta * parser->GetStep().GetSamples()));
    if (IsWindow(edit)) {
        parser->SelectField();
    }
}

CDoubleLabelSpinEdit::CDoubleLabelSpinEdit(UINT labelId, const NumberRange& range) : CMappedLabelSpinEdit(labelId) {
    CDoubleLabelSpinEdit::SetRange(range);
}

void CDoubleLabelSpinEdit::SetRange(const NumberRange& range, std::unique_ptr<TextMapper> text) {
    m_range = range;
    if (!text) {
        text = std::make_unique<CStringMapper>(range.low, range.high, range.format);
    }
    GetEdit().SetMapper(Scaled(range.scale, std::move(text)));
}

// A value between two steps goes to the nearer one first.
void CDoubleLabelSpinEdit::OnSpin(int delta) {
    GetEdit().SetFocus();
    const double steps = std::nearbyint(GetValue() * m_range.scale / m_range.step) - delta;
    Commit(std::max(m_range.low, std::min(steps * m_range.step, m_range.high)) / m_range.scale);
}

// --- Rows with a slider ----------------------------------------------------------------------------------------------
CDoubleLabelSliderEdit::CDoubleLabelSliderEdit(UINT labelId, const NumberRange& range)
    : CDoubleLabelSpinEdit(labelId, range) {
    AddItem(m_slider);
    FitSlider(range);
}

void CDoubleLabelSliderEdit::SetRange(const NumberRange& range, std::unique_ptr<TextMapper> text) {
    CDoubleLabelSpinEdit::SetRange(range, std::move(text));
    FitSlider(range);
}

void CDoubleLabelSliderEdit::FitSlider(const NumberRange& range) {
    const int last = std::max(NumberAs<int>((range.high - range.low) / range.step), 1);
    const double perUnit = last / (range.high - range.low);
    SetSliderMapper(last, std::make_unique<CLinearMapper<double, int>>(perUnit * range.scale, -perUnit * range.low));
}

void CDoubleLabelSliderEdit::SetSliderMapper(int last, std::unique_ptr<SliderMapper> mapper) {
    m_slider.SetRange(0, last);
    m_slider.SetMapper(std::move(mapper));
}

void CDoubleLabelSliderEdit::SetFixedIds(int sliderId, int editId) {
    m_slider.SetFixedId(sliderId);
    GetEdit().SetFixedId(editId);
}

void CDoubleLabelSliderEdit::SetValue(const double& value) {
    CDoubleLabelSpinEdit::SetValue(value);
    m_slider.SetValue(value);
}
