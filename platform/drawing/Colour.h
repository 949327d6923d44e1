#pragma once

#include "platform/base/Rect.h"
#include "platform/base/String.h"

#include <vector>

class CArchive;

namespace OrvanGDI {

// A colour that may have a name, and a tint: -100 makes it black, 100 white.
class CColour {
public:
    CColour() = default;

    COLORREF GetRGB() const; // tinted; red in the low byte
    DWORD GetBGR() const;    // the same as a pixel: blue in the low byte, no alpha
    const CString& GetName() const { return m_name; }
    int GetTint() const { return m_tint; }
    void SetTint(int tint) { m_tint = std::clamp(tint, -100, 100); }
    CColour* Clone() const { return new CColour(*this); }

    void Serialize(CArchive& archive);

    friend bool operator==(const CColour&, const CColour&) = default;

protected:
    explicit CColour(COLORREF colour, const char16_t* name = nullptr) : m_colour(colour), m_name(name) {}
    COLORREF m_colour = 0;

private:
    CString m_name;
    std::int32_t m_tint = 0;
};

class CRGBColour : public CColour {
public:
    explicit CRGBColour(COLORREF colour, const char16_t* name = nullptr) : CColour(colour, name) {}
};

// A grey. As a part of a transparency, 255 is opaque and 0 lets everything through.
class CMonoColour : public CColour {
public:
    explicit CMonoColour(BYTE intensity) { SetMono(intensity); }
    void SetMono(BYTE intensity) { m_colour = RGB(intensity, intensity, intensity); }
};

// A colour at a place along a gradient: 0 to 10000.
class CColourIntPair {
public:
    CColourIntPair() = default;
    CColourIntPair(const CColour& colour, int position) : m_colour(colour), m_position(position) {}

    const CColour& GetColour() const { return m_colour; }
    void SetColour(const CColour& colour) { m_colour = colour; }
    int GetInt() const { return m_position; }
    void SetInt(int position) { m_position = position; }

    friend bool operator==(const CColourIntPair&, const CColourIntPair&) = default;

private:
    CColour m_colour;
    int m_position = 0;
};

class ColourIntPairs : public std::vector<CColourIntPair> {
public:
    using vector::vector;
    void Add(const CColourIntPair& pair) { push_back(pair); }
};

} // namespace OrvanGDI
