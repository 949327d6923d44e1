#pragma once

// The small icons that many windows draw, each strip of them loaded once. User-interface thread only.

#include "platform/uikit/ImageList.h"

#include <map>

class ImageLists {
public:
    using ImageList = OrvanUiGdi::ImageList;

    const ImageList& GetStateDots() { return Get(231, 16); }        // 13 x 15: green and red
    const ImageList& GetTimelineIcons() { return Get(228, 16); }    // 16 x 15: of headers and strips
    const ImageList& GetSmallIcons() { return Get(232, 16); }       // 10 x 15: plus, minus, arrows
    const ImageList& GetKeyMarks() { return Get(279, 2); }          // 11 x 11: normal, selected
    const ImageList& GetMediaChooserIcons() { return Get(334, 8); } // 16 x 15
    const ImageList& GetCanvasToolIcons() { return Get(354, 8); }   // 14 x 15: zoom, pan, crop, text, select ...
    const ImageList& GetDialogIcons() { return Get(422, 20); }      // 16 x 15: of property dialogs
    const ImageList& GetApplyEnvelopeIcon() { return Get(137, 1); } // 24 x 24
    const ImageList& GetMarkerIcons() { return Get(1004, 8); }      // 15 x 10: each normal, selected
    const ImageList& GetTinyArrows() { return Get(275, 2); }        // 5 x 3
    const ImageList& GetRemoveIcon() { return Get(986, 1); }        // 14 x 15
    const ImageList& GetPaneIcons() { return Get(1037, 16); }       // 16 x 13: of panes and tabs

private:
    const ImageList& Get(UINT picture, int count);

    std::map<UINT, ImageList> m_lists; // by picture
};

ImageLists& GetImageLists();
