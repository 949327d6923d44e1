#include "app/edits/Tracks.h"

#include "app/document/AudioObjects.h"
#include "app/document/KestravaDoc.h"
#include "app/document/SelectionCreators.h"
#include "app/document/SourceRangeMap.h"
#include "app/document/VideoObjects.h"
#include "app/edits/ClipCmds.h"
#include "app/edits/FilmTimes.h"
#include "app/edits/InsertCmds.h"
#include "platform/base/File.h"
#include "platform/base/Resources.h"
#include "platform/kernel/PtrMap.h"
#include "ui/program/AppAttributesMgr.h"
#include "ui/program/Ids.h"
#include "ui/program/Program.h"

using namespace OrvanAV;
using namespace Timeline;

namespace {

constexpr Resources::Text Texts[] = {{UINT(NamedTrack::Narration), u"Narration"},
                                     {UINT(NamedTrack::Captions), u"Captions"},
                                     {UINT(NamedTrack::Music), u"Music"}};
const Resources::Add addTexts(Texts);

CGroup& GetMaster(bool video) {
    const CTimeline& timeline = *GetOpenDocument()->GetTimeline();
    return video ? static_cast<CGroup&>(*timeline.GetVideoMaster()) : *timeline.GetAudioMaster();
}

std::vector<CTrack*> GetTracks(bool video) {
    TrackEnum all;
    all.Traverse(&GetMaster(video));
    return all.Of(video);
}

// Those that belong to nobody else.
std::vector<CTrack*> GetPlainTracks(bool video) {
    std::vector<CTrack*> tracks = GetTracks(video);
    std::erase_if(tracks, [](const CTrack* track) { return IsNamedTrack(track); });
    return tracks;
}

std::set<std::int32_t> GetLinks(const CTrack& track) { // captions have no sound of their own
    std::set<std::int32_t> links;
    for (const CTimeObject* child = track.GetChild(); child; child = child->GetRightSibling()) {
        if (const auto* const clip = dynamic_cast<const CSource*>(child); clip && !IsCaption(clip)) {
            links.insert(clip->GetLinkID());
        }
    }
    links.erase(CSource::NotLinked);
    return links;
}

// The step is called after what gets onto the track.
class AddTrackCmd : public InsertTimeObjectCmd {
public:
    using InsertTimeObjectCmd::InsertTimeObjectCmd;
    CString GetDescription(int) const override { return {}; }
};

template<class Condition>
CTrack* FindFirst(const std::vector<CTrack*>& tracks, Condition condition) {
    const auto found = std::ranges::find_if(tracks, condition);
    return found != tracks.end() ? *found : nullptr;
}

} // namespace

CString GetTrackName(NamedTrack name) {
    return Resources::FindText(UINT(name)); // films are opened in other languages, too
}

CTrack* FindTrack(NamedTrack name) {
    std::vector<CTrack*> tracks = GetTracks(name == NamedTrack::Captions);
    std::ranges::reverse(tracks); // others of the same name were added above it
    return FindFirst(tracks, [=](const CTrack* track) { return IsNamedTrack(track, name); });
}

bool IsNamedTrack(const CTimeObject* track, NamedTrack name) {
    return track && track->IsTrack() && track->GetMediaObject()->IsVideo() == (name == NamedTrack::Captions) &&
           track->GetStoredName() == GetTrackName(name);
}

bool IsNamedTrack(const CTimeObject* track) {
    return IsNamedTrack(track, NamedTrack::Captions) || IsNamedTrack(track, NamedTrack::Narration) ||
           IsNamedTrack(track, NamedTrack::Music);
}

bool HoldsOnlySound(const CTimeObject* track) {
    const auto* const own = dynamic_cast<const CTrack*>(track);
    return own && !own->IsVideoTrack() && own->GetChild() && GetLinks(*own).empty();
}

bool IsCaption(const CSource* clip) {
    return IsNamedTrack(clip->GetParent(), NamedTrack::Captions) && !dynamic_cast<const CFileSource*>(clip);
}

CTrack* FindTrackFor(bool video) {
    const std::vector<CTrack*> tracks = GetPlainTracks(video);
    if (video) {
        return tracks.empty() ? nullptr : tracks.back();
    }
    return FindFirst(tracks, [](const CTrack* track) { return GetLinks(*track).empty(); });
}

