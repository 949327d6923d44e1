#include "app/preview/TitlePreview.h"

#include "app/document/Animation.h"
#include "app/document/FilmPicture.h"
#include "app/document/Hints.h"
#include "app/document/KestravaDoc.h"
#include "app/document/Transition.h"
#include "app/edits/Selected.h"
#include "app/preview/VideoObjectGeometry.h"
#include "app/preview/VideoWnd.h"
#include "app/program/MainWindow.h"
#include "platform/windows/Look.h"

using namespace Timeline;

namespace {

constexpr UINT AcrossId = 400;
constexpr UINT DownId = 401;

bool IsAtCaret(const CTimeObject& object, const EndAttribute* attribute) {
    const OrvanAV::CTRange range = attribute ? attribute->GetLocalRange() : OrvanAV::CTRange();
    return !range.IsEmpty() && range.Contains(object.GetTimelineXForm().GetInverse().ApplyTo(
                                   GetOpenDocument()->GetCaret(), OrvanAV::Round_Nearest));
}

// Half a letter is hard to edit.
bool ComesOrGoesAtCaret(CDrawSource& title) {
    for (const bool out : {false, true}) {
        if (IsAtCaret(title, title.GetTransition(out))) {
            return true;
        }
        for (OrvanAV::CTreeIterator_Children<CDrawObject, CTimeObject> i(title); i.Get(); i.Next()) {
            const CAnimation* const animation = i.Get()->GetAnimation(out);
            if (animation && !animation->IsMuted() && IsAtCaret(*i.Get(), animation) && !IsAnimationPageShown()) {
                return true;
            }
        }
    }
    return false;
}

} // namespace

void TitlePreview::Create(CWnd* parent) {
    m_across.Create(parent, AcrossId);
    m_down.Create(parent, DownId);
    UpdateScrollRanges(nullptr, false);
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
        return Show(GetTitleOf(::GetSelected()), m_playing);
    case Hint_DocumentEmptied:
        return Show(nullptr, m_playing);
    case Hint_BeforePlay:
    case Hint_Paused:
        return Show(m_title, hint.GetID() == Hint_BeforePlay);
    case Hint_AfterChange:
    case Hint_FormatChanged:
    case Hint_CaretMoved:
        if (m_title && !m_playing) {
            const bool isScrolled = m_typed || CPoint(m_across.GetPos(), m_down.GetPos()) != m_placeInFilm;
            UpdateScrollRanges(nullptr, hint.GetID() == Hint_CaretMoved || !isScrolled);
            if (hint.GetID() == Hint_AfterChange && !GetOpenDocument()->IsCaretSaved()) {
                ShowAloneIfNeeded(); // the engine is about to get the whole film
            } else {
                Refresh();
            }
        }
    }
}

void TitlePreview::Show(CDrawSource* title, bool playing) {
    if (title == m_title && playing == m_playing) {
        return;
    }
    m_typed = title == m_title ? m_typed : nullptr;
    m_title = title;
    m_playing = playing;
    UpdateScrollRanges(nullptr, true);
    Refresh();
}

void TitlePreview::SetEditedSource(CDrawObject* typed) {
    m_typed = typed;
    UpdateScrollRanges(nullptr, false);
    Refresh();
}

void TitlePreview::Refresh() {
    if (ShowAloneIfNeeded()) {
        GetOpenDocument()->UpdateRender();
    }
}

bool TitlePreview::ShowAloneIfNeeded() {
    const bool isAlone =
        m_title && !m_playing &&
        (m_typed || ComesOrGoesAtCaret(*m_title) || CPoint(m_across.GetPos(), m_down.GetPos()) != GetPlaceInFilm());
    CDrawSource* const before = std::exchange(m_alone, isAlone ? m_title : nullptr);
    m_video.SetPreviewSource(m_alone, m_typed);
    return m_alone != before;
}

bool TitlePreview::HasBars() const {
    return m_title && (m_typed || m_title->GetScrollDirection() != OrvanAV::Scroll_None);
}

void TitlePreview::UpdateScrollRanges(const CRect* extra, bool move) {
    const CRect frame(CPoint(), GetDocumentSquarePixelSize());
    CRect reach = frame;
    if (HasBars()) {
        const VideoObjectGeometry geometry = VideoObjectGeometry::AtCaret(*m_title);
        reach |= geometry.GetTransform().ApplyToMaxRect(geometry.GetCanvasRect()) | (extra ? *extra : CRect());
    }
    m_across.ShowWindow(HasBars() ? SW_SHOW : SW_HIDE);
    m_down.ShowWindow(HasBars() ? SW_SHOW : SW_HIDE);
    m_across.SetPage(frame.Width());
    m_down.SetPage(frame.Height());
    m_across.SetRange(reach.left, reach.right);
    m_down.SetRange(reach.top, reach.bottom);
    if (move) {
        m_placeInFilm = GetPlaceInFilm();
        m_across.SetPos(m_placeInFilm.x, true);
        m_down.SetPos(m_placeInFilm.y, true);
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
    if (HasBars()) {
        reveal(m_across, part.left, part.right);
        reveal(m_down, part.top, part.bottom);
    }
}

// Where the bars stand when they show what the film shows.
CPoint TitlePreview::GetPlaceInFilm() const {
    const O2DLtTranslate offset =
        HasBars() ? VideoObjectGeometry::AtCaret(*m_title).GetFrameOffset() : O2DLtTranslate();
    return {-RoundToInt(offset.GetX()), -RoundToInt(offset.GetY())};
}

void TitlePreview::OnHScrollPos(int position, CSimpleScrollBar*) {
    m_video.SetScrollX(position);
    Refresh();
}
void TitlePreview::OnVScrollPos(int position, CSimpleScrollBar*) {
    m_video.SetScrollY(position);
    Refresh();
}
