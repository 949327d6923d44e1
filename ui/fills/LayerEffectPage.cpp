#include "ui/fills/LayerEffectPage.h"

#include "platform/uikit/DlgUtils.h"
#include "ui/fills/PictureDlg.h"
#include "ui/fills/SwatchFlyouts.h"
#include "ui/rows/Labels.h"
#include "ui/rows/SwatchCtrls.h"

namespace {

constexpr UINT PageTemplate = 53001;
constexpr Resources::Dialog Dialogs[] = {{PageTemplate, u"", WS_CHILD | WS_VISIBLE, 0, 0, {}, WS_EX_CONTROLPARENT}};
const Resources::Add addDialogs(Dialogs);

enum : UINT {
    Text_BlendMode = 266,
    Text_FromEdge = 53000,
    Text_Style,
    Text_Outer,
    Text_Inner,
    Text_Emboss,
    Text_Pillow,
    Text_Width,
    Text_Soften,
    Text_Elevation,
    Text_Sunken,
    Text_Highlight,
    Text_Shadow,
    Text_FadeEdges,
    Text_Picture,
    Text_NoPicture,
    Text_Gradient,
    Text_GradientColours,
    Text_GradientTransparency,
    Text_ChooseGradient,
};
constexpr Resources::Text Texts[] = {
    {Text_FromEdge, u"From the edge"},
    {Text_Style, u"Style"},
    {Text_Outer, u"Outer"},
    {Text_Inner, u"Inner"},
    {Text_Emboss, u"Emboss"},
    {Text_Pillow, u"Pillow"},
    {Text_Width, u"Width"},
    {Text_Soften, u"Soften"},
    {Text_Elevation, u"Elevation"},
    {Text_Sunken, u"Sunken"},
    {Text_Highlight, u"Highlight"},
    {Text_Shadow, u"Shadow"},
    {Text_FadeEdges, u"Fade edges"},
    {Text_Picture, u"Picture..."},
    {Text_NoPicture, u"No Picture"},
    {Text_Gradient, u"Gradient"},
    {Text_GradientColours, u"Colours"},
    {Text_GradientTransparency, u"Transparency"},
    {Text_ChooseGradient, u"Choose or edit the gradient\nGradient"},
};
const Resources::Add addTexts(Texts);

constexpr NumberRange Length{.high = 200, .step = 1, .format = u"%.1lf"};
constexpr NumberRange ShortLength{.high = 100, .step = 0.5, .format = u"%.1lf"};
constexpr NumberRange Angle{.high = 360, .scale = Degrees};
constexpr NumberRange Opacity{.scale = 100.0 / 255, .format = u"%.0lf%%"};
constexpr NumberRange Intensity{.high = 500, .scale = 100, .step = 5, .format = u"%.0lf%%"};

// --- Rows: each has SetValue and GetValue, and answers the value that was set until the user changes it -------------
using Number = CMappedLabelSliderEdit<double>;
using Whole = CMappedLabelSliderEdit<int>;

class PaletteCtrl : public CColourRectDlgCtrl {
    std::optional<COLORREF> PickColour() override {
        CRect place;
        GetWindowRect(&place);
        FillSwatchFlyout flyout(GetColour());
        flyout.TrackFlyout(place.left, place.bottom, this);
        return flyout.GetColour();
    }
};

struct Colour : TLabelledCtrl<PaletteCtrl> {
    using TLabelledCtrl::TLabelledCtrl;
    COLORREF GetValue() const { return (*this)->GetColour(); }
    void SetValue(COLORREF colour) { (*this)->SetColour(colour); }
};

struct Check : CCheckBoxDlgCtrl {
    using CCheckBoxDlgCtrl::CCheckBoxDlgCtrl;
    bool GetValue() const { return IsChecked(); }
    void SetValue(bool on) { SetCheck(on); }
};

template<class Enum>
class Choice : public TLabelledCtrl<CComboDlgCtrl> {
public:
    Choice(UINT label, std::vector<UINT> texts, std::vector<Enum> values)
        : TLabelledCtrl(label, std::move(texts)), m_values(std::move(values)) {}
    Enum GetValue() const { return (*this)->GetCurSel() < 0 ? m_shown : m_values.at((*this)->GetCurSel()); }
    void SetValue(Enum value) {
        const auto found = std::ranges::find(m_values, m_shown = value);
        (*this)->SetCurSel(found == m_values.end() ? -1 : static_cast<int>(found - m_values.begin()));
    }

private:
    const std::vector<Enum> m_values;
    Enum m_shown{};
};

// What shiny edges mirror.
struct PictureButtons : CHorzContainer {
    CButtonDlgCtrl choose{Text_Picture}, remove{Text_NoPicture};
    PictureButtons() { AddItems(choose, remove); }
};

Choice<BlendMode::Type>* NewBlendModes() {
    using enum BlendMode::Type;
    return new Choice<BlendMode::Type>(
        Text_BlendMode, {493, 491, 492, 498, 494, 495, 499, 500, 501, 505},
        {Normal, Multiply, Screen, Overlay, Softlight, Hardlight, Lighten, Darken, Difference, BlendMode::Colour});
}

} // namespace

