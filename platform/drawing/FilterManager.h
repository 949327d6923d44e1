#pragma once

#include "platform/base/String.h"
#include "platform/drawing/LtBitmap.h"

#include <functional>
#include <vector>

namespace OrvanGDI {

// Reads and writes pictures: PNG, JPEG, BMP, and whatever else the system's readers know. The format of a file is told
// by its content. Any thread may call it.
class FilterManager {
public:
    virtual ~FilterManager() = default;
    static FilterManager* GetInstance(); // never null
    static FilterManager* m_pInstance;   // the program's own, if it has set one

    // Null when there is no picture. A depth of -1 is the file's own: 8 for greys, 24, or 32 where it has alpha.
    Kernel::CPtr<CLtBitmap> Load(const CString& path, int bitsPerPixel = -1) const;
    Kernel::CPtr<CLtBitmap> LoadMemory(const void* data, std::size_t size, int bitsPerPixel = -1) const;
    Kernel::CPtr<CLtBitmap> LoadResource(UINT id, int bitsPerPixel = -1) const; // of the program's PNG pictures

    // The bytes of such a file; empty when it can't be made.
    std::vector<BYTE> SaveMemory(const Kernel::CBaseBitmap& bitmap, const char* format, int bitsPerPixel = -1) const;

    // Asked ten times a second while a drive takes its time: false gives up.
    using Patience = std::function<bool(int milliseconds)>;
    static bool WaitsForAMoment(int milliseconds) { return milliseconds < 20'000; }
    // By the ending of the name. The file is there whole or not at all.
    bool Save(const Kernel::CBaseBitmap& bitmap, const CString& path, int bitsPerPixel = -1,
              const Patience& patience = WaitsForAMoment) const;
    bool Save(const Kernel::CBaseBitmap& bitmap, const CString& path, const char* format, int bitsPerPixel,
              const Patience& patience = WaitsForAMoment) const;
};

} // namespace OrvanGDI
