#pragma once

// The buttons with a picture and a word that these dialogs have.

#include "ui/rows/ImageButtonDlgCtrl.h"

class EditorButton : public CImageButtonDlgCtrl {
public:
    enum Image { Add, Replace, Delete, MoveUp, MoveDown, Select, Gallery, Reset, Save, Solo, Mute };

    EditorButton(UINT textId, Image image, UINT tipsId = 0); // without tips: the text
    void ShowMuted(bool video, bool muted);
};
