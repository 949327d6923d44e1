#include "engine/exporting/PushSourceCallbacks.h"

#include "engine/exporting/DXWarehouse.h"
#include "engine/foundation/PictureUtilities.h"
#include "engine/mining/MineRequest.h"
#include "engine/playback/EncoderFrame.h"

#include <algorithm>

namespace OrvanAV {

namespace {

void SetTimes(CMediaSample& sample, const CTRange& range) {
    constexpr std::int64_t TicksPerStep = 882;
    sample.start = range.GetLeft().GetSamples() / TicksPerStep;
    sample.stop = range.GetRight().GetSamples() / TicksPerStep;
}

std::shared_ptr<const DecodedPicture> Convert(const DecodedPicture& picture, const PictureFormat& format) {
    constexpr int BytesPerPixel = 4;
    const std::ptrdiff_t rowBytes = std::ptrdiff_t{format.size.cx} * BytesPerPixel;
    std::vector<BYTE> pixels(static_cast<std::size_t>(rowBytes * format.size.cy));
    return picture.Write(pixels.data(), rowBytes, BytesPerPixel, format.size)
               ? DecodedPicture::FromPixels(pixels.data(), rowBytes, BytesPerPixel, format.size, format)
               : nullptr;
}

} // namespace

// --- CPushSourceCallbackSync -----------------------------------------------------------------------------------------
void CPushSourceCallbackSync::Register(const CAVPushSourceCallback* stream) {
    const std::lock_guard lock(m_lock);
    m_times[stream] = 0;
}

void CPushSourceCallbackSync::Unregister(const CAVPushSourceCallback* stream) {
    const std::lock_guard lock(m_lock);
    m_times.erase(stream);
    m_hasMoved.notify_all();
}

void CPushSourceCallbackSync::WaitTurn(const CAVPushSourceCallback* stream, REFERENCE_TIME end) {
    std::unique_lock lock(m_lock);
    m_hasMoved.wait(lock, [&] {
        return !m_times.contains(stream) ||
               std::ranges::none_of(m_times, [&](const auto& other) { return other.second < m_times.at(stream); });
    });
    if (m_times.contains(stream)) {
        m_times[stream] = end;
        m_hasMoved.notify_all();
    }
}

// --- CAVPushSourceCallback -------------------------------------------------------------------------------------------
HRESULT CAVPushSourceCallback::FillSample(CMediaSample& sample) {
    const HRESULT result = Deliver(sample);
    if (m_sync) {
        if (result == S_OK) {
            m_sync->WaitTurn(this, sample.stop);
        } else {
            m_sync->Unregister(this);
        }
    }
    return result;
}

void CAVPushSourceCallback::SetSync(CPushSourceCallbackSync* sync) {
    m_sync = sync;
    m_sync->Register(this);
}

void CAVPushSourceCallback::Stop() {
    m_stopEvent.SetEvent();
    if (m_sync) {
        m_sync->Unregister(this);
    }
}

bool CAVPushSourceCallback::WaitFor(HANDLE event) const {
    const HANDLE events[] = {m_stopEvent, event};
    return WaitForMultipleObjects(2, events, INFINITE) == WAIT_OBJECT_0 + 1;
}

CContextPtr<CMediaFrame> CAVPushSourceCallback::WaitForFrame(CTRange& range) const {
    CContextPtr<CMediaFrame> frame;
    while (WaitFor(m_warehouse->GetFrameEvent())) {
        if (m_warehouse->TakeFrame(frame, &range)) {
            m_warehouse->ReturnFrame(frame);
            break;
        }
        Sleep(1); // it is being flushed, which is not the end
    }
    if (frame && m_exporter) {
        m_exporter->ReportStreamPosition(m_stream, range.GetLeft());
    }
    return frame;
}

// --- Pictures and sound ----------------------------------------------------------------------------------------------
CMediaType CVideoSourceCallback::BuildMediaType(const CVideoStreamInfo& format) {
    return {.majortype = CMediaType::Video,
            .size = format.GetDIBFormat().GetFrameSize(),
            .frameRate = format.GetFrameRate(),
            .pixelAspect = format.GetDIBFormat().GetPixelAspectRatio(),
            .fields = static_cast<CMediaType::Fields>(format.GetInterlacingType())};
}

HRESULT CVideoSourceCallback::Deliver(CMediaSample& sample) {
    CTRange range;
    const CContextPtr<CMediaFrame> frame = WaitForFrame(range);
    if (!frame) {
        if (m_preview) {
            m_preview->PutEndMarker(0);
        }
        return S_FALSE;
    }
    // To paint all of them would take from the encoder, and nobody could follow.
    constexpr std::chrono::milliseconds Interval(100);
    if (const auto now = std::chrono::steady_clock::now(); m_preview && now >= m_nextShown) {
        m_preview->TryStoreFrame(frame, range); // a preview that stands still must not hold up the export
        m_nextShown = now + Interval;
    }
    SetTimes(sample, range);
    sample.picture = GetPictureFor(dynamic_cast<const CVideoFrame&>(*frame.Get()), m_pictureFormat);
    return sample.picture ? S_OK : E_OUTOFMEMORY;
}

CMediaType BuildPcmMediaType(const CAudioStreamInfo& format) {
    const CPCMFormat& sound = format.GetPCMFormat();
    return {.majortype = CMediaType::Audio,
            .sampleRate = sound.GetSampleRate(),
            .channelCount = sound.GetChannelCount(),
            .bitsPerSample = sound.GetBitsPerSample()};
}

// A sample for each of the engine's buffers: encoders cut them as they need them.
HRESULT CAudioSourceCallback::Deliver(CMediaSample& sample) {
    CTRange range;
    const CContextPtr<CMediaFrame> frame = WaitForFrame(range);
    if (!frame) {
        return S_FALSE;
    }
    const auto& sound = dynamic_cast<const CAudioFrame&>(*frame.Get());
    const CAudioBuffer& buffer = *sound.GetBuffer();
    const CAudioFrame::Range& valid = sound.GetValidRange();
    const BYTE* const first = buffer.GetInterleavedData(static_cast<std::uint32_t>(valid.GetLeft()));
    const int size = (valid.GetRight() - valid.GetLeft()) * buffer.GetChannelCount() * buffer.GetBitsPerSample() / 8;
    sample.bytes.assign(first, first ? first + size : first);
    SetTimes(sample, range);
    return S_OK;
}

// --- Copies ----------------------------------------------------------------------------------------------------------
CCopySourceCallback::CCopySourceCallback(const CopiedStream& copied, CExporter* exporter, CExporter::Stream stream,
                                         CVideoWarehouse* preview)
    : CAVPushSourceCallback(nullptr, exporter, stream), m_copied(copied),
      m_copier(PacketCopier::Open(copied.path, copied.number, copied.first, copied.end, m_goesOn)),
      m_preview(stream == CExporter::VideoStream ? preview : nullptr) {}

bool CCopySourceCallback::Copy(CMediaSample& sample) {
    const bool isCutShort = m_exporter->IsCopyingEnd(m_position) && m_copier->MayEndHere();
    if (!WaitFor(m_exporter->GetCopyingEvent()) || isCutShort) {
        return false;
    }
    if (const MediaResult result = m_copier->Fill(sample); result != MediaResult::Done) {
        if (result == MediaResult::Unreadable) {
            m_exporter->OnUnreadableFile(m_copied.path, MineResult_Unreadable);
        }
        return false;
    }
    m_position.Set100Nanoseconds(sample.stop);
    return true;
}

HRESULT CCopySourceCallback::Deliver(CMediaSample& sample) {
    if (!Copy(sample)) {
        if (m_preview) {
            m_preview->PutEndMarker(0);
        }
        return S_FALSE;
    }
    CTPos position;
    position.Set100Nanoseconds(sample.start);
    m_exporter->ReportStreamPosition(m_stream, position);
    if (m_preview) {
        ShowPicture(position);
    }
    return S_OK;
}

// Pictures are copied a hundred times as fast as they are decoded, so only a few are.
void CCopySourceCallback::ShowPicture(CTPos position) {
    constexpr std::chrono::milliseconds Interval(250);
    const auto now = std::chrono::steady_clock::now();
    if (now < m_nextShown) {
        return;
    }
    m_nextShown = now + Interval;
    if (CString reason; !m_reader) {
        m_reader = VideoReader::Open(m_copied.path, m_copied.number, m_goesOn, reason, 1);
    }
    const CVideoStreamInfo& format = m_exporter->GetVideoFormat();
    const std::int64_t picture = m_copied.first + FrameAt(position, format.GetFrameRate());
    std::shared_ptr<const DecodedPicture> decoded;
    if (!m_reader || picture < 0 || m_reader->Read(picture, decoded) != MediaResult::Done) {
        return;
    }
    const CRect whole({}, decoded->GetSize());
    const Kernel::CPtr<CBitmap> bitmap(new CBitmap);
    if (bitmap->CreateEx(whole.Width(), whole.Height(), PixelFormat::Bgr32, false, true)) {
        bitmap->SetPicture(decoded);
        const Kernel::CPtr<CVideoFrame> frame(new CVideoFrame);
        frame->SetBitmap(bitmap);
        frame->SetValidRect(whole);
        frame->SetLogicalRect(whole);
        frame->SetHighResRect(whole);
        m_preview->TryStoreFrame(frame, {position, position + 1});
    }
}

// --- Recordings ------------------------------------------------------------------------------------------------------
HRESULT CDXSourceCallback::Deliver(CMediaSample& sample) {
    CTRange range;
    const CContextPtr<CMediaFrame> frame = WaitForFrame(range);
    if (!frame) {
        return S_FALSE;
    }
    sample = dynamic_cast<const CDXMediaFrame&>(*frame.Get()).GetSample();
    if (sample.picture && !sample.picture->Fits(m_pictureFormat)) {
        sample.picture = Convert(*sample.picture, m_pictureFormat);
        return sample.picture ? S_OK : E_OUTOFMEMORY;
    }
    return S_OK;
}

} // namespace OrvanAV
