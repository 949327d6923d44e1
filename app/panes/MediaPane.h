#pragma once

// The pane with the media of the film, and the buttons to add some and to change how they are shown.

#include "app/panes/MediaBinGallery.h"
#include "app/panes/Pane.h"
#include "app/preview/PngHotButton.h"
#include "platform/uikit/HotButtonBar.h"

class MediaPane : public TopLevelPane {
public:
    explicit MediaPane(CMainFrame* frame);
    void OnHint(HintObject& hint) override { m_mediaBin.OnHint(hint); }
    CMediaBinGallery& GetMediaBinGallery() { return m_mediaBin; }

protected:
    int OnCreate(CREATESTRUCTW* create);
    void OnSize(UINT type, int width, int height);
    void OnPaint();
    void OnAddMedia() { m_mediaBin.ImportMedia(); }
    void OnViewStyle() { m_mediaBin.SetGridStyle(!m_mediaBin.IsGridStyle()); }

    DECLARE_MESSAGE_MAP()

private:
    PngHotButton m_addMedia;
    PngHotButton m_viewStyle;
    OUIHotButtonBar m_buttons;
    OUIHotButtonBar m_viewButtons;
    CMediaBinGallery m_mediaBin;
};
