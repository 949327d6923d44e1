#pragma once

// A field of many lines whose letters can be bold, italic and underlined.

#include "platform/windows/Controls.h"

inline constexpr DWORD CFE_BOLD = 1;
inline constexpr DWORD CFE_ITALIC = 2;
inline constexpr DWORD CFE_UNDERLINE = 4;

struct CHARFORMAT {
    DWORD dwMask = 0; // the effects that are set, or that are the same in all that is selected
    DWORD dwEffects = 0;
};

class CRichEditCtrl : public CEdit {
public:
    bool Create(DWORD style, const RECT& rect, CWnd* parent, UINT id) {
        return CEdit::Create(style | ES_MULTILINE, rect, parent, id);
    }
    // With nothing selected: of what is typed next.
    void GetSelectionCharFormat(CHARFORMAT& format) const;
    void SetSelectionCharFormat(const CHARFORMAT& format);
};
