#pragma once

// Fields for the face and the size of letters. Both can be typed into, and are empty where letters differ. They tell
// their parent by CN_COMBO_CHOSEN when the user has chosen from the list or pressed Enter, or has typed something and
// goes elsewhere.

#include "ui/controls/NotifyControls.h"

#include <optional>

class CFontCombo : public CComboBox {
public:
    void SetTheText(const CString& text); // unless the user is typing another one
    bool IsEdited() const { return GetTheText() != m_known; }
    void Commit(); // what was typed, as Enter does
    bool PreTranslateMessage(MSG* message) override;

protected:
    bool Create(CWnd* parent, UINT id, DWORD style);
    CString GetTheText() const;

private:
    void OnChosen();
    void OnLeft();
    DECLARE_MESSAGE_MAP()

    CString m_known; // the text that the parent has set or heard of
};

// Its list shows a sample of each installed face.
class CFontPreviewCombo : public CFontCombo {
public:
    bool Create(CWnd* parent, UINT id);
    void SetPreviewText(const CString& text) { m_sample = text; }
    std::optional<CString> GetSelFace() const; // the installed one that begins as the text does

    void DrawItem(DRAWITEMSTRUCT* item) override;

private:
    CString m_sample;
};

class CFontSizeCombo : public CFontCombo {
public:
    bool Create(CWnd* parent, UINT id);
    void SetPointSize(int tenths);
    std::optional<int> GetPointSize() const; // in tenths; none unless it holds a size
};
