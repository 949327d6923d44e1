#include "app/preview/TitlePreview.h"

#include "app/document/FilmPicture.h"
#include "app/document/Hints.h"
#include "app/document/KestravaDoc.h"
#include "app/edits/SelectionHolder.h"
#include "app/preview/VideoObjectGeometry.h"
#include "app/preview/VideoWnd.h"
#include "platform/windows/Look.h"

using namespace Timeline;

namespace {

constexpr UINT AcrossId = 400;
constexpr UINT DownId = 401;

CDrawSource* GetTitleOf(const Selection* selection) {
    if (const auto* const texts = dynamic_cast<const DrawObjectSelection*>(selection); texts && !texts->IsEmpty()) {
        return texts->GetAt(0)->GetDrawSource();
    }
    const auto* const clips = dynamic_cast<const SourceSelection*>(selection);
    return clips ? dynamic_cast<CDrawSource*>(clips->GetSingle()) : nullptr;
}

} // namespace

void TitlePreview::Create(CWnd* parent) {
    m_across.Create(parent, AcrossId);
    m_down.Create(parent, DownId);
    Refresh();
}

// Also while they are hidden, or the picture would jump when a title is clicked.
void TitlePreview::TakeSpace(CRect& videoArea) {
    const CRect whole = videoArea;
    videoArea.right = std::max(whole.left, whole.right - GetSystemMetrics(SM_CXVSCROLL));
    videoArea.bottom = std::max(whole.top, whole.bottom - GetSystemMetrics(SM_CYHSCROLL));
    m_down.MoveWindow(CRect(videoArea.right, whole.top, whole.right, videoArea.bottom));
    m_across.MoveWindow(CRect(whole.left, videoArea.bottom, videoArea.right, whole.bottom));
}

void TitlePreview::OnHint(const HintObject& hint) {
    switch (hint.GetID()) {
    case Hint_SelectionChanged:
        return Show(GetTitleOf(SelectionHolder::Current()->Get()), m_playing);
    case Hint_DocumentEmptied:
        return Show(nullptr, m_playing);
    case Hint_BeforePlay:
    case Hint_Paused:
        return Show(m_title, hint.GetID() == Hint_BeforePlay);
    case Hint_AfterChange:
    case Hint_FormatChanged:
    case Hint_CaretMoved:
        if (GetShownAlone()) {
            Refresh();
            UpdateScrollRanges(nullptr, hint.GetID() == Hint_CaretMoved);
        }
    }
}

void TitlePreview::Show(CDrawSource* title, bool playing) {
    const CDrawSource* const alone = GetShownAlone();
    m_playing = playing;
    if (std::exchange(m_title, title) != title) {
        m_typed = nullptr;
    } else if (alone == GetShownAlone()) {
        return;
    }
    Refresh();
    UpdateScrollRanges(nullptr, true);
    if (alone != GetShownAlone()) {
        GetOpenDocument()->UpdateRender();
    }
}

void TitlePreview::SetEditedSource(CDrawObject* typed) {
    m_typed = typed;
    Refresh();
    UpdateScrollRanges(nullptr, false);
}

void TitlePreview::Refresh() {
    m_video.SetPreviewSource(m_title, m_typed);
    m_hasBars = m_typed || (m_title && m_title->GetScrollDirection() != OrvanAV::Scroll_None);
    m_across.ShowWindow(m_hasBars ? SW_SHOW : SW_HIDE);
    m_down.ShowWindow(m_hasBars ? SW_SHOW : SW_HIDE);
}

void TitlePreview::UpdateScrollRanges(const CRect* extra, bool move) {
    const CRect frame(CPoint(), GetDocumentSquarePixelSize());
    CRect reach = frame;
    O2DLtTranslate offset;
    if (m_title && m_hasBars) {
        const VideoObjectGeometry geometry = VideoObjectGeometry::AtCaret(*m_title);
        reach |= geometry.GetTransform().ApplyToMaxRect(geometry.GetCanvasRect()) | (extra ? *extra : CRect());
        offset = geometry.GetFrameOffset();
    }
    m_across.SetPage(frame.Width());
    m_down.SetPage(frame.Height());
    m_across.SetRange(reach.left, reach.right);
    m_down.SetRange(reach.top, reach.bottom);
    if (move) {
        m_across.SetPos(-RoundToInt(offset.GetX()), true);
        m_down.SetPos(-RoundToInt(offset.GetY()), true);
    }
}

// No farther than needed.
void TitlePreview::ScrollTo(const CRect& part) {
    const auto reveal = [](CSimpleScrollBar& bar, int first, int end) {
        if (first < bar.GetPos()) {
            bar.SetPos(first, true);
        } else if (end > bar.GetPos() + bar.GetPage()) {
            bar.SetPos(end - bar.GetPage(), true);
        }
    };
    if (m_hasBars) {
        reveal(m_across, part.left, part.right);
        reveal(m_down, part.top, part.bottom);
    }
}

void TitlePreview::OnHScrollPos(int position, CSimpleScrollBar*) {
    m_video.SetScrollX(position);
}
void TitlePreview::OnVScrollPos(int position, CSimpleScrollBar*) {
    m_video.SetScrollY(position);
}
