#include "discdesigner/shell/BurnView.h"

#include "discdesigner/burning/BurnUI.h"
#include "discdesigner/design/DesignCmds.h"
#include "discdesigner/shell/BurnPageTool.h"
#include "discdesigner/shell/Ids.h"
#include "platform/raster/Blend.h"
#include "platform/windows/DC.h"
#include "platform/windows/FrameWnd.h"
#include "platform/windows/Input.h"
#include "ui/program/Ids.h"

#include <cmath>

BEGIN_MESSAGE_MAP(BurnView, CView)
ON_MESSAGE(WM_CREATE, OnCreate)
ON_MESSAGE(WM_SIZE, OnSize)
ON_MESSAGE(WM_ERASEBKGND, OnEraseBkgnd)
ON_MESSAGE(ASyncRenderer::Rendered, OnRendered)
ON_MESSAGE(WM_LBUTTONDOWN, OnLButtonDown)
ON_MESSAGE(WM_LBUTTONUP, OnLButtonUp)
ON_MESSAGE(WM_LBUTTONDBLCLK, OnLButtonDblClk)
ON_MESSAGE(WM_MOUSEMOVE, OnMouseMove)
ON_MESSAGE(WM_MOUSELEAVE, OnMouseLeave)
ON_MESSAGE(WM_CONTEXTMENU, OnContextMenu)
ON_MESSAGE(WM_CAPTURECHANGED, OnCaptureChanged)
ON_MESSAGE(WM_SETCURSOR, OnSetCursor)
ON_MESSAGE(WM_TIMER, OnTimer)
ON_MESSAGE(WM_KILLFOCUS, OnKillFocus)
ON_MESSAGE(WM_PREVIEW_ENDED, OnFilmEnded)
END_MESSAGE_MAP()

constexpr UINT_PTR MomentTimer = 0x1000; // the tool has its own below
constexpr UINT LeastPause = 20;          // milliseconds between two pictures of a page that moves

BurnView::BurnView() : m_tool(std::make_unique<BurnPageTool>(*this)) {}
BurnView::~BurnView() = default;

int BurnView::OnCreate(CREATESTRUCTW* create) {
    if (CView::OnCreate(create) == -1) {
        return -1;
    }
    StartScene();
    return 0;
}

// --- The page --------------------------------------------------------------------------------------------------------
void BurnView::ShowPage(bool wait) {
    const Page* const page = GetDocument() ? GetPage() : nullptr;
    m_objects = page ? CreateDrawObjects(*page, GetContent(*page)) : std::vector<Kernel::CPtr<DrawObject>>();
    m_positions = PageDrawObjectPositions(m_objects);
    ComposeRender(wait);
    RenderHighlight();
    m_tool->OnPageChanged();
}

void BurnView::OnUpdate(CView*, LPARAM number, CObject* object) {
    const auto* const hint = number == Hint::Number ? static_cast<const Hint*>(object) : nullptr;
    if (!hint) {
        return;
    }
    const bool isOther = hint->page && hint->page != GetPage();
    if (hint->type == Hint::Selection) {
        m_tool->OnPageChanged();
    } else if (!isOther && hint->type != Hint::UserBackgrounds && hint->type != Hint::GlobalApply) {
        ShowPage(hint->immediate);
    }
}

RendererInfo BurnView::GetSceneInfo() const {
    const Page* const page = GetDocument() ? GetPage() : nullptr;
    return page ? GetDoc().GetRendererInfo(*page) : RendererInfo();
}

std::vector<Kernel::CPtr<DrawObject>> BurnView::GetSceneObjects() const {
    return m_tool->HideEdited(m_objects);
}

LRESULT BurnView::OnRendered(WPARAM, LPARAM id) {
    TakeRender(id);
    if (m_movingSince) {
        SetTimer(MomentTimer, LeastPause);
    }
    return 0;
}

void BurnView::OnSize(UINT, int, int) {
    ShowPage(false);
    if (m_film) {
        m_film->Move(GetPageRect());
    }
}

