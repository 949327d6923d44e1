#pragma once

#include "platform/drawing/LtBitmap.h"

class CString;

// A bitmap that loads and saves itself.
class OCBitmap : public OrvanGDI::CLtBitmap {
public:
    enum Format { Bmp = 0, Jpeg = 6, Png = 10 };

    bool Load(const CString& path, int bitsPerPixel = -1); // false, and empty, when there is no picture
    bool LoadResource(UINT id, int bitsPerPixel = -1);     // of the program's PNG pictures
    bool Save(const CString& path, int format, int bitsPerPixel) const;

private:
    bool Take(const OrvanGDI::CLtBitmap* bitmap);
};
