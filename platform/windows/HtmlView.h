#pragma once

// Pages of HTML to read, with simple styles and pictures. Links between pages are followed, and can be gone back.

#include "platform/windows/Wnd.h"

class CHtmlView : public CWnd {
    DECLARE_DYNAMIC(CHtmlView)
public:
    bool Create(DWORD style, const RECT& rect, CWnd* parent, UINT id);

    // A file, and a named place in it; the top where the page has no such name. False: there is no such file.
    bool Show(const CString& page, const CString& anchor = {});
    void Back();
    void Forward();
    CString GetPage() const; // the file that is shown

    // What was clicked leads to no page: "do:SHOW PANE MEDIA", "https://...".
    virtual void OnLink(const CString& /*link*/) {}
};
