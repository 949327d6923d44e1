#pragma once

// Asks for what letters are painted with: a colour, and short menus for the rest. Each gets the present value and
// changes it; false when the user has chosen nothing. Lines and effects are made to suit letters of the given size, in
// thousandths of a point.

#include "engine/text/BrushPen.h"

class CLayerEffects;

bool ChooseTextColour(COLORREF& colour);
bool ChooseTextTransparency(const CPoint& screen, BYTE& level);
bool ChooseTextLine(const CPoint& screen, int size, OrvanAV::CPen& pen);
bool ChooseTextEffects(const CPoint& screen, int size, CLayerEffects& effects);
