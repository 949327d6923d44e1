#include "ui/controls/UiHelpers.h"

#include "engine/foundation/Rounding.h"
#include "platform/base/File.h"
#include "platform/base/Messages.h"
#include "platform/base/Path.h"
#include "platform/base/Wait.h"
#include "platform/common/FileName.h"
#include "platform/common/KnownFiles.h"
#include "platform/uikit/Fonts.h"
#include "platform/uikit/MenuMgr.h"
#include "platform/windows/DC.h"
#include "platform/windows/Input.h"
#include "platform/windows/Look.h"
#include "platform/windows/WinApp.h"
#include "ui/controls/EnvMapper.h"
#include "ui/program/AppAttributesMgr.h"

using namespace OrvanAV;

// --- Mouse and keys --------------------------------------------------------------------------------------------------
UINT WaitForDragStart(DWORD milliseconds) {
    const DWORD start = GetTickCount();
    CRect still(GetCursorPos(), CSize());
    still.InflateRect(GetSystemMetrics(SM_CXDRAG), GetSystemMetrics(SM_CYDRAG));

    for (DWORD passed = 0; passed < milliseconds; passed = GetTickCount() - start) {
        MSG message;
        if (!PeekMessage(&message, nullptr, 0, 0, PM_REMOVE)) {
            MsgWaitForMultipleObjects(0, nullptr, milliseconds - passed);
        } else if (message.message == WM_LBUTTONUP ||
                   (message.message == WM_MOUSEMOVE && !still.PtInRect(message.pt))) {
            return message.message;
        } else if (message.message == WM_QUIT) { // meant for the loop further out
            PostQuitMessage(static_cast<int>(message.wParam));
            break;
        } else {
            TranslateMessage(&message);
            DispatchMessage(&message);
        }
    }
    return 0;
}

bool IsKeyDown(int key) {
    return GetAsyncKeyState(key) < 0;
}

// --- Drawing ---------------------------------------------------------------------------------------------------------
void DrawDragFrame(CDC& dc, const CRect& rect, int thicknessX, int thicknessY) {
    // The sides must not overlap, or they would erase each other.
    const int top = std::min(rect.top + thicknessY, rect.bottom);
    const int bottom = std::max(rect.bottom - thicknessY, top);
    const int left = std::min(rect.left + thicknessX, rect.right);
    const int right = std::max(rect.right - thicknessX, left);
    CBrush* const brush = dc.SelectObject(CDC::GetHalftoneBrush());
    for (const CRect& side :
         {CRect(rect.left, rect.top, rect.right, top), CRect(rect.left, bottom, rect.right, rect.bottom),
          CRect(rect.left, top, left, bottom), CRect(right, top, rect.right, bottom)}) {
        dc.PatBlt(side.left, side.top, side.Width(), side.Height(), PATINVERT);
    }
    dc.SelectObject(brush);
}

void DrawCubicCurve(CDC& dc, const CPoint& start, const CPoint& end, double a, double b, double c, double d) {
    const double heights[] = {d, d + c / 3, d + (2 * c + b) / 3, a + b + c + d};
    const CSize way = end - start;
    CPoint points[4];
    for (int i = 0; i < 4; ++i) {
        points[i] = start + CSize(static_cast<int>(RoundHalfUp(way.cx * i / 3.0)),
                                  static_cast<int>(RoundHalfUp(way.cy * heights[i])));
    }
    dc.PolyBezier(points, 4);
    dc.MoveTo(points[3]);
}

namespace {

LOGFONTW PlainFont(int pixelHeight) {
    LOGFONTW font = GetInterfaceFont();
    font.lfHeight = -pixelHeight;
    return font;
}

} // namespace

OCGuiFontBase& GetSmallFont() {
    static OCGuiFontBase font(PlainFont(10));
    return font;
}

void SetFixedPitchFont(CFont& font, int pixelHeight) {
    font = CFont(PlainFont(pixelHeight)); // its digits are all of one width
}

