#pragma once

#include "platform/story/Attributes.h"
#include "platform/story/ControllerKey.h"
#include "platform/story/Events.h"
#include "platform/story/Selection.h"

namespace Story {

class CUnit {
public:
    explicit CUnit(double unitsPerInch) : m_unitsPerInch(unitsPerInch) {}
    double GetUnitsPerInch() const { return m_unitsPerInch; }

private:
    double m_unitsPerInch;
};

// What several texts share.
class CRoot {
public:
    explicit CRoot(const CUnit& unit) : m_unit(unit), m_router(new CEventRouter) {}

    const CUnit& GetUnit() const { return m_unit; }
    const CGlyphAtts& GetStyleSheet() const { return m_styleSheet; } // of new texts
    void SetStyleSheet(const CGlyphAtts& atts) { m_styleSheet = atts; }
    CEventRouter* GetEventRouter() const { return m_router; }
    void SetEventRouter(const Kernel::CPtr<CEventRouter>& router) { m_router = router; }
    CSelection* GetCurrentSelection() const { return m_selection; } // where keys go; null for none
    void SetCurrentSelection(CSelection* selection) { m_selection = selection; }
    CControllerKey& GetControllerKey() { return m_keys; }

private:
    CUnit m_unit;
    CGlyphAtts m_styleSheet;
    Kernel::CPtr<CEventRouter> m_router;
    Kernel::CPtr<CSelection> m_selection;
    CControllerKey m_keys;
};

} // namespace Story
