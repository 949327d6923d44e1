#include "engine/video/VideoHash.h"

#include "engine/effects/SourceParams.h"
#include "engine/foundation/PictureUtilities.h"
#include "engine/parameters/CropParams.h"
#include "engine/parameters/MotionParams.h"
#include "engine/text/AnimatorParams.h"
#include "engine/transitions/CompositorParams.h"
#include "platform/raster/FilterKernel.h"

#include <algorithm>
#include <cmath>

namespace OrvanAV {

// --- Everything that shows -----------------------------------------------------------------------------------------
void CVideoHash::CollectKeyTimes(std::set<CTPos>& times) const {
    const auto collect = [&](const auto& list) {
        for (const auto& envelope : list) {
            OrvanAV::CollectKeyTimes(envelope, times);
        }
    };
    const auto collectEntries = [&](const auto& entries) {
        for (const auto& entry : entries) {
            OrvanAV::CollectKeyTimes(entry.params, times);
            times.insert({entry.range.GetLeft(), entry.range.GetRight()});
        }
    };
    CRenderHash::CollectKeyTimes(times);
    if (m_state.effects) {
        m_state.effects->CollectKeyTimes(times);
    }
    OrvanAV::CollectKeyTimes(m_state.crop, times);
    collect(m_state.opacities);
    collect(m_state.motions);
    collectEntries(m_state.compositors);
    collectEntries(m_state.animators);
    times.insert({GetClip().GetLeft(), GetClip().GetRight()});
}

void CVideoHash::CountOperations(const CTRange& range, int& count) const {
    const auto isLive = [&](const auto& entry) { return entry.IsLive(range); };
    count += m_state.effects ? m_state.effects->CountEffects() : 0;
    count += static_cast<int>(std::count_if(m_state.compositors.begin(), m_state.compositors.end(), isLive));
    count += static_cast<int>(std::count_if(m_state.animators.begin(), m_state.animators.end(), isLive));
    CRenderHash::CountOperations(range, count);
}

template<class P>
void CVideoHash::HashEntries(CArchive& archive, const std::vector<Entry<P>>& entries, const HashSegment& segment) {
    for (const Entry<P>& entry : entries) {
        if (entry.IsLive(segment.range)) {
            OrvanAV::Hash(archive, entry.params, segment);
            archive << segment.FromOrigin(entry.range.GetLeft()) << segment.FromOrigin(entry.range.GetRight())
                    << static_cast<std::int32_t>(entry.curve) << entry.reverse;
            O2DLtScale(entry.scale).Serialize(archive);
        }
    }
    archive << false; // no more: as an envelope that is missing
}

// Some effects use frames of other times. Their hash covers all that is shown in that time, with its start and end.
void CVideoHash::Hash(CArchive& archive, const HashSegment& segment) const {
    HashSegment wide = segment;
    archive << (m_state.effects != nullptr);
    if (m_state.effects) {
        m_state.effects->Widen(wide.range);
        wide.isWidened |= wide.range != segment.range;
        m_state.effects->Hash(archive, wide);
    }
    if (wide.isWidened) {
        const CTRange::Interval seen = GetClip() & wide.range;
        archive << wide.FromOrigin(seen.GetLeft()) << wide.FromOrigin(seen.GetRight());
    }
    archive << static_cast<std::int32_t>(m_state.mode);
    OrvanAV::Hash(archive, m_state.crop, wide);
    archive << static_cast<std::int32_t>(m_state.opacities.size());
    for (const auto& opacity : m_state.opacities) {
        OrvanAV::Hash(archive, opacity, wide);
    }
    archive << static_cast<std::int32_t>(m_state.motions.size());
    for (const auto& motion : m_state.motions) {
        OrvanAV::Hash(archive, motion, wide);
    }
    HashEntries(archive, m_state.compositors, wide);
    HashEntries(archive, m_state.animators, wide);
    CRenderHash::Hash(archive, wide);
}

// --- One file and nothing else -------------------------------------------------------------------------------------
template<class P, class F>
static bool IsNeutral(const HashEnvelope<P*>& envelope, const CTRange& range, F isNeutral) {
    P* value = nullptr;
    const bool isConstant = !envelope || envelope->IsConstantOver(range, value);
    const Kernel::CPtr<P> held(value);
    return isConstant && (!held || isNeutral(*held));
}

bool CVideoHash::LeavesPictureAlone(const CTRange& range) const {
    const auto isFull = [&](const HashEnvelope<double>& opacity) {
        double value = 1;
        return !opacity || (opacity->IsConstantOver(range, value) && std::fabs(value - 1) <= 1e-6);
    };
    const auto isStill = [&](const HashEnvelope<CMotionParams*>& motion) {
        return IsNeutral(motion, range, [](const CMotionParams& params) { return params == CMotionParams(); });
    };
    const auto isAutomatic = [](const CCropParams& params) { return params.GetMode() == CCropParams::CropAuto; };
    const auto isLive = [&](const auto& entry) { return entry.IsLive(range); };
    return (!m_state.effects || m_state.effects->CountEffects() == 0) && m_state.mode == LayerBlend_Normal &&
           IsNeutral(m_state.crop, range, isAutomatic) &&
           std::all_of(m_state.opacities.begin(), m_state.opacities.end(), isFull) &&
           std::all_of(m_state.motions.begin(), m_state.motions.end(), isStill) &&
           std::none_of(m_state.compositors.begin(), m_state.compositors.end(), isLive) &&
           std::none_of(m_state.animators.begin(), m_state.animators.end(), isLive);
}

bool CVideoHash::GetSingleSource(const CTRange& range, SingleSourceInfo& info) const {
    return CRenderHash::GetSingleSource(range, info) && (info.path.IsEmpty() || LeavesPictureAlone(range));
}

// --- Files ---------------------------------------------------------------------------------------------------------
void CVideoHashFileSource::CountOperations(const CTRange& range, int& count) const {
    ++count;
    CVideoHash::CountOperations(range, count);
}

bool CVideoHashFileSource::FindOrigin(const CTRange&, CTPos& origin) const {
    origin = m_file.GetOrigin(GetTimes());
    return true;
}

void CVideoHashFileSource::Hash(CArchive& archive, const HashSegment& segment) const {
    CVideoHash::Hash(archive, segment);
    m_file.Hash(archive, segment, GetTimes(), m_blendReach);
    archive << m_samplingRate;
    for (const std::int32_t setting : m_settings) {
        archive << setting;
    }
}

bool CVideoHashFileSource::GetSingleSource(const CTRange& range, SingleSourceInfo& info) const {
    const auto* const stream = static_cast<const CVideoStreamInfo*>(m_file.streamInfo.get());
    return stream && std::fabs(m_samplingRate - stream->GetFrameRate()) <= 1e-6 &&
           m_file.DescribeAsSingle(info, GetTimes()) && CVideoHash::GetSingleSource(range, info);
}

// --- Made pictures -------------------------------------------------------------------------------------------------
void CVideoHashProcSource::CollectKeyTimes(std::set<CTPos>& times) const {
    OrvanAV::CollectKeyTimes(m_params, times);
    CVideoHash::CollectKeyTimes(times);
}

void CVideoHashProcSource::CountOperations(const CTRange& range, int& count) const {
    const Kernel::CPtr<CSourceParams> params(m_params ? m_params->Evaluate(range.GetLeft()) : nullptr);
    count += params && params->IsText() ? 2 : 1;
    CVideoHash::CountOperations(range, count);
}

bool CVideoHashProcSource::FindOrigin(const CTRange&, CTPos& origin) const {
    origin = m_params && m_params->GetKeyCount() > 0 ? m_params->GetKeyTime(0)
                                                     : GetTimes().GetTransform().ApplyTo(CTPos(0), Round_Nearest);
    return true;
}

void CVideoHashProcSource::Hash(CArchive& archive, const HashSegment& segment) const {
    CVideoHash::Hash(archive, segment);
    OrvanAV::Hash(archive, m_params, segment);
    O2DLtScale(m_scale).Serialize(archive);
    const Kernel::CPtr<CSourceParams> params(m_params ? m_params->Evaluate(segment.range.GetLeft()) : nullptr);
    if (params && Kernel::CPtr<CParams>(params->TweenAbsolute(CTPos(0)))) { // it shows the time of its clip
        archive << GetTimes().GetTransform().GetScale();
    }
}

// --- Composites ----------------------------------------------------------------------------------------------------
void CVideoHashComposite::Hash(CArchive& archive, const HashSegment& segment) const {
    CVideoHash::Hash(archive, segment);
    archive << m_isSource << static_cast<std::int32_t>(m_scroll);
    if (m_scroll != Scroll_None) { // how fast it moves depends on how long it shows
        archive << segment.FromOrigin(GetClip().GetLeft()) << segment.FromOrigin(GetClip().GetRight());
    }
}

bool CVideoHashComposite::GetSingleSource(const CTRange& range, SingleSourceInfo& info) const {
    return CVideoHash::GetSingleSource(range, info) &&
           (info.path.IsEmpty() || (!m_isSource && m_scroll == Scroll_None));
}

template<class T>
T* CVideoHashComposite::Adopt(std::unique_ptr<T> child) {
    T* const adopted = child.get();
    adopted->m_state = m_current;
    adopted->m_state.mode = m_modes.back();
    adopted->m_state.crop = m_crops.back();
    adopted->m_state.effects = m_effects.back();
    AddChild(std::move(child));
    return adopted;
}

CVideoRenderUser* CVideoHashComposite::Begin(bool isSource) {
    CVideoHashComposite* const child = Adopt(std::make_unique<CVideoHashComposite>(m_output, isSource));
    child->m_scales = {m_scales.back()};
    child->m_scroll = m_scrollDirections.back();
    return child;
}

CVideoRenderUser* CVideoHashComposite::BeginComposite(const CRect*) {
    return Begin(false);
}

CVideoRenderUser* CVideoHashComposite::BeginCompositeSource(const CRect*) {
    return Begin(true);
}

// Frames that last longer than those of the film are blended with their neighbours: two on each side at most.
CTDur CVideoHashComposite::GetBlendReach(const CVideoStreamInfo& stream, bool mediaTime) const {
    const double rate = stream.GetFrameRate(), wanted = m_samplingRates.back();
    const double frame = std::fabs(GetTimes().GetTransform().GetScale()) * (mediaTime ? 1 : GetScaleToStandard(rate)) *
                         (wanted > 0 && rate > wanted ? rate / wanted : 1);
    const bool isBlended = m_temporalResamplings.back() != CFilterKernel::None &&
                           frame > 1.0001 * GetScaleToStandard(m_output.GetFrameRate());
    return isBlended ? static_cast<std::int64_t>(2 * frame) : 0;
}

void CVideoHashComposite::Compose(const CString& fileName, std::int32_t stream, CTPos sourceStart, CTPos sourceEnd,
                                  bool repeat, const CVideoStreamInfo* streamInfo, std::int32_t, bool mediaTime) {
    auto source = std::make_unique<CVideoHashFileSource>();
    source->m_file = {
        fileName, stream, CTRange(sourceStart, sourceEnd), repeat, streamInfo ? streamInfo->Clone() : nullptr,
        mediaTime};
    source->m_samplingRate = m_samplingRates.back();
    source->m_settings[0] = m_sizeModes.back();
    source->m_settings[1] = m_spatialResamplings.back();
    source->m_settings[2] = m_temporalResamplings.back();
    source->m_settings[3] = m_deInterlaceMethods.back();
    source->m_blendReach = GetBlendReach(streamInfo ? *streamInfo : m_output, mediaTime);
    Adopt(std::move(source));
}

void CVideoHashComposite::ComposeProcedural(const CEnvelope<CSourceParams*>* params, Kernel::CRefCount*) {
    auto source = std::make_unique<CVideoHashProcSource>();
    source->m_params = Retimed(params, GetTimes().GetTransform());
    source->m_scale = m_scales.back();
    Adopt(std::move(source));
}

// --- State ---------------------------------------------------------------------------------------------------------
void CVideoHashComposite::PushOpacity(double opacity) {
    m_current.opacities.push_back(std::make_shared<CConstEnvelope<double>>(opacity));
}

void CVideoHashComposite::PushOpacityEnvelope(const CEnvelope<double>* envelope) {
    m_current.opacities.push_back(Retimed(envelope, GetTimes().GetTransform()));
}

void CVideoHashComposite::PushCropEnvelope(const CEnvelope<CCropParams*>* envelope) {
    m_crops.push_back(Retimed(envelope, GetTimes().GetTransform()));
}

void CVideoHashComposite::PushMotionEnvelope(const CEnvelope<CMotionParams*>* envelope) {
    m_current.motions.push_back(Retimed(envelope, GetTimes().GetTransform()));
}

template<class P>
CVideoHash::Entry<P> CVideoHashComposite::MakeEntry(const CEnvelope<P*>* params, const CTRange* range,
                                                    KeyInterpolation curve, bool reverse) const {
    CTRange onTimeline = GetClip();
    if (range) {
        onTimeline = *range;
        GetTimes().GetTransform().ApplyTo(onTimeline, Round_Nearest);
    }
    return {Retimed(params, GetTimes().GetTransform()), onTimeline, curve, reverse, m_scales.back()};
}

void CVideoHashComposite::PushCompositor(const CEnvelope<CCompositorParams*>* params, const CTRange* range,
                                         KeyInterpolation curve, bool reverse, Kernel::CRefCount*) {
    m_current.compositors.push_back(MakeEntry(params, range, curve, reverse));
}

void CVideoHashComposite::PushAnimator(const CEnvelope<CAnimatorParams*>* params, const CTRange* range,
                                       KeyInterpolation curve, bool reverse) {
    m_current.animators.push_back(MakeEntry(params, range, curve, reverse));
}

void CVideoHashComposite::PushParamsBaseFormat(const CDIBFormat& format) {
    PushSpatialScale(GetScaleForVideoFormat(format, m_output.GetDIBFormat()));
}

CVideoEffectUser* CVideoHashComposite::CreateEffectsComposite() {
    m_described.push_back(
        std::make_shared<CEffectHashGroup>(m_output.GetDIBFormat(), m_output.GetFrameRate(), m_scales.back()));
    return m_described.back().get();
}

void CVideoHashComposite::ReleaseEffectsComposite(CVideoEffectUser* effects) {
    std::erase_if(m_described, [=](const auto& group) { return group.get() == effects; });
}

void CVideoHashComposite::PushEffects(CVideoEffectUser* effects) {
    const auto found =
        std::find_if(m_described.begin(), m_described.end(), [=](const auto& group) { return group.get() == effects; });
    m_effects.push_back(found == m_described.end() ? nullptr : *found);
    if (m_effects.back()) {
        m_effects.back()->TransformTimes(GetTimes().GetTransform());
    }
}

} // namespace OrvanAV
