#pragma once

// The strips of both sections. Clicks there go to the tool that the user works with.

#include "app/timeline/Strip.h"

namespace TimelineUI {

class ToolLayout : public TimelineLayout {
public:
    bool Create(Box* parent) override;
    void SetRect(const CRect& rect, int videoHeight, int gap);
    StripsLayout& GetStrips(bool audio) { return audio ? m_audio : m_video; }
    bool IsAudioAt(CPoint point) const { return point.y >= m_audio.GetRect().top; }

    std::unique_ptr<Selection> GetSelectionAt(CPoint point); // null outside the rows

    // The strips leave the mouse to this box.
    Box* HitTest(CPoint) override { return this; }
    void OnLButtonDown(UINT keys, CPoint point) override;
    void OnRButtonDown(UINT keys, CPoint point) override;
    bool CanHaveFocus() const override { return true; }

private:
    StripsLayout m_video;
    StripsLayout m_audio;
};

} // namespace TimelineUI
