// Which frames of a file make the picture of a moment.

#include "engine/foundation/MediaFileStreams.h"
#include "engine/foundation/PictureUtilities.h"
#include "engine/foundation/RenderServices.h"
#include "engine/foundation/Rounding.h"
#include "engine/mining/ProxyManager.h"
#include "engine/video/VideoRenderContext.h"
#include "platform/raster/FilterKernel.h"

#include <optional>

namespace OrvanAV {
namespace {

struct FrameWeight {
    std::int64_t frame;
    double weight;
};

// The frames of a stream that show a position together, from `first` to `last`. Step: of the source for one frame of
// the film. With a coarser ratio only every so many frames are used.
std::vector<FrameWeight> GetFrameWeights(double position, double step, std::int32_t kernel, std::int64_t first,
                                         std::int64_t last, double ratio) {
    std::vector<FrameWeight> weights;
    const auto add = [&](double frame, double weight) {
        const std::int64_t held = std::clamp(RoundHalfUp(frame), first, std::max(first, last));
        const auto known = std::find_if(weights.begin(), weights.end(),
                                        [held](const FrameWeight& other) { return other.frame == held; });
        if (known != weights.end()) {
            known->weight += weight;
        } else {
            weights.push_back({held, weight});
        }
    };
    // Of rates that nearly agree, as 29.97 and 30, each frame is shown as it is: it would be sharp and double by turns.
    constexpr double NearlyAgree = 0.998;
    if (kernel == CFilterKernel::None || std::fabs(step / ratio) > NearlyAgree) {
        add(std::floor(position / ratio) * ratio, 1);
        return weights;
    }
    const CFilterKernel filter(kernel);
    const double whole = std::floor(position / ratio);
    const double offset = position / ratio - whole - 0.5;
    const int count = static_cast<int>(std::ceil(filter.GetSupport()));
    const int begin = -(count / 2) + (count % 2 == 0 && offset > 0);
    for (int i = begin; i < begin + count; ++i) {
        add((whole + i) * ratio, filter.GetValue(i - offset));
    }
    std::erase_if(weights, [](const FrameWeight& weight) { return std::fabs(weight.weight) < 0.002; });
    double sum = 0;
    for (const FrameWeight& weight : weights) {
        sum += weight.weight;
    }
    for (FrameWeight& weight : weights) {
        weight.weight /= std::fabs(sum) > 1e-6 ? sum : 1;
    }
    return weights;
}

// Into a source that begins again at its end.
double Repeated(double position, double length) {
    return length > 0 ? position - std::floor(position / length) * length : 0;
}

} // namespace

// In which a stream can be read, the usual one first.
static std::vector<CVideoStreamInfo> GetFormats(const CRenderContext& context, const CProxyManager::Stream& file) {
    Kernel::CPtr<CMediaFileStreamsInfo> streams;
    const CVideoStreamInfoArray* const found =
        context.GetFileFormats(streams, file.path) ? streams->GetVideoStream(file.number) : nullptr;
    std::vector<CVideoStreamInfo> formats;
    for (int i = 0; found && i < found->GetFormatCount(); ++i) {
        if (const CVideoStreamInfo* const format = found->GetVideoFormat(i)) {
            formats.push_back(*format);
        }
    }
    return formats;
}

// A proxy's format, changed as the user has changed that of its source.
static CVideoStreamInfo AsProxy(CVideoStreamInfo proxy, const CVideoStreamInfo& source,
                                const CVideoStreamInfo& changed) {
    const auto aspectOf = [](const CVideoStreamInfo& info) { return info.GetDIBFormat().GetPixelAspectRatio(); };
    proxy.GetDIBFormat().SetPixelAspectRatio(aspectOf(proxy) * aspectOf(changed) / aspectOf(source));
    if (source.GetFrameRate() > 0) {
        proxy.SetFrameRate(proxy.GetFrameRate() * changed.GetFrameRate() / source.GetFrameRate());
    }
    proxy.SetRotation(changed.GetRotation());
    return proxy;
}

namespace {

// The stream that is read for a clip: its own, or that of a proxy.
struct ShownFile {
    CProxyManager::Stream stream;
    std::vector<CVideoStreamInfo> formats; // in which it can be read
    CVideoStreamInfo info;                 // as it is shown
    CTRange range;                         // the part that the clip may show, in the time of this stream; never empty
};

// `changed`: what the user has said of the clip, which counts more than what its file says. Or null.
std::optional<ShownFile> FindShownFile(const CVideoRenderContext& context, const CProxyManager::Stream& stream,
                                       const CTRange& range, bool mediaTime, const CVideoStreamInfo* changed) {
    ShownFile file{stream, GetFormats(context, stream), {}, range};
    if (file.formats.empty()) {
        return std::nullopt;
    }
    CVideoStreamInfo& info = file.info = file.formats.front();
    if (changed) {
        info.GetDIBFormat().SetPixelAspectRatio(changed->GetDIBFormat().GetPixelAspectRatio());
        info.SetFrameRate(changed->GetFrameRate());
        info.SetInterlacingType(changed->GetInterlacingType());
        info.SetRotation(changed->GetRotation());
    }
    // A proxy has no transparency: it would hide what lies below.
    const bool mayUseProxy = context.IsUsingProxies() && !IsDrawnWithAlpha(info.GetDIBFormat().GetPixelFormat());
    if (CProxyManager::Stream proxy;
        CProxyManager::Instance().LookUp(stream, mayUseProxy, info.GetModifiedTime(), proxy)) {
        if (std::vector<CVideoStreamInfo> own = GetFormats(context, proxy); !own.empty()) {
            file.range = ToProxyTime(range, mediaTime, file.formats.front(), own.front());
            info = AsProxy(own.front(), file.formats.front(), info);
            file.formats = std::move(own);
            file.stream = proxy;
        }
    }
    file.range.SetRight(std::max(file.range.GetRight(), file.range.GetLeft() + CTDur(1)));
    if (!context.m_quality.fieldRendering) {
        info.SetInterlacingType(Interlace_None);
    }
    info.GetDIBFormat().SetPixelAspectRatio(LookupPAR(info.GetDIBFormat().GetPixelAspectRatio()));
    return file;
}

// Where frames last differently long, they are found by their time.
CTPos FindTime(double place, CTRange range, bool repeat, const CVideoStreamInfo& info) {
    range.SetRight(std::min(range.GetRight(), info.GetMediaEnd()));
    const double after = repeat ? Repeated(place, static_cast<double>(range.Size().GetSamples())) : place;
    return std::clamp(CTPos(RoundHalfUp(after)) + CTDur(range.GetLeft()), CTPos(0),
                      std::max(range.GetRight() - 1, CTPos(0)));
}

// A part of a stream, in frames.
struct FramePart {
    double begin, length;
    std::int64_t first, end; // of the frames that there are
};

FramePart GetFramePart(CTRange range, bool mediaTime, const CVideoStreamInfo& info) {
    FramePart part;
    if (mediaTime) {
        range.SetRight(std::min(range.GetRight(), info.GetMediaEnd()));
        part.first = range.GetLeft().GetSamples();
        part.end = range.GetRight().GetSamples();
        part.begin = static_cast<double>(part.first);
        part.length = static_cast<double>(part.end - part.first);
    } else {
        range.SetRight(std::min(range.GetRight(), CTPos(info.GetDuration())));
        const double framesPerTick = info.GetScaleMedia2Std().GetInverse().GetScale();
        const auto inFrames = [=](CTPos time) { return static_cast<double>(time.GetSamples()) * framesPerTick; };
        part.begin = inFrames(range.GetLeft());
        part.length = inFrames(range.GetRight()) - part.begin;
        part.first = RoundDown(part.begin + 1e-9);
        part.end = RoundUp(part.begin + part.length - 1e-9);
    }
    // A file that has become shorter than its clip shows its last frame.
    const std::int64_t fileEnd = std::max<std::int64_t>(info.GetMediaEnd().GetSamples(), 1);
    part.first = std::min(part.first, fileEnd - 1);
    part.end = std::clamp(part.end, part.first + 1, fileEnd);
    return part;
}

} // namespace

void CVideoRenderTree::Compose(const CString& fileName, std::int32_t stream, CTPos sourceStart, CTPos sourceEnd,
                               bool repeat, const CVideoStreamInfo* streamInfo, std::int32_t requestTag,
                               bool mediaTime) {
    std::unique_ptr<CBlendNode> layer;
    bool swap = false;
    ForEachEffectTime([&](CTPos offset) {
        if (auto source = MakeFileSource(fileName, stream, CTRange(sourceStart, sourceEnd), repeat, streamInfo,
                                         requestTag, mediaTime)) {
            AddToLayer(layer, swap, offset, std::move(source));
        }
    });
    if (layer) {
        AddLayer(std::move(layer), true, swap);
    }
}

std::unique_ptr<CVideoNode> CVideoRenderTree::MakeFileSource(const CString& fileName, std::int32_t stream,
                                                             CTRange range, bool repeat,
                                                             const CVideoStreamInfo* streamInfo,
                                                             std::int32_t requestTag, bool mediaTime) const {
    const std::optional<ShownFile> file =
        HasFrameToLocal() ? FindShownFile(m_context, {fileName, stream}, range, mediaTime, streamInfo) : std::nullopt;
    if (!file) {
        return nullptr;
    }
    const CVideoStreamInfo& info = file->info;
    CDouble128 place = GetFrameCentre();
    GetFrameToLocal().ApplyTo(place);
    const double framesPerUnit = mediaTime ? 1 : info.GetScaleMedia2Std().GetInverse().GetScale();
    const double speed = GetFrameToLocal().GetScale() * framesPerUnit;

    MediaSource source;
    source.fileName = file->stream.path;
    source.stream = file->stream.number;
    source.format = file->formats.front();
    source.tag = static_cast<std::uint32_t>(requestTag);
    source.forward = (speed > 0) != m_context.m_playsBackwards;
    Placement placement;
    auto sum = std::make_unique<CLinCombNode>();
    if (!GetSourcePlacement(info, placement, source.crop)) {
        return sum;
    }
    const auto add = [&](Field field, DeInterlaceMethod method, double weight) {
        sum->AddInput(
            new CFileSourceNode(source, file->formats, info, field, method, m_context.m_quality.fieldShift, placement),
            weight);
    };
    if (info.IsStatic()) {
        add(WholeFrame, DeInterlace_None, 1);
        return sum;
    }
    if (info.IsVariableRate()) {
        source.frame = -1;
        source.time = FindTime(double(place), file->range, repeat, info);
        add(WholeFrame, DeInterlace_None, 1);
        return sum;
    }

    // In frames, or in fields of an interlaced stream.
    const FramePart part = GetFramePart(file->range, mediaTime, info);
    const bool isInterlaced = info.GetInterlacingType() != Interlace_None;
    const int perFrame = isInterlaced ? 2 : 1;
    const double inPart = double(place) * framesPerUnit;
    const double position = perFrame * (part.begin + (repeat ? Repeated(inPart, part.length) : inPart));
    const double rate = (streamInfo ? *streamInfo : info).GetFrameRate(), wanted = m_samplingRates.back();
    const double ratio = wanted > 0 && rate >= wanted ? rate / wanted : 1;
    const std::int32_t kernel = std::min(m_context.m_quality.frameBlendLimit, m_temporalResampling.back());
    const auto weights =
        GetFrameWeights(position + 1e-6, speed, kernel, perFrame * part.first, perFrame * part.end - 1, ratio);
    const DeInterlaceMethod method = static_cast<DeInterlaceMethod>(
        isInterlaced ? std::min<int>(m_context.m_quality.deInterlaceLimit, m_deInterlaceMethods.back())
                     : DeInterlace_None);
    source.inOrder = weights.size() == 1 && std::fabs(speed / ratio) <= 1;
    for (const FrameWeight& weight : weights) {
        source.frame = static_cast<int>(weight.frame / perFrame);
        const Field field = !isInterlaced           ? WholeFrame
                            : weight.frame % 2 == 0 ? GetFirstField(info.GetInterlacingType())
                                                    : GetSecondField(info.GetInterlacingType());
        add(field, method, weight.weight);
    }
    return sum;
}

} // namespace OrvanAV
