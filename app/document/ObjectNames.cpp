#include "app/document/AudioObjects.h"
#include "app/document/Timeline.h"
#include "app/document/VideoObjects.h"
#include "app/document/Visitor.h"
#include "platform/base/Resources.h"

using namespace Timeline;

namespace {

constexpr UINT AudioTrackText = 231, VideoTrackText = 232, VideoMasterText = 476, AudioMasterText = 477;

// The numbers of names that are the base, blanks and a number; what follows does not matter.
struct NumberCollector : CVisitor {
    explicit NumberCollector(const CString& base) : base(base) {}
    Visit_Result VisitTimeObject(const CTimeObject* object) override {
        const CString name = object->GetStoredName();
        if (name.Left(base.GetLength()) == base) {
            used.MarkUsed(_wtoi(name.Mid(base.GetLength())));
        }
        return Visit_Continue;
    }
    const CString& base;
    IntervalSet used;
};

} // namespace

CString CreateTimeObjectName(const CTimeObject& object, const CString& base) {
    NumberCollector names(base);
    names.Traverse(&object);
    CString name;
    name.Format(u"%s %d", base, names.used.FirstFreeFrom(1));
    return name;
}

CString CreateTimeObjectName(const CTimeObject& object, UINT baseText) {
    return CreateTimeObjectName(object, CString(Resources::FindText(baseText)));
}

void CreateDefaultTracks(CTimeline& timeline) {
    CVideoMaster& video = *timeline.GetVideoMaster();
    CAudioMaster& audio = *timeline.GetAudioMaster();
    video.SetName(Resources::FindText(VideoMasterText));
    audio.SetName(Resources::FindText(AudioMasterText));
    const auto addTrack = [&](CTimeObject& master, std::unique_ptr<CTrack> track, UINT name) {
        track->SetName(CreateTimeObjectName(timeline, name));
        master.AddChild(track.release());
    };
    addTrack(audio, std::make_unique<CAudioTrack>(), AudioTrackText);
    addTrack(video, std::make_unique<CVideoTrack>(), VideoTrackText);
}
