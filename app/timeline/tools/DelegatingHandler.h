#pragma once

// For objects that are edited in several rows, such as a clip and its keys: a handler for each, of which the first that
// is hot gets the mouse.

#include "app/timeline/tools/Handler.h"

#include <memory>
#include <vector>

namespace TimelineUI {

class DelegatingHandler : public Handler {
public:
    DelegatingHandler(std::unique_ptr<Handler> first, std::unique_ptr<Handler> second);

    void OnAttach() override;
    void OnDetach() override;
    void OnHint(HintObject& hint) override;

    void TrackMouse(CPoint point) override;
    bool IsHot() const override { return m_active != nullptr; }
    bool IsDragging() const override { return m_active && m_active->IsDragging(); }

    bool OnPress(UINT keys, CPoint point, bool selected) override { return m_active->OnPress(keys, point, selected); }
    void OnClick(UINT keys, CPoint point, bool selected) override { m_active->OnClick(keys, point, selected); }
    void OnDoubleClick() override { m_active->OnDoubleClick(); }
    void OnContextMenu(UINT keys, CPoint point) override { m_active->OnContextMenu(keys, point); }
    HCURSOR GetCursorAndHint(CPoint point, CString& hint) override { return m_active->GetCursorAndHint(point, hint); }

    void BeginDrag(UINT keys, CPoint point) override { m_active->BeginDrag(keys, point); }
    void ContinueDrag(CPoint point) override { m_active->ContinueDrag(point); }
    void OnModifierChanged() override { m_active->OnModifierChanged(); }
    void EndDrag() override { m_active->EndDrag(); }
    void CancelDrag() override { m_active->CancelDrag(); }

    bool OnCommand(UINT id) override;
    void Draw(CDC& dc) override;

private:
    const std::unique_ptr<Handler> m_children[2];
    Handler* m_active = nullptr;
};

} // namespace TimelineUI