CTrack* FindPartnerTrack(const CTrack& track) {
    const std::set<std::int32_t> links = GetLinks(track);
    const std::vector<CTrack*> others = GetPlainTracks(!track.IsVideoTrack());
    CTrack* partner = nullptr;
    std::ptrdiff_t most = 0; // clips that are linked
    for (CTrack* other : others) {
        const std::ptrdiff_t shared =
            std::ranges::count_if(GetLinks(*other), [&](std::int32_t link) { return links.contains(link); });
        if (shared > most) {
            most = shared;
            partner = other;
        }
    }
    return partner ? partner : FindFirst(others, [](const CTrack* other) { return !other->GetChild(); });
}

// --- New tracks ------------------------------------------------------------------------------------------------------
// Without clips, but it looks or sounds the same. Null: as a new one.
static std::unique_ptr<CTrack> CreateTrack(bool video, const CTrack* like) {
    std::unique_ptr<CTrack> track(video ? static_cast<CTrack*>(new CVideoTrack) : new CAudioTrack);
    if (like) {
        track->GetMediaObject()->AssignMedia(*like->GetMediaObject());
    }
    return track;
}

static CTrack& AddTrack(CmdTransaction& edit, CTimeObject& parent, const CString& name, CTimeObject* above,
                        const CTrack* like = nullptr) {
    const std::unique_ptr<CTrack> track = CreateTrack(parent.GetMediaObject()->IsVideo(), like);
    track->SetName(name);
    auto* const insert = new AddTrackCmd(TrackSelection(*track), false, &parent); // a copy
    if (above) {
        insert->SetInsertAfter(above);
    }
    edit.Do(insert);
    return static_cast<CTrack&>(above ? *above->GetRightSibling() : *parent.GetChild());
}

static CString GetNewTrackName(bool video) {
    return CreateTimeObjectName(*GetOpenDocument()->GetTimeline(), video ? IDS_VIDEO_TRACK : IDS_AUDIO_TRACK);
}

CTrack& AddTrack(CmdTransaction& edit, bool video, const CString& name) {
    return AddTrack(edit, GetMaster(video), name, nullptr);
}

CTrack& AddTrack(CmdTransaction& edit, bool video) {
    CGroup& master = GetMaster(video);
    CTimeObject* above = nullptr;
    for (CTimeObject* next = master.GetChild(); IsNamedTrack(next, NamedTrack::Captions);
         next = next->GetRightSibling()) {
        above = next;
    }
    return AddTrack(edit, master, GetNewTrackName(video), above);
}

CTrack& AddSoundTrackBelowOthers(CmdTransaction& edit) {
    CGroup& master = GetMaster(false);
    CTimeObject* last = master.GetChild();
    while (last && last->GetRightSibling()) {
        last = last->GetRightSibling();
    }
    return AddTrack(edit, master, GetNewTrackName(false), last);
}

CTrack& EnsureTrack(CmdTransaction& edit, NamedTrack name) {
    CTrack* const track = FindTrack(name);
    return track ? *track : AddTrack(edit, name == NamedTrack::Captions, GetTrackName(name));
}

// --- Room for clips --------------------------------------------------------------------------------------------------
CTDur GetMostOverlap(CTDur length, CTDur atOtherEnd) {
    const CTDur frame = FilmTimes::GetFrame();
    return std::max(length - std::clamp(atOtherEnd, frame, std::max(frame, CTDur(length.GetSamples() / 2))), CTDur());
}

// Sounds that only lie beside each other are both heard.
std::optional<FadingClips> FindTransition(const CTrack& track, CTPos position) {
    const CTDur halfFrame = FilmTimes::GetFrame().GetSamples() / 2;
    const SourceRangeMap::Entry* before = nullptr; // of those so far, the one that ends last
    const SourceRangeMap row(track);
    for (const SourceRangeMap::Entry& clip : row) {
        const CTPos start = clip.range.GetLeft(), end = before ? before->range.GetRight() : start;
        const bool isThere = start - halfFrame < position && position < end + halfFrame;
        if (isThere && end - start > halfFrame && end < clip.range.GetRight() &&
            (track.IsVideoTrack() || clip.source->GetInTransition()->GetDuration() > 0)) {
            return FadingClips(before->source, clip.source);
        }
        before = !before || clip.range.GetRight() > end ? &clip : before;
    }
    return std::nullopt;
}

bool WouldHideClips(const CTrack& track, const CTRange& time, bool ripples, const SourceSelection& moving) {
    const CTDur most = GetAppAttributesMgr().GetLongLong(u"Overlap Duration");
    return std::ranges::any_of(SourceRangeMap(track, time, 0), [&](const SourceRangeMap::Entry& clip) {
        const CTDur half = std::min(clip.range.Size(), time.Size()).GetSamples() / 2;
        return FilmTimes::GetShared(clip.range, time) > std::min(most, half) &&
               (!ripples || clip.range.GetLeft() < time.GetLeft()) && !moving.Contains(clip.source);
    });
}

