#pragma once

#include "app/timeline/MediaDisplay.h"
#include "engine/foundation/StreamInfo.h"
#include "engine/servers/WaveformServer.h"

#include <map>

namespace Timeline {
class CFileSource;
}

namespace TimelineUI {

// The waveform of a clip's file, where the clip plays it.
class WaveformDisplay : public MediaDisplay {
public:
    WaveformDisplay(BaseTimelineControl& control, const Timeline::CSource& clip, Extent extent);
    ~WaveformDisplay() override;

    void Draw(CDC& dc, const CRect& body) override;
    bool KeepVisible(const CRect& strip) override;
    CRect OnReceived(const Delivery& delivery, const CRect& strip) override;

private:
    // Columns of the strip that show one tile of the server, or a part of it.
    struct Span {
        int left, right;
        std::int64_t pixel; // of the stream, at the edge where the span begins to play
        std::int64_t GetTile() const { return pixel - pixel % OrvanAV::CWaveformServer::GetPixelsPerWaveform(); }
    };
    struct Tile {
        std::vector<Kernel::CPtr<OrvanAV::CWaveform>> waveforms;
        std::int32_t order = -1; // that is not done yet
    };

    const OrvanAV::CAudioStreamInfo* GetStream() const; // null while it is not known
    double GetSamplesPerPixel() const;
    std::vector<Span> GetSpans(int left, int right) const;
    void AddSpans(std::vector<Span>& spans, int left, int right, std::int64_t pixel) const;
    const Tile& GetTile(std::int64_t pixel); // orders it when it is not there
    template<class Test>
    void DropTiles(Test test);

    const Kernel::CPtr<OrvanAV::CWaveformServer> m_server;
    const Timeline::CFileSource& m_file;
    double m_samplesPerPixel = 0;         // of the tiles
    std::map<std::int64_t, Tile> m_tiles; // by their first pixels
};

} // namespace TimelineUI
