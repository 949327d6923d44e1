#pragma once

// The rows at the right, beside the headers. A strip draws the background of its row and holds the strips of the rows
// below it. The mouse is left to the tool layout, which asks the strips what lies under it.

#include "app/document/Selection.h"
#include "app/timeline/Layout.h"

#include <memory>

namespace TimelineUI {

class Controller;
class ObjectController;
class SubController;

// What of a clip lies under the pointer. In the row of its whole file, the start and the end are its in and out points.
enum class HitZone {
    Nothing,
    Start,
    Body,
    End,
    Mark,     // a transition or an animation
    MarkEdge, // where its duration is dragged
    Attributes
};

class Strip : public TimelineLayout {
public:
    explicit Strip(Controller& controller) : m_controller(controller) {}
    Controller& GetController() const { return m_controller; }

    void SetRect(const CRect& rect) override; // one row below the other
    void OnDraw(CDC& dc) override;
    bool CanHaveFocus() const override { return true; }

    // What a click there selects: the height in the strip, the time.
    virtual std::unique_ptr<Selection> GetSelectionAt(int y, OrvanAV::CTPos position);
    virtual bool GetObjectRange(OrvanAV::CTRange&) const { return false; } // where a clip's attribute row is not shaded

    // --- Times on the screen. What lies far outside ends just outside. ---
    int ClampX(int x) const { return std::clamp(x, -100, GetRect().Width() + 100); }
    int TimeToX(OrvanAV::CTPos position) const;
    CRect GetRowRect() const;                               // without the rows below
    CRect RangeToRect(const OrvanAV::CTRange& range) const; // as high as the row
    // As if all of the range was drawn, though only a part of it can be seen.
    void DrawRangeGradient(CDC& dc, int top, int bottom, const OrvanAV::CTRange& range, COLORREF start,
                           COLORREF end) const;

protected:
    void DrawBackground(CDC& dc) const;
    OrvanAV::CTRange GetRangeToDraw(const CDC& dc) const; // with room for shadows

    // --- A clip, a drawn object or a whole file: a raised block ---
    CRect BodyRect(const OrvanAV::CTRange& range) const;
    COLORREF GetShadowColour() const;
    static void DrawShadow(CDC& dc, const CRect& body, COLORREF colour);
    void FillBody(CDC& dc, const CRect& body, const OrvanAV::CTRange& range, bool isPicture) const;
    static void DrawBevel(CDC& dc, const CRect& body);

private:
    Controller& m_controller;
};

// The row of an attribute.
class SubStrip : public Strip {
public:
    explicit SubStrip(SubController& controller);
    bool GetObjectRange(OrvanAV::CTRange& range) const override; // that of its owner

protected:
    SubController& GetSubController() const;
    ObjectController& GetOwner() const;
};

// What an object contains, drawn over its own row.
class MediaStrip : public Strip {
public:
    explicit MediaStrip(ObjectController& controller);
    void SetRect(const CRect& rect) override { Box::SetRect(rect); }

protected:
    ObjectController& GetObject() const;
};

// All strips of a section, one below the other.
class StripsLayout : public TimelineLayout {
public:
    void SetRect(const CRect& rect) override;
    void OnDraw(CDC& dc) override;
    Strip* GetStripAt(int y);                             // null below the last row
    CRect GetFreeRect() const;                            // there; may be empty
    std::unique_ptr<Selection> SelectionAt(CPoint point); // the same

private:
    int m_bottom = 0; // of the last row
};

} // namespace TimelineUI
