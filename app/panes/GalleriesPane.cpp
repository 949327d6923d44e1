#include "app/panes/GalleriesPane.h"

#include "app/panes/Galleries.h"
#include "app/panes/GalleryCell.h"

#include <algorithm>

namespace {

constexpr UINT Title = 740;
constexpr Resources::Text Texts[] = {{Title, u"Galleries"}};
const Resources::Add addTexts(Texts);

} // namespace

GalleriesPane::GalleriesPane(CFrameWnd* frame) : ParentPane(frame, Pane_Galleries, Title) {}

void GalleriesPane::CreateChildPanes() {
    for (std::unique_ptr<CategoryPane>& gallery : CreateGalleries(GetFrame())) {
        if (gallery->HasCategories()) {
            m_galleries.push_back(gallery.get());
            AddChildPane(std::move(gallery));
        }
    }
}

CategoryPane* GalleriesPane::FindGallery(int id) const {
    const auto found = std::ranges::find(m_galleries, id, &CategoryPane::GetPaneId);
    return found == m_galleries.end() ? nullptr : *found;
}

void GalleriesPane::AddNewCategories() {
    std::ranges::for_each(m_galleries, &CategoryPane::AddNewCategories);
}

bool GalleriesPane::HasCategory(const CString& identifier) const {
    return std::ranges::any_of(m_galleries,
                               [&](CategoryPane* gallery) { return gallery->FindCategoryFolder(identifier); });
}

bool GalleriesPane::AddToGallery(const Timeline::CEnvelope& envelope, const CString& proposedName) {
    return std::ranges::any_of(m_galleries,
                               [&](CategoryPane* gallery) { return gallery->AddToGallery(envelope, proposedName); });
}

void GalleriesPane::DropThumbnails() {
    for (CategoryPane* const pane : m_galleries) {
        TokenGalleryWnd& gallery = pane->GetGalleryWnd();
        for (OrvanUiGdi::TreeList::Cell* const cell : gallery.GetRootFolder().GetAllCells()) {
            dynamic_cast<GalleryCell&>(*cell).DropThumbnail();
        }
        gallery.Invalidate();
    }
}
