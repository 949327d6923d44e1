#pragma once

// While the film stands still, the engine leaves the selected title out, and the video window draws it over the rest
// (SourcePoster). One that rolls or crawls gets scroll bars, so that all of it can be reached.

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

    Timeline::CDrawSource* GetSelected() const { return m_title; }                         // or null
    Timeline::CDrawSource* GetShownAlone() const { return m_playing ? nullptr : m_title; } // or null

    void SetEditedSource(Timeline::CDrawObject* typed); // is left to the text tool; null: none
    void Refresh();                                     // the title has changed
    // So that this can be reached too, in project coordinates; moves to where the title is at the caret, if asked to.
    void UpdateScrollRanges(const CRect* extra, bool move);
    void ScrollTo(const CRect& part); // to where that can be seen

private:
    void Show(Timeline::CDrawSource* title, bool playing);
    void OnHScrollPos(int position, CSimpleScrollBar*) override;
    void OnVScrollPos(int position, CSimpleScrollBar*) override;

    CVideoWnd& m_video;
    CSimpleScrollBar m_across{this, false}, m_down{this, true};
    Timeline::CDrawSource* m_title = nullptr;
    Timeline::CDrawObject* m_typed = nullptr;
    bool m_playing = false;
    bool m_hasBars = false;
};
