#pragma once

// The types that every other header speaks: numbers of fixed width, handles, results, and the plain records that
// windows, messages and pictures are described with.

#include <cstddef>
#include <cstdint>
#include <cstring>

using BOOL = std::int32_t;
using LONG = std::int32_t; // "long" has 8 bytes here and never stands in a header
using INT = std::int32_t;
using UINT = std::uint32_t;
using DWORD = std::uint32_t;
using ULONG = std::uint32_t;
using WORD = std::uint16_t;
using SHORT = std::int16_t;
using BYTE = std::uint8_t;
using LONGLONG = std::int64_t;
using ULONGLONG = std::uint64_t;
using WCHAR = char16_t;
using LPCWSTR = const char16_t*;
using WPARAM = std::uintptr_t; // messages carry addresses in both parameters and in the result
using LPARAM = std::intptr_t;
using LRESULT = std::intptr_t;
using INT_PTR = std::intptr_t;
using UINT_PTR = std::uintptr_t;
using DWORD_PTR = std::uintptr_t;

inline constexpr BOOL TRUE = 1;
inline constexpr BOOL FALSE = 0;
inline constexpr DWORD INFINITE = 0xFFFFFFFF;
inline constexpr int MAX_PATH = 260;

// Each kind of handle is a pointer type of its own, so that they cannot be mixed up. What they point to is never
// read: a handle is a number.
using HWND = struct WindowHandle*;
using HDC = struct DeviceContextHandle*;
using HMENU = struct MenuHandle*;
using HACCEL = struct AcceleratorHandle*;
using HCURSOR = struct CursorHandle*;
using HICON = struct IconHandle*;
using HBRUSH = struct BrushHandle*;
using HPEN = struct PenHandle*;
using HFONT = struct FontHandle*;
using HBITMAP = struct BitmapHandle*;
using HRGN = struct RegionHandle*;
using HGLOBAL = struct GlobalMemoryHandle*;
using HANDLE = struct WaitableHandle*; // events, timers, threads: what can be waited for
using HMODULE = struct ModuleHandle*;
using HINSTANCE = HMODULE;

// --- Results: negative means failure -------------------------------------------------------------------------------
using HRESULT = std::int32_t;

constexpr HRESULT MakeResult(DWORD bits) {
    return static_cast<HRESULT>(bits);
}
inline constexpr HRESULT S_OK = 0;
inline constexpr HRESULT S_FALSE = 1;
inline constexpr HRESULT E_FAIL = MakeResult(0x80004005);
inline constexpr HRESULT E_NOTIMPL = MakeResult(0x80004001);
inline constexpr HRESULT E_NOINTERFACE = MakeResult(0x80004002);
inline constexpr HRESULT E_POINTER = MakeResult(0x80004003);
inline constexpr HRESULT E_ABORT = MakeResult(0x80004004);
inline constexpr HRESULT E_PENDING = MakeResult(0x8000000A);
inline constexpr HRESULT E_UNEXPECTED = MakeResult(0x8000FFFF);
inline constexpr HRESULT E_ACCESSDENIED = MakeResult(0x80070005);
inline constexpr HRESULT E_OUTOFMEMORY = MakeResult(0x8007000E);
inline constexpr HRESULT E_INVALIDARG = MakeResult(0x80070057);

constexpr bool SUCCEEDED(HRESULT result) {
    return result >= 0;
}
constexpr bool FAILED(HRESULT result) {
    return result < 0;
}
constexpr HRESULT HRESULT_FROM_WIN32(DWORD error) {
    return error ? MakeResult(0x80070000 | (error & 0xFFFF)) : S_OK;
}

// --- Colours: red in the low byte ----------------------------------------------------------------------------------
using COLORREF = DWORD;

constexpr COLORREF RGB(int red, int green, int blue) {
    return static_cast<COLORREF>((red & 0xFF) | (green & 0xFF) << 8 | (blue & 0xFF) << 16);
}
constexpr BYTE GetRValue(COLORREF colour) {
    return static_cast<BYTE>(colour);
}
constexpr BYTE GetGValue(COLORREF colour) {
    return static_cast<BYTE>(colour >> 8);
}
constexpr BYTE GetBValue(COLORREF colour) {
    return static_cast<BYTE>(colour >> 16);
}

