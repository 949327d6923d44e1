#include "engine/servers/PosterOrder.h"

#include "engine/description/Recorders.h"
#include "engine/foundation/RenderServices.h"
#include "engine/mining/LateFiles.h"
#include "engine/mining/Mine.h"
#include "engine/mining/Miner.h"
#include "platform/base/Messages.h"
#include "platform/common/FileName.h"
#include "platform/common/HashArchive.h"
#include "platform/common/KnownFiles.h"

#include <algorithm>
#include <cmath>

namespace OrvanAV {

// Posters have readers of their own, so that they do not make the film that plays jump.
constexpr std::uint32_t ReaderTag = 0x706F7374;

static std::uint32_t HashFilm(const Rec::CRecList& film, const CVideoStreamInfo& stream, const PosterFormat& format) {
    CArchive* const archive = OCHashArchiveOpen();
    *archive << film.GetHash();
    CVideoStreamInfo(stream).Serialize(*archive);
    *archive << BYTE(format.usesPixelAspect) << BYTE(format.useProxies);
    *archive << format.clip.left << format.clip.top << format.clip.right << format.clip.bottom;
    return OCHashArchiveClose(archive);
}

// A file that has changed has another hash.
static std::uint32_t HashFile(const CString& path, const CVideoStreamInfo* stream, const PosterFormat& format) {
    const CString name = OCFileName::ToUNC(path);
    std::uint32_t hash = OCCRC32::DataCRC32(name.GetString(), static_cast<std::size_t>(name.GetLength()) * 2);
    const auto add = [&](auto value) { hash = OCCRC32::DataCRC32(&value, sizeof(value), hash); };
    add(format.box.cx);
    add(format.box.cy);
    add(BYTE(format.usesPixelAspect));
    add(BYTE(format.useProxies));
    if (stream) {
        add(stream->GetRotation());
    }
    if (const KnownFiles::Answer file = KnownFiles::Recall(path); file.state == KnownFiles::There) {
        add(file.status.m_mtime.dwHighDateTime);
        add(file.status.m_mtime.dwLowDateTime);
        add(file.status.m_size);
    }
    return hash;
}

CPosterOrder::CPosterOrder(RenderServices& engine, std::uint32_t source, const PosterFormat& format)
    : m_engine(engine), m_format(format), m_key{source, format.time, format.box}, m_lastActivity(GetTickCount()) {}

CPosterOrder::CPosterOrder(RenderServices& engine, Rec::CRecList* film, const CVideoStreamInfo& stream,
                           const PosterFormat& format)
    : CPosterOrder(engine, HashFilm(*film, stream, format), format) {
    m_film = film;
    m_stream = stream;
}

CPosterOrder::~CPosterOrder() {
    ReleasePipeline();
}

CPosterKey CPosterOrder::GetCacheKey(const CVideoFrame* frame) const {
    CPosterKey key = m_key;
    if (frame && m_format.clip.IsRectEmpty()) {
        key.size = frame->GetLogicalRect().Size();
    }
    return key;
}

template<class Record>
static void Send(UINT message, Record record, const std::vector<CPosterOrder::Waiter>& waiters) {
    for (const CPosterOrder::Waiter& waiter : waiters) {
        record.id = waiter.id;
        SendMessage(waiter.client.window, message, reinterpret_cast<WPARAM>(&record), waiter.client.parameter);
    }
}

void CPosterOrder::Notify(const std::vector<Waiter>& waiters, bool hasFrame) const {
    Send(PosterReady, POSTERNOTIFY{hasFrame, m_key.source, -1, m_key.time, m_key.size}, waiters);
}

bool CPosterOrder::IsReady() const {
    return m_isResting ? GetTickCount() - m_lastActivity >= m_rest : !m_pipeline || m_pipeline->IsWoken();
}

CmdResult CPosterOrder::Render(Kernel::CPtr<CVideoFrame>& frame) {
    m_lastActivity = GetTickCount();
    m_isResting = false;
    if (!m_pipeline) {
        if (const CmdResult known = Prepare(); known != CmdDone) {
            return known;
        }
        StartPipeline();
    }
    const CmdResult result = m_pipeline->Pull();
    if (result == CmdNotReady) {
        return result;
    }
    m_lacksFile = m_pipeline->LacksSource();
    const bool waitsForFile = m_lacksFile && LateFiles::IsAnyBeingRead(); // its turn comes
    if (waitsForFile || (m_lacksFile && m_trialsLeft > 0)) {
        m_trialsLeft -= !waitsForFile;
        m_rest = waitsForFile ? 1'000 : 5'000;
        m_isResting = true;
        ReleasePipeline();
        return CmdNotReady;
    }
    if (result == CmdDone) {
        frame = m_pipeline->GetOutputFrame();
    }
    ReleasePipeline();
    return result == CmdDone && m_pass.exchange(1) == 0 ? CmdNotReady : result;
}

void CPosterOrder::ReleasePipeline() {
    if (m_pipeline) {
        m_pipeline->Stop();
        m_pipeline = nullptr;
        m_hasPipeline = false;
    }
}

void CPosterOrder::StartPipeline() {
    const CDIBFormat& picture = m_stream.GetDIBFormat();
    const double width = m_format.usesPixelAspect ? picture.GetSquareWidth() : picture.GetWidth();
    const double scale = std::min(m_format.box.cy / double(picture.GetHeight()), m_format.box.cx / width);
    const auto pixels = [](double size) { return std::max(static_cast<int>(std::floor(size + 0.5)), 1); };
    const CSize size(pixels(scale * width), pixels(scale * picture.GetHeight()));

    CVideoPipeline::FrameSettings settings;
    settings.frameToTimeline = m_stream.GetScaleMedia2Std();
    settings.format = m_stream;
    settings.options.useResultCache = false;
    settings.outputFlags = CVideoPipeline::Output_AnyOpaque |
                           (IsDrawnWithAlpha(picture.GetPixelFormat()) ? CVideoPipeline::Output_Alpha : 0);
    settings.outputTransform = O2DLtScale(double(size.cx) / picture.GetWidth(), double(size.cy) / picture.GetHeight());
    settings.outputRect = CRect({}, size);
    if (!m_format.clip.IsRectEmpty()) {
        settings.outputRect &= m_format.clip;
    }
    CAVQuality quality;
    InitQuality(quality, m_pass == 0 ? 0 : 5);
    settings.quality = quality.video;
    settings.quality.useProxies = m_format.useProxies;

    m_pipeline = new CVideoPipeline(m_engine, nullptr);
    m_hasPipeline = true;
    m_pipeline->BuildNodeTree(m_format.time.GetSamples(), *m_film, settings);
    m_pipeline->Build(true, false);
    m_pipeline->Start(*m_wakeEvent, false, 0, (ReaderTag + m_format.reader) | (m_pass == 0 ? AtAGlance : 0));
}

// --- Files -----------------------------------------------------------------------------------------------------------
CFilePosterOrder::CFilePosterOrder(RenderServices& engine, const CString& path, const CVideoStreamInfo* stream,
                                   const PosterFormat& format)
    : CPosterOrder(engine, HashFile(path, stream, format), format), m_path(path),
      m_callersStream(stream ? stream->Clone() : nullptr) {}

CFilePosterOrder::~CFilePosterOrder() {
    if (m_request) {
        m_engine.GetMine()->RevokeFormatRequest(m_request);
    }
}

void CFilePosterOrder::Notify(const std::vector<Waiter>& waiters, bool hasFrame) const {
    Send(FilePosterReady, FILEPOSTERNOTIFY{{hasFrame, GetKey().source, -1, GetKey().time, GetKey().size}, m_path},
         waiters);
}

bool CFilePosterOrder::IsReady() const {
    return m_film ? CPosterOrder::IsReady() : !m_request || m_answer->isThere;
}

CmdResult CFilePosterOrder::Prepare() {
    if (m_film) {
        return CmdDone;
    }
    if (!m_request) {
        m_answer->wakeEvent = m_wakeEvent;
        const MineCallback receive = [](int, const CMineRequestTarget&, HRESULT, void* context, CMineFeedback*) {
            const Kernel::CPtr<Answer> answer = Receive<Answer>(context);
            answer->isThere = true;
            answer->wakeEvent->SetEvent();
        };
        m_engine.GetMine()->RequestFormats({CFormatRequestTarget(m_path), receive, GiveTo(m_answer)}, m_request);
    }
    if (!m_answer->isThere) {
        return CmdNotReady;
    }
    const Kernel::CPtr<CMediaFileStreamsInfo> streams = m_engine.GetMine()->FetchFormats(m_request);
    int index = -1;
    const CVideoStreamInfo* const video = streams ? streams->GetPrimaryVideo(&index) : nullptr;
    if (!video) {
        return CmdFailed;
    }
    Describe(*video, index);
    return CmdDone;
}

// A film with one frame's shape: that of the file, upright and in square pixels.
void CFilePosterOrder::Describe(const CVideoStreamInfo& stream, int index) {
    const CVideoStreamInfo& shown = m_callersStream ? *m_callersStream : stream;
    m_stream = stream;
    CSize size = stream.GetDIBFormat().GetSquarePixelSize();
    if (shown.GetRotation() % 2 != 0) {
        std::swap(size.cx, size.cy);
    }
    m_stream.GetDIBFormat().SetFrameSize(size);
    m_stream.GetDIBFormat().SetPixelAspectRatio(1);
    m_stream.SetInterlacingType(Interlace_None);

    Rec::AV::Video::CRecTree film;
    film.PushTimelineTransform(stream.GetScaleMedia2Std());
    film.PushSizeMode(SizeMode_Stretch);
    film.PushSpatialResampling(ResampleOption::CubicSinc);
    film.Compose(m_path, index, 0, std::numeric_limits<std::int64_t>::max(), false, m_callersStream.get(), 0, true);
    film.PopSpatialResampling();
    film.PopSizeMode();
    film.PopTimelineTransform();
    m_film = film.GetRecList();
}

} // namespace OrvanAV
