#include "engine/capture/TapeFile.h"

#include "engine/foundation/DVPacks.h"
#include "platform/media/CodecSettings.h"
#include "platform/media/Components.h"

namespace OrvanAV {

// The start of the graph: passes on each frame on the thread that brings it.
class TapeFile::Source : public GraphFilter {
public:
    explicit Source(const CMediaType& type) : GraphFilter(0, 1), m_type(type) {}

private:
    CMediaType Offer(const OutputPin&) override { return m_type; }
    const CMediaType m_type;
};

TapeFile::~TapeFile() {
    m_graph.Stop();
}

std::unique_ptr<TapeFile> TapeFile::Open(TapeKind kind, const CString& path, std::span<const BYTE> first,
                                         CString& reason) {
    std::unique_ptr<TapeFile> file(new TapeFile);
    file->m_kind = kind;
    CMediaType type{.majortype = CMediaType::Stream};
    if (kind == TapeKind::Dv) {
        const bool isPal = first.size() == GetDVFrameSize(true);
        type = {.majortype = CMediaType::Interleaved,
                .isCompressed = true,
                .size = {720, isPal ? 576 : 480},
                .frameRate = isPal ? 25 : 30'000 / 1'001.0,
                .pixelAspect = DVGetPixelAspectRatio(first.data()),
                .fields = CMediaType::BottomFirst};
    }
    file->m_source = new Source(type);
    file->m_writer = CoCreateInstance(CLSID_FileWriter);
    file->m_graph.AddFilter(file->m_source);
    file->m_graph.AddFilter(file->m_writer);
    Query<IFileSinkFilter>(file->m_writer)->SetFileName(path, true);
    OutputPin* output = file->m_source->GetOutput();
    bool isReady = true;
    if (kind == TapeKind::Dv) {
        const Kernel::CPtr<GraphFilter> mux = CoCreateInstance(CLSID_AviMux);
        file->m_graph.AddFilter(mux);
        Query<IModuleConfig<MuxerSettings>>(mux)->GetSettings().isRecording = true;
        isReady = file->m_graph.ConnectDirect(output, mux->GetInput());
        output = mux->GetOutput();
    }
    isReady =
        isReady && file->m_graph.ConnectDirect(output, file->m_writer->GetInput()) && SUCCEEDED(file->m_graph.Run());
    reason = file->m_graph.GetReason();
    return isReady ? std::move(file) : nullptr;
}

bool TapeFile::Write(std::span<const BYTE> data) {
    const auto size = static_cast<std::int64_t>(data.size());
    CMediaSample sample{.bytes{data.begin(), data.end()}, .start = m_bytes, .stop = m_bytes + size};
    if (m_kind == TapeKind::Dv) {
        const std::int64_t length = data.size() == GetDVFrameSize(true) ? 400'000 : 333'667;
        sample.start = m_frames * length;
        sample.stop = sample.start + length;
    }
    m_bytes += size;
    ++m_frames;
    return SUCCEEDED(m_source->GetOutput()->Deliver(sample));
}

bool TapeFile::Finish() {
    return SUCCEEDED(m_source->GetOutput()->DeliverEnd()) && SUCCEEDED(Query<IFileSinkFilter>(m_writer)->Keep());
}

} // namespace OrvanAV
