#include "app/timeline/TimeObjectUIState.h"

#include "platform/common/ArchiveHelpers.h"
#include "ui/program/AppAttributesMgr.h"

using Timeline::CAppState;
using TimelineUI::CTimeObjectUIState;
IMPLEMENT_SERIAL(CTimeObjectUIState, CAppState, 1)

namespace TimelineUI {

namespace {

bool ShowsWaveforms() {
    return GetAppAttributesMgr().GetBool(u"Show Waveforms");
}

// Films of other versions may hold more flags, or fewer.
void SerializeFlags(CArchive& archive, std::array<bool, CTimeObjectUIState::AttributeCount>& flags) {
    std::uint32_t count = flags.size();
    OCFF::Serialize(archive, count);
    if (archive.IsLoading()) {
        archive.CheckCount(count, 1);
    }
    for (std::uint32_t i = 0; i < count; ++i) {
        BYTE flag = i < flags.size() && flags[i];
        OCFF::Serialize(archive, flag);
        if (i < flags.size()) {
            flags[i] = flag != 0;
        }
    }
}

} // namespace

CTimeObjectUIState::CTimeObjectUIState(int height, bool isMinimised)
    : minimised(isMinimised), showWaveforms(ShowsWaveforms()), rowHeight(height) {}

void CTimeObjectUIState::Serialize(CArchive& archive) {
    std::int32_t version = 2;
    OCFF::Serialize(archive, version);
    OCFF::Serialize(archive, collapsed);
    OCFF::Serialize(archive, minimised);
    OCFF::Serialize(archive, rowHeight);
    SerializeFlags(archive, shown);
    SerializeFlags(archive, pinned);
    if (version > 1) {
        OCFF::Serialize(archive, showWaveforms);
    } else {
        showWaveforms = ShowsWaveforms();
    }
}

} // namespace TimelineUI
