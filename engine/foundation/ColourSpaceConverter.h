#pragma once

#include "platform/raster/BaseBitmap.h"

namespace OrvanAV {

// Turns decoded pictures into colours for the screen: from pixels of Cr, Cb, Y and alpha to blue, green, red and alpha,
// all in 32 bits, for pictures of standard definition. Any thread may call it.
class CColourSpaceConverter {
public:
    enum Rows { AllRows = 0, EvenRows = 1, OddRows = 2 }; // rows of one field also fill those of the other

    // Fills the destination from the top left corner of the source, with every pixel and row, or every `step`th.
    static void Convert(const Kernel::CBaseBitmap& source, Kernel::CBaseBitmap& destination, int step = 1,
                        Rows rows = AllRows);
    // From the top left corner of the source's rectangle, as many as fill that of the destination.
    static void ConvertRect(const Kernel::CBaseBitmap& source, const CRect& sourceRect,
                            Kernel::CBaseBitmap& destination, const CRect& destinationRect, int step = 1,
                            Rows rows = AllRows);
};

} // namespace OrvanAV