// Volume, effects and so on, and whether it is muted. The copy is always the same, as it has an id of its own.
static std::string StoreSettings(const CTrack& track, CTrack& copy) {
    copy.GetMediaObject()->AssignMedia(*track.GetMediaObject());
    if (const CMediaStreamInfo* const film = GetMaster(track.IsVideoTrack()).GetMediaObject()->GetStreamInfo()) {
        copy.GetMediaObject()->SetStreamInfo(*film); // some tracks have not been asked for it
    }
    CSharedFile file;
    {
        CArchive archive(&file, CArchive::store);
        const Persist::CPtrMapsSession session(archive);
        archive.WriteObject(&copy);
    }
    std::string bytes(file.GetLength(), 0);
    file.SeekToBegin();
    file.Read(bytes.data(), static_cast<UINT>(bytes.size()));
    return bytes;
}

// On which a clip looks and sounds as it did there. Null: as on a new one.
static CTrack* FindFree(const std::vector<CTrack*>& tracks, const CTRange& time, const CTrack* like) {
    return FindFirst(tracks, [&](const CTrack* each) {
        const auto fresh = CreateTrack(each->IsVideoTrack(), nullptr),
                   copy = CreateTrack(each->IsVideoTrack(), nullptr);
        return SourceRangeMap(*each, time, 0).GetCount() == 0 &&
               StoreSettings(*each, *copy) == StoreSettings(like ? *like : *fresh, *copy);
    });
}

static std::vector<CTrack*> GetTracksAbove(const CTrack& track) { // the nearest first
    std::vector<CTrack*> above = GetTracks(true);
    above.erase(std::ranges::find(above, &track), above.end());
    std::ranges::reverse(above);
    return above;
}

CTrack& EnsureCaptionsAbove(CmdTransaction& edit, const CTrack& track, const CTRange& time) {
    std::vector<CTrack*> above = GetTracksAbove(track);
    std::ranges::stable_partition(above, [](const CTrack* each) { return IsNamedTrack(each, NamedTrack::Captions); });
    const CTrack* const like = IsNamedTrack(&track, NamedTrack::Captions) ? &track : nullptr;
    CTrack* const free = FindFree(above, time, like);
    return free ? *free : AddTrack(edit, GetMaster(true), GetTrackName(NamedTrack::Captions), nullptr, like);
}

CTrack& EnsurePicturesAbove(CmdTransaction& edit, CTrack& track, const CTRange& time) {
    std::vector<CTrack*> above = GetTracksAbove(track);
    const auto isCaptions = [](const CTrack* each) { return IsNamedTrack(each, NamedTrack::Captions); };
    above.erase(std::ranges::find_if(above, isCaptions), above.end());
    CTrack* const free = FindFree(above, time, &track);
    CTrack& highest = above.empty() ? track : *above.back();
    return free ? *free : AddTrack(edit, *highest.GetParent(), GetNewTrackName(true), highest.GetLeftSibling(), &track);
}

std::vector<CTrack*> GetTracksForSoundOf(const CTrack& pictures) {
    std::vector<CTrack*> tracks = GetPlainTracks(false);
    std::ranges::stable_partition(tracks, [](const CTrack* track) { return !track->GetChild(); });
    if (CTrack* const partner = FindPartnerTrack(pictures)) {
        std::erase(tracks, partner);
        tracks.insert(tracks.begin(), partner);
    }
    return tracks;
}

void MoveToFreeTrack(CmdTransaction& edit, CSource& clip) {
    auto& track = static_cast<CTrack&>(*clip.GetParent());
    const CTRange time = clip.GetTimelineRange();
    CTrack& free = !track.IsVideoTrack() ? EnsureSoundBeside(edit, track, time, clip.GetLinkID() != CSource::NotLinked)
                   : IsNamedTrack(&track, NamedTrack::Captions) ? EnsureCaptionsAbove(edit, track, time)
                                                                : EnsurePicturesAbove(edit, track, time);
    const Kernel::CPtr<SourceParentCmd> leave = new SourceParentCmd;
    leave->AddMove(&clip, &free);
    edit.Do(leave);
}

CTrack& EnsureSoundBeside(CmdTransaction& edit, const CTrack& track, const CTRange& time, bool isOfPictures) {
    std::vector<CTrack*> tracks = GetPlainTracks(false);
    std::erase_if(tracks,
                  [=](const CTrack* each) { return each->GetChild() && GetLinks(*each).empty() == isOfPictures; });
    CTrack* const free = FindFree(tracks, time, &track);
    return free ? *free : AddTrack(edit, GetMaster(false), GetNewTrackName(false), nullptr, &track);
}
