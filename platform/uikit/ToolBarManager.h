#pragma once

// The tool bars of a frame: what they hold, where they stand at first, and where the user has put them.

#include "platform/uikit/FrameWnd.h"

class OUIToolBarManager {
public:
    explicit OUIToolBarManager(const CString& name = {}) : m_name(name) {}

    void Create(OUIFrameWnd* frame, std::span<const OUIBtnMapEntry> buttonMap); // both outlive this object
    void SetBitmapManager(const OUIBitmapManager* pictures) { m_pictures = pictures; }

    // Commands in their order, 0 for a separator. Bars that are not docked stay hidden, until another window takes
    // them. `beside`: the bar to the left of the new one; 0: the new bar begins a row.
    OUIToolBar* DefineDefaultToolBar(UINT id, std::span<const UINT> commands, bool docked, UINT beside = 0);

    OUIToolBar* ToolBarFromID(UINT id) const; // all answer null when there is none
    OUIToolBar* ToolBarFromButtonID(UINT command) const;
    OUIToolBarButton* GetToolBarButton(UINT command) const;
    void InvalidateAll();

    // In the user's settings, below this section.
    void SaveState(const CString& section) const;
    void LoadState(const CString& section);

private:
    std::unique_ptr<OUIToolBarButton> NewButton(UINT command, OUIToolBar* bar) const;

    const CString m_name;
    OUIFrameWnd* m_frame = nullptr;
    const OUIBitmapManager* m_pictures = nullptr;
    std::span<const OUIBtnMapEntry> m_buttonMap;
    std::vector<std::unique_ptr<OUIToolBar>> m_bars;
};
