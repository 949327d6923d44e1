#pragma once

// PreviewPane: the film's picture, with what plays it and the tools that work on it.

#include "app/panes/Pane.h"

class PreviewPane : public TopLevelPane {
public:
    explicit PreviewPane(CMainFrame* frame);

    void SetPlaying(bool playing); // shows the button that pauses, or the one that plays

protected:
    void OnPaint();
    DECLARE_MESSAGE_MAP()

private:
    bool m_playing = false;
};
