#pragma once

// Asks which text of a title gets an animation, and at which of its ends.

#include "platform/windows/Dialog.h"

namespace Timeline {
class CAnimation;
class CDrawObject;
} // namespace Timeline

class CPasteAnimationDlg : public CDialog {
public:
    CPasteAnimationDlg(std::vector<Timeline::CDrawObject*> candidates, const Timeline::CAnimation& animation);

    Timeline::CDrawObject* GetObject() const { return m_candidates.at(static_cast<std::size_t>(m_chosen)); }
    bool IsOut() const { return m_side == 1; }

private:
    bool OnInitDialog() override;
    void DoDataExchange(CDataExchange* exchange) override;

    const std::vector<Timeline::CDrawObject*> m_candidates;
    const bool m_hasSides; // what goes on for as long as the title has none
    CComboBox m_names;
    int m_chosen = 0;
    int m_side = 0;
};
