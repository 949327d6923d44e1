#pragma once

// What feeds a graph out of the engine's warehouses. Each call back runs on the thread of its source.

#include "engine/exporting/Exporter.h"
#include "platform/media/PacketCopier.h"
#include "platform/media/PushSource.h"
#include "platform/media/VideoReader.h"

#include <chrono>
#include <condition_variable>

namespace OrvanAV {

class CAVPushSourceCallback;

// Keeps streams in step: the one that is ahead waits. Any thread.
class CPushSourceCallbackSync : public Kernel::CRefCount {
public:
    void Register(const CAVPushSourceCallback* stream);
    void Unregister(const CAVPushSourceCallback* stream); // it waits no more, and nobody waits for it
    // Waits until no other is behind it; then it has come up to the end of its next sample.
    void WaitTurn(const CAVPushSourceCallback* stream, REFERENCE_TIME end);

private:
    std::mutex m_lock; // guards the times
    std::condition_variable m_hasMoved;
    std::map<const CAVPushSourceCallback*, REFERENCE_TIME> m_times;
};

class CAVPushSourceCallback : public IAVPushSourceCallback {
public:
    HRESULT FillSample(CMediaSample& sample) final;
    void SetSync(CPushSourceCallbackSync* sync); // before its source runs
    void Stop();                                 // ends the stream, also while it waits; for good. Any thread
    void SetPictureFormat(const PictureFormat& format) { m_pictureFormat = format; } // that the next filter takes

protected:
    // The exporter hears how far it is, and must outlast the run.
    CAVPushSourceCallback(CWarehouse* warehouse, CExporter* exporter, CExporter::Stream stream)
        : m_exporter(exporter), m_stream(stream), m_warehouse(warehouse) {}

    virtual HRESULT Deliver(CMediaSample& sample) = 0;           // as FillSample
    CContextPtr<CMediaFrame> WaitForFrame(CTRange& range) const; // null: the end, or it was stopped
    bool WaitFor(HANDLE event) const;                            // false: it was stopped

    CExporter* const m_exporter;
    const CExporter::Stream m_stream;
    PictureFormat m_pictureFormat;

private:
    const Kernel::CPtr<CWarehouse> m_warehouse;
    CEvent m_stopEvent{false, true};
    Kernel::CPtr<CPushSourceCallbackSync> m_sync;
};

// Its samples hold the engine's pictures: nothing is copied.
class CVideoSourceCallback : public CAVPushSourceCallback {
public:
    // The preview, if any, gets a frame now and then.
    CVideoSourceCallback(CWarehouse* warehouse, CExporter* exporter, CVideoWarehouse* preview)
        : CAVPushSourceCallback(warehouse, exporter, CExporter::VideoStream), m_preview(preview) {}

    static CMediaType BuildMediaType(const CVideoStreamInfo& format);

private:
    HRESULT Deliver(CMediaSample& sample) override;

    const Kernel::CPtr<CVideoWarehouse> m_preview;
    std::chrono::steady_clock::time_point m_nextShown;
};

class CAudioSourceCallback : public CAVPushSourceCallback {
public:
    CAudioSourceCallback(CWarehouse* warehouse, CExporter* exporter)
        : CAVPushSourceCallback(warehouse, exporter, CExporter::AudioStream) {}

private:
    HRESULT Deliver(CMediaSample& sample) override;
};

CMediaType BuildPcmMediaType(const CAudioStreamInfo& format);

// Copies a stream from its file, compressed as it is.
class CCopySourceCallback : public CAVPushSourceCallback {
public:
    // The preview, if any, gets a picture now and then.
    CCopySourceCallback(const CopiedStream& copied, CExporter* exporter, CExporter::Stream stream,
                        CVideoWarehouse* preview);
    const PacketCopier* GetCopier() const { return m_copier.get(); } // null: the file has changed

private:
    HRESULT Deliver(CMediaSample& sample) override;
    bool Copy(CMediaSample& sample); // false at the end
    void ShowPicture(CTPos position);

    const CopiedStream m_copied;
    const std::atomic<bool> m_goesOn = false; // for it to ask; nothing in it takes long
    const std::unique_ptr<PacketCopier> m_copier;
    CTPos m_position; // up to which it has copied
    const Kernel::CPtr<CVideoWarehouse> m_preview;
    std::unique_ptr<VideoReader> m_reader; // for the preview, since it was first needed
    std::chrono::steady_clock::time_point m_nextShown;
};

// Passes on what a device has recorded.
class CDXSourceCallback : public CAVPushSourceCallback {
public:
    CDXSourceCallback(CWarehouse* warehouse, CExporter* exporter, CExporter::Stream stream)
        : CAVPushSourceCallback(warehouse, exporter, stream) {}

private:
    HRESULT Deliver(CMediaSample& sample) override;
};

} // namespace OrvanAV
