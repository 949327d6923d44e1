#pragma once

// What the mouse does in the strips. A press selects what lies under it. If the handler of that selection is hot then,
// it gets the click or the drag that follows; anywhere else a drag draws a band.
//
//   idle -- press --> pressed -+- release --------------> click
//                              +- the pointer moves on --> the handler's drag, or a band

#include "app/timeline/tools/RenderPacer.h"
#include "app/timeline/tools/RubberBand.h"

#include <memory>

namespace TimelineUI {

class SelectTool {
public:
    explicit SelectTool(ToolLayout& area) : m_area(area) {}

    void OnHint(HintObject& hint);
    void OnLButtonDown(UINT keys, CPoint point);
    void OnMouseMove(CPoint point);
    void OnMouseHover();
    void OnLButtonUp();
    void OnLButtonDblClk(UINT keys, CPoint point);
    void OnRButtonDown(UINT keys, CPoint point);
    void OnCaptureLost();
    bool OnKey(UINT key, bool down); // true: handled
    bool OnCommand(UINT id);         // the same

    void Draw(CDC& dc);
    HCURSOR GetCursorAndHint(CPoint point, CString& hint); // null leaves it to the strip
    bool IsDragging() const { return m_band || (m_handler && m_handler->IsDragging()); }

private:
    struct Press {
        UINT keys;
        CPoint point;
        DWORD time;
        bool wasHot = false;      // it has hit what was selected before
        bool hasSelected = false; // something else
        bool isConsumed = false;  // by the handler
    };

    bool TrackMouse(CPoint point); // true: the handler is hot
    bool BecomesDrag(CPoint point) const;
    void BeginDrag(const Press& press);
    void Click(const Press& press);
    void Cancel();
    template<class Call>
    auto WithHandler(Call call);

    ToolLayout& m_area;
    std::shared_ptr<Handler> m_handler; // or null
    std::optional<Press> m_press;       // until the release
    std::optional<RubberBand> m_band;
    std::optional<RenderPacer> m_pacer; // while the handler drags
    int m_handlerCalls = 0;             // that have not returned yet
};

} // namespace TimelineUI
