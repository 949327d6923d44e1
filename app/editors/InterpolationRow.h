#pragma once

// The curve along which a key leads to the next one, or a transition or an animation runs.

#include "app/editors/Texts.h"
#include "engine/parameters/Envelope.h"
#include "ui/rows/DlgCtrl.h"

#include <optional>

class InterpolationRow : public TLabelledCtrl<CComboDlgCtrl> {
public:
    InterpolationRow() // in the order of their values
        : TLabelledCtrl(EditorText::Interpolation,
                        {EditorText::Hold, EditorText::Linear, EditorText::QuadraticSlow, EditorText::QuadraticFast,
                         EditorText::CubicSmooth, EditorText::CubicSharp}) {}

    void SetValue(std::optional<OrvanAV::KeyInterpolation> curve) { (*this)->SetCurSel(curve ? *curve - First : -1); }
    std::optional<OrvanAV::KeyInterpolation> GetValue() const {
        const int item = (*this)->GetCurSel();
        return item < 0 ? std::nullopt : std::optional(static_cast<OrvanAV::KeyInterpolation>(item + First));
    }

private:
    static constexpr int First = OrvanAV::KeyInterpolation_Hold;
};
