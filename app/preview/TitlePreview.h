#pragma once

// The selected title is seen as the film shows it, unless it could not be worked on then: while it is typed, comes or
// goes at the caret, or is scrolled by hand, the engine leaves it out, and the video window draws it over the rest
// (SourcePoster). One that rolls or crawls has scroll bars, so that all of it can be reached.

#include "ui/controls/SimpleScrollBar.h"

class CVideoWnd;
class HintObject;
namespace Timeline {
class CDrawObject;
class CDrawSource;
} // namespace Timeline

class TitlePreview final : private CSimpleScrollBarListener {
public:
    explicit TitlePreview(CVideoWnd& video) : m_video(video) {}
    void Create(CWnd* parent);
    void TakeSpace(CRect& videoArea); // for the scroll bars
    void OnHint(const HintObject& hint);

    Timeline::CDrawSource* GetSelected() const { return m_title; }   // or null
    Timeline::CDrawSource* GetShownAlone() const { return m_alone; } // the same, or null

    void SetEditedSource(Timeline::CDrawObject* typed); // is left to the text tool; null: none
    void Refresh();                                     // the title has changed, or how it is to be shown
    // So that this can be reached too, in project coordinates; moves to where the title is at the caret, if asked to.
    void UpdateScrollRanges(const CRect* extra, bool move);
    void ScrollTo(const CRect& part); // to where that can be seen

private:
    void Show(Timeline::CDrawSource* title, bool playing);
    bool ShowAloneIfNeeded(); // true when the engine has to leave it out from now on, or no longer
    bool HasBars() const;
    CPoint GetPlaceInFilm() const;
    void OnHScrollPos(int position, CSimpleScrollBar*) override;
    void OnVScrollPos(int position, CSimpleScrollBar*) override;

    CVideoWnd& m_video;
    CSimpleScrollBar m_across{this, false}, m_down{this, true};
    Timeline::CDrawSource *m_title = nullptr, *m_alone = nullptr;
    Timeline::CDrawObject* m_typed = nullptr;
    bool m_playing = false;
    CPoint m_placeInFilm; // as of when the bars were last set
};
