#pragma once

// Things that are dragged onto the timeline: media and presets from the galleries, tracks in the header column. Who
// starts the drag keeps the mouse, makes a session, and tells it what happens:
//
//   every move, and when Ctrl or Shift changes   session->DragOver();
//   the button is released                       session->Drop();
//   Escape, or the mouse is taken away           session->Leave();
//
// The session asks the box under the pointer where the thing would land (DropTargetLayout), shows a frame there, and
// in the end asks the same box to take it.

#include "platform/base/Rect.h"

#include <memory>
#include <optional>

class BaseControl;
class CDC;
class CWnd;
class DropTargetLayout;

namespace OrvanAV {
class CTPos;
class CTRange;
} // namespace OrvanAV
namespace Timeline {
class CSelectionToken;
}

// A frame around the place where something will land. In the coordinates of the window.
struct DragFrame {
    CRect rect;
    CRect bounds; // it is cut off there

    void Draw(CDC& dc) const; // over what was just painted
    void Invalidate(CWnd& window) const;
    friend bool operator==(const DragFrame&, const DragFrame&) = default;
};

namespace TimelineUI {
class Strip;
DragFrame FrameAround(const Strip& strip, const OrvanAV::CTRange& clip);
} // namespace TimelineUI

// A box's answer to where something would land.
struct DropTargetInfo {
    const DropTargetLayout* layout = nullptr; // only to be compared
    int zone = -1;                            // its own number for the place
    DragFrame frame;

    friend bool operator==(const DropTargetInfo&, const DropTargetInfo&) = default;
};

// The place that a session shows at the moment.
class SessionTarget {
public:
    explicit SessionTarget(CWnd& window) : m_window(window) {}
    ~SessionTarget() { Clear(); }

    void Set(const std::optional<DropTargetInfo>& place);
    void Clear() { Set(std::nullopt); }
    bool HasTarget() const { return m_place.has_value(); }
    void Draw(CDC& dc) const;

private:
    CWnd& m_window;
    std::optional<DropTargetInfo> m_place;
};

class DragDropSession {
public:
    virtual ~DragDropSession();
    DragDropSession(const DragDropSession&) = delete;
    DragDropSession& operator=(const DragDropSession&) = delete;

    virtual bool DragOver() = 0; // where the pointer is now. False: nothing can land there
    virtual bool Drop() = 0;     // where the frame is. False: there was none
    virtual bool HasTarget() const = 0;
    virtual void Leave() {}
    virtual void DrawFeedback(CDC&) {} // the control calls it after each painting

    // In the view's active control; none where another window lies.
    static std::optional<CPoint> FindPlace(CPoint screen);
    // Something was dropped there, and had to be read first: where the pointer is by now, and which keys are held, does
    // not matter.
    void SetPlace(CPoint place) { m_place = place; }

protected:
    DragDropSession(); // for the view's active control, which knows it as long as it lives
    std::optional<CPoint> GetPointer() const;
    bool IsHeld(int key) const;                  // to change what a drop does
    DropTargetLayout* GetLayoutAt(CPoint point); // in the control; may be null

    BaseControl& m_control;

private:
    std::optional<CPoint> m_place;
};

// Presets, and objects of the film that move elsewhere, or are copied with Ctrl.
class NormalDragDropSession : public DragDropSession {
public:
    // The text stands in the status bar meanwhile.
    explicit NormalDragDropSession(std::unique_ptr<Timeline::CSelectionToken> token, UINT statusText = 0);
    ~NormalDragDropSession() override;

    bool DragOver() override;
    bool Drop() override;
    bool HasTarget() const override { return m_target.HasTarget(); }
    void Leave() override;
    void DrawFeedback(CDC& dc) override { m_target.Draw(dc); }

private:
    std::optional<DropTargetInfo> Ask(bool perform);

    const std::unique_ptr<Timeline::CSelectionToken> m_token;
    const UINT m_statusText;
    SessionTarget m_target;
    CPoint m_point; // in the control
};
