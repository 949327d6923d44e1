#pragma once

// The pane with the galleries of presets: transitions, effects, animations, envelopes.

#include "app/docking/ParentPane.h"

class CategoryPane;
namespace Timeline {
class CEnvelope;
}

class GalleriesPane : public ParentPane {
public:
    explicit GalleriesPane(CFrameWnd* frame);

    CategoryPane* FindGallery(int id) const;           // null: one that has nothing to offer is left out
    void AddNewCategories();                           // of what has been installed since the start
    bool HasCategory(const CString& identifier) const; // in any gallery
    // Asks for a name, and keeps a copy as a preset of its category. False when no gallery has that category.
    bool AddToGallery(const Timeline::CEnvelope& envelope, const CString& proposedName = {});
    void DropThumbnails();
    int GetIconIndex() const override { return 9; }

private:
    void CreateChildPanes() override;

    std::vector<CategoryPane*> m_galleries;
};
