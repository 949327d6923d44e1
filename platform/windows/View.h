#pragma once

// CView: a child window that shows a document. It deletes itself with its window.

#include "platform/windows/Wnd.h"

class CDocTemplate;
class CDocument;
class CFrameWnd;

// What a frame and its views are made for; comes with CREATESTRUCTW::lpCreateParams.
struct CCreateContext {
    const CRuntimeClass* m_pNewViewClass = nullptr;
    CDocument* m_pCurrentDoc = nullptr;
    CDocTemplate* m_pNewDocTemplate = nullptr;
    CFrameWnd* m_pCurrentFrame = nullptr;
};

class CView : public CWnd {
    DECLARE_DYNAMIC(CView)
public:
    ~CView() override;

    CDocument* GetDocument() const { return m_pDocument; }
    CFrameWnd* GetParentFrame() const;

    virtual void OnInitialUpdate() { OnUpdate(nullptr, 0, nullptr); } // after each new or opened document
    virtual void OnUpdate(CView* sender, LPARAM hint, CObject* object);
    virtual void OnDraw(CDC*) {}
    virtual void OnActivateView(bool activate, CView* activated, CView* deactivated);

    bool PreCreateWindow(CREATESTRUCTW& create) override;
    bool OnCmdMsg(UINT id, int code, void* extra, HandlerInfo* info) override; // its own, then the document's
    void PostNcDestroy() override { delete this; }

protected:
    int OnCreate(CREATESTRUCTW* create);
    void OnDestroy();
    void OnPaint();
    int OnMouseActivate(CWnd* desktop, UINT hit, UINT message);

private:
    friend class CDocument;
    CDocument* m_pDocument = nullptr;

    DECLARE_MESSAGE_MAP()
};
