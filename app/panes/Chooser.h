#pragma once

// Windows in which a preset is chosen. Their parent gets their id as a command whenever the choice changes,
// and IDOK when a preset is double-clicked.

#include "app/panes/GallerySearch.h"
#include "app/panes/TokenGalleryWnd.h"

class CategoryPane;

class CChooser : public CWnd {
public:
    bool Create(CWnd* parent, UINT id);
    virtual const CParamsCell* GetChosen() const = 0; // or null

protected:
    virtual void Layout(const CRect& client) = 0;

    bool OnNotify(WPARAM wParam, LPARAM lParam, LRESULT* result) override;
    bool OnEraseBkgnd(CDC*) { return true; }
    void OnPaint();
    void OnSize(UINT type, int width, int height);

    DECLARE_MESSAGE_MAP()
};

// Categories as folders, with their presets in them, and above them a field that finds some by their names.
class CTreeCategoryChooser : public CChooser {
public:
    explicit CTreeCategoryChooser(bool readOnly) : m_gallery(readOnly) {}
    const CParamsCell* GetChosen() const override { return m_gallery.GetSelectedPreset(); }
    TokenGalleryWnd& GetGallery() { return m_gallery; }

protected:
    void Layout(const CRect& client) override;
    int OnCreate(CREATESTRUCTW* create);
    void OnSearch() { m_search.ApplyTo(m_gallery); }
    bool PreTranslateMessage(MSG* message) override;

    DECLARE_MESSAGE_MAP()

private:
    TokenGalleryWnd m_gallery;
    GallerySearch m_search;
};

// A picture for each category, and below a splitter the presets of the selected one.
class CFlatCategoryChooser : public CChooser {
public:
    explicit CFlatCategoryChooser(CategoryPane& pane); // whose presets it copies
    ~CFlatCategoryChooser() override;
    const CParamsCell* GetChosen() const override;

protected:
    void Layout(const CRect& client) override;
    bool OnNotify(WPARAM wParam, LPARAM lParam, LRESULT* result) override;

    int OnCreate(CREATESTRUCTW* create);
    void OnPaint();
    void OnSetFocus(CWnd*) { m_categories.SetFocus(); }
    void OnLButtonDown(UINT keys, CPoint point);
    void OnMouseMove(UINT keys, CPoint point);
    void OnLButtonUp(UINT keys, CPoint point);
    bool OnSetCursor(CWnd* window, UINT hit, UINT message);

    DECLARE_MESSAGE_MAP()

private:
    void ShowPresets();
    CRect GetSplitterRect() const;

    CategoryPane& m_pane;
    TokenGalleryWnd m_categories{true};
    TokenGalleryWnd m_presets{true};
    int m_lowerHeight;
};