template<class Control, class Get, class Set>
void LayerEffectPage::Add(Control* control, Get get, Set set) {
    m_rows.push_back({std::unique_ptr<CArrangeItems>(control), [=] { control->SetValue(get()); },
                      [=] {
                          const auto before = get();
                          set(control->GetValue());
                          return get() != before;
                      }});
    m_root.AddItem(*control);
}

template<class Control, class Owner, class Value, class Base>
void LayerEffectPage::Add(Control* control, Owner& owner, Value (Base::*get)() const, void (Base::*set)(Value)) {
    Add(
        control, [=, &owner] { return (owner.*get)(); }, [=, &owner](Value value) { (owner.*set)(value); });
}

LayerEffectPage::LayerEffectPage(CLayerEffect& effect, std::function<void()> onChanged)
    : m_onChanged(std::move(onChanged)) {
    if (auto* const bevel = dynamic_cast<CBevelEmbossEffect*>(&effect)) {
        AddBevel(*bevel);
        return;
    }
    const Effect::Type type = effect.GetType();
    const bool paints = type != Effect::Blur && type != Effect::Source;
    if (paints) {
        Add(new Colour(Label::Colour), effect, &CLayerEffect::GetPrimaryColour, &CLayerEffect::SetPrimaryColour);
        Add(new Whole(Label::Opacity, Opacity), effect, &CLayerEffect::GetPrimaryOpacity,
            &CLayerEffect::SetPrimaryOpacity);
    }
    if (paints && type != Effect::OuterShadow && type != Effect::OuterGlow) { // under those lies nothing to blend with
        Add(NewBlendModes(), effect, &CLayerEffect::GetPrimaryBlendMode, &CLayerEffect::SetPrimaryBlendMode);
    }
    if (auto* const fill = dynamic_cast<CColourFillEffect*>(&effect)) {
        AddGradient(*fill);
    }
    if (auto* const shadow = dynamic_cast<CShadowEffect*>(&effect)) {
        Add(new Number(Label::Angle, Angle), *shadow, &CShadowEffect::GetAngle, &CShadowEffect::SetAngle);
        Add(new Number(Label::Distance, Length), *shadow, &CShadowEffect::GetDistance, &CShadowEffect::SetDistance);
    }
    using Soft = CBlurredAlphaEffect;
    if (auto* const soft = dynamic_cast<Soft*>(&effect)) {
        Add(new Number(Label::Radius, Length), *soft, &Soft::GetRadius, &Soft::SetRadius);
        if (paints) {
            Add(new Number(Label::Intensity, Intensity), *soft, &Soft::GetIntensity, &Soft::SetIntensity);
        }
    }
    if (auto* const glow = dynamic_cast<CInnerGlowEffect*>(&effect)) {
        Add(new Check(Text_FromEdge), *glow, &CInnerGlowEffect::GetEdge, &CInnerGlowEffect::SetEdge);
    }
}

void LayerEffectPage::AddBevel(CBevelEmbossEffect& bevel) {
    using B = CBevelEmbossEffect;
    Add(new Choice<Bevel::Type>(Text_Style, {Text_Inner, Text_Outer, Text_Emboss, Text_Pillow},
                                {Bevel::Inner, Bevel::Outer, Bevel::Emboss, Bevel::Pillow}),
        bevel, &B::GetBevelType, &B::SetBevelType);
    Add(new Number(Text_Width, ShortLength), bevel, &B::GetGradRadius, &B::SetGradRadius);
    Add(new Number(Label::Depth, ShortLength), bevel, &B::GetDepth, &B::SetDepth);
    Add(new Number(Text_Soften, ShortLength), bevel, &B::GetLightingBlur, &B::SetLightingBlur);
    Add(new Number(Label::Angle, Angle), bevel, &B::GetAngle, &B::SetAngle);
    Add(new Number(Text_Elevation, {.low = 5, .high = 85}), bevel, &B::GetElevation, &B::SetElevation);
    Add(new Colour(Text_Highlight), bevel, &B::GetSecondaryColour, &B::SetSecondaryColour);
    Add(new Whole(Label::Opacity, Opacity), bevel, &B::GetSecondaryOpacity, &B::SetSecondaryOpacity);
    Add(new Colour(Text_Shadow), bevel, &B::GetPrimaryColour, &B::SetPrimaryColour);
    Add(new Whole(Label::Opacity, Opacity), bevel, &B::GetPrimaryOpacity, &B::SetPrimaryOpacity);
    Add(new Check(Text_Sunken), bevel, &B::GetInvert, &B::SetInvert);
    if (auto* const glossy = dynamic_cast<CPhongBevelEffect*>(&bevel)) {
        Add(new Check(Text_FadeEdges), *glossy, &CPhongBevelEffect::ChangesOpacity,
            &CPhongBevelEffect::SetChangesOpacity);
        AddMirror(*glossy);
    }
}

