#include "app/timeline/tools/DelegatingHandler.h"

#include <algorithm>

namespace TimelineUI {

DelegatingHandler::DelegatingHandler(std::unique_ptr<Handler> first, std::unique_ptr<Handler> second)
    : m_children{std::move(first), std::move(second)} {}

void DelegatingHandler::OnAttach() {
    std::ranges::for_each(m_children, &Handler::OnAttach);
}

void DelegatingHandler::OnDetach() {
    std::ranges::for_each(m_children, &Handler::OnDetach);
}

void DelegatingHandler::OnHint(HintObject& hint) {
    for (const auto& child : m_children) {
        child->OnHint(hint);
    }
}

void DelegatingHandler::TrackMouse(CPoint point) {
    const auto hot = std::ranges::find_if(m_children, [&](const auto& child) {
        child->TrackMouse(point);
        return child->IsHot();
    });
    m_active = hot != std::end(m_children) ? hot->get() : nullptr;
}

bool DelegatingHandler::OnCommand(UINT id) {
    return std::ranges::any_of(m_children, [&](const auto& child) { return child->OnCommand(id); });
}

void DelegatingHandler::Draw(CDC& dc) {
    for (const auto& child : m_children) {
        child->Draw(dc);
    }
}

} // namespace TimelineUI
