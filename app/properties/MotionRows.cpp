#include "app/properties/MotionRows.h"

#include "app/properties/PictureTexts.h"
#include "engine/parameters/MotionParams.h"

using OrvanAV::CMotionParams;

namespace {

constexpr int FirstId = 2001; // beyond those that dialogs count up to
constexpr int ResetImage = 17;

constexpr NumberRange AnyPercent{-1e6, 1e6, 100, 0.1, u"%.2lf%%"};
constexpr NumberRange AnyAngle{-1e6, 1e6, Degrees, 0.1, u"%.3lf"};

// The picture is stretched by two factors, along directions that shear has turned.
template<bool second>
double GetScale(const CMotionParams& motion) {
    O2DLtRotate angle;
    O2DLtScale scale;
    motion.GetS().DecomposeStretch(angle, scale);
    return second ? scale.GetRy() : scale.GetRx();
}
template<bool second>
void SetScale(CMotionParams& motion, double factor) {
    O2DLtRotate angle;
    O2DLtScale scale;
    motion.GetS().DecomposeStretch(angle, scale);
    const O2DLtScale changed(second ? scale.GetRx() : factor, second ? factor : scale.GetRy());
    motion.SetS(angle.GetInverse() + changed + angle);
}

const struct Number {
    UINT label;
    const NumberRange& range;
    std::function<double(const CMotionParams&)> get;
    std::function<void(CMotionParams&, double)> set;
} numbers[] = {
    {PictureText::XPosition, AnyPercent, &CMotionParams::GetPosX, &CMotionParams::SetPosX},
    {PictureText::YPosition, AnyPercent, &CMotionParams::GetPosY, &CMotionParams::SetPosY},
    {PictureText::XScale, AnyPercent, GetScale<false>, SetScale<false>},
    {PictureText::YScale, AnyPercent, GetScale<true>, SetScale<true>},
    {PictureText::Rotation, AnyAngle, &CMotionParams::GetRotation, &CMotionParams::SetRotation},
    {PictureText::XCentre, AnyPercent, &CMotionParams::GetCentreX, &CMotionParams::SetCentreX},
    {PictureText::YCentre, AnyPercent, &CMotionParams::GetCentreY, &CMotionParams::SetCentreY},
};

} // namespace

MotionRows::MotionRows() : m_reset(PictureText::Reset, ResetImage), m_clip(PictureText::ClipToRegion) {
    SetFixedId(FirstId);
    for (const Number& number : numbers) {
        AddItem(m_numbers.emplace_back(number.label, number.range));
    }
    m_reset.SetText(PictureText::Reset);
    m_lastRow.AddItems(m_reset, m_clip);
    AddItem(m_lastRow);
}

void MotionRows::Show(const CMotionParams& motion) {
    for (std::size_t i = 0; i < m_numbers.size(); ++i) {
        m_numbers[i].SetValue(numbers[i].get(motion));
    }
    m_clip.SetCheck(motion.IsClip());
}

bool MotionRows::Change(UINT id, int code, CMotionParams& motion) const {
    const CMotionParams before = motion;
    if (code == BN_CLICKED && m_reset.HasCtrlId(id)) {
        motion = CMotionParams();
        motion.SetClip(before.IsClip());
    } else if (code == BN_CLICKED && m_clip.HasCtrlId(id)) {
        motion.SetClip(m_clip.IsChecked());
    }
    for (std::size_t i = 0; i < m_numbers.size(); ++i) {
        if (code == CN_VALUE_CHANGED && m_numbers[i].HasCtrlId(id)) {
            numbers[i].set(motion, m_numbers[i].GetValue());
        }
    }
    return !motion.IsEqual(before);
}