void BurnView::OnDraw(CDC* dc) {
    if (m_film) {
        CRect all;
        GetClientRect(&all);
        dc->FillSolidRect(&all, RGB(0, 0, 0));
        return m_film->Draw(*dc);
    }
    DrawScene(*dc);
    if (!IsPreviewing()) {
        m_tool->Draw(*dc);
    }
}

void BurnView::RenderTool(OrvanGDI::CLtBitmap& pixels, const CRect& clip) {
    if (!IsPreviewing()) {
        m_tool->DrawMarks(pixels, clip);
    } else if (const CRect page = GetPagePixels(); m_highlight && m_highlight->Size() == page.Size()) {
        const CRect picture(CPoint(), page.Size());
        BlendPicture(pixels, page & clip, *m_highlight, picture, O2DLtGeneral::FromTo(page, picture),
                     ResampleOption::Linear);
    }
}

// --- Trying the menu -------------------------------------------------------------------------------------------------
void BurnView::SetPreviewConfig(const PagePreviewConfig& config) {
    if (config == m_preview) {
        return;
    }
    m_tool->EndEditing();
    const bool wasPreviewing = IsPreviewing();
    m_preview = config;
    if (IsPreviewing() && config.page != GetDoc().GetActivePageIndex()) {
        m_movingSince.reset(); // each page begins anew
        CmdSetActivePage(GetDoc(), config.page);
    }
    if (IsPreviewing() != wasPreviewing) {
        ShowPage(false);
    } else {
        RenderHighlight();
    }
    PlaySound();
    PlayFilm();
    StartMoving();
    Invalidate(false);
}

// Its pictures follow each other as fast as they can be drawn.
void BurnView::StartMoving() {
    const Page* const page = GetPage();
    const bool moves = m_preview.mode == PagePreviewConfig::Menu && page && GetDoc().IsMoving(*page);
    if (moves == m_movingSince.has_value()) {
        return;
    }
    m_movingSince = moves ? std::optional(GetTickCount()) : std::nullopt;
    if (moves) {
        ShowMoment();
    } else {
        ShowPage(false);
    }
}

void BurnView::ShowMoment() {
    m_objects = CreateDrawObjects(*GetPage(), GetContent(*GetPage()));
    ComposeRender();
}

PageContent BurnView::GetContent(const Page& page) const {
    if (!m_movingSince) {
        return IsPreviewing() ? GetDoc().GetDiscContent(page) : GetDoc().GetPageContent(page);
    }
    const double seconds = static_cast<double>(GetTickCount() - *m_movingSince) / 1000;
    return GetDoc().GetPlayingContent(page, std::fmod(seconds, page.GetAnimateLoopSecs()));
}

void BurnView::PlaySound() {
    const Page* const page = m_preview.mode == PagePreviewConfig::Menu ? GetPage() : nullptr;
    if (page == m_heardPage) {
        return;
    }
    m_heardPage = page;
    m_sound = nullptr;
    const CString path = page ? page->GetSound() : CString();
    if (BurnUI* const program = BurnUI::Instance(); program && !path.IsEmpty()) {
        m_sound = program->PlaySound(*this, path, page->GetAnimateLoopSecs());
    }
}

void BurnView::PlayFilm() {
    m_film = nullptr;
    if (m_preview.mode != PagePreviewConfig::Intro && m_preview.mode != PagePreviewConfig::Chapter) {
        return;
    }
    if (BurnUI* const program = BurnUI::Instance()) {
        m_film = program->PlayFilm(*this, GetPageRect(), GetPlayedRange(GetDoc(), m_preview));
    }
    if (!m_film) {
        PostMessage(WM_PREVIEW_ENDED);
    }
}

LRESULT BurnView::OnFilmEnded(WPARAM, LPARAM) {
    if (m_sound) { // it begins again
        m_heardPage = nullptr;
        PlaySound();
        return 0;
    }
    SetPreviewConfig(EndPlaying(GetDoc(), m_preview));
    return 0;
}

void BurnView::PressRemoteKey(RemoteKey key) {
    SetPreviewConfig(PressKey(GetDoc(), m_preview, key));
}

