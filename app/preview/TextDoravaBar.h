#pragma once

// Shows and changes how letters look: those that are selected while a text is typed, or else all of the selected texts
// and titles. Each change is an undo step.

#include "app/preview/FontCombos.h"
#include "app/preview/PngHotButton.h"
#include "platform/uikit/HotButtonBar.h"

#include <array>
#include <functional>

namespace OrvanAV {
class CBrush;
}
namespace Story {
class CGlyphAttsDelta;
class CGlyphAttsRange;
class CSelection;
} // namespace Story

// Shows a fill, with its transparency, or as a line.
class SwatchButton : public OUIFakeHotButton {
public:
    explicit SwatchButton(bool asLine = false);
    ~SwatchButton() override;
    void SetBrush(const OrvanAV::CBrush& brush); // on the fills' default rectangle

    void DrawBackground(CDC& dc) override;
    void DrawImage(CDC& dc, int x, int y) override;

private:
    const bool m_asLine;
    const std::unique_ptr<OrvanAV::CBrush> m_brush;
};

class CTextDoravaBar : public CWnd {
public:
    // It is made when it is first needed: listing the fonts would slow the program's start.
    void Create(CWnd& parent, UINT id, CWnd& picture); // that gets the keyboard back after each change
    CSize GetBestSize() const;
    static bool HasTexts(); // are selected
    void UpdateFromSelection();

private:
    void OnPaint();
    void OnFace();
    void OnFontSize();
    void OnStyle(UINT id);
    void OnAlign(UINT id);
    void OnFill();
    void OnTransparency();
    void OnLine();
    void OnEffects();
    void OnAddText();
    DECLARE_MESSAGE_MAP()

    void ForEachSelection(const std::function<void(Story::CSelection&)>& change);
    void ApplyGlyphDelta(const Story::CGlyphAttsDelta& delta);
    CPoint GetPointBelow(const OUIHotButtonBase& button) const; // on the screen

    CWnd* m_picture = nullptr;
    CFontPreviewCombo m_face;
    CFontSizeCombo m_size;
    OUIHotButtonBar m_buttons;
    std::array<PngHotButton, 3> m_styles, m_alignments;
    SwatchButton m_fill, m_transparency, m_line{true};
    PngHotButton m_effects, m_addText;
};
