#pragma once

// What the dialogs need to know about gradients and transparencies. All their fills lie on the default rectangle.

#include "platform/common/Cloned.h"
#include "platform/drawing/Fill.h"
#include "platform/kernel/Gradient.h"

enum class GradientType { Linear, Ellipse, Conical }; // in the order of the lists

inline constexpr int GradientEnd = 10000; // the last position of a stop

GradientType GetGradientType(const OrvanGDI::CFillGradient& gradient);
Cloned<OrvanGDI::CFillGradient> CreateGradient(GradientType type, bool transparency); // without stops
// The same stops, with the default controls of the type. A gradient of that type is not changed.
Cloned<OrvanGDI::CFillGradient> ChangeType(const OrvanGDI::CFillGradient& gradient, GradientType type);
// A linear one that leads from a plain fill or transparency to its opposite: light to dark, dense to clear.
Cloned<OrvanGDI::CFillGradient> CreateGradientFrom(const OrvanGDI::CFill& plain);

// Layer effects keep gradients without controls: colours with red in the low byte, or greys that are white where they
// are opaque.
Cloned<OrvanGDI::CFillGradient> ToFill(const Kernel::CGradientSolid& gradient, bool transparency);
Kernel::CGradientSolid FromFill(const OrvanGDI::CFillGradient& fill);

COLORREF GetUntinted(OrvanGDI::CColour colour);
OrvanGDI::CColour GetTinted(OrvanGDI::CColour colour, int tint);

// People speak of per cent of transparency: 0 is opaque.
int ToPercent(const OrvanGDI::CColour& level);
OrvanGDI::CMonoColour FromPercent(int percent);
