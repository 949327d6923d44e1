#pragma once

// An engine whose files are pictures in memory: each is a film of a minute in which nothing moves.

#include "engine/foundation/MediaFileStreams.h"
#include "engine/video/tests/FakeEngine.h"

#include <functional>

namespace OrvanAV {

class MemoryEngine : public FakeEngine {
public:
    explicit MemoryEngine(const CSize& size) {
        format.SetDIBFormat(CDIBFormat(size));
        format.GetDIBFormat().SetPixelFormat(PixelFormat::Bgr32);
        format.SetFrameRate(25);
        format.SetSampleCount(60 * 25);
    }

    // The colour of a place is 0xRRGGBB.
    void AddFile(const CString& name, const std::function<DWORD(int x, int y)>& colourAt) {
        const CRect all({}, format.GetDIBFormat().GetFrameSize());
        const Kernel::CPtr<CBitmap> bitmap(new CBitmap);
        bitmap->CreateEx(all.Width(), all.Height(), PixelFormat::Bgr32, false, true);
        for (int y = 0; y < all.bottom; ++y) {
            auto* const row = reinterpret_cast<DWORD*>(bitmap->GetBits(CPoint(0, y)));
            for (int x = 0; x < all.right; ++x) {
                row[x] = 0xFF000000 | colourAt(x, y);
            }
        }
        const CContextPtr<CVideoFrame> frame(new CVideoFrame);
        frame->SetBitmap(bitmap);
        frame->SetLogicalRect(all);
        frame->SetValidRect(all);
        mine->files[name] = frame;
    }

    bool GetFileFormats(Kernel::CPtr<CMediaFileStreamsInfo>& streams, const CString&, int) override {
        CVideoStreamInfoArray formats;
        formats.AddFormat(format);
        streams = new CMediaFileStreamsInfo;
        return streams->SetStream(0, formats);
    }

    CVideoStreamInfo format; // of all files
};

} // namespace OrvanAV
