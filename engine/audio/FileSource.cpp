#include "engine/audio/FileSource.h"

#include "engine/mining/Mine.h"
#include "engine/video/Pipeline.h"

#include <optional>

namespace OrvanAV::Cmd::Audio {

IMPLEMENT_DYNCREATE(CFileSource, CAudioCmd)

void CFileSource::Serialize(CArchive& archive) {
    CAudioCmd::Serialize(archive);
    archive << m_fileName << std::int32_t{m_stream} << m_audible << m_toSource << m_source << m_repeat;
    archive.WriteObject(&m_info);
}

void CFileSource::FindPieces() {
    m_pieces.clear();
    const double speed = m_toSource.GetScale();
    const int reach = SoundResampler::GetReach(speed);
    const std::int64_t length = m_source.Size().GetSamples();
    // What lies between the last sample and the first of the next pass belongs to the nearer one.
    const CDouble128 early(m_repeat ? 0.5 : 0);
    CTRange rest = m_range & m_audible;
    while (!rest.IsEmpty() && length > 0) {
        CDouble128 after(rest.GetLeft().GetSamples()); // the start of the source
        m_toSource.ApplyTo(after);
        std::int64_t pass = 0;
        if (m_repeat) {
            const std::int64_t sample = (after + early).Floor();
            pass = sample / length - (sample % length < 0);
        }
        const CDouble128 inPass = after - CDouble128(pass * length);
        // How far it is to the end of this pass, or to its start when the sound runs backwards. A clip may be half a
        // sample of the film beside its place, and ends with a whole sample of its file.
        const double place = double(inPass + early), before = speed > 0 ? place : static_cast<double>(length) - place;
        const double slack = m_repeat ? 0 : 0.5 + 1 / std::fabs(speed);
        std::int64_t count = rest.Size().GetSamples();
        if (speed != 0) {
            if (const std::int64_t silent = RoundUp(-before / std::fabs(speed) - slack); !m_repeat && silent > 0) {
                rest.SetLeft(rest.GetLeft() + CTDur(std::min(silent, count)));
                continue;
            }
            const double left = static_cast<double>(length) - before;
            count = std::min(count, std::max<std::int64_t>(RoundUp(left / std::fabs(speed) + slack), m_repeat));
        }
        Piece piece;
        piece.output = CTRange(rest.GetLeft(), rest.GetLeft() + CTDur(count));
        piece.place = inPass + CDouble128(m_source.GetLeft().GetSamples());
        const std::int64_t begin = piece.place.Floor();
        const std::int64_t end = (piece.place + CDouble128(speed * static_cast<double>(count))).Floor();
        const CTRange needed(CTPos(std::min(begin, end) - reach), CTPos(std::max(begin, end) + reach + 1));
        // Around a clip the file goes on, and the filter needs to know how; a source that repeats has nothing around
        // it.
        const CTPos fileEnd = std::max(m_source.GetRight(), m_info.GetMediaEnd());
        piece.requested = needed & (m_repeat ? CTRange(m_source.GetLeft(), m_source.GetRight()) : CTRange(0, fileEnd));
        if (count > 0 && !piece.requested.IsEmpty()) {
            m_pieces.push_back(piece);
        }
        if (!m_repeat) {
            break;
        }
        rest.SetLeft(piece.output.GetRight());
    }
}

void CFileSource::Prefetch(const PrefetchDescriptor& descriptor, std::atomic<int>& pending, CHintsMap*) {
    FindPieces();
    for (Piece& piece : m_pieces) {
        ++pending;
        descriptor.context->AddRef(); // given back by the call back
        GetMine()->RequestAudioSamples({CAudioRequestTarget(m_fileName, m_stream, m_info, piece.requested),
                                        descriptor.callback, descriptor.context, descriptor.inOrder,
                                        descriptor.tag ? descriptor.tag : m_tag, descriptor.priority},
                                       piece.request);
    }
}

void CFileSource::CancelPrefetch() {
    for (Piece& piece : m_pieces) {
        if (const int request = std::exchange(piece.request, 0)) {
            GetMine()->RevokeAudioRequest(request);
        }
    }
}

bool CFileSource::OnRequestFailed(int requestId) {
    const auto piece = std::find_if(m_pieces.begin(), m_pieces.end(),
                                    [requestId](const Piece& candidate) { return candidate.request == requestId; });
    if (piece == m_pieces.end()) {
        return false;
    }
    GetMine()->RevokeAudioRequest(requestId); // what came of it
    m_pieces.erase(piece);                    // silence
    return true;
}

CmdResult CFileSource::Execute() {
    for (Piece& piece : m_pieces) {
        if (piece.request && !GetMine()->FetchAudioSamples(piece.request, piece.blocks)) {
            return CmdNotReady;
        }
        piece.request = 0;
    }
    return CAudioCmd::Execute();
}

Kernel::CPtr<CAudioFrame> CFileSource::Produce() {
    const Kernel::CPtr<CAudioFrame> output = CreateAudioFrame(m_range, m_channelCount);
    const double speed = m_toSource.GetScale();
    std::optional<SoundResampler> resampler;
    for (Piece& piece : m_pieces) {
        if (!output || piece.blocks.empty()) {
            continue;
        }
        const Kernel::CPtr<CAudioFrame> source = CreateAudioFrame(piece.requested, m_channelCount);
        for (const CContextPtr<CAudioFrame>& block : piece.blocks) {
            // A block says in samples of the stream what it holds.
            const CTRange held = block->GetLogicalRange() & piece.requested;
            if (source && !held.IsEmpty()) {
                CopyAudioBuffer(
                    *source->GetBuffer(), *block->GetBuffer(),
                    static_cast<std::uint32_t>((held.GetLeft() - piece.requested.GetLeft()).GetSamples()),
                    static_cast<std::uint32_t>(held.Size().GetSamples()),
                    static_cast<std::uint32_t>(block->GetValidRange().GetLeft() +
                                               (held.GetLeft() - block->GetLogicalRange().GetLeft()).GetSamples()));
            }
        }
        const auto first = static_cast<std::uint32_t>((piece.output.GetLeft() - m_range.GetLeft()).GetSamples());
        const auto count = static_cast<std::uint32_t>(piece.output.Size().GetSamples());
        if (!source) {
            return nullptr;
        }
        if (speed == 1 && std::fabs(piece.place.GetFraction()) < 1e-6) { // nothing to work out between samples
            const CTRange direct =
                piece.requested & CTRange(CTPos(piece.place.Round()), CTPos(piece.place.Round() + count));
            if (!direct.IsEmpty()) {
                CopyAudioBuffer(
                    *output->GetBuffer(), *source->GetBuffer(),
                    first + static_cast<std::uint32_t>(direct.GetLeft().GetSamples() - piece.place.Round()),
                    static_cast<std::uint32_t>(direct.Size().GetSamples()),
                    static_cast<std::uint32_t>((direct.GetLeft() - piece.requested.GetLeft()).GetSamples()));
            }
        } else {
            if (!resampler) {
                resampler.emplace(speed);
            }
            resampler->Resample(*output->GetBuffer(), first, count, piece.place, speed, *source->GetBuffer(),
                                piece.requested.GetLeft().GetSamples());
        }
    }
    return output;
}

} // namespace OrvanAV::Cmd::Audio
