#pragma once

// The headers of attribute rows.

#include "app/timeline/UIHeader.h"

namespace TimelineUI {

class AttributeController;

class SubHeader : public UIHeader {
public:
    using UIHeader::UIHeader;
    HCURSOR GetCursorAndHint(CPoint point, CString& hint) override; // the folder's hint, if it has none itself
};

// The column beside the rows of one type, with the buttons that hide them and keep them open.
class AttributeHeader : public UIHeader {
public:
    explicit AttributeHeader(AttributeController& controller);

    void SetRect(const CRect& rect) override;
    void Refresh() override;
    void OnLButtonDown(UINT, CPoint) override {} // it has nothing to select
    void OnRButtonDown(UINT, CPoint) override {}
    void OnCommand(int id) override;
    HCURSOR GetCursorAndHint(CPoint point, CString& hint) override;

protected:
    void CreateExtraButtons() override;

private:
    AttributeController& GetAttributes() const;

    ButtonLayout m_hide;
    ButtonLayout m_pin;
};

} // namespace TimelineUI
