#pragma once

// Shows and changes how letters look: those that are selected while a text is typed, or else all of the selected texts
// and titles. Each change is an undo step.

#include "platform/uikit/HotButtonBar.h"
#include "ui/controls/FillButton.h"
#include "ui/controls/FontCombos.h"
#include "ui/controls/PngHotButton.h"
#include "ui/fills/StyleSwatch.h"

#include <array>
#include <functional>

class DialogWithHelp;
namespace Story {
class CGlyphAttsDelta;
class CGlyphAttsRange;
class CSelection;
} // namespace Story

class CTextDoravaBar : public CWnd {
public:
    void Create(CWnd& parent, UINT id, CWnd& picture); // that gets the keyboard back after each change
    CSize GetBestSize() const;
    void UpdateFromSelection();

private:
    void OnPaint();
    void OnSize(UINT type, int width, int height);
    void OnFace();
    void OnFontSize();
    void OnStyle(UINT id);
    void OnAlign(UINT id);
    void OnFill();
    void OnTransparency();
    void OnLine();
    void OnEffects();
    void OnObjectStyle();
    void OnAddText();
    DECLARE_MESSAGE_MAP()

    bool IsUsedByKeys() const;
    void ForEachSelection(const std::function<void(Story::CSelection&)>& change);
    void ApplyGlyphDelta(const Story::CGlyphAttsDelta& delta);
    // For what is stretched over the letters: makes the change for the rectangle of each selection.
    void ApplyAttributes(const std::function<Story::CGlyphAttsDelta(const CRect&)>& change);
    static std::optional<CObjectStyle> GetCurrentStyle(); // none without a text
    bool Ask(DialogWithHelp& dialog);                     // true: OK

    CWnd* m_picture = nullptr;
    CFontPreviewCombo m_face;
    CFontSizeCombo m_size;
    OUIHotButtonBar m_buttons;
    std::array<PngHotButton, 3> m_styles, m_alignments;
    FillButton m_fill{{16, 16}}, m_transparency{{16, 16}};
    PenButton m_line{{16, 16}};
    PngHotButton m_effects, m_addText;
    StyleSwatch m_objectStyles{GetCurrentStyle};
};
