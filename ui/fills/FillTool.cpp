#include "ui/fills/FillTool.h"

#include "platform/windows/DC.h"
#include "ui/fills/Gradients.h"

#include <numbers>

using namespace OrvanGDI;

namespace {

constexpr int HandleSize = 9, HandleReach = 5;

O2DDblPoint GetPerpendicular(const O2DDblPoint& way) {
    return {-way.y, way.x};
}

std::vector<O2DDblPoint> GetEllipse(const O2DDblPoint& centre, const O2DDblPoint& a, const O2DDblPoint& b) {
    constexpr int Corners = 72;
    std::vector<O2DDblPoint> line;
    for (int i = 0; i <= Corners; ++i) {
        const double angle = 2 * std::numbers::pi * i / Corners;
        line.push_back(centre + a * std::cos(angle) + b * std::sin(angle));
    }
    return line;
}

class CFillToolLinear : public CFillTool {
public:
    explicit CFillToolLinear(CFill& fill) : CFillTool(fill) {}

protected:
    std::vector<Line> GetGuide(const O2DArrayDblPoint& controls) const override { return {{controls[0], controls[1]}}; }
    void MoveHandle(O2DArrayDblPoint& controls, std::size_t handle, const O2DDblPoint& by) const override {
        controls[handle] = controls[handle] + by;
    }
};

// The centre takes the other handles along.
class CFillToolConical : public CFillTool {
public:
    explicit CFillToolConical(CFill& fill) : CFillTool(fill) {}

protected:
    std::vector<Line> GetGuide(const O2DArrayDblPoint& controls) const override {
        const O2DDblPoint radius = controls[1] - controls[0];
        return {{controls[0], controls[1]}, GetEllipse(controls[0], radius, GetPerpendicular(radius))};
    }
    void MoveHandle(O2DArrayDblPoint& controls, std::size_t handle, const O2DDblPoint& by) const override {
        for (std::size_t i = 0; i < controls.size(); ++i) {
            if (handle == 0 || handle == i) {
                controls[i] = controls[i] + by;
            }
        }
    }
};

// The axes stay at a right angle: the one that is not dragged turns, and keeps its length.
class CFillToolEllipse : public CFillToolConical {
public:
    using CFillToolConical::CFillToolConical;

protected:
    std::vector<Line> GetGuide(const O2DArrayDblPoint& controls) const override {
        return {{controls[1], controls[0], controls[2]},
                GetEllipse(controls[0], controls[1] - controls[0], controls[2] - controls[0])};
    }
    void MoveHandle(O2DArrayDblPoint& controls, std::size_t handle, const O2DDblPoint& by) const override {
        CFillToolConical::MoveHandle(controls, handle, by);
        const O2DDblPoint centre = controls[0];
        if (const double length = Distance(centre, controls[handle]); length > 0) {
            O2DDblPoint& other = controls[3 - handle];
            const double factor = (handle == 1 ? 1 : -1) * Distance(centre, other) / length;
            other = centre + GetPerpendicular(controls[handle] - centre) * factor;
        }
    }
};

} // namespace

std::unique_ptr<CFillTool> CFillTool::Create(CFill& fill) {
    const auto* const gradient = dynamic_cast<const CFillGradient*>(&fill);
    if (!gradient) {
        return nullptr;
    }
    switch (GetGradientType(*gradient)) {
    case GradientType::Ellipse:
        return std::make_unique<CFillToolEllipse>(fill);
    case GradientType::Conical:
        return std::make_unique<CFillToolConical>(fill);
    default:
        return std::make_unique<CFillToolLinear>(fill);
    }
}

bool CFillTool::OnButtonDown(const CPoint& point) {
    if (IsHot()) {
        m_start = point;
        m_snapshot = m_fill.GetControls();
    }
    return IsHot();
}

void CFillTool::OnMouseMove(const CPoint& point, const O2DLtGeneral& transform) {
    if (m_start) {
        const O2DLtGeneral back = transform.GetInverse();
        O2DArrayDblPoint controls = m_snapshot;
        MoveHandle(controls, static_cast<std::size_t>(m_hot),
                   back.ApplyTo(O2DDblPoint(point)) - back.ApplyTo(O2DDblPoint(*m_start)));
        m_fill.SetControls(controls);
        return;
    }
    const O2DArrayDblPoint& controls = m_fill.GetControls();
    const auto hit = std::ranges::find_if(controls, [&](const O2DDblPoint& control) {
        const CSize way = CPoint(transform.ApplyTo(control)) - point;
        return std::abs(way.cx) <= HandleReach && std::abs(way.cy) <= HandleReach;
    });
    m_hot = hit == controls.end() ? -1 : static_cast<int>(hit - controls.begin());
}

bool CFillTool::EndDrag() {
    return std::exchange(m_start, std::nullopt).has_value();
}

void CFillTool::Cancel() {
    if (EndDrag()) {
        m_fill.SetControls(m_snapshot);
    }
}

void CFillTool::Draw(CDC& dc, const O2DLtGeneral& transform) const {
    const CPen dots(PS_DOT, 1, RGB(128, 128, 128)); // inverts one bit, which shows on every colour
    const CPen* const pen = dc.SelectObject(&dots);
    const int operation = dc.SetROP2(R2_XORPEN);
    dc.SetBkMode(TRANSPARENT);
    for (const Line& line : GetGuide(m_fill.GetControls())) {
        std::vector<POINT> points;
        for (const O2DDblPoint& point : line) {
            points.push_back(CPoint(transform.ApplyTo(point)));
        }
        dc.Polyline(points.data(), static_cast<int>(points.size()));
    }
    dc.SetROP2(operation);
    dc.SelectObject(pen);

    for (const O2DDblPoint& control : m_fill.GetControls()) {
        const CRect handle(CPoint(transform.ApplyTo(control)) - CSize(HandleSize / 2, HandleSize / 2),
                           CSize(HandleSize, HandleSize));
        dc.FillSolidRect(&handle, RGB(255, 255, 255));
        dc.Draw3dRect(&handle, RGB(0, 0, 0), RGB(0, 0, 0));
    }
}
