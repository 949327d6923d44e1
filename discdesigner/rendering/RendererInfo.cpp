#include "discdesigner/rendering/RendererInfo.h"

double RendererInfo::GetEffectScale() const {
    const O2DLtGeneral toDevice = GetLogicalToDevice();
    return std::min(std::abs(toDevice.GetM11()), std::abs(toDevice.GetM22())) * MenuUnits::PerPixel;
}