// --- Numbers packed into one ---------------------------------------------------------------------------------------
constexpr WORD LOWORD(UINT_PTR value) {
    return static_cast<WORD>(value);
}
constexpr WORD HIWORD(UINT_PTR value) {
    return static_cast<WORD>(value >> 16);
}
constexpr DWORD MakeLong(int low, int high) {
    return static_cast<DWORD>(static_cast<WORD>(low)) | static_cast<DWORD>(static_cast<WORD>(high)) << 16;
}
constexpr LPARAM MakeLParam(int low, int high) {
    return static_cast<LPARAM>(MakeLong(low, high));
}
constexpr int GET_X_LPARAM(LPARAM value) {
    return static_cast<SHORT>(LOWORD(static_cast<UINT_PTR>(value)));
}
constexpr int GET_Y_LPARAM(LPARAM value) {
    return static_cast<SHORT>(HIWORD(static_cast<UINT_PTR>(value)));
}

// --- Records -------------------------------------------------------------------------------------------------------
struct GUID {
    DWORD Data1 = 0;
    WORD Data2 = 0;
    WORD Data3 = 0;
    BYTE Data4[8] = {};

    friend bool operator==(const GUID&, const GUID&) = default;
    friend auto operator<=>(const GUID&, const GUID&) = default;
};
static_assert(sizeof(GUID) == 16);

GUID CoCreateGuid(); // a new one, different from all others

// 100 ns steps since the year 1601.
struct FILETIME {
    DWORD dwLowDateTime = 0;
    DWORD dwHighDateTime = 0;

    constexpr std::uint64_t Value() const { return std::uint64_t{dwHighDateTime} << 32 | dwLowDateTime; }
    static constexpr FILETIME FromValue(std::uint64_t value) {
        return {static_cast<DWORD>(value), static_cast<DWORD>(value >> 32)};
    }
    friend constexpr bool operator==(const FILETIME&, const FILETIME&) = default;
};
constexpr int CompareFileTime(const FILETIME& a, const FILETIME& b) {
    return a.Value() < b.Value() ? -1 : a.Value() > b.Value() ? 1 : 0;
}

struct POINT {
    LONG x = 0, y = 0;
};
struct SIZE {
    LONG cx = 0, cy = 0;
};
struct RECT { // right and bottom lie outside
    LONG left = 0, top = 0, right = 0, bottom = 0;
};

struct MSG {
    HWND hwnd = nullptr;
    UINT message = 0;
    WPARAM wParam = 0;
    LPARAM lParam = 0;
    DWORD time = 0; // as GetTickCount
    POINT pt;       // the pointer's place on the screen
};

struct LOGFONTW {
    LONG lfHeight = 0; // negative: the height of the letters in pixels; positive: of the line
    LONG lfWidth = 0;
    LONG lfEscapement = 0;
    LONG lfOrientation = 0;
    LONG lfWeight = 0; // 400 normal, 700 bold
    BYTE lfItalic = 0;
    BYTE lfUnderline = 0;
    BYTE lfStrikeOut = 0;
    BYTE lfCharSet = 0;
    BYTE lfOutPrecision = 0;
    BYTE lfClipPrecision = 0;
    BYTE lfQuality = 0;
    BYTE lfPitchAndFamily = 0;
    WCHAR lfFaceName[32] = {};
};
static_assert(sizeof(LOGFONTW) == 92);

struct BITMAPINFOHEADER {
    DWORD biSize = 40;
    LONG biWidth = 0;
    LONG biHeight = 0; // positive: the first row in memory is the lowest
    WORD biPlanes = 1;
    WORD biBitCount = 0;
    DWORD biCompression = 0;
    DWORD biSizeImage = 0;
    LONG biXPelsPerMeter = 0;
    LONG biYPelsPerMeter = 0;
    DWORD biClrUsed = 0;
    DWORD biClrImportant = 0;
};
static_assert(sizeof(BITMAPINFOHEADER) == 40);

struct WINDOWPLACEMENT { // stored as it is
    UINT length = 44;
    UINT flags = 0;
    UINT showCmd = 1; // 3: maximised
    POINT ptMinPosition;
    POINT ptMaxPosition;
    RECT rcNormalPosition;
};
static_assert(sizeof(WINDOWPLACEMENT) == 44);
