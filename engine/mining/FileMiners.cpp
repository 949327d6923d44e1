#include "engine/mining/FileMiners.h"

#include "engine/mining/FormatCache.h"
#include "engine/mining/MineAllocator.h"
#include "platform/media/ReadingOrder.h"
#include "platform/media/StillImage.h"

#include <optional>

namespace OrvanAV {
namespace {

HRESULT ToResult(MediaResult result, HRESULT nothing) {
    return result == MediaResult::Done           ? S_OK
           : result == MediaResult::NothingThere ? nothing
           : result == MediaResult::Unreadable   ? MineResult_Unreadable
           : result == MediaResult::NoMemory     ? E_OUTOFMEMORY
                                                 : E_FAIL;
}

Kernel::CPtr<CVideoFrame> MakeFrame(const CVideoStreamInfo& info, const CBitmapAllocator& allocator,
                                    const std::shared_ptr<const DecodedPicture>& picture) {
    const CDIBFormat& format = info.GetDIBFormat();
    const CSize size(format.GetWidth(), std::abs(format.GetHeight()));
    Kernel::CPtr<CBitmap> bitmap;
    if (!allocator.CreateBitmap(bitmap, size.cx, size.cy, format.GetPixelFormat(), false, format.IsTopDown())) {
        return nullptr;
    }
    bitmap->SetPicture(picture);
    const Kernel::CPtr<CVideoFrame> frame = new CVideoFrame;
    frame->SetBitmap(bitmap);
    frame->SetLogicalRect(CRect(CPoint(), size));
    frame->SetValidRect(CRect(CPoint(), size));
    frame->SetPixelAspectRatio(format.GetPixelAspectRatio());
    frame->SetFieldInfo(CFieldInfo(info.GetInterlacingType()));
    return frame;
}

} // namespace

// --- Readers ---------------------------------------------------------------------------------------------------------

StreamMiner::Reader::Reader(StreamMiner& miner, const CMineRequestTarget& target, int priority)
    : m_miner(miner), m_target(target), m_stream(ReaderPool::Get().Take(target, &miner, priority)) {
    if (m_stream) {
        m_miner.SetInterrupt(&m_stream->stop);
    } else {
        Open(priority);
    }
}

void StreamMiner::Reader::Open(int priority) {
    // Only here: while a file grows, what is open stays good.
    if (m_target.HasFileChanged()) {
        FormatCache::Get().Forget(m_target.GetFileName());
        m_miner.GetProvider().Forget(m_target.GetFileName());
        m_error = MineResult_FileChanged;
        return;
    }
    auto stream = std::make_unique<OpenStream>(priority);
    m_miner.SetInterrupt(&stream->stop);
    CString reason;
    if (m_target.GetType() == CMineRequestTarget::Audio) {
        stream->sound = SoundReader::Open(m_target.GetFileName(), m_target.GetStream(), stream->stop, reason,
                                          SoundReader::AsRecorded);
    } else {
        const auto& info = static_cast<const CVideoRequestTarget&>(m_target).GetStreamInfo();
        const int threads = ReaderPool::Get().CountThreads(priority, std::abs(info.GetDIBFormat().GetHeight()));
        stream->video = VideoReader::Open(m_target.GetFileName(), m_target.GetStream(), stream->stop, reason, threads,
                                          CMineAllocator::GetBuffer);
    }
    if (stream->sound || stream->video) {
        m_stream = std::move(stream);
        ReaderPool::Get().Add(*m_stream);
    } else {
        m_miner.SetInterrupt(nullptr);
        m_error = IsOfDrive(reason) ? MineResult_Unreadable : E_FAIL;
    }
}

StreamMiner::Reader::~Reader() {
    if (m_stream) {
        m_miner.SetInterrupt(nullptr);
        ReaderPool::Get().GiveBack(std::move(m_stream), m_target, &m_miner);
    }
}

// What is made beside the film, or written into a file, may be kept, and has to be exact.
bool StreamMiner::IsOnlyPlayed(const CBaseRequest& request) const {
    const bool isForTheMoment = request.GetPriority() > 0 || (request.GetTag() & AtAGlance) != 0;
    return isForTheMoment && !GetProvider().GetOptions().isExact;
}

// --- Pictures --------------------------------------------------------------------------------------------------------

// Who only looks does not wait until a long file has been read up to there.
bool VideoMiner::ReadByTime(OpenStream& stream, const CBaseRequest& request,
                            std::shared_ptr<const DecodedPicture>& picture) const {
    const auto& target = static_cast<const CVideoRequestTarget&>(request.GetTarget());
    if (!IsOnlyPlayed(request)) {
        return false;
    }
    PacketIndex& index = stream.video->GetIndex();
    const std::optional<std::int64_t> behind = target.IsRequestByTime()
                                                   ? index.GuessTimeAfter(target.GetTime().GetSeconds(), stream.stop)
                                                   : index.GuessTimeAfterFrame(target.GetFrame(), stream.stop);
    return behind && stream.video->ReadByTime(*behind, picture) == MediaResult::Done;
}

void VideoMiner::Mine(const MineRequestPtr& request) {
    const auto& target = static_cast<const CVideoRequestTarget&>(request->GetTarget());
    static const std::atomic<int> later = ReadingOrder::NotInSight;
    std::optional<ReadingOrder> rank;
    if (request->GetPriority() == ReadingOrder::Usual && (request->GetTag() & AtAGlance) == 0) {
        rank.emplace(later); // a small picture that is there already, roughly
    }
    HRESULT result = S_OK;
    std::shared_ptr<const DecodedPicture> picture;
    bool isGuessed = false;
    {
        const Reader reader(*this, target, request->GetPriority());
        result = reader.GetError();
        isGuessed = reader && ReadByTime(*reader, *request, picture);
        if (reader && !isGuessed) {
            PacketIndex& index = reader->video->GetIndex();
            const std::int64_t number = target.IsRequestByTime()
                                            ? index.PictureAt(target.GetTime().GetSeconds(), reader->stop)
                                            : index.PictureOfFrame(target.GetFrame(), reader->stop);
            result = ToResult(number < 0 ? index.GetEnd() : reader->video->Read(number, picture), MineResult_NoFrame);
        }
    }
    const Kernel::CPtr<CVideoFrame> frame = picture ? MakeFrame(target.GetStreamInfo(), m_allocator, picture) : nullptr;
    m_last = target.BaseClone();
    m_lastPriority = request->GetPriority();
    if (frame) {
        Deliver(request, isGuessed ? MineResult_Guessed : S_OK, frame.Get(), isGuessed ? 0 : picture->GetMemory());
    } else {
        Deliver(request, picture ? E_OUTOFMEMORY : result);
    }
}

bool VideoMiner::ReadAhead() {
    if (!m_last || ReaderPool::Get().IsMemoryShort()) {
        return false;
    }
    const Reader reader(*this, *m_last, m_lastPriority);
    return reader && reader->video->ReadAhead();
}

void StillMiner::Mine(const MineRequestPtr& request) {
    const auto& target = static_cast<const CVideoRequestTarget&>(request->GetTarget());
    if (!IsOnWorkingDrive(target.GetFileName())) { // first: nobody waits for a photo whose drive is silent
        return Deliver(request, MineResult_Unreadable);
    }
    const CDIBFormat& format = target.GetStreamInfo().GetDIBFormat();
    ReaderPool::PhotoTurn turn({format.GetWidth(), std::abs(format.GetHeight())}, request->GetPriority());
    while (!GetAbortFlag() && !turn.Begin()) {
        NoteProgress();
    }
    CString reason;
    const std::shared_ptr<const DecodedPicture> picture =
        ReadStillImage(target.GetFileName(), GetAbortFlag(), reason, CMineAllocator::GetBuffer);
    const Kernel::CPtr<CVideoFrame> frame = picture ? MakeFrame(target.GetStreamInfo(), m_allocator, picture) : nullptr;
    if (frame && frame->GetBitmap()->GetBits()) {
        frame->AddUse(); // the mine's: nobody else may change it in place
        Deliver(request, S_OK, frame.Get(), frame->GetBitmap()->GetByteCount());
    } else {
        Deliver(request, picture || IsOfMemory(reason) ? E_OUTOFMEMORY
                         : IsOfDrive(reason)           ? MineResult_Unreadable
                                                       : E_FAIL);
    }
}

// --- Sound -----------------------------------------------------------------------------------------------------------

void AudioMiner::Mine(const MineRequestPtr& request) {
    const auto& target = static_cast<const CAudioRequestTarget&>(request->GetTarget());
    const CTRange& range = target.GetRange();
    const auto count = static_cast<int>(range.Size().GetSamples());
    const Kernel::CPtr<CAudioBuffer> buffer = new CAudioBuffer;
    HRESULT result = S_OK;
    bool isGuessed = false;
    {
        const Reader reader(*this, target);
        result = reader.GetError();
        if (reader) {
            buffer->Create(static_cast<std::uint32_t>(count), reader->sound->GetChannelCount(),
                           reader->sound->GivesFloats() ? AudioSample_Float : AudioSample_16i, AudioLayout_Interleaved,
                           false);
            BYTE* const samples = buffer->GetInterleavedData();
            const std::int64_t first = range.GetLeft().GetSamples();
            isGuessed = samples && IsOnlyPlayed(*request) && reader->sound->GetIndex().IsFarFrom(first, reader->stop) &&
                        reader->sound->ReadByTime(first, count, samples) == MediaResult::Done;
            result = !samples    ? E_OUTOFMEMORY
                     : isGuessed ? S_OK
                                 : ToResult(reader->sound->Read(first, count, samples), MineResult_NoSound);
        }
    }
    if (FAILED(result)) {
        return Deliver(request, result);
    }
    const Kernel::CPtr<CAudioFrame> frame = new CAudioFrame;
    frame->SetBuffer(buffer);
    frame->SetValidRange({0, count});
    frame->SetLogicalRange(range);
    frame->SetSampleRate(target.GetStreamInfo().GetPCMFormat().GetSampleRate());
    frame->AddUse(); // as above
    Deliver(request, isGuessed ? MineResult_Guessed : S_OK, frame.Get(),
            isGuessed ? 0 : static_cast<std::size_t>(buffer->GetDataSize()));
}

} // namespace OrvanAV