void BurnView::RenderHighlight() {
    m_highlight = nullptr;
    const Page* const page = GetDocument() ? GetPage() : nullptr;
    if (m_preview.mode != PagePreviewConfig::Menu || !page) {
        return;
    }
    RendererInfo info = GetSceneInfo();
    info.size = GetPagePixels().Size();
    m_highlight = RenderChosen(GetDoc(), m_objects, m_preview.chosen, info, GetHighlight(GetDoc(), *page));
}

PageElement BurnView::HitTestButton(CPoint point) const {
    const PageElement element = m_tool->HitTest(point);
    return element.kind == PageElement::Label ? PageElement{PageElement::Thumbnail, element.index} : element;
}

// --- The tool --------------------------------------------------------------------------------------------------------
bool BurnView::PreTranslateMessage(MSG* message) {
    const bool isMine = message->hwnd == m_hWnd;
    if (isMine && IsPreviewing() && message->message == WM_KEYDOWN) {
        constexpr std::pair<UINT, RemoteKey> Keys[] = {{VK_UP, RemoteKey::Up},
                                                       {VK_DOWN, RemoteKey::Down},
                                                       {VK_LEFT, RemoteKey::Left},
                                                       {VK_RIGHT, RemoteKey::Right},
                                                       {VK_RETURN, RemoteKey::Enter}};
        if (message->wParam == VK_ESCAPE) {
            GetParentFrame()->SendMessage(WM_COMMAND, ID_PREVIEW_MENU);
            return true;
        }
        for (const auto& [key, meaning] : Keys) {
            if (message->wParam == key) {
                PressRemoteKey(meaning);
                return true;
            }
        }
    }
    return (isMine && m_tool->PreTranslateMessage(message)) || CView::PreTranslateMessage(message);
}

void BurnView::OnLButtonDown(UINT keys, CPoint point) {
    SetFocus();
    if (!IsPreviewing()) {
        return m_tool->OnLButtonDown(keys, point);
    }
    PagePreviewConfig config = m_preview;
    config.chosen = HitTestButton(point);
    if (m_preview.mode == PagePreviewConfig::Menu && config.chosen.kind > PageElement::Title) {
        SetPreviewConfig(config);
    }
}
void BurnView::OnLButtonUp(UINT keys, CPoint point) {
    if (!IsPreviewing()) {
        m_tool->OnLButtonUp(keys, point);
    }
}
void BurnView::OnLButtonDblClk(UINT keys, CPoint point) {
    if (!IsPreviewing()) {
        m_tool->OnLButtonDblClk(keys, point);
    } else if (m_preview.mode == PagePreviewConfig::Chapter) {
        PressRemoteKey(RemoteKey::Menu);
    } else if (HitTestButton(point) == m_preview.chosen) {
        PressRemoteKey(RemoteKey::Enter);
    }
}
void BurnView::OnMouseMove(UINT keys, CPoint point) {
    TrackMouseLeave();
    if (!IsPreviewing()) {
        m_tool->OnMouseMove(keys, point);
    }
}
void BurnView::OnMouseLeave() {
    m_tool->OnMouseLeave();
}
void BurnView::OnContextMenu(CWnd*, CPoint screen) {
    if (!IsPreviewing()) {
        m_tool->OnContextMenu(screen);
    }
}
void BurnView::OnCaptureChanged(CWnd*) {
    m_tool->CancelDrag();
}
bool BurnView::OnSetCursor(CWnd*, UINT, UINT) {
    if (IsPreviewing()) {
        ::SetCursor(LoadCursorW(IDC_ARROW));
    } else {
        m_tool->SetCursor();
    }
    return true;
}
void BurnView::OnTimer(UINT_PTR id) {
    if (id != MomentTimer) {
        return m_tool->OnTimer(id);
    }
    KillTimer(id);
    if (m_movingSince) {
        ShowMoment();
    }
}
void BurnView::OnKillFocus(CWnd* next) {
    CView::OnKillFocus(next);
    m_tool->EndEditing();
}
