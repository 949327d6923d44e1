#include "app/edits/tests/EditedFilm.h"

#include "app/edits/Tracks.h"
#include "platform/base/File.h"
#include "platform/kernel/PtrMap.h"

using namespace OrvanAV;
using namespace Timeline;

CVideoFileSource* EditedFilm::AddClip(CTrack* track, int start, int firstSecond, int lastSecond) {
    CVideoStreamInfo stream;
    stream.SetFrameRate(25);
    stream.SetSampleCount(25 * 26);
    auto* const clip = new CVideoFileSource;
    clip->SetFile(u"/films/alphabet.mp4", 0);
    clip->SetStreamInfo(stream);
    clip->SetRange({0, (lastSecond - firstSecond) * TicksPerSecond});
    clip->SetMediaRange({firstSecond * TicksPerSecond, lastSecond * TicksPerSecond}, true);
    clip->SetTimeMap({1, start * TicksPerSecond});
    track->AddChild(clip);
    return clip;
}

CAudioFileSource* EditedFilm::AddSound(CVideoFileSource& picture, CTrack* track, CTDur later) {
    if (picture.GetLinkID() == CSource::NotLinked) {
        picture.SetLinkID(document.GetTimeline()->GetLinkIDs().Allocate());
    }
    auto* const sound = new CAudioFileSource;
    sound->SetFile(picture.GetFileName(), 1);
    CAudioStreamInfo stream(CPCMFormat(48'000));
    stream.SetStartTime(CTPos(later));
    sound->SetStreamInfo(stream);
    const CTRange seen = picture.GetMediaRange(false) + -later; // in the time of the sound
    const CTRange heard(std::max(seen.GetLeft(), CTPos()), seen.GetRight());
    sound->SetRange({0, CTPos(heard.Size())});
    sound->SetMediaRange(heard, true);
    sound->SetTimeMap(picture.GetTimeMap());
    sound->Transform({1, (heard.GetLeft() - seen.GetLeft()).GetSamples()}, false);
    sound->SetLinkID(picture.GetLinkID());
    track->AddChild(sound);
    return sound;
}

CDrawSource* EditedFilm::AddCaption(CVideoFileSource& picture) {
    CTrack* captions = FindTrack(NamedTrack::Captions);
    if (!captions) {
        captions = new CVideoTrack;
        captions->SetName(GetTrackName(NamedTrack::Captions));
        GetTrack()->InsertLsibling(captions);
    }
    auto* const caption = new CDrawSource;
    caption->SetRange({0, 3 * TicksPerSecond});
    caption->SetTimeMap(picture.GetTimeMap());
    caption->Transform({1, TicksPerSecond}, true);
    caption->SetLinkID(picture.GetLinkID());
    captions->AddChild(caption);
    return caption;
}

CTrack* EditedFilm::AddTrack(bool video) {
    CTrack* const track = video ? static_cast<CTrack*>(new CVideoTrack) : new CAudioTrack;
    GetTrack(video)->GetParent()->AddChild(track);
    return track;
}

CTrack* EditedFilm::GetTrack(bool video) {
    CTimeObject* const master = video ? static_cast<CTimeObject*>(document.GetTimeline()->GetVideoMaster())
                                      : document.GetTimeline()->GetAudioMaster();
    return static_cast<CTrack*>(master->GetChild());
}

std::string EditedFilm::Show(const CTrack& track) const {
    std::string shown;
    for (const CTimeObject* child = track.GetChild(); child; child = child->GetRightSibling()) {
        const auto& clip = dynamic_cast<const CVideoFileSource&>(*child);
        const CTRange range = clip.GetTimelineRange();
        for (CTPos at = range.GetLeft(); at < range.GetRight(); at += TicksPerSecond) {
            const auto second = static_cast<std::size_t>(std::max(at.GetSamples() / TicksPerSecond, std::int64_t{0}));
            const CTPos local = clip.GetTimelineXForm().GetInverse().ApplyTo(at, Round_Nearest);
            CTPos media = local - clip.GetMediaOffset();
            if (clip.IsReversed()) {
                media = clip.GetRange().GetLeft() + CTDur(clip.GetRange().GetRight()) - CTDur(local) -
                        clip.GetMediaOffset() - TicksPerSecond;
            }
            shown.resize(std::max(shown.size(), second + 1), '-');
            shown[second] = static_cast<char>('a' + media.GetSamples() / TicksPerSecond);
        }
    }
    return shown;
}

std::string EditedFilm::Store() {
    CSharedFile file;
    {
        CArchive archive(&file, CArchive::store);
        const Persist::CPtrMapsSession session(archive);
        archive.WriteObject(document.GetTimeline());
        document.GetMarkers().Serialize(archive);
    }
    std::string bytes(file.GetLength(), 0);
    file.SeekToBegin();
    file.Read(bytes.data(), static_cast<UINT>(bytes.size()));
    return bytes;
}
