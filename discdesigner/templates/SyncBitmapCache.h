#pragma once

#include "platform/drawing/LtBitmap.h"
#include "platform/kernel/ExpiryCache.h"

class CString;

// The pictures that menus show, as long as there is room for them. They are known by their paths, and may be photos or
// films, of which the first picture counts. Any thread may ask; nobody waits while another one reads a file.
class SyncBitmapCache {
public:
    struct Picture {
        Kernel::CPtr<OrvanGDI::CLtBitmap> bitmap; // 32 bits a pixel, never changed; null: there is no such picture
        CSize size;                               // in its file; the bitmap of a large one is smaller
    };

    Picture GetPicture(const CString& path);
    // Opaque where the picture is black, and else transparent.
    Picture GetMask(const CString& path);

private:
    static constexpr DWORD ByteLimit = 64 << 20, CountLimit = 1000;

    using Key = std::pair<CString, bool>; // is it a mask?
    Picture Get(const Key& key);

    Kernel::CExpiryCache<Picture, Key> m_pictures{ByteLimit, CountLimit};
};
