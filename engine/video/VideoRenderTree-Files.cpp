// Which frames of a file make the picture of a moment.

#include "engine/exporting/ProxyManager.h"
#include "engine/foundation/MediaFileStreams.h"
#include "engine/foundation/PictureUtilities.h"
#include "engine/foundation/Rounding.h"
#include "engine/video/RenderServices.h"
#include "engine/video/VideoRenderContext.h"
#include "platform/raster/FilterKernel.h"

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
    if (kernel == CFilterKernel::None || std::fabs(step / ratio) > 0.9999) {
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
    if (!HasFrameToLocal()) {
        return nullptr;
    }
    CProxyManager::Stream file{fileName, stream};
    std::vector<CVideoStreamInfo> formats = GetFormats(m_context, file);
    if (formats.empty()) {
        return nullptr;
    }

    // What the user has said of the clip counts more than what its file says.
    CVideoStreamInfo info = formats.front();
    if (streamInfo) {
        info.GetDIBFormat().SetPixelAspectRatio(streamInfo->GetDIBFormat().GetPixelAspectRatio());
        info.SetFrameRate(streamInfo->GetFrameRate());
        info.SetInterlacingType(streamInfo->GetInterlacingType());
        info.SetRotation(streamInfo->GetRotation());
    }
    if (CProxyManager::Stream proxy;
        CProxyManager::Instance().LookUp(file, m_context.IsUsingProxies(), info.GetModifiedTime(), proxy)) {
        if (std::vector<CVideoStreamInfo> own = GetFormats(m_context, proxy); !own.empty()) {
            range = ToProxyTime(range, mediaTime, formats.front(), own.front());
            info = AsProxy(own.front(), formats.front(), info);
            formats = std::move(own);
            file = proxy;
        }
    }
    if (!m_context.m_quality.fieldRendering) {
        info.SetInterlacingType(Interlace_None);
    }
    info.GetDIBFormat().SetPixelAspectRatio(LookupPAR(info.GetDIBFormat().GetPixelAspectRatio()));

    CDouble128 place = GetFrameCentre();
    GetFrameToLocal().ApplyTo(place);
    double speed = GetFrameToLocal().GetScale();
    const CTimeXForm toFrames = info.GetScaleMedia2Std().GetInverse(); // from ticks
    if (!mediaTime) {
        speed *= toFrames.GetScale();
    }

    MediaSource source;
    source.fileName = file.path;
    source.stream = file.number;
    source.format = formats.front();
    source.tag = static_cast<std::uint32_t>(requestTag);
    source.forward = (speed > 0) != m_context.m_playsBackwards;
    Placement placement;
    auto sum = std::make_unique<CLinCombNode>();
    if (!GetSourcePlacement(info, placement, source.crop)) {
        return sum;
    }
    const auto add = [&](int field, DeInterlaceMethod method, double weight) {
        sum->AddInput(
            new CFileSourceNode(source, formats, info, field, method, m_context.m_quality.fieldShift, placement),
            weight);
    };
    range.SetRight(std::max(range.GetRight(), range.GetLeft() + CTDur(1)));

    if (info.IsStatic()) {
        add(WholeFrame, DeInterlace_None, 1);
        return sum;
    }
    if (info.IsVariableRate()) {
        range.SetRight(std::min(range.GetRight(), info.GetMediaEnd()));
        const auto length = static_cast<double>(range.Size().GetSamples());
        const double after = repeat ? Repeated(double(place), length) : double(place);
        source.frame = -1;
        source.time = std::clamp(CTPos(RoundHalfUp(after)) + CTDur(range.GetLeft()), CTPos(0),
                                 std::max(range.GetRight() - 1, CTPos(0)));
        add(WholeFrame, DeInterlace_None, 1);
        return sum;
    }

    // In frames, or in fields of an interlaced stream.
    double begin, length, position = double(place);
    std::int64_t first, last;
    if (mediaTime) {
        range.SetRight(std::min(range.GetRight(), info.GetMediaEnd()));
        first = range.GetLeft().GetSamples();
        last = range.GetRight().GetSamples();
        begin = static_cast<double>(first);
        length = static_cast<double>(last - first);
    } else {
        range.SetRight(std::min(range.GetRight(), CTPos(info.GetDuration())));
        const auto inFrames = [&](CTPos time) { return static_cast<double>(time.GetSamples()) * toFrames.GetScale(); };
        begin = inFrames(range.GetLeft());
        length = inFrames(range.GetRight()) - begin;
        first = RoundDown(begin + 1e-9);
        last = RoundUp(begin + length - 1e-9);
        position *= toFrames.GetScale();
    }
    // A file that has become shorter than its clip shows its last frame.
    const std::int64_t end = std::max<std::int64_t>(info.GetMediaEnd().GetSamples(), 1);
    first = std::min(first, end - 1);
    last = std::clamp(last, first + 1, end);

    const bool isInterlaced = info.GetInterlacingType() != Interlace_None;
    const int perFrame = isInterlaced ? 2 : 1;
    position = perFrame * (begin + (repeat ? Repeated(position, length) : position));
    const double rate = (streamInfo ? *streamInfo : info).GetFrameRate(), wanted = m_samplingRates.back();
    const double ratio = wanted > 0 && rate >= wanted ? rate / wanted : 1;
    const std::int32_t kernel = std::min(m_context.m_quality.frameBlendLimit, m_temporalResampling.back());
    const auto weights = GetFrameWeights(position + 1e-6, speed, kernel, perFrame * first, perFrame * last - 1, ratio);
    const DeInterlaceMethod method = static_cast<DeInterlaceMethod>(
        isInterlaced ? std::min<int>(m_context.m_quality.deInterlaceLimit, m_deInterlaceMethods.back())
                     : DeInterlace_None);
    source.inOrder = weights.size() == 1 && std::fabs(speed / ratio) <= 1;
    for (const FrameWeight& weight : weights) {
        source.frame = static_cast<int>(weight.frame / perFrame);
        const int field = !isInterlaced           ? WholeFrame
                          : weight.frame % 2 == 0 ? GetFirstField(info.GetInterlacingType())
                                                  : GetSecondField(info.GetInterlacingType());
        add(field, method, weight.weight);
    }
    return sum;
}

} // namespace OrvanAV
