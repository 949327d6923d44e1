#pragma once

// What the storyboard shows of a slot. A cell is made to be drawn or for one event, and keeps nothing: so thousands of
// slots cost no more than those that can be seen. After an edit or a menu its slot may have gone.

#include "app/storyboard/SlotList.h"
#include "platform/base/Rect.h"

#include <optional>

class CDC;
class VPaster;

namespace Storyboard {

class Layout;

class Cell {
public:
    virtual ~Cell() = default;

    const CRect& GetRect() const { return m_rect; } // without the bands above and below it
    virtual void Draw(CDC& dc) const = 0;
    virtual CString GetTooltip(CPoint) const { return {}; }
    virtual UINT GetCursor(CPoint point) const = 0; // 0: the arrow
    virtual void OnPress(UINT keys, CPoint point) = 0;
    virtual void OnDoubleClick(UINT keys, CPoint point) { OnPress(keys, point); }
    virtual void OnContextMenu(UINT /*keys*/, CPoint) {}
    virtual bool TakePreset(const Selection& /*preset*/, int /*pasteOptions*/) { return false; }

protected:
    Cell(Layout& layout, int index, const CRect& rect);
    void ShowMenu(const CString& name, CPoint point) const;

    Layout& m_layout;
    const int m_index;
    const StoryboardSlot m_slot;
    const CRect m_rect;
};

// The picture of a clip; below it buttons for what the clip has, and its duration.
class SourceCell : public Cell {
public:
    SourceCell(Layout& layout, int index);

    void Draw(CDC& dc) const override;
    CString GetTooltip(CPoint point) const override;
    UINT GetCursor(CPoint point) const override;
    void OnPress(UINT keys, CPoint point) override;
    void OnDoubleClick(UINT keys, CPoint point) override;
    void OnContextMenu(UINT keys, CPoint point) override;
    bool TakePreset(const Selection& preset, int pasteOptions) override;

private:
    struct Button {
        UINT textId;
        CRect rect;
    };
    const Button* GetButtonAt(CPoint point) const;
    void OnButton(UINT textId);
    void OnEditDuration();
    void EnsureSelected(UINT keys) const;

    std::vector<Button> m_buttons;
    CRect m_durationRect;
};

// Between a slot and the one before it.
class TransitionCell : public Cell {
public:
    TransitionCell(Layout& layout, int index);

    void Draw(CDC& dc) const override;
    CString GetTooltip(CPoint point) const override;
    UINT GetCursor(CPoint point) const override;
    void OnPress(UINT keys, CPoint point) override;
    void OnContextMenu(UINT keys, CPoint point) override;
    bool TakePreset(const Selection& preset, int pasteOptions) override;

private:
    Timeline::CTransition& GetTransition() const { return *m_slot.clip->GetInTransition(); }
    OrvanAV::CTDur GetDuration() const; // of the gap, if it is one
    CRect GetDurationRect() const;
    bool IsSelected() const;
    void Select(UINT keys) const;
};

// Above a clip that has a chapter point.
class MarkerCell : public Cell {
public:
    MarkerCell(Layout& layout, int index);

    void Draw(CDC& dc) const override;
    UINT GetCursor(CPoint point) const override;
    void OnPress(UINT keys, CPoint point) override;
    void Rename() const;

private:
    CRect GetNameRect() const;
};

inline constexpr COLORREF SelectionColour = RGB(111, 190, 239);
inline constexpr COLORREF DropColour = RGB(128, 128, 255);

void DrawSelectionFrame(CDC& dc, CRect around, int distance);
void DrawPicture(CDC& dc, UINT picture, CPoint corner);
void SeekTo(OrvanAV::CTPos position); // the first frame from there on

} // namespace Storyboard
