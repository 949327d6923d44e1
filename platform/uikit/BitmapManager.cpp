#include "platform/uikit/BitmapManager.h"

#include "platform/windows/Picture.h"

UINT OUIBitmapManager::GetBitmapId(UINT command) const {
    const auto found = m_pictures.find(command);
    return found == m_pictures.end() ? 0 : found->second;
}

PixelView OUIBitmapManager::GetPicture(UINT command) const {
    const UINT id = GetBitmapId(command);
    return id ? LoadPicture(Resources::Picture::Png, id)->GetPixels() : PixelView(); // pictures are kept
}
