#pragma once

// How letters and paragraphs look. Attributes are values; what they point to is shared and never changed.

#include "platform/base/Object.h"
#include "platform/base/String.h"
#include "platform/kernel/RefCount.h"

#include <algorithm>
#include <array>
#include <functional>
#include <vector>

namespace Story {

enum class GlyphInt { Size = 0, Weight = 10, Underline = 11 }; // thousandths of a point; 400 or 700; 0 or 1
enum class GlyphBool { Italic = 0, Bold = 201 };               // bold is weight 700
enum class GlyphString { Face = 1 };
enum class GlyphAtt { Fill = 1, Transparency = 5, Pen = 6, Effects = 7 };
enum class ParaInt { Alignment = 0 };
enum Alignment { Left, Centre, Right };

// More than a number: a fill, a pen.
class CAtt : public CObject, public Kernel::CRefCount {
    DECLARE_DYNAMIC(CAtt)
public:
    virtual bool operator==(const CAtt& other) const = 0; // false for one of another class
    virtual COLORREF GetColour() const { return RGB(0, 0, 0); }
    void Serialize(CArchive&) override {}
};

class CColorRGBAtt : public CAtt {
    DECLARE_SERIAL(CColorRGBAtt)
public:
    explicit CColorRGBAtt(COLORREF colour = 0) : m_colour(colour) {}
    bool operator==(const CAtt& other) const override;
    COLORREF GetColour() const override { return m_colour; }
    void Serialize(CArchive& archive) override;

private:
    COLORREF m_colour;
};

class CGlyphAtts {
public:
    static constexpr int LargestSize = 10'000'000; // sizes are kept between 1 and this

    int Get(GlyphInt kind) const;
    bool Get(GlyphBool kind) const;
    const CString& Get(GlyphString) const { return m_face; }
    const CAtt* Get(GlyphAtt kind) const { return m_atts[GetIndex(kind)]; } // null without
    void Set(GlyphInt kind, int value);
    void Set(GlyphBool kind, bool value);
    void Set(GlyphString, const CString& face) { m_face = face; }
    void Set(GlyphAtt kind, const CAtt* att) { m_atts[GetIndex(kind)] = att; }

    COLORREF GetForeColorValue() const;
    LOGFONTW GetLogFont(double unitsPerInch) const; // its height is negative: that of the letters, in these units
    bool IsSameFont(const CGlyphAtts& other) const;

    friend bool operator==(const CGlyphAtts& a, const CGlyphAtts& b);

private:
    static std::size_t GetIndex(GlyphAtt kind) {
        return kind == GlyphAtt::Fill ? 0 : static_cast<std::size_t>(kind) - 4;
    }

    int m_size = 12000;
    int m_weight = 400;
    int m_underline = 0;
    bool m_italic = false;
    CString m_face = u"Arial";
    std::array<Kernel::CPtr<const CAtt>, 4> m_atts;
};

// The face of a font that somebody chose.
class CRtfFont {
public:
    explicit CRtfFont(const LOGFONTW& font) : m_face(font.lfFaceName) {}
    const CString& GetFace() const { return m_face; }

private:
    CString m_face;
};

// Some attributes that change, while the others stay.
class CGlyphAttsDelta {
public:
    CGlyphAttsDelta() = default;
    template<class Kind, class Value>
    CGlyphAttsDelta(Kind kind, const Value& value) {
        Add(kind, value);
    }
    void Add(GlyphInt kind, int value) { AddChange(kind, value); }
    void Add(GlyphBool kind, bool value) { AddChange(kind, value); }
    void Add(GlyphString kind, const CString& value) { AddChange(kind, value); }
    void Add(GlyphAtt kind, const Kernel::CPtr<const CAtt>& value) { AddChange(kind, value); }
    void Add(const CRtfFont& font) { Add(GlyphString::Face, font.GetFace()); }

    void ApplyTo(CGlyphAtts& atts) const {
        for (const auto& change : m_changes) {
            change(atts);
        }
    }

private:
    template<class Kind, class Value>
    void AddChange(Kind kind, const Value& value) {
        m_changes.push_back([=](CGlyphAtts& atts) { atts.Set(kind, value); });
    }
    std::vector<std::function<void(CGlyphAtts&)>> m_changes;
};

struct CParaAttsDelta {
    ParaInt kind;
    int value;
};

// What several letters have in common.
class CGlyphAttsRange {
public:
    explicit CGlyphAttsRange(std::vector<CGlyphAtts> all) : m_all(std::move(all)) {} // at least one

    template<class Kind>
    bool Contains(Kind kind) const { // different values
        for (const CGlyphAtts& atts : m_all) {
            if (!AreEqual(atts.Get(kind), Get(kind))) {
                return true;
            }
        }
        return false;
    }
    template<class Kind>
    decltype(auto) Get(Kind kind) const { // the first
        return m_all.front().Get(kind);
    }

private:
    template<class Value>
    static bool AreEqual(const Value& a, const Value& b) {
        return a == b;
    }
    static bool AreEqual(const CAtt* a, const CAtt* b) { return a && b ? *a == *b : a == b; }

    std::vector<CGlyphAtts> m_all;
};

class CParaAttsRange {
public:
    explicit CParaAttsRange(std::vector<int> alignments) : m_alignments(std::move(alignments)) {}

    bool Contains(ParaInt) const { // different values
        return std::any_of(m_alignments.begin(), m_alignments.end(), [this](int a) { return a != m_alignments[0]; });
    }
    int Get(ParaInt) const { return m_alignments.front(); }

private:
    std::vector<int> m_alignments;
};

} // namespace Story
