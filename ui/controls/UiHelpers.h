#pragma once

// Small things that many windows of the program need. User-interface thread only.

#include "engine/description/RenderTypes.h"
#include "platform/base/DecimalSign.h"
#include "platform/base/Rect.h"
#include "ui/program/Program.h"

#include <span>

class CDC;
class CFont;
class OCGuiFontBase;

// --- Mouse and keys --------------------------------------------------------------------------------------------------
// What becomes of a press within so many milliseconds: WM_MOUSEMOVE (a drag), WM_LBUTTONUP (a click) or 0 (it is held).
// The message that decides it is used up; all others are handled meanwhile.
UINT WaitForDragStart(DWORD milliseconds);
bool IsKeyDown(int key); // now

// --- Drawing ---------------------------------------------------------------------------------------------------------
// A chequered frame just inside the rectangle. The second time erases it.
void DrawDragFrame(CDC& dc, const CRect& rect, int thicknessX, int thicknessY);
// With t from 0 to 1, x goes evenly from start to end, and y by a t³ + b t² + c t + d of the way.
void DrawCubicCurve(CDC& dc, const CPoint& start, const CPoint& end, double a, double b, double c, double d);

OCGuiFontBase& GetSmallFont();
void SetFixedPitchFont(CFont& font, int pixelHeight);

// The picture of a button for attributes, in the image list of the timeline's headers.
constexpr int GetHeaderStateImage(bool first, bool second) {
    return 11 + (first ? 1 : 0) + (second ? 2 : 0);
}

// --- Menus -----------------------------------------------------------------------------------------------------------
// Shows a context menu with the current value checked, and answers the chosen one, or -1. `values` has one for each
// place in the menu; without it the places are the values.
int PopupChoiceMenu(const CString& menuName, CPoint screen, int current, std::span<const int> values = {});
bool ChooseBlendMode(CPoint screen, OrvanAV::LayerBlend& mode); // false: none was chosen

// --- Texts -----------------------------------------------------------------------------------------------------------
// For people: numbers have the decimal sign of the desktop.
template<class... Values>
CString FormatText(const char16_t* pattern, const Values&... values) {
    const WithDecimalSign sign;
    CString text;
    text.Format(pattern, values...);
    return text;
}
template<class... Values>
CString LoadAndFormat(UINT patternId, const Values&... values) {
    return FormatText(LoadResourceString(patternId), values...);
}

CString FormatPanText(double pan);            // from -1, left, to 1
CString FormatGainText(double faderPosition); // see FaderPosTodB20Safe

// The curve of a transition, as it is when time runs backwards.
constexpr int MirrorTransitionType(int type) {
    return type == 3 || type == 5 ? type + 1 : type == 4 || type == 6 ? type - 1 : type;
}

// --- Files -----------------------------------------------------------------------------------------------------------
// A path that nothing has yet, such as "folder/Kes007.avi". Counting begins at `first`; if that is negative, anywhere.
HRESULT MakeUniqueFileName(CString& path, int first, const CString& folder, const CString& extension,
                           const CString& baseName = {});
CString GetDiscExportFolder(); // where a disc is put together
