#pragma once

// An engine without files: its mine makes frames in memory. In each, the blue of a pixel is its column, the green its
// row and the red the number of the frame.

#include "engine/effects/EffectCache.h"
#include "engine/foundation/RenderServices.h"
#include "engine/mining/Mine.h"

#include <map>
#include <vector>

namespace OrvanAV {

class FakeMine : public CMine {
public:
    // The name of a file says how it is read: one with "late" when Deliver() is called, one with "bad" never.
    void RequestVideoFrame(const CVideoRequest& request, int& id) override {
        id = ++m_lastID;
        ++requestCount;
        m_waiting.emplace(id, request);
        if (request.target.GetFileName().Find(u"late") < 0) {
            Answer(id, request.target.GetFileName().Find(u"bad") < 0 ? S_OK : E_FAIL);
        }
    }
    CContextPtr<CVideoFrame> FetchVideoFrame(int id) override {
        const auto found = m_ready.find(id);
        CContextPtr<CVideoFrame> frame = found == m_ready.end() ? nullptr : found->second;
        m_ready.erase(id);
        return frame;
    }
    void RevokeVideoRequest(int id) override { Answer(id, E_ABORT); }
    void SetStreamHints(const CHintsMap&) override {}

    void Deliver() {
        while (!m_waiting.empty()) {
            Answer(m_waiting.begin()->first, S_OK);
        }
    }

    int requestCount = 0;
    std::map<CString, CContextPtr<CVideoFrame>> files; // that have this one picture instead

private:
    void Answer(int id, HRESULT result) {
        const auto found = m_waiting.find(id);
        if (found == m_waiting.end()) {
            return;
        }
        const CVideoRequest request = found->second;
        m_waiting.erase(found);
        if (result >= 0) {
            const auto file = files.find(request.target.GetFileName());
            m_ready[id] = file == files.end() ? MakeFrame(request.target) : file->second.Get();
        }
        CMineFeedback feedback;
        request.callback(id, request.target, result, request.context, &feedback);
    }
    static CVideoFrame* MakeFrame(const CVideoRequestTarget& target) {
        const CSize size = target.GetStreamInfo().GetDIBFormat().GetFrameSize();
        const Kernel::CPtr<CBitmap> bitmap(new CBitmap);
        bitmap->CreateEx(size.cx, size.cy, PixelFormat::Bgr32, false, true);
        for (int y = 0; y < size.cy; ++y) {
            for (int x = 0; x < size.cx; ++x) {
                const BYTE pixel[] = {BYTE(x), BYTE(y), BYTE(target.GetFrame()), 255};
                std::copy_n(pixel, 4, bitmap->GetBits(CPoint(x, y)));
            }
        }
        auto* const frame = new CVideoFrame;
        frame->SetBitmap(bitmap);
        frame->SetLogicalRect(CRect(CPoint(), size));
        frame->SetValidRect(CRect(CPoint(), size));
        return frame;
    }

    int m_lastID = 0;
    std::map<int, CVideoRequest> m_waiting;
    std::map<int, CContextPtr<CVideoFrame>> m_ready;
};

class FakeEngine : public RenderServices {
public:
    CMine* GetMine() override { return mine; }
    CBitmapAllocator* GetBitmapAllocator() override { return &m_allocator; }
    CEffectCache* GetVideoEffectCache() override { return m_effects; }
    CAudioEffectCache* GetAudioEffectCache() override { return nullptr; }
    CAudioLevelsCache* GetAudioLevelsCache() override { return nullptr; }
    bool GetFileFormats(Kernel::CPtr<CMediaFileStreamsInfo>&, const CString&, int) override { return false; }
    CTPos GetPlaybackTime() override { return 0; }

    const Kernel::CPtr<FakeMine> mine{new FakeMine};

private:
    CBitmapAllocator m_allocator;
    const Kernel::CPtr<CEffectCache> m_effects{new CEffectCache};
};

} // namespace OrvanAV
