#pragma once

#include "engine/foundation/StreamInfo.h"
#include "engine/video/EffectHash.h"

namespace OrvanAV {

// Something that shows, with all that is done to its picture.
class CVideoHash : public CRenderHash {
public:
    void CollectKeyTimes(std::set<CTPos>& times) const override;
    void CountOperations(const CTRange& range, int& count) const override;
    bool GetSingleSource(const CTRange& range, SingleSourceInfo& info) const override;

protected:
    void Hash(CArchive& archive, const HashSegment& segment) const override;

private:
    friend class CVideoHashComposite;

    // A transition, or an animation of text. Times are on the timeline.
    template<class P>
    struct Entry {
        HashEnvelope<P*> params;
        CTRange range;
        KeyInterpolation curve;
        bool reverse;
        O2DLtScale scale;

        bool IsLive(const CTRange& other) const { return params && range.Overlaps(other); }
    };
    struct State {
        std::shared_ptr<const CEffectHashGroup> effects; // null: none
        LayerBlend mode = LayerBlend_Normal;
        HashEnvelope<CCropParams*> crop;
        std::vector<HashEnvelope<double>> opacities;
        std::vector<HashEnvelope<CMotionParams*>> motions;
        std::vector<Entry<CCompositorParams>> compositors;
        std::vector<Entry<CAnimatorParams>> animators; // of made pictures only
    };
    template<class P>
    static void HashEntries(CArchive& archive, const std::vector<Entry<P>>& entries, const HashSegment& segment);
    bool LeavesPictureAlone(const CTRange& range) const;

    State m_state;
};

class CVideoHashFileSource : public CVideoHash {
public:
    void CountOperations(const CTRange& range, int& count) const override;
    void CollectFiles(const CTRange&, std::set<CString>& files) const override { files.insert(m_file.name); }
    bool GetSingleSource(const CTRange& range, SingleSourceInfo& info) const override;

protected:
    bool FindOrigin(const CTRange& range, CTPos& origin) const override;
    void Hash(CArchive& archive, const HashSegment& segment) const override;

private:
    friend class CVideoHashComposite;

    HashedFile m_file;
    double m_samplingRate = 0;
    std::int32_t m_settings[4]; // size mode, the two resamplings, de-interlacing
    CTDur m_blendReach;         // on the timeline
};

class CVideoHashProcSource : public CVideoHash {
public:
    void CollectKeyTimes(std::set<CTPos>& times) const override;
    void CountOperations(const CTRange& range, int& count) const override;
    bool GetSingleSource(const CTRange&, SingleSourceInfo&) const override { return false; }

protected:
    bool FindOrigin(const CTRange& range, CTPos& origin) const override;
    void Hash(CArchive& archive, const HashSegment& segment) const override;

private:
    friend class CVideoHashComposite;

    HashEnvelope<CSourceParams*> m_params; // may be null
    O2DLtScale m_scale;
};

// The root stands for the whole description: make it, replay the description onto it, ask.
class CVideoHashComposite : public CVideoHash, public CVideoRenderUser {
public:
    explicit CVideoHashComposite(const CVideoStreamInfo& output, bool isSource = false)
        : m_output(output), m_isSource(isSource) {}

    bool GetSingleSource(const CTRange& range, SingleSourceInfo& info) const override;

    CVideoRenderUser* BeginComposite(const CRect* bounds) override;
    void EndComposite() override {}
    void Compose(const CString& fileName, std::int32_t stream, CTPos sourceStart, CTPos sourceEnd, bool repeat,
                 const CVideoStreamInfo* streamInfo, std::int32_t requestTag, bool mediaTime) override;
    void ComposeProcedural(const CEnvelope<CSourceParams*>* params, Kernel::CRefCount* op) override;
    CVideoRenderUser* BeginCompositeSource(const CRect* bounds) override;
    void EndCompositeSource() override {}

