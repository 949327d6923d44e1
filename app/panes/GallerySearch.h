#pragma once

// The field above a gallery that leaves only what has the typed words in its name. Its parent applies each EN_CHANGE,
// and gives it the keys first.

#include "platform/windows/Controls.h"

class GalleryWnd;

class GallerySearch : public CEdit {
public:
    bool Create(CWnd* parent, UINT id);
    static int GetHeight();

    void ApplyTo(GalleryWnd& gallery) const;
    bool TranslateKey(MSG* message, GalleryWnd& gallery); // Escape clears it; the arrow leads into what was found
};
