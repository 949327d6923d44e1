#pragma once

// The time at the caret, as large as the place allows.

#include "app/timeline/Layout.h"

namespace TimelineUI {

class TimeDisplay : public Layout {
public:
    void SetText(const CString& text);
    void OnDraw(CDC& dc) override;

private:
    CString m_text;
};

} // namespace TimelineUI
