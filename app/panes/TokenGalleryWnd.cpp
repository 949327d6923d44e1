#include "app/panes/TokenGalleryWnd.h"

#include "app/panes/PresetCells.h"
#include "app/timeline/tools/DragDropSession.h"
#include "platform/uikit/MenuMgr.h"
#include "platform/windows/MessageBox.h"
#include "ui/controls/UiHelpers.h"
#include "ui/program/Developers.h"
#include "ui/program/Ids.h"

using OrvanUiGdi::TreeList::Item;

namespace {

constexpr UINT DeleteQuestion = 972;
constexpr Resources::Text Texts[] = {
    {DeleteQuestion, u"Are you sure you want to permanently delete the item \"%s\" from the gallery?"}};
const Resources::Add addTexts(Texts);

constexpr UINT PresetKeys = 423;
using Resources::Accelerator;
constexpr Accelerator Keys[] = {{Accelerator::None, VK_DELETE, ID_PRESET_DELETE},
                                {Accelerator::None, VK_F1 + 1, ID_ITEM_RENAME}};
constexpr Resources::Accelerators Tables[] = {{PresetKeys, Keys}};
const Resources::Add addKeys(Tables);

} // namespace

BEGIN_MESSAGE_MAP(TokenGalleryWnd, GalleryWnd)
ON_MESSAGE(WM_CONTEXTMENU, OnContextMenu)
ON_COMMAND(ID_ITEM_RENAME, OnRename)
ON_COMMAND(ID_PRESET_DELETE, OnDelete)
END_MESSAGE_MAP()

TokenGalleryWnd::TokenGalleryWnd(bool readOnly) : m_readOnly(readOnly) {
    SetDraggable(!readOnly);
    SetWrapsNames(true);
    if (!readOnly) {
        SetAccelerators(PresetKeys);
    }
}

const CParamsCell* TokenGalleryWnd::GetSelectedPreset() const {
    const std::vector<Item*> selected = GetSelectedItems();
    return selected.size() == 1 ? dynamic_cast<const CParamsCell*>(selected.front()) : nullptr;
}

std::unique_ptr<DragDropSession> TokenGalleryWnd::CreateDragSession() {
    const CParamsCell* const preset = GetSelectedPreset();
    if (!preset) {
        return nullptr;
    }
    auto token = std::make_unique<Timeline::CGalleryToken>(preset->GetSelection());
    return std::make_unique<NormalDragDropSession>(std::move(token), preset->GetDragHintId());
}

void TokenGalleryWnd::OnEdited() {
    if (m_onEdited) {
        m_onEdited();
    }
}

bool TokenGalleryWnd::CanRename(const Item& item) const {
    return !m_readOnly && dynamic_cast<const CParamsCell*>(&item) && (!item.GetLabel().IsEmpty() || IsForDevelopers());
}

bool TokenGalleryWnd::CanChangeSelection() const {
    return GetSelectedPreset() && CanRename(*GetSelectedPreset());
}

void TokenGalleryWnd::OnContextMenu(CWnd*, CPoint screen) {
    if (const OUIMenuSession session(u"Params"); session.GetMenu() && CanChangeSelection()) {
        TrackContextMenu(*session.GetMenu(), screen);
    }
}

void TokenGalleryWnd::OnRename() {
    if (CanChangeSelection()) {
        StartRename(*GetFirstSelectedItem());
    }
}

void TokenGalleryWnd::OnDelete() {
    const CString name = CanChangeSelection() ? GetSelectedPreset()->GetLabel() : CString(); // the default one has none
    if (!name.IsEmpty() && AfxMessageBox(LoadAndFormat(DeleteQuestion, name), MB_OKCANCEL | MB_ICONWARNING) == IDOK) {
        RemoveSelected();
    }
}
