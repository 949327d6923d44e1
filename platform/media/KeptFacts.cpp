#include "platform/media/KeptFacts.h"

#include "platform/common/ArchiveHelpers.h"
#include "platform/media/IndexColumn.h"
#include "platform/media/IndexStore.h"

#include <algorithm>

extern "C" {
#include <libavcodec/avcodec.h>
}

namespace {

IndexName NameOf(const CString& path, const CFileStatus& status) {
    return {path, status.m_mtime, 0, u".fix"};
}

void Serialize(CArchive& archive, MediaStreamFacts& stream) {
    OCFF::Serialize(archive, stream.isVideo);
    OCFF::Serialize(archive, stream.codec);
    OCFF::Serialize(archive, stream.count);
    for (double* const number : {&stream.start, &stream.duration, &stream.frameRate, &stream.pixelAspect}) {
        OCFF::Serialize(archive, *number);
    }
    for (int* const number : {&stream.size.cx, &stream.size.cy, &stream.interlacing, &stream.quarterTurns,
                              &stream.sampleRate, &stream.channelCount, &stream.bitsPerSample}) {
        OCFF::Serialize(archive, *number);
    }
    OCFF::Serialize(archive, stream.hasAlpha);
}

void Serialize(CArchive& archive, MediaFileFacts& facts) {
    constexpr std::uint64_t LeastOfStream = 60;
    OCFF::Serialize(archive, facts.container);
    SerializeCount(archive, facts.streams, LeastOfStream);
    for (MediaStreamFacts& stream : facts.streams) {
        Serialize(archive, stream);
    }
}

// What the library itself cannot decode depends on what else is installed. Photos are described in a moment.
bool IsKept(const MediaStreamFacts& stream) {
    const AVCodecDescriptor* const codec = avcodec_descriptor_get_by_name(stream.codec.c_str());
    return codec && avcodec_find_decoder(codec->id) && (!stream.isVideo || stream.frameRate != 0);
}

} // namespace

bool LoadFacts(const CString& path, const CFileStatus& status, MediaFileFacts& facts) {
    MediaFileFacts kept;
    const auto read = [&](CArchive& archive) { Serialize(archive, kept); };
    if (!IndexStore::Load(NameOf(path, status), read)) {
        return false;
    }
    facts = std::move(kept);
    return true;
}

void SaveFacts(const CString& path, const CFileStatus& status, const MediaFileFacts& facts) {
    if (!facts.hasUnreadableStreams && std::ranges::all_of(facts.streams, IsKept)) {
        MediaFileFacts kept = facts;
        IndexStore::Save(NameOf(path, status), [&](CArchive& archive) { Serialize(archive, kept); });
    }
}
