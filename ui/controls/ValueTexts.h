#pragma once

// How dialogs write and read the numbers of a format: rates, sizes, aspects.

#include "platform/base/String.h"

#include "platform/base/Translation.h"

inline constexpr const char16_t* InterlacingNames[] = {ListText(u"None (progressive)"), ListText(u"Top field first"),
                                                       ListText(u"Bottom field first")};

CString NumberToText(double value);
// The number that the text begins with. One that only shows `value`, or shows no number, leaves it as exact as it is.
double NumberFromText(CString text, double value);
