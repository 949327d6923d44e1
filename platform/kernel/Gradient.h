#pragma once

// Colours along a way from 0 to 1. A colour has its opacity in the top byte; the other three keep the caller's order.

#include "platform/base/Object.h"

#include <vector>

namespace Kernel {

class CGradient : public CObject {
    DECLARE_DYNAMIC(CGradient)
public:
    virtual CGradient* Clone() const = 0; // the caller's own
    virtual DWORD GetQuadValueDword(double position) const = 0;
    virtual bool operator==(const CGradient& other) const = 0;
};

// Runs evenly from each stop to the next.
class CGradientSolid : public CGradient {
    DECLARE_SERIAL(CGradientSolid)
public:
    struct Stop {
        double position;
        DWORD colour;
        bool operator==(const Stop&) const = default;
    };

    explicit CGradientSolid(DWORD start = 0xFF000000, DWORD end = 0xFFFFFFFF) : m_stops{{0, start}, {1, end}} {}
    explicit CGradientSolid(std::vector<Stop> stops) : m_stops(std::move(stops)) {} // in order, at least one

    const std::vector<Stop>& GetStops() const { return m_stops; }
    CGradientSolid* Clone() const override { return new CGradientSolid(*this); }
    DWORD GetQuadValueDword(double position) const override;
    bool operator==(const CGradient& other) const override;
    void Serialize(CArchive& archive) override;

private:
    std::vector<Stop> m_stops; // in order, and never none
};

} // namespace Kernel
