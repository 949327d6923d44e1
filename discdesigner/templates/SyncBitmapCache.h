#pragma once

#include "platform/base/String.h"
#include "platform/drawing/LtBitmap.h"
#include "platform/kernel/ExpiryCache.h"

// The pictures that menus show, as long as there is room for them. They are known by their paths, and may be photos or
// films, of which the first picture counts. Any thread may ask; nobody waits while another one reads a file.
class SyncBitmapCache {
public:
    struct Picture {
        Kernel::CPtr<OrvanGDI::CLtBitmap> bitmap; // 32 bits a pixel, never changed; null: there is no such picture
        CSize size;                               // in its file; the bitmap of a large one is smaller
    };

    Picture GetPicture(const CString& path);
    Picture GetUserPicture(const CString& path); // which another program may have changed since the last call
    // Opaque where the picture is black, and else transparent.
    Picture GetMask(const CString& path);

private:
    static constexpr DWORD ByteLimit = 64 << 20, CountLimit = 1000;

    struct Key {
        CString path;
        bool isMask = false;
        std::uint64_t written = 0; // the file's time, when that counts
        friend auto operator<=>(const Key&, const Key&) = default;
    };
    Picture Get(const Key& key);

    Kernel::CExpiryCache<Picture, Key> m_pictures{ByteLimit, CountLimit};
};
