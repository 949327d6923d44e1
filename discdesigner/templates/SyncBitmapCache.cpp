#include "discdesigner/templates/SyncBitmapCache.h"

#include "discdesigner/templates/FilmFrames.h"
#include "platform/common/KnownFiles.h"
#include "platform/media/StillImage.h"

#include <cmath>

namespace {

constexpr CSize Largest(2098, 1152); // twice the widest page

Kernel::CPtr<OrvanGDI::CLtBitmap> Read(const CString& path, CSize& size) {
    static const std::atomic<bool> neverStop = false;
    CString reason;
    const std::shared_ptr<const DecodedPicture> picture = ReadStillImage(path, neverStop, reason);
    if (!picture) {
        return nullptr;
    }
    size = picture->GetSize();
    const double scale =
        std::min({1.0, static_cast<double>(Largest.cx) / size.cx, static_cast<double>(Largest.cy) / size.cy});
    const auto scaled = [scale](int length) { return std::max(static_cast<int>(std::lround(length * scale)), 1); };
    const Kernel::CPtr<OrvanGDI::CLtBitmap> bitmap = new OrvanGDI::CLtBitmap(scaled(size.cx), scaled(size.cy), 32);
    const bool written =
        bitmap->GetBits() && picture->Write(bitmap->GetBits(), bitmap->GetBytesPerScanline(), 4, bitmap->Size());
    return written ? bitmap : nullptr;
}

void MakeMask(OrvanGDI::CLtBitmap& bitmap) {
    BYTE* pixel = bitmap.GetBits();
    for (int i = bitmap.Width() * bitmap.Height(); i > 0; --i, pixel += 4) {
        const int brightest = std::max({pixel[0], pixel[1], pixel[2]});
        pixel[3] = static_cast<BYTE>((255 - brightest) * pixel[3] / 255);
    }
}

} // namespace

SyncBitmapCache::Picture SyncBitmapCache::GetPicture(const CString& path) {
    return Get({path});
}
SyncBitmapCache::Picture SyncBitmapCache::GetUserPicture(const CString& path) {
    const auto [state, file] = KnownFiles::Ask(path);
    const Key key{path, false, file.m_mtime.Value()};
    Picture known;
    if (state == KnownFiles::Silent) { // a page that is drawn now must not lose it
        m_pictures.Find(key, known);
    }
    return state == KnownFiles::There ? Get(key) : known;
}
SyncBitmapCache::Picture SyncBitmapCache::GetMask(const CString& path) {
    return Get({path, true});
}

SyncBitmapCache::Picture SyncBitmapCache::Get(const Key& key) {
    Picture picture;
    if (key.path.IsEmpty() || m_pictures.Find(key, picture)) {
        return picture;
    }
    if (key.written && IsFilm(key.path)) { // as it begins when it plays
        picture.bitmap = FilmFrames().GetFrame(key.path, 0);
        picture.size = picture.bitmap ? picture.bitmap->Size() : CSize();
    } else {
        picture.bitmap = Read(key.path, picture.size);
    }
    if (picture.bitmap) { // else it may be there next time
        if (key.isMask) {
            MakeMask(*picture.bitmap);
        }
        m_pictures.Insert(key, picture, static_cast<DWORD>(picture.bitmap->GetDataSize()));
    }
    return picture;
}
