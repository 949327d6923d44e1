#pragma once

// Ready-made shapes (a star, an arrow, a speech bubble) that fit into any rectangle and have a few handles to change
// them with.

#include "platform/base/Object.h"
#include "platform/base/String.h"
#include "platform/geometry/PolyCurve.h"

#include <memory>
#include <vector>

// What one handle sets.
class O2DQuickShapeParam {
public:
    enum Edge { Left, Top, Right, Bottom }; // of the shape's rectangle, along which the handle slides

    constexpr O2DQuickShapeParam(const char16_t* name, Edge edge, int minimum, int maximum, int value)
        : m_name(name), m_edge(edge), m_minimum(minimum), m_maximum(maximum), m_value(value) {}

    CString GetName() const { return m_name; }
    Edge GetEdge() const { return m_edge; }
    int GetMin() const { return m_minimum; }
    int GetMax() const { return m_maximum; }
    int GetValue() const { return m_value; }
    void SetValue(int value); // within the limits

    friend bool operator==(const O2DQuickShapeParam& a, const O2DQuickShapeParam& b) {
        return a.m_edge == b.m_edge && a.m_minimum == b.m_minimum && a.m_maximum == b.m_maximum &&
               a.m_value == b.m_value;
    }

private:
    const char16_t* m_name;
    Edge m_edge;
    int m_minimum, m_maximum, m_value;
};

class O2DQuickShape : public CObject {
    DECLARE_SERIAL(O2DQuickShape)
public:
    explicit O2DQuickShape(int type = 0); // one of the library's, with its default values

    std::unique_ptr<O2DQuickShape> Clone() const { return std::make_unique<O2DQuickShape>(*this); }
    int GetType() const { return m_type; } // films keep it
    CString GetName() const;
    int GetNumParameters() const { return static_cast<int>(m_parameters.size()); }
    const O2DQuickShapeParam& GetParameter(int index) const { return m_parameters.at(static_cast<std::size_t>(index)); }
    void SetParameter(int index, const O2DQuickShapeParam& parameter);
    O2DPolyCurve GetOutline(const O2DDblRect& rect) const;

    void Serialize(CArchive& archive) override;

private:
    int m_type;
    std::vector<O2DQuickShapeParam> m_parameters;
};

class O2DQuickShapesLibrary {
public:
    static const O2DQuickShapesLibrary& Instance();

    int GetNumQuickShapes() const { return static_cast<int>(m_shapes.size()); }
    const O2DQuickShape* GetQuickShape(int type) const;              // with the default values; null for no such type
    std::unique_ptr<O2DQuickShape> CreateQuickShape(int type) const; // the same

private:
    O2DQuickShapesLibrary();
    std::vector<O2DQuickShape> m_shapes;
};
