#include "app/document/Timeline.h"

#include "app/document/Envelope.h"
#include "app/document/Film.h"
#include "app/document/FilmUpgrades.h"
#include "app/document/MediaPaths.h"
#include "app/document/Transition.h"
#include "app/document/VideoObjects.h"
#include "app/document/Visitor.h"
#include "engine/foundation/PictureUtilities.h"
#include "platform/common/FileName.h"
#include "platform/kernel/PtrMap.h"

namespace Timeline {

using namespace OrvanAV;

IMPLEMENT_DYNAMIC(CTimeline, CTimeObject)

void CTimeline::CreateMasters() {
    AddChild(new CAudioMaster);
    AddChild(new CVideoMaster);
}

namespace {

template<class Master>
Master* FindMaster(const CTimeline& timeline) {
    for (const CTimeObject* child = timeline.GetChild(); child; child = child->GetRightSibling()) {
        if (const auto* const master = dynamic_cast<const Master*>(child)) {
            return const_cast<Master*>(master);
        }
    }
    return nullptr;
}

} // namespace

CVideoMaster* CTimeline::GetVideoMaster() const {
    return FindMaster<CVideoMaster>(*this);
}
CAudioMaster* CTimeline::GetAudioMaster() const {
    return FindMaster<CAudioMaster>(*this);
}

CTDur CTimeline::GetVideoUnitDuration() const {
    const CVideoMaster* const master = GetVideoMaster();
    return master ? master->GetScaleMedia2Std().ApplyTo(CTDur(1), Round_Nearest) : CTDur();
}

bool CTimeline::IsGap(CTPos end, CTPos nextStart) const {
    constexpr std::int64_t Little = TicksPerSecond / 100'000;
    const std::int64_t frame = std::max(GetVideoUnitDuration().GetSamples(), std::int64_t{1});
    const std::int64_t sinceFrame = end.GetSamples() % frame;
    const bool isOnFrame = std::min(sinceFrame, frame - sinceFrame) < Little;
    const std::int64_t most = isOnFrame ? 0 : TicksPerSecond / 24 / 2; // at any rate, clips were half a frame apart
    return (nextStart - end).GetSamples() > std::max(frame - Little, most + Little);
}

std::vector<CFileSource*> CTimeline::GetFileSources() {
    struct Collector : CVisitor {
        using CVisitor::VisitAudioFileSource;
        using CVisitor::VisitVideoFileSource;
        Visit_Result VisitAudioFileSource(CAudioFileSource* clip) override { return Add(clip); }
        Visit_Result VisitVideoFileSource(CVideoFileSource* clip) override { return Add(clip); }
        Visit_Result Add(CFileSource* clip) {
            found.push_back(clip);
            return Visit_Continue;
        }
        std::vector<CFileSource*> found;
    } collector;
    collector.Traverse(this);
    return std::move(collector.found);
}

void CTimeline::Serialize(CArchive& archive) {
    std::int32_t version = 7;
    CString folder = GetProjectFolder(archive);
    const PathScope paths(folder);
    OCFF::Serialize(archive, version);
    if (version >= 2) {
        OCFF::Serialize(archive, folder);
        SetStoredProjectFolder(folder);
    }
    CTimeObject::Serialize(archive);
    if (version == 3) {
        const Persist::CUnsharedObjects unshared(archive);
        CMarkers().Serialize(archive);
    }
    if (archive.IsLoading()) {
        m_linkIDs.InitializeFromTimeline(*this);
        UpgradeFrom(version);
    }
}

void CTimeline::UpgradeFrom(std::int32_t version) {
    if (version < 5) {
        MarkOverlaps();
    }
    if (version < 6 && ConvertTextSources(*this) && CurrentFilm()) {
        CurrentFilm()->isConverted = true;
    }
    const CVideoMaster* const master = GetVideoMaster();
    if (version < 7 && master && master->GetStreamInfo()) {
        ScaleOldEnvelopes(master->GetStreamInfo()->GetDIBFormat());
    }
}

// Transitions that are as long as their clips overlap follow the overlap from now on.
void CTimeline::MarkOverlaps() {
    struct Marker : CVisitor {
        Visit_Result VisitTrack(CTrack* track) override {
            for (const auto& [transition, overlap] : track->GetOverlaps()) {
                if (transition->GetDuration() == overlap.first) {
                    transition->SetOverlap(true);
                }
            }
            return Visit_SkipChildren;
        }
    };
    Marker().Traverse(this);
}

void CTimeline::ScaleOldEnvelopes(const CDIBFormat& format) {
    struct Scaler : CEnvelopeTraverser {
        explicit Scaler(const CDIBFormat& format) : format(format) {}
        Visit_Result VisitKeyframeEnvelope(CKeyframeEnvelope* envelope) override {
            envelope->MultiplyScale(GetScaleForVideoFormat(envelope->GetReferenceFormat(), format));
            return Visit_Continue;
        }
        const CDIBFormat& format;
    };
    Scaler(format).Traverse(GetVideoMaster());
}

} // namespace Timeline

using Timeline::CTimeline;
IMPLEMENT_SERIAL(CKestravaTimeline, CTimeline, 1)

std::unique_ptr<CKestravaTimeline> CKestravaTimeline::CloneTimeline() const {
    return std::unique_ptr<CKestravaTimeline>(new CKestravaTimeline(*this));
}

Timeline::CMarkers* CKestravaTimeline::GetMarkers() const {
    Film* const film = CurrentFilm();
    return film ? &film->markers : nullptr;
}
Timeline::CAppStateMap* CKestravaTimeline::GetAppStateMap() const {
    Film* const film = CurrentFilm();
    return film ? &film->appStates : nullptr;
}
