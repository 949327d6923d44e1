#pragma once

// A short menu that turns effects of letters on and off; false when the user has chosen nothing. They are made to suit
// letters of the given size, in thousandths of a point.

#include "platform/base/Rect.h"

class CLayerEffects;

bool ChooseTextEffects(const CPoint& screen, int size, CLayerEffects& effects);
