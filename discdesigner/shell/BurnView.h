#pragma once

#include "discdesigner/design/BurnDoc.h"
#include "discdesigner/design/MenuPlayer.h"
#include "discdesigner/rendering/ASyncRendererScene.h"
#include "platform/windows/View.h"

class BurnPageTool;
class PlayingFilm;

// Shows the active page. A tool works on it, or the menu is tried as on a disc.
class BurnView : public CView, public ASyncRendererScene {
public:
    BurnView();
    ~BurnView() override;

    BurnDoc& GetDoc() const { return static_cast<BurnDoc&>(*GetDocument()); }
    Page* GetPage() const { return GetDoc().GetActivePage(); }
    const std::vector<Kernel::CPtr<DrawObject>>& GetObjects() const { return m_objects; } // on that page
    const PageDrawObjectPositions& GetPositions() const { return m_positions; }
    void ShowPage(bool wait); // as it is now; wait for its picture?

    BurnPageTool& GetTool() const { return *m_tool; }

    // While the menu is tried, the active page is the one that it shows.
    const PagePreviewConfig& GetPreviewConfig() const { return m_preview; }
    void SetPreviewConfig(const PagePreviewConfig& config);
    void PressRemoteKey(RemoteKey key);
    bool IsPreviewing() const { return m_preview.mode != PagePreviewConfig::Off; }

    bool PreTranslateMessage(MSG* message) override;

protected:
    void OnDraw(CDC* dc) override;
    void OnUpdate(CView* sender, LPARAM number, CObject* hint) override;

    CWnd& GetSceneWindow() const override { return const_cast<BurnView&>(*this); }
    RendererInfo GetSceneInfo() const override;
    std::vector<Kernel::CPtr<DrawObject>> GetSceneObjects() const override;
    void RenderTool(OrvanGDI::CLtBitmap& pixels, const CRect& clip) override;

    int OnCreate(CREATESTRUCTW* create);
    void OnSize(UINT, int, int);
    bool OnEraseBkgnd(CDC*) { return true; }
    LRESULT OnRendered(WPARAM, LPARAM id);
    void OnLButtonDown(UINT keys, CPoint point);
    void OnLButtonUp(UINT keys, CPoint point);
    void OnLButtonDblClk(UINT keys, CPoint point);
    void OnMouseMove(UINT keys, CPoint point);
    void OnMouseLeave();
    void OnContextMenu(CWnd* window, CPoint screen);
    void OnCaptureChanged(CWnd* window);
    bool OnSetCursor(CWnd* window, UINT hit, UINT message);
    void OnTimer(UINT_PTR id);
    void OnKillFocus(CWnd* next);
    DECLARE_MESSAGE_MAP()

private:
    void PlayFilm();
    void PlaySound();
    LRESULT OnFilmEnded(WPARAM, LPARAM);
    PageElement HitTestButton(CPoint point) const; // of the menu that is tried
    void RenderHighlight();
    void StartMoving(); // when the page that is tried does
    void ShowMoment();
    PageContent GetContent(const Page& page) const; // as it is now

    std::vector<Kernel::CPtr<DrawObject>> m_objects;
    PageDrawObjectPositions m_positions;
    PagePreviewConfig m_preview;
    Kernel::CPtr<OrvanGDI::CLtBitmap> m_highlight; // over what is chosen; may be null
    std::unique_ptr<PlayingFilm> m_film;           // while it plays in place of the menu
    std::unique_ptr<PlayingFilm> m_sound;          // of the page that is tried
    const Page* m_heardPage = nullptr;
    std::optional<DWORD> m_movingSince; // milliseconds; none: the page stands still
    const std::unique_ptr<BurnPageTool> m_tool;
};
