#pragma once

// Windows in which a preset is chosen. Their parent gets their id as a command whenever the choice changes.

#include "app/panes/TokenGalleryWnd.h"

class Selection;

class CChooser : public CWnd {
public:
    bool Create(CWnd* parent, UINT id);
    virtual const Selection* GetChosen() const = 0; // the object of the preset; null: none

protected:
    virtual void Layout(const CRect& client) = 0;

    bool OnNotify(WPARAM wParam, LPARAM lParam, LRESULT* result) override;
    bool OnEraseBkgnd(CDC*) { return true; }
    void OnPaint();
    void OnSize(UINT type, int width, int height);

    DECLARE_MESSAGE_MAP()
};

// Categories as folders, with their presets in them.
class CTreeCategoryChooser : public CChooser {
public:
    explicit CTreeCategoryChooser(bool readOnly) : m_gallery(readOnly) {}
    const Selection* GetChosen() const override;
    TokenGalleryWnd& GetGallery() { return m_gallery; }

protected:
    void Layout(const CRect& client) override;
    int OnCreate(CREATESTRUCTW* create);

    DECLARE_MESSAGE_MAP()

private:
    TokenGalleryWnd m_gallery;
};
