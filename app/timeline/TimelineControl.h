#pragma once

// The window that shows the film as tracks over time. Today it has a caret, and takes the keys that move it.

#include "app/preview/BaseControl.h"
#include "engine/foundation/TimeBase.h"

namespace TimelineUI {

class Control : public BaseControl {
public:
    void OnHint(HintObject& hint) override;

    OrvanAV::CTPos GetCaretPos() const { return m_caret; } // stays while the film plays
    void MoveCaret(OrvanAV::CTPos position) { m_caret = position; }
    void ScrollToPos(OrvanAV::CTPos /*position*/, bool /*onlyWhenOutside*/, bool /*stopFollowing*/) {}

protected:
    void OnLButtonDown(UINT keys, CPoint point);
    DECLARE_MESSAGE_MAP()

private:
    OrvanAV::CTPos m_caret;
};

} // namespace TimelineUI
