#pragma once

// Positions on frames, and the shapes of pictures.

#include "engine/foundation/TimeBase.h"
#include "platform/geometry/DblRect.h"

namespace OrvanAV {

class CDIBFormat;
class CVideoStreamInfo;

// Where a position goes. "Centre" is the middle of a frame, everything else its start.
enum QuantizeType {
    Quantize_CentreUp,   // the next centre
    Quantize_CentreDown, // the last one
    Quantize_Centre,     // that of the frame which holds the position
    Quantize_Down,       // the start of this frame
    Quantize_Up,         // the next start, unless the position is one
    Quantize_Nearest,    // halves upwards
    Quantize_NearestDown,
    Quantize_BeforeNearest // the frame before the nearest
};
void QuantizeToFrames(CTPos& position, double rate, QuantizeType type);

// --- A pixel's width over its height -------------------------------------------------------------------------------
namespace PixelAspect { // television's, of lines with 704 or 720 pixels
inline constexpr double Pal = 59.0 / 54, PalWide = 118.0 / 81, Ntsc = 10.0 / 11, NtscWide = 40.0 / 33;
} // namespace PixelAspect
double LookupPAR(double aspect); // the standard ratio next to it, or the same again
double GetStandardPixelAspectRatio(const CSize& frame);
double GetDVPixelAspectRatio(bool is625Lines, bool wide);

// --- Shapes --------------------------------------------------------------------------------------------------------
enum FrameAspectRatio { Aspect_4x3, Aspect_16x9, Aspect_Square, Aspect_Other };
FrameAspectRatio GetFrameAspectRatio(double pixelAspect, const CSize& frame);
FrameAspectRatio GetFrameAspectRatio(const CDIBFormat& format);

// As the stream is seen: after a quarter turn its sides have changed places, and those of its pixels too.
CVideoStreamInfo MakeUpright(const CVideoStreamInfo& stream);

// Whether one shape is so little wider than another that a picture may lose the difference: 0.97 to below 1.
bool IsAlmostUnitRatio(double ratio);
// How much larger a picture becomes when the film changes its format: by width or height, whichever changes less.
double GetScaleForVideoFormat(const CDIBFormat& from, const CDIBFormat& to);
// The same for an export, which has to show all that the film does: a title as wide as its frame is not cut off.
double GetScaleForExport(const CDIBFormat& film, const CDIBFormat& exported);

// The largest picture of a shape (width over height) in the middle of a rectangle. Without a shape it is all of the
// rectangle, and false.
bool GetMovieRect(double aspect, const CRect& outer, CRect& picture);
bool GetMovieRect(double aspect, const O2DDblRect& outer, O2DDblRect& picture);
bool GetFrameMovieRect(double pixelAspect, const CSize& frame, const CRect& outer, CRect& picture);

enum SizeMode : std::int32_t { // stored
    SizeMode_Auto = 0,         // fill when little is lost by it, else fit
    SizeMode_Stretch = 1,
    SizeMode_Fit = 2,   // all of the picture: the destination shrinks to its shape
    SizeMode_Fill = 3,  // all of the destination: the picture is cropped to its shape
    SizeMode_Crop = 4,  // both rectangles come from crop settings
    SizeMode_Centre = 5 // the picture's own size
};
void AdjustRectsForSizeMode(O2DDblRect& destination, O2DDblRect& source, SizeMode mode);

} // namespace OrvanAV