// --- Menus -----------------------------------------------------------------------------------------------------------
int PopupChoiceMenu(const CString& menuName, CPoint screen, int current, std::span<const int> values) {
    const OUIMenuSession session(menuName);
    CMenu* const menu = session.GetMenu();
    if (!menu) {
        return -1;
    }
    const std::size_t count = values.empty() ? menu->Items().size() : std::min(menu->Items().size(), values.size());
    const auto valueAt = [&](std::size_t place) { return values.empty() ? static_cast<int>(place) : values[place]; };
    for (std::size_t place = 0; place < count; ++place) {
        menu->Items()[place].checked = valueAt(place) == current;
    }
    const int command = session.TrackPopupMenu(TPM_RETURNCMD, screen.x, screen.y, AfxGetMainWnd());
    for (std::size_t place = 0; command != 0 && place < count; ++place) {
        if (menu->Items()[place].id == static_cast<UINT>(command)) {
            return valueAt(place);
        }
    }
    return -1;
}

bool ChooseBlendMode(CPoint screen, OrvanAV::LayerBlend& mode) {
    constexpr int Line = -1;
    constexpr int Modes[] = {LayerBlend_Normal,
                             Line,
                             LayerBlend_CrossFade,
                             LayerBlend_Mask,
                             LayerBlend_Unmask,
                             LayerBlend_LuminanceMask,
                             Line,
                             LayerBlend_Multiply,
                             LayerBlend_Dodge,
                             LayerBlend_Burn,
                             LayerBlend_Screen,
                             LayerBlend_Lighten,
                             LayerBlend_Darken,
                             LayerBlend_Hue,
                             LayerBlend_Saturation,
                             LayerBlend_Difference,
                             LayerBlend_Exclusion,
                             LayerBlend_SoftLight,
                             LayerBlend_HardLight,
                             LayerBlend_Overlay,
                             LayerBlend_Colour,
                             LayerBlend_Luminance};
    const int chosen = PopupChoiceMenu(u"BlendMode", screen, mode, Modes);
    if (chosen >= 0) {
        mode = static_cast<OrvanAV::LayerBlend>(chosen);
    }
    return chosen >= 0;
}

// --- Texts -----------------------------------------------------------------------------------------------------------
CString FormatPanText(double pan) {
    return PanEnvMapper().Format(pan);
}
CString FormatGainText(double faderPosition) {
    return VolumeEnvMapper().Format(faderPosition);
}

// --- Files -----------------------------------------------------------------------------------------------------------
HRESULT MakeUniqueFileName(CString& path, int first, const CString& folder, const CString& extension,
                           const CString& baseName) {
    const CString base = baseName.IsEmpty() ? AfxGetApp()->m_strAppName.Left(3) : baseName;
    const CString ending = extension.IsEmpty() || extension[0] == u'.' ? extension : u"." + extension;
    const auto start = static_cast<WORD>(first < 0 ? GetTickCount() / 1024 : static_cast<DWORD>(first));
    WORD number = start;
    do {
        const CString candidate = OCFileName::Join(folder, FormatText(u"%s%03i%s", base, number, ending));
        if (CFileStatus status; !CFile::GetStatus(candidate, status)) {
            if (!OCFileName::ExistsAsDir(folder)) {
                return HRESULT_FROM_WIN32(ERROR_PATH_NOT_FOUND);
            }
            path = candidate;
            return S_OK;
        }
    } while (++number != start);
    return E_FAIL;
}

CString GetDiscExportFolder() {
    const CString chosen = GetAppAttributesMgr().GetString(u"Disc Export Path");
    const bool useIt = GetAppAttributesMgr().GetBool(u"Custom Disc Export Path") && KnownFiles::Ask(chosen).IsFolder();
    return OCFileName::RemoveBackslash(useIt ? chosen : GetTempPathW());
}
