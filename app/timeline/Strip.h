#pragma once

// The rows at the right, beside the headers. A strip draws the background of its row and holds the strips of the rows
// below it; a media strip inside it draws what the object contains.

#include "app/edits/Selection.h"
#include "app/timeline/Layout.h"

#include <memory>

namespace TimelineUI {

class Controller;
class ObjectController;

class Strip : public TimelineLayout {
public:
    explicit Strip(Controller& controller) : m_controller(controller) {}
    Controller& GetController() const { return m_controller; }

    void SetRect(const CRect& rect) override; // one row below the other
    void OnDraw(CDC& dc) override;
    bool CanHaveFocus() const override { return true; }

    // What a click there selects: the height in the strip, the time.
    virtual std::unique_ptr<Selection> GetSelectionAt(int, OrvanAV::CTPos) { return nullptr; }
    virtual bool GetObjectRange(OrvanAV::CTRange&) const { return false; } // where a clip's attribute row is not shaded

    // --- Times on the screen. What lies far outside ends just outside. ---
    int ClampX(int x) const { return std::clamp(x, -100, GetRect().Width() + 100); }
    int TimeToX(OrvanAV::CTPos position) const;
    CRect RangeToRect(const OrvanAV::CTRange& range) const; // as high as the row
    void InvalidateRange(const OrvanAV::CTRange& range, int widenBy = 0) const;
    // As if all of the range was drawn, though only a part of it can be seen.
    void DrawRangeGradient(CDC& dc, int top, int bottom, const OrvanAV::CTRange& range, COLORREF start,
                           COLORREF end) const;

protected:
    void DrawBackground(CDC& dc) const;

private:
    Controller& m_controller;
};

// What an object contains, drawn over its own row.
class MediaStrip : public Strip {
public:
    explicit MediaStrip(ObjectController& controller);
    void SetRect(const CRect& rect) override { Box::SetRect(rect); }
    void OnDraw(CDC& dc) override; // marks where the members of a group lie
    std::unique_ptr<Selection> GetSelectionAt(int y, OrvanAV::CTPos position) override;

protected:
    ObjectController& GetObject() const;
};

class ObjectStrip : public Strip {
public:
    ObjectStrip(Controller& controller, std::unique_ptr<MediaStrip> media)
        : Strip(controller), m_unplaced(std::move(media)), m_media(*m_unplaced) {}
    MediaStrip& GetMediaStrip() const { return m_media; }

    bool Create(Box* parent) override;
    void SetRect(const CRect& rect) override;
    std::unique_ptr<Selection> GetSelectionAt(int y, OrvanAV::CTPos position) override {
        return m_media.GetSelectionAt(y, position);
    }

private:
    std::unique_ptr<MediaStrip> m_unplaced; // until it has a parent
    MediaStrip& m_media;
};

// All strips of a section, one below the other.
class StripsLayout : public TimelineLayout {
public:
    void SetRect(const CRect& rect) override;
    void OnDraw(CDC& dc) override;
    Strip* GetStripAt(int y); // null below the last row

private:
    int m_bottom = 0; // of the last row
};

} // namespace TimelineUI
