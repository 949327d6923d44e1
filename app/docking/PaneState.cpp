#include "app/docking/PaneState.h"

#include "platform/base/Archive.h"
#include "platform/base/Exceptions.h"

namespace {

// Every version so far has the same fields, so it is not compared.
void SerializeVersion(CArchive& archive, std::uint32_t version) {
    archive.IsStoring() ? archive << version : archive >> version;
}

template<class... Fields>
void SerializeFields(CArchive& archive, Fields&... fields) {
    archive.IsStoring() ? (archive << ... << fields) : (archive >> ... >> fields);
}

template<class Record>
void SerializeList(CArchive& archive, std::vector<Record>& records) {
    constexpr int LeastBytes = 12;
    auto count = static_cast<std::uint32_t>(records.size());
    SerializeFields(archive, count);
    if (archive.IsLoading()) {
        archive.CheckCount(count, LeastBytes);
        records.resize(count);
    }
    for (Record& record : records) {
        record.Serialize(archive);
    }
}

} // namespace

void PaneSlotState::Serialize(CArchive& archive) {
    SerializeVersion(archive, 10);
    SerializeFields(archive, id, floating, rect, visible);
}

void PaneGroupState::Serialize(CArchive& archive) {
    SerializeFields(archive, current, width);
    SerializeList(archive, slots);
}

PaneState PaneState::ForScreen(CSize size) {
    constexpr int Narrow = 1'100;
    PaneState state;
    if (size.cx < Narrow) {
        state.groups = {{{{Pane_Media}, {Pane_Galleries}, {Pane_Properties}}, 310}}; // all that formats a text
        state.leftWidth = 220;
    }
    if (size.cy < LowScreen) {
        state.timelineHeight = 252; // the storyboard with small pictures, and its sound
    }
    return state;
}

void PaneState::Serialize(CArchive& archive) {
    SerializeVersion(archive, 11);
    SerializeList(archive, groups);
    howTo.Serialize(archive);
    preview.Serialize(archive);
    SerializeFields(archive, leftWidth, timelineHeight);
    if (preview.id != Pane_Preview) {
        AfxThrowArchiveException(CArchiveException::badIndex);
    }
}
