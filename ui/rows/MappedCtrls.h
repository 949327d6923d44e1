#pragma once

// Controls and rows that show a value of the model through a mapper.
//
//     CMappedLabelSliderEdit<double> m_angle{209, {.low = 0, .high = 360, .scale = Degrees, .format = u"%.1lf"}};
//     CMappedLabelSliderEdit<int> m_count{210, {.low = 1, .high = 50}};
//     CMappedLabelSliderEdit<double> m_opacity{203, Percent};
//     CDoubleLabelSpinEdit m_speed{331};
//     CTimeLabelSpinEdit m_start{255};
//
// GetValue answers the value that was set, exactly, until the user changes that row: so a dialog can read all its rows
// when one has changed, and the others are neither rounded to their texts nor pulled into their ranges. The dialog gets
// CN_VALUE_CHANGED from the edit and CN_SLIDER_MOVED from the slider, and only when something has changed.
// A row that is added with an id gives it to its edit, and the next two to its arrows and its slider.

#include "ui/controls/FlyoutSlider.h"
#include "ui/rows/DlgCtrl.h"
#include "ui/rows/Mappers.h"

#include <functional>
#include <numbers>

// What a number row shows: the model's value times `scale`, between `low` and `high`.
struct NumberRange {
    double low = 0;
    double high = 100;
    double scale = 1;
    double step = 1; // of the arrows and the slider, as shown
    const char16_t* format = u"%.0lf";
};
inline constexpr double Degrees = 180 / std::numbers::pi; // the scale of an angle in radians
inline constexpr NumberRange Percent{.scale = 100};       // 0 to 1 as 0 to 100

template<class Model, class Control>
class CMappedCtrl {
public:
    void SetMapper(std::unique_ptr<CMapper<Model, Control>> mapper) { m_mapper = std::move(mapper); }
    Model GetValue() const { return IsChanged() ? m_mapper->ToModel(GetControlValue()) : m_value; }
    void SetValue(const Model& value) {
        m_value = value;
        SetControlValue(m_mapper->ToControl(value));
    }
    virtual bool IsChanged() const = 0; // by the user, since SetValue

protected:
    ~CMappedCtrl() = default;
    const CMapper<Model, Control>& GetMapper() const { return *m_mapper; }
    virtual Control GetControlValue() const = 0;
    virtual void SetControlValue(const Control& value) = 0;

private:
    std::unique_ptr<CMapper<Model, Control>> m_mapper;
    Model m_value{};
};

template<class T>
class CMappedEditDlgCtrl : public CEditDlgCtrl, public CMappedCtrl<T, CString> {
public:
    bool IsChanged() const override { return IsEdited(); }

private:
    bool IsValue(const CString& text) const override { return this->GetMapper().IsValue(text); }
    CString GetControlValue() const override { return GetWindowText(); }
    void SetControlValue(const CString& text) override { ShowText(text); }
};

class CMappedFlyoutSliderDlgCtrl : public TDlgCtrl<FlyoutSlider>, public CMappedCtrl<double, int> {
public:
    explicit CMappedFlyoutSliderDlgCtrl(std::function<void()> onMoved); // called before the dialog hears of it
    bool IsChanged() const override { return GetPos() != m_shown; }
    bool OnChildNotify(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result) override;

private:
    bool CreateWnd(int id, CWnd* parent) override;
    int GetControlValue() const override { return GetPos(); }
    void SetControlValue(const int& position) override;

    const std::function<void()> m_onMoved;
    int m_shown = 0;
};

// Label, edit and arrows. For double and CTPos.
template<class T>
class CMappedLabelSpinEdit : public CLabelledHorz {
public:
    T GetValue() const { return m_edit.GetValue(); }
    virtual void SetValue(const T& value) { m_edit.SetValue(value); }
    void ClearValue() { m_edit.ShowText({}); } // for values that differ
    CMappedEditDlgCtrl<T>& GetEdit() { return m_edit; }

protected:
    explicit CMappedLabelSpinEdit(UINT labelId);
    virtual void OnSpin(int delta) = 0; // -1 is the upper arrow
    void Commit(const T& value);        // as if it had been typed

private:
    class Edit : public CMappedEditDlgCtrl<T> {
    public:
        explicit Edit(CMappedLabelSpinEdit& row) : m_row(row) {}
        void Spin(int delta) override { m_row.OnSpin(delta); }
        LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;

    private:
        CMappedLabelSpinEdit& m_row;
    };

    Edit m_edit{*this};
    CSpinDlgCtrl m_spin;
};

// The arrows change the part of the time that the caret is in.
class CTimeLabelSpinEdit : public CMappedLabelSpinEdit<OrvanAV::CTPos> {
public:
    explicit CTimeLabelSpinEdit(UINT labelId = 0);

private:
    void OnSpin(int delta) override;
};

class CDoubleLabelSpinEdit : public CMappedLabelSpinEdit<double> {
public:
    static constexpr NumberRange AnyNumber{.low = -1e100, .high = 1e100, .step = 0.1, .format = u"%.3f"};

    explicit CDoubleLabelSpinEdit(UINT labelId = 0, const NumberRange& range = AnyNumber);
    // A mapper makes the text instead of the format. It gets the value as it is shown, times the scale.
    virtual void SetRange(const NumberRange& range, std::unique_ptr<TextMapper> text = nullptr);

private:
    void OnSpin(int delta) override;

    NumberRange m_range;
};

// With a slider that flies out of a button behind the arrows.
class CDoubleLabelSliderEdit : public CDoubleLabelSpinEdit {
public:
    explicit CDoubleLabelSliderEdit(UINT labelId = 0, const NumberRange& range = {});
    void SetRange(const NumberRange& range, std::unique_ptr<TextMapper> text = nullptr) override;
    // After SetRange, for a slider that is not linear: it maps the model's value to the positions from 0 to `last`.
    void SetSliderMapper(int last, std::unique_ptr<SliderMapper> mapper);
    void SetFixedIds(int sliderId, int editId);

    void SetValue(const double& value) override;
    const CMappedFlyoutSliderDlgCtrl& GetSlider() const { return m_slider; }

private:
    void FitSlider(const NumberRange& range);

    CMappedFlyoutSliderDlgCtrl m_slider{[this] { SetValue(m_slider.GetValue()); }};
};

// The same for any type of number. SetValue takes them all.
template<class T>
class CMappedLabelSliderEdit : public CDoubleLabelSliderEdit {
public:
    using CDoubleLabelSliderEdit::CDoubleLabelSliderEdit;
    T GetValue() const { return NumberAs<T>(CDoubleLabelSliderEdit::GetValue()); }
};