    void PushSamplingRate(double rate) override { m_samplingRates.push_back(rate); }
    void PopSamplingRate() override { m_samplingRates.pop_back(); }
    void PushTemporalResampling(std::int32_t method) override { m_temporalResamplings.push_back(method); }
    void PopTemporalResampling() override { m_temporalResamplings.pop_back(); }
    void PushBlendMode(LayerBlend mode) override { m_modes.push_back(mode); }
    void PopBlendMode() override { m_modes.pop_back(); }
    void PushOpacity(double opacity) override;
    void PopOpacity() override { m_current.opacities.pop_back(); }
    void PushOpacityEnvelope(const CEnvelope<double>* envelope) override;
    void PopOpacityEnvelope() override { PopOpacity(); }
    void PushCompositor(const CEnvelope<CCompositorParams*>* params, const CTRange* range, KeyInterpolation curve,
                        bool reverse, Kernel::CRefCount* op) override;
    void PopCompositor() override { m_current.compositors.pop_back(); }
    void PushAnimator(const CEnvelope<CAnimatorParams*>* params, const CTRange* range, KeyInterpolation curve,
                      bool reverse) override;
    void PopAnimator() override { m_current.animators.pop_back(); }
    void PushSizeMode(SizeMode mode) override { m_sizeModes.push_back(mode); }
    void PopSizeMode() override { m_sizeModes.pop_back(); }
    void PushCropEnvelope(const CEnvelope<CCropParams*>* envelope) override;
    void PopCropEnvelope() override { m_crops.pop_back(); }
    void PushMotionEnvelope(const CEnvelope<CMotionParams*>* envelope) override;
    void PopMotionEnvelope() override { m_current.motions.pop_back(); }
    void PushSpatialResampling(ResampleOption::Type method) override { m_spatialResamplings.push_back(method); }
    void PopSpatialResampling() override { m_spatialResamplings.pop_back(); }
    void PushDeInterlaceMethod(DeInterlaceMethod method) override { m_deInterlaceMethods.push_back(method); }
    void PopDeInterlaceMethod() override { m_deInterlaceMethods.pop_back(); }
    void PushScrollDirection(ScrollDirection direction) override { m_scrollDirections.push_back(direction); }
    void PopScrollDirection() override { m_scrollDirections.pop_back(); }
    void PushParamsBaseFormat(const CDIBFormat& format) override;
    void PopParamsBaseFormat() override { PopSpatialScale(); }
    void PushSpatialScale(double scale) override { m_scales.emplace_back(scale, scale); }
    void PopSpatialScale() override { m_scales.pop_back(); }
    CVideoEffectUser* CreateEffectsComposite() override;
    void ReleaseEffectsComposite(CVideoEffectUser* effects) override;
    void PushEffects(CVideoEffectUser* effects) override;
    void PopEffects() override { m_effects.pop_back(); }

protected:
    void Hash(CArchive& archive, const HashSegment& segment) const override;

private:
    template<class T>
    T* Adopt(std::unique_ptr<T> child); // gives it the state in force
    CVideoRenderUser* Begin(bool isSource);
    CTDur GetBlendReach(const CVideoStreamInfo& stream, bool mediaTime) const;
    template<class P>
    Entry<P> MakeEntry(const CEnvelope<P*>* params, const CTRange* range, KeyInterpolation curve, bool reverse) const;

    const CVideoStreamInfo m_output;
    const bool m_isSource;
    ScrollDirection m_scroll = Scroll_None;

    State m_current; // its lists; the rest of it is the last of each of these
    std::vector<LayerBlend> m_modes{LayerBlend_Normal};
    std::vector<HashEnvelope<CCropParams*>> m_crops{nullptr};
    std::vector<std::shared_ptr<CEffectHashGroup>> m_effects{nullptr};
    std::vector<std::shared_ptr<CEffectHashGroup>> m_described; // created and not released yet

    std::vector<double> m_samplingRates{-1};
    std::vector<std::int32_t> m_temporalResamplings{2};
    std::vector<SizeMode> m_sizeModes{SizeMode_Auto};
    std::vector<ResampleOption::Type> m_spatialResamplings{ResampleOption::CubicTaylor};
    std::vector<DeInterlaceMethod> m_deInterlaceMethods{DeInterlace_FieldInterpolate};
    std::vector<ScrollDirection> m_scrollDirections{Scroll_None};
    std::vector<O2DLtScale> m_scales{O2DLtScale()};
};

} // namespace OrvanAV
