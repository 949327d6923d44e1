#include "app/document/ReadChecks.h"

#include "app/document/DocumentTemplates.h"
#include "app/document/DrawObjects.h"
#include "app/document/Film.h"
#include "app/document/Visitor.h"

#include <unordered_set>

using namespace Timeline;

namespace {

// Whether each object stands where objects of its class may stand.
bool IsInPlace(const CTimeObject& child, const CTimeObject& parent) {
    const auto* const media = dynamic_cast<const CMediaObject*>(&child);
    const auto* const parentMedia = dynamic_cast<const CMediaObject*>(&parent);
    if (!media) {
        return false;
    }
    if (!parentMedia) { // the timeline
        return dynamic_cast<const CAudioMaster*>(&child) || dynamic_cast<const CVideoMaster*>(&child);
    }
    if (media->IsVideo() != parentMedia->IsVideo()) {
        return false;
    }
    const bool drawn = dynamic_cast<const CDrawObject*>(&child) != nullptr;
    if (parent.IsTrack()) {
        return child.IsSource();
    }
    if (parent.IsGroup()) {
        return child.IsTrack() || child.IsGroup() || drawn;
    }
    return drawn; // in titles, and in other drawn objects
}

bool AreAllInPlace(const CTimeObject& parent) {
    for (const CTimeObject* child = parent.GetChild(); child; child = child->GetRightSibling()) {
        if (!IsInPlace(*child, parent) || !AreAllInPlace(*child)) {
            return false;
        }
    }
    return true;
}

// One frame of a damaged size could take all memory.
void MendFormats(CKestravaTimeline& timeline) {
    const OrvanAV::CVideoStreamInfo* const pictures = timeline.GetVideoMaster()->GetStreamInfo();
    const OrvanAV::CAudioStreamInfo* const sound = timeline.GetAudioMaster()->GetStreamInfo();
    OrvanAV::CVideoStreamInfo video = pictures ? *pictures : OrvanAV::CVideoStreamInfo();
    OrvanAV::CAudioStreamInfo audio = sound ? *sound : OrvanAV::CAudioStreamInfo();
    LimitProjectFormats(video, audio);
    audio.SetPCMFormat(OrvanAV::CPCMFormat(audio.GetPCMFormat().GetSampleRate())); // always stereo, of 16 bits
    timeline.GetVideoMaster()->SetStreamInfo(video);
    timeline.GetAudioMaster()->SetStreamInfo(audio);
}

// Afterwards the film's list has each marker once, also the markers of clips. A clip's list has only its own markers.
void MendMarkers(Film& film) {
    struct Collector : CVisitor {
        Visit_Result VisitSource(CSource* source) override {
            sources.insert(source);
            std::erase_if(source->GetMarkers(), [&](CMarker* marker) { return !markers.insert(marker).second; });
            for (CMarker* marker : source->GetMarkers()) {
                marker->SetSource(source);
            }
            return Visit_Continue;
        }
        std::unordered_set<CSource*> sources;
        std::unordered_set<CMarker*> markers; // of clips
    } clips;
    clips.Traverse(film.timeline.get());

    std::vector<CMarker*> listed;
    std::unordered_set<CMarker*> known;
    for (CMarker* marker : film.markers.GetAll()) {
        if (!known.insert(marker).second) {
            continue;
        }
        if (marker->GetSource() && !clips.markers.contains(marker)) {
            if (clips.sources.contains(marker->GetSource())) {
                marker->GetSource()->GetMarkers().push_back(marker);
            } else {
                marker->SetSource(nullptr);
            }
        }
        listed.push_back(marker);
    }
    for (CMarker* marker : clips.markers) {
        if (!known.contains(marker)) {
            listed.push_back(marker);
        }
    }
    film.markers.Assign(std::move(listed));
    film.markers.AddMissingSelectionMarkers();
}

} // namespace

bool HasSoundStructure(const Film& film) {
    const CKestravaTimeline& timeline = *film.timeline;
    return timeline.GetAudioMaster() && timeline.GetVideoMaster() && timeline.GetChildCount() == 2 &&
           AreAllInPlace(timeline);
}

bool CheckFilm(Film& film) {
    if (!HasSoundStructure(film)) {
        return false;
    }
    MendFormats(*film.timeline);
    MendMarkers(film);
    return true;
}
