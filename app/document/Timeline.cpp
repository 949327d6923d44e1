#include "app/document/Timeline.h"

#include "app/document/Envelope.h"
#include "app/document/Film.h"
#include "app/document/MediaPaths.h"
#include "app/document/VideoObjects.h"
#include "app/document/Visitor.h"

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

void CTimeline::ScaleEnvelopesSpatial(double factor) {
    struct Scaler : CEnvelopeTraverser {
        explicit Scaler(double factor) : factor(factor) {}
        Visit_Result VisitKeyframeEnvelope(CKeyframeEnvelope* envelope) override {
            envelope->MultiplyScale(factor);
            return Visit_Continue;
        }
        const double factor;
    };
    if (CVideoMaster* const master = GetVideoMaster()) {
        Scaler(factor).Traverse(master);
    }
}

void CTimeline::ValidateSourceFiles(CRenderEngine*, OCFileHunter&, CCmdSession&, std::set<int>*) {}

void CTimeline::Serialize(CArchive& archive) {
    CTimeObject::Serialize(archive);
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
