#pragma once

// The handles with which a gradient is placed in a preview. Transforms lead from its controls to the window.

#include "platform/drawing/Fill.h"

#include <memory>
#include <optional>

class CDC;

class CFillTool {
public:
    static std::unique_ptr<CFillTool> Create(OrvanGDI::CFill& fill); // which outlives it; null for all but gradients
    virtual ~CFillTool() = default;

    bool IsHot() const { return m_hot >= 0; } // the pointer is over a handle
    bool IsDragging() const { return m_start.has_value(); }

    bool OnButtonDown(const CPoint& point); // true: a drag begins
    void OnMouseMove(const CPoint& point, const O2DLtGeneral& transform);
    bool EndDrag(); // true: there was one
    void Cancel();  // the controls go back
    void Draw(CDC& dc, const O2DLtGeneral& transform) const;

protected:
    explicit CFillTool(OrvanGDI::CFill& fill) : m_fill(fill) {}

    using Line = std::vector<O2DDblPoint>;
    virtual std::vector<Line> GetGuide(const O2DArrayDblPoint& controls) const = 0;
    virtual void MoveHandle(O2DArrayDblPoint& controls, std::size_t handle, const O2DDblPoint& by) const = 0;

private:
    OrvanGDI::CFill& m_fill;
    int m_hot = -1;
    std::optional<CPoint> m_start;
    O2DArrayDblPoint m_snapshot; // of the controls when the drag began
};
