#include "app/document/FilmUpgrades.h"

#include "app/document/EnvelopeKinds.h"
#include "app/document/VideoObjects.h"
#include "app/document/Visitor.h"
#include "engine/parameters/CropParams.h"

using namespace OrvanAV;
using namespace Timeline;

void TrimClipsToMedia(CKestravaTimeline& timeline) {
    struct Trimmer : CVisitor {
        explicit Trimmer(CTDur frame) : frame(frame) {}
        Visit_Result VisitFileSource(CFileSource* source) override {
            const CTRange media = source->GetTimelineMediaRange(false);
            const CTRange clip = source->GetTimeObject()->GetTimelineRange();
            if (media.GetLeft() < clip.GetLeft() + frame && media.GetRight() > clip.GetRight() - frame) {
                source->SetRepeatMode(CFileSource::RepeatNone);
                source->TrimToMedia();
            }
            return Visit_Continue;
        }
        const CTDur frame;
    };
    Trimmer(timeline.GetVideoUnitDuration()).Traverse(&timeline);
}

void RemoveCropAspects(CKestravaTimeline& timeline) {
    struct Remover : CVisitor {
        explicit Remover(double aspect) : aspect(aspect) {}
        Visit_Result VisitVideoFileSource(CVideoFileSource* source) override {
            constexpr int CropKind = 1;
            auto* const crop = dynamic_cast<CCropEnvelope*>(source->GetEnvelopeGroup()->GetEnvelope(CropKind));
            for (int key = 0; crop && key < crop->GetKeyCount(); ++key) {
                if (const auto* const params = dynamic_cast<const CCropParams*>(crop->GetKeyParams(key))) {
                    CCropParams changed(*params);
                    changed.RemoveDstAspect(aspect);
                    crop->SetKeyParams(key, changed);
                }
            }
            return Visit_Continue;
        }
        const double aspect;
    };
    const CVideoMaster* const master = timeline.GetVideoMaster();
    if (master && master->GetStreamInfo()) {
        const CSize size = master->GetStreamInfo()->GetDIBFormat().GetSquarePixelSize();
        Remover(static_cast<double>(size.cx) / std::max<int>(size.cy, 1)).Traverse(&timeline);
    }
}
