#pragma once

// A gallery of presets in categories: a folder for each kind of transition, effect or envelope. The user's presets are
// read from a file when its window is made, and written when that goes.

#include "app/docking/Pane.h"
#include "app/panes/Chooser.h"
#include "app/panes/GalleryFile.h"

#include <list>

class CParamsCell;

struct CParamsCategory {
    CString label;                                 // in English, as its effects keep it
    std::unique_ptr<Timeline::CEnvelope> envelope; // the default preset
    bool maskPreview = false;                      // see EffectCell
    double thumbnailPosition = 0.5;
    std::vector<Preset> firstPresets{}; // a new user finds these; empty: one default preset

    bool collapsed = false; // at first

    const CString& GetIdentifier() const { return envelope->GetKindName(); }
};

class CParamsFolder : public OrvanUiGdi::TreeList::Folder {
public:
    CParamsFolder(const CParamsCategory& category, const CString& label) : m_category(category) { SetLabel(label); }
    const CParamsCategory& GetCategory() const { return m_category; } // also of the folders inside a category

private:
    const CParamsCategory& m_category;
};

class CategoryPane : public Pane {
public:
    virtual void AddNewCategories() {} // of what has been installed since it was made
    bool HasCategories() const { return !m_categories.empty(); }
    CParamsFolder* FindCategoryFolder(const CString& identifier); // or null
    TokenGalleryWnd& GetGalleryWnd() { return m_chooser.GetGallery(); }

    // Asks for a name, and keeps a copy as a preset. False when it belongs to no category of this gallery.
    bool AddToGallery(const Timeline::CEnvelope& envelope, const CString& proposedName = {});
    int GetIconIndex() const override { return m_icon; }
    void TakeFocus() override { GetGalleryWnd().SetFocus(); }

protected:
    CategoryPane(CFrameWnd* frame, int id, UINT titleId, int icon, const CString& galleryName);

    void AddCategory(CParamsCategory category); // at its place in the alphabet
    // The cell with a copy; null when the envelope does not suit this gallery.
    virtual std::unique_ptr<CParamsCell> CreateTimelineObject(const CParamsCategory& category, const CString& label,
                                                              const Timeline::CEnvelope& envelope) const = 0;

    int OnCreate(CREATESTRUCTW* create);
    void OnSize(UINT type, int width, int height);
    void OnDestroy();
    void OnActivated(); // a preset was double-clicked: all selected clips get it

    DECLARE_MESSAGE_MAP()

private:
    CParamsFolder& AddFolder(const CParamsCategory& category, int index);
    void Load();
    void Save();
    void FillFromFile(CParamsFolder& category);
    void Fill(CParamsFolder& folder, const PresetFolder& stored);
    CParamsCell* AddPresetCell(CParamsFolder& folder, const CString& label, const Timeline::CEnvelope& envelope);
    void EnsureDefaultPreset(CParamsFolder& folder);

    const int m_icon;
    const CString m_galleryName; // of its file
    std::list<CParamsCategory> m_categories;
    std::vector<PresetFolder> m_waiting; // of plug-ins that are not known yet, or not installed today
    CTreeCategoryChooser m_chooser{false};
};
