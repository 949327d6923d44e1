#pragma once

// An exporter that writes through a graph of media components. Each type of file chooses the multiplexer, and may
// choose the encoders.
//
//   Video Source --> encoder, if any --+
//                                      +--> multiplexer --> File Writer
//   Audio Source --> encoder, if any --+

#include "engine/exporting/PushSourceCallbacks.h"
#include "platform/media/CodecSettings.h"
#include "platform/media/Components.h"
#include "platform/media/FilterGraph.h"

namespace OrvanAV::DX {

class CDShowExporter : public CExporter {
public:
    using CExporter::CExporter;
    ~CDShowExporter() override;

    bool Configure(CExportOptions* options) override;
    // Instead, for a recording, out of warehouses of ready samples; without pictures the first is null. Its file is
    // written in its place, and stays however it ends.
    bool ConfigureCapture(CExportOptions* options, CWarehouse* video, const CMediaType& videoType, CWarehouse* audio,
                          const CMediaType& audioType);
    bool Open() override;
    void Close() override;

    bool IsDV() const override;
    std::int32_t GetBitRate() const override;
    CString GetCodecName(Stream stream) const override { return m_branches[stream].codecName; }
    PictureFormat GetPictureFormat() const override { return m_pictureFormat; }

    void NextExportPass() override { m_nextPassAsked.SetEvent(); }
    void EndFlush() override;

protected:
    using Filter = Kernel::CPtr<GraphFilter>;

    // Each adds a filter that is ready to be connected. False, or null, after Refuse. An encoder may be left out.
    // Unless a type of file chooses its encoders, they are the compressors that its options name.
    virtual Filter CreateMux() = 0;
    virtual bool AddVideoEncoder(Filter& encoder);
    virtual bool AddAudioEncoder(Filter& encoder);
    virtual DeviceCategory GetAudioCompressors() const { return DeviceCategory::AudioCompressor; }
    virtual std::size_t GetMuxInput(Stream stream) const { return stream == AudioStream && HasVideo() ? 1 : 0; }
    virtual ULONGLONG GetLeastRoom() const { return 0; }                             // that stays free on the disk
    virtual OutputPin* GetMuxOutputPin(GraphFilter& mux) { return mux.GetOutput(); } // for the writer

    Filter Add(const GUID& classId);
    bool AddCompressor(DeviceCategory category, const CString& name, Filter& encoder); // an empty name: none
    bool Connect(OutputPin* from, InputPin* to);
    bool Refuse(const CString& reason); // false
    bool IsCaptureMode() const { return m_isCapture; }
    bool IsBeforeLastPass() const { return m_isBeforeLastPass; }
    static EncoderSettings& EncoderSettingsOf(GraphFilter* encoder);
    static MuxerSettings& MuxerSettingsOf(GraphFilter* mux);

    HRESULT Export() override;

private:
    struct Branch { // of one stream
        CMediaType type;
        Kernel::CPtr<CAVPushSourceCallback> callback;
        Filter encoder;
        OutputPin* output = nullptr; // that goes into the multiplexer
        CString codecName;
    };

    bool ResolveAudioFormat();
    bool BuildGraph(bool allStreams); // or only those of the first pass
    bool AddSource(Stream stream);
    bool AddCopySource(Stream stream);
    bool AddWriter();
    HRESULT RunPasses();
    HRESULT RunPass();
    HRESULT WaitForEnd();
    bool PrepareNextPass();
    bool WaitForNextPass();
    void StopCallbacks();

    std::unique_ptr<FilterGraph> m_graph; // from Open to Close, and while it exports
    Branch m_branches[2];
    Filter m_mux;
    Filter m_writer;
    PictureFormat m_pictureFormat;
    bool m_isCapture = false;
    bool m_isBeforeLastPass = false;
    CEvent m_nextPassAsked;
    CEvent m_flushed;
};

} // namespace OrvanAV::DX
