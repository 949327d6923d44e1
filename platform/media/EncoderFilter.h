#pragma once

// Inside this folder: the filter that compresses one stream.

#include "platform/media/Encoder.h"

class EncoderFilter : public GraphFilter, public IModuleConfig<EncoderSettings>, public IAMStreamConfig {
public:
    explicit EncoderFilter(EncoderSettings settings) : GraphFilter(1, 1), IModuleConfig(std::move(settings)) {}
    ~EncoderFilter() override;

    std::vector<WAVEFORMATEX> GetStreamCaps() const override;

private:
    bool Accepts(InputPin& pin, const CMediaType& type) override;
    CMediaType Offer(const OutputPin&) override;
    HRESULT Start() override;
    void Stop() override;
    HRESULT Receive(InputPin&, const CMediaSample& sample) override { return Check(m_encoder->Write(sample)); }
    HRESULT EndOfStream(InputPin&) override;
    HRESULT Check(int result);
    bool HasRoomForNotes() const;

    std::unique_ptr<Encoder> m_encoder; // while it runs
    CString m_notesFolder;              // for what a first pass has found
};
