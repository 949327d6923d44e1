#include "ui/rows/Layout.h"

#include "ui/rows/Mappers.h"

#include <numeric>
#include <utility>

CSize SizeLimits::Clamp(CSize size) const {
    return {std::max(min.cx, std::min(size.cx, max.cx)), std::max(min.cy, std::min(size.cy, max.cy))};
}

bool CArrangeItems::CreateItem(int& nextId, CWnd* parent) {
    int ownId = m_fixedId;
    return CreateWindows(m_fixedId ? ownId : nextId, parent);
}

bool CArrangeItems::SetHidden(bool hidden) {
    const bool changed = std::exchange(m_hidden, hidden) != hidden;
    if (changed) {
        ShowWindows();
    }
    return changed;
}

void CArrangeItems::ShowItem(bool show) {
    if (std::exchange(m_shown, show) != show) {
        ShowWindows();
    }
}

// --- CContainer ------------------------------------------------------------------------------------------------------
void CContainer::AddItem(CArrangeItems& item, int id) {
    m_items.push_back(&item);
    if (id) {
        item.SetFixedId(id);
    }
    item.ShowItem(IsShown());
}

bool CContainer::HasCtrlId(UINT id) const {
    return std::ranges::any_of(m_items, [id](const CArrangeItems* item) { return item->HasCtrlId(id); });
}

void CContainer::EnableControls(bool enable) {
    for (CArrangeItems* item : m_items) {
        item->EnableControls(enable);
    }
}

std::vector<CContainer::Child> CContainer::MeasureChildren() const {
    std::vector<Child> children;
    for (CArrangeItems* item : m_items) {
        if (const SizeLimits limits = item->GetSizeLimits(); limits.max.cx && limits.max.cy) {
            children.push_back({item, limits});
        }
    }
    return children;
}

std::vector<CContainer::Child> CContainer::ChildrenToPlace() {
    std::vector<Child> children = MeasureChildren();
    for (CArrangeItems* item : m_items) {
        item->ShowItem(IsShown() && std::ranges::count(children, item, &Child::item));
    }
    return children;
}

bool CContainer::CreateWindows(int& nextId, CWnd* parent) {
    return std::ranges::all_of(m_items, [&](CArrangeItems* item) { return item->CreateItem(nextId, parent); });
}

void CContainer::ShowWindows() {
    for (CArrangeItems* item : m_items) {
        item->ShowItem(IsShown());
    }
}

// --- Rows and columns ------------------------------------------------------------------------------------------------
SizeLimits C1DContainer::Sum(const std::vector<Child>& children, Axis along, Axis across) const {
    SizeLimits sum;
    for (const Child& child : children) {
        const int gap = &child == &children.front() ? 0 : m_gap;
        for (const auto limit : {&SizeLimits::min, &SizeLimits::max}) {
            CSize& total = sum.*limit;
            const CSize& size = child.limits.*limit;
            total.*along += gap + size.*along;
            total.*across = std::max(total.*across, size.*across);
        }
    }
    return sum;
}

SizeLimits CHorzContainer::Measure() const {
    SizeLimits limits = Sum(MeasureChildren(), &CSize::cx, &CSize::cy);
    if (m_mode == End) {
        limits.max.cx = SizeLimits::Unlimited;
    }
    return limits;
}

CRect CHorzContainer::SetRect(const CRect& offered) {
    const std::vector<Child> children = ChildrenToPlace();
    const SizeLimits sum = Sum(children, &CSize::cx, &CSize::cy);
    int spare = sum.Clamp(offered.Size()).cx - sum.min.cx;
    const double share = spare ? static_cast<double>(spare) / (sum.max.cx - sum.min.cx) : 0;

    // The child that stretches farthest comes last, and takes what rounding has left.
    const auto stretch = [&](std::size_t i) { return children[i].limits.max.cx - children[i].limits.min.cx; };
    std::vector<std::size_t> order(children.size());
    std::iota(order.begin(), order.end(), 0);
    std::ranges::stable_sort(order, {}, stretch);
    std::vector<CSize> sizes(children.size());
    for (const std::size_t i : order) {
        const SizeLimits& limits = children[i].limits;
        const int more = i == order.back() ? spare : NumberAs<int>(stretch(i) * share);
        sizes[i] = limits.Clamp({limits.min.cx + more, offered.Height()});
        spare -= sizes[i].cx - limits.min.cx;
    }

    CRect used;
    int taken = 0;
    for (std::size_t i = 0; i < children.size(); ++i) {
        const CPoint corner(m_mode == End ? offered.right - taken - sizes[i].cx : offered.left + taken,
                            (offered.top + offered.bottom - sizes[i].cy) >> 1);
        used |= children[i].item->SetRect({corner, sizes[i]});
        taken += sizes[i].cx + m_gap;
    }
    return used;
}

SizeLimits CVertContainer::Measure() const {
    SizeLimits limits = Sum(MeasureChildren(), &CSize::cy, &CSize::cx);
    limits.min.cx += m_indent;
    limits.max.cx = m_mode == End ? SizeLimits::Unlimited : limits.max.cx + m_indent;
    return limits;
}

CRect CVertContainer::SetRect(const CRect& offered) {
    const std::vector<Child> children = ChildrenToPlace();
    const int width = offered.Width() - m_indent;
    int spare = std::max(offered.Height() - Sum(children, &CSize::cy, &CSize::cx).min.cy, 0);

    CRect used;
    int top = offered.top;
    for (const auto& [item, limits] : children) {
        const CSize size = limits.Clamp({width, limits.min.cy + spare});
        const int free = std::max(width - size.cx, 0);
        const int left = offered.left + m_indent + (m_mode == End ? free : m_mode == Centre ? free / 2 : 0);
        used |= item->SetRect({CPoint(left, top), size});
        spare -= size.cy - limits.min.cy;
        top += size.cy + m_gap;
    }
    return used;
}
