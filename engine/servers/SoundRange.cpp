#include "engine/servers/SoundRange.h"

#include "engine/foundation/AudioUtils.h"
#include "engine/foundation/RefEvent.h"
#include "engine/foundation/RenderServices.h"
#include "engine/mining/Mine.h"

namespace OrvanAV {

constexpr DWORD Patience = 10'000;
constexpr std::uint32_t ReaderTag = 0x77617665; // a reader of its own: the film that plays must not jump

namespace {

struct Answer : CRefEvent {
    std::atomic<HRESULT> result = S_OK;
};

} // namespace

SoundStream FindSound(RenderServices& engine, const CString& path) {
    SoundStream sound;
    Kernel::CPtr<CMediaFileStreamsInfo> streams;
    if (engine.GetFileFormats(streams, path, 30'000)) {
        if (const CAudioStreamInfo* const info = streams->GetPrimaryAudio(&sound.index)) {
            sound.info = info->Clone();
        }
    }
    return sound;
}

CmdResult ReadSound(Kernel::CPtr<CAudioBuffer>& sound, RenderServices& engine, const CString& path,
                    const SoundStream& stream, const CTRange& samples, HANDLE exitEvent, ReadingOrder::Rank rank) {
    const auto length = static_cast<std::uint32_t>(samples.Size().GetSamples());
    sound = new CAudioBuffer;
    if (!sound->Create(length, stream.info->GetPCMFormat().GetChannelCount(), AudioSample_16i, AudioLayout_Interleaved,
                       true)) {
        return CmdFailed;
    }
    const Kernel::CPtr<Answer> answer(new Answer);
    const MineCallback receive = [](int, const CMineRequestTarget&, HRESULT result, void* context, CMineFeedback*) {
        const Kernel::CPtr<Answer> answer = Receive<Answer>(context);
        answer->result = result;
        answer->SetEvent();
    };
    int id = 0;
    engine.GetMine()->RequestAudioSamples({CAudioRequestTarget(path, stream.index, *stream.info, samples), receive,
                                           GiveTo(answer), true, ReaderTag, rank},
                                          id);
    const HANDLE events[] = {exitEvent, *answer};
    if (WaitForMultipleObjects(2, events, Patience) != WAIT_OBJECT_0 + 1) {
        engine.GetMine()->RevokeAudioRequest(id);
        return CmdNotReady;
    }
    if (answer->result == MineResult_Unreadable) { // not even what there is: it would be kept with a gap
        engine.GetMine()->RevokeAudioRequest(id);
        return CmdFailed;
    }
    std::vector<CContextPtr<CAudioFrame>> blocks;
    if (!engine.GetMine()->FetchAudioSamples(id, blocks)) {
        return answer->result == MineResult_NoSound ? CmdDone : CmdFailed;
    }
    for (const CContextPtr<CAudioFrame>& block : blocks) {
        const CTRange held = block->GetLogicalRange() & samples;
        if (!held.IsEmpty()) {
            const auto inBlock = (held.GetLeft() - block->GetLogicalRange().GetLeft()).GetSamples();
            CopyAudioBuffer(*sound, *block->GetBuffer(),
                            static_cast<std::uint32_t>((held.GetLeft() - samples.GetLeft()).GetSamples()),
                            static_cast<std::uint32_t>(held.Size().GetSamples()),
                            static_cast<std::uint32_t>(block->GetValidRange().GetLeft() + inBlock));
        }
    }
    return CmdDone;
}

} // namespace OrvanAV
