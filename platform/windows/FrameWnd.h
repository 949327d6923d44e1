#pragma once

// CFrameWnd: a top-level window with menu, keys, bars and a view. It deletes itself with its window.

#include "platform/windows/CommandIds.h"
#include "platform/windows/View.h"

#include <memory>

inline constexpr DWORD FWS_ADDTOTITLE = 0x8000; // the document's name stands in the title

class CMenu;

class CFrameWnd : public CWnd {
    DECLARE_DYNCREATE(CFrameWnd)
public:
    CFrameWnd();
    ~CFrameWnd() override;

    // An empty rectangle leaves place and size to the frame.
    bool Create(const char16_t* className, const char16_t* title, DWORD style, const RECT& rect, CWnd* owner,
                UINT menuId);
    // With the menu, keys, icon and title of this number.
    virtual bool LoadFrame(UINT resourceId, DWORD style = WS_OVERLAPPEDWINDOW | FWS_ADDTOTITLE, CWnd* owner = nullptr,
                           CCreateContext* context = nullptr);

    CView* GetActiveView() const { return m_activeView; }
    virtual void SetActiveView(CView* view);
    virtual CDocument* GetActiveDocument();
    void InitialUpdateFrame(CDocument* document, bool visible); // tells all views that there is another document

    virtual void RecalcLayout(bool notify = true);    // bars first, then the view
    virtual void ActivateFrame(int showCommand = -1); // SW_; -1: as it was
    virtual void OnUpdateFrameTitle(bool addToTitle);
    virtual void GetMessageString(UINT command, CString& prompt) const;   // what the status bar says about it
    void SetMessageText(const CString& text);                             // in the status bar; empty: "Ready"
    virtual void SetPrompt(const CString& text) { SetMessageText(text); } // about what is under the pointer

    bool PreTranslateMessage(MSG* message) override;
    bool OnCmdMsg(UINT id, int code, void* extra, HandlerInfo* info) override; // active view, frame, application
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;
    void PostNcDestroy() override { delete this; }

protected:
    virtual bool OnCreateClient(CREATESTRUCTW* create, CCreateContext* context); // makes the view
    CWnd* CreateView(CCreateContext* context, UINT id = AFX_IDW_PANE_FIRST);

    int OnCreate(CREATESTRUCTW* create);
    void OnClose(); // asks for unsaved changes; the main frame takes all documents along
    void OnNcDestroy();
    void OnSize(UINT type, int width, int height);
    void OnSetFocus(CWnd* before);
    void OnInitMenuPopup(CMenu* menu, UINT index, bool system);
    LRESULT OnMenuSelect(WPARAM command, LPARAM);
    void OnDropFiles(const std::vector<CString>* files);
    bool OnQueryEndSession();
    void OnEndSession(bool ending);

    CRect m_rectBorder; // how much panes of the frame's own take from the view on each side
    CString m_strTitle; // without a document
    HACCEL m_hAccelTable = nullptr;

private:
    bool CreateFrame(const char16_t* className, DWORD style, const CRect& rect, CWnd* owner, UINT menuId,
                     CCreateContext* context);

    CView* m_activeView = nullptr;
    std::unique_ptr<CMenu> m_menu;
    bool m_layingOut = false;

    DECLARE_MESSAGE_MAP()
};

// A small frame that floats above its owner.
class CMiniFrameWnd : public CFrameWnd {
    DECLARE_DYNCREATE(CMiniFrameWnd)
public:
    bool PreCreateWindow(CREATESTRUCTW& create) override;
};

// Lets the bars among the children take their space, one after the other, and answers what is left.
CRect RepositionBars(CWnd& window, CRect space, bool move = true);
