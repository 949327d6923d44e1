#pragma once

#include "discdesigner/design/PageElements.h"
#include "discdesigner/templates/XmlPage.h"
#include "discdesigner/templates/XmlValues.h"

// A page of the menu, as the designer has it: what is saved of it is the XmlPage.
class Page : public XmlPage {
public:
    Page(); // dressed in the default template and layout
    explicit Page(const XmlPage& page) : XmlPage(page) {}

    // Pages behind those that the chapters need are kept for the day on which there are more, if the user has changed
    // them.
    bool IsInUse() const { return m_isInUse; }
    void SetInUse(bool inUse) { m_isInUse = inUse; }

    bool HasOwnBackground() const { return GetLook().background == XmlUserResourceBackground::m_csFixedName; }
    bool HasFilm() const;     // does its background move?
    CString GetSound() const; // the file that is heard while the page is shown; empty: it is silent

    const PageSelection& GetSelection() const { return m_selection; }
    void SetSelection(const PageSelection& selection) { m_selection = selection; }
    void TidySelection(int chapters); // drops what is no longer there; the page shows so many chapters

private:
    bool m_isInUse = true;
    PageSelection m_selection;
};
