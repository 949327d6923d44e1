#pragma once

#include "app/timeline/MediaDisplay.h"
#include "engine/servers/WaveformServer.h"

#include <map>

namespace Timeline {
class CFileSource;
}

namespace TimelineUI {

// The waveform of a clip's file, where the clip plays it.
class WaveformDisplay : public MediaDisplay {
public:
    WaveformDisplay(Control& control, const Timeline::CSource& clip);
    ~WaveformDisplay() override { OnViewChanged(); }

    void Draw(CDC& dc, const CRect& rect) override;
    void OnViewChanged() override;
    void OnReady(std::int64_t pixel) override { m_orders.erase(pixel); }

private:
    void DrawPart(CDC& dc, const CRect& rect, OrvanAV::CTPos mediaTime);

    const Kernel::CPtr<OrvanAV::CWaveformServer> m_server;
    const Timeline::CFileSource* const m_file;     // null: the sound is not from a file
    std::map<std::int64_t, std::int32_t> m_orders; // that are not done yet: their ids by their first pixels
};

} // namespace TimelineUI