void LayerEffectPage::AddMirror(CPhongBevelEffect& bevel) {
    auto* const buttons = new PictureButtons;
    const auto press = [=, this, &bevel](UINT id) {
        if (buttons->remove.HasCtrlId(id)) {
            bevel.SetMirror({});
            return true;
        }
        PictureDlg dialog(this);
        if (dialog.DoModal() != IDOK || !dialog.GetBitmap()) {
            return false;
        }
        if (bevel.GetMirror().IsEmpty()) { // metal hides what is below
            bevel.SetSecondaryOpacity(255);
        }
        bevel.SetMirror(LayerMirror(*dialog.GetBitmap()));
        return true;
    };
    m_rows.push_back({std::unique_ptr<CArrangeItems>(buttons),
                      [=, &bevel] { buttons->remove.EnableControls(!bevel.GetMirror().IsEmpty()); },
                      [] { return false; }, press});
    m_root.AddItem(*buttons);
}

void LayerEffectPage::AddGradient(CColourFillEffect& fill) {
    const auto addMember = [&](auto* control, auto member) {
        Add(
            control, [=, &fill] { return fill.GetGradient().*member; },
            [=, &fill](auto value) {
                LayerGradient gradient = fill.GetGradient();
                gradient.*member = value;
                fill.SetGradient(gradient);
            });
    };
    addMember(new Check(Text_Gradient), &LayerGradient::isOn);
    for (const bool transparency : {false, true}) {
        const auto member = transparency ? &LayerGradient::opacities : &LayerGradient::colours;
        auto* const button = new CFillButtonDlgCtrl(Text_ChooseGradient,
                                                    transparency ? Text_GradientTransparency : Text_GradientColours);
        const auto press = [=, this, &fill](UINT) {
            LayerGradient gradient = fill.GetGradient();
            CRect place;
            button->GetWindowRect(&place);
            LinearFillSwatchFlyout flyout(
                static_cast<const OrvanGDI::CFillLinear&>(*ToFill(gradient.*member, transparency)));
            flyout.TrackFlyout(place.left, place.bottom, this);
            const auto* const chosen = dynamic_cast<const OrvanGDI::CFillGradient*>(flyout.GetSelectedFill());
            if (chosen) {
                gradient.*member = FromFill(*chosen);
                gradient.isOn = true;
                fill.SetGradient(gradient);
            }
            return chosen != nullptr;
        };
        m_rows.push_back({std::unique_ptr<CArrangeItems>(button),
                          [=, &fill] { button->SetFill(ToFill(fill.GetGradient().*member, transparency).Get()); },
                          [] { return false; }, press});
        m_root.AddItem(*button);
    }
    addMember(new Number(Label::Angle, Angle), &LayerGradient::angle);
}

LayerEffectPage::~LayerEffectPage() {
    DestroyWindow();
}

void LayerEffectPage::Create(CWnd& dialog, UINT id) {
    CDialog::Create(PageTemplate, &dialog);
    PutInPlaceOf(*this, id);
    SetDlgCtrlID(static_cast<int>(id));
    int nextId = 1001;
    m_root.CreateItem(nextId, this);
    CRect client;
    GetClientRect(&client);
    m_root.SetRect(client);
    Show();
}

void LayerEffectPage::Show() {
    for (const Row& row : m_rows) {
        row.show();
    }
}

void LayerEffectPage::Commit() {
    bool changed = false;
    for (const Row& row : m_rows) {
        changed |= row.commit();
    }
    Show();
    if (changed) {
        m_onChanged();
    }
}

bool LayerEffectPage::OnCmdMsg(UINT id, int code, void* extra, HandlerInfo* info) {
    const bool isChange =
        code == BN_CLICKED || code == EN_KILLFOCUS || (code >= CN_VALUE_CHANGED && code <= CN_LIST_CHOSEN);
    if (info || !isChange || !m_root.HasCtrlId(id)) {
        return CDialog::OnCmdMsg(id, code, extra, info);
    }
    const auto pressed =
        std::ranges::find_if(m_rows, [=](const Row& row) { return row.press && row.control->HasCtrlId(id); });
    if (pressed == m_rows.end()) {
        Commit();
    } else if (code == BN_CLICKED && pressed->press(id)) {
        Show();
        m_onChanged();
    }
    return true;
}
