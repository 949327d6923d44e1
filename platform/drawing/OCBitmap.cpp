#include "platform/drawing/OCBitmap.h"

#include "platform/drawing/FilterManager.h"

using OrvanGDI::FilterManager;

bool OCBitmap::Take(const OrvanGDI::CLtBitmap* bitmap) {
    if (bitmap) {
        CLtBitmap::operator=(*bitmap);
    } else {
        Destroy();
    }
    return bitmap != nullptr;
}

bool OCBitmap::Load(const CString& path, int bitsPerPixel) {
    return Take(FilterManager::GetInstance()->Load(path, bitsPerPixel));
}
bool OCBitmap::LoadResource(UINT id, int bitsPerPixel) {
    return Take(FilterManager::GetInstance()->LoadResource(id, bitsPerPixel));
}

bool OCBitmap::Save(const CString& path, int format, int bitsPerPixel) const {
    const char* const name = format == Png ? "png" : format == Jpeg ? "jpg" : "bmp";
    return FilterManager::GetInstance()->Save(*this, path, name, bitsPerPixel);
}
