#include "app/edits/Companions.h"

#include "app/document/Film.h"
#include "app/edits/PositionCmds.h"
#include "app/edits/Tracks.h"
#include "ui/program/AppAttributesMgr.h"

#include <ranges>

using namespace OrvanAV;
using namespace Timeline;

SourceSelection GetDecidingClips(const SourceSelection& clips) {
    for (const bool video : {true, false}) {
        SourceSelection deciding;
        for (CSource* clip : clips) {
            if (clip->GetMediaObject()->IsVideo() == video && !IsCaption(clip)) {
                deciding.Add(clip);
            }
        }
        if (!deciding.IsEmpty()) {
            return deciding;
        }
    }
    return clips;
}

SourceSelection LeaveOutTheirCaptions(const SourceSelection& clips) {
    std::set<std::int32_t> links; // of those that are no captions
    for (const CSource* clip : clips) {
        if (!IsCaption(clip)) {
            links.insert(clip->GetLinkID());
        }
    }
    links.erase(CSource::NotLinked);
    SourceSelection others;
    for (CSource* clip : clips) {
        if (!IsCaption(clip) || !links.contains(clip->GetLinkID())) {
            others.Add(clip);
        }
    }
    return others;
}

static CTDur GetSharedTime(const CSource& one, const CSource& other) { // below 0: their distance
    const CTRange a = one.GetTimelineRange(), b = other.GetTimelineRange();
    return std::min(a.GetRight(), b.GetRight()) - std::max(a.GetLeft(), b.GetLeft());
}

std::map<CSource*, const CSource*> GetSoundsOfPictures(const SourceSelection& clips) {
    std::multimap<std::int32_t, const CSource*> pictures; // by links
    for (const CSource* clip : clips) {
        if (clip->GetMediaObject()->IsVideo() && clip->GetLinkID() != CSource::NotLinked) {
            pictures.emplace(clip->GetLinkID(), clip);
        }
    }
    std::map<CSource*, const CSource*> sounds;
    for (CSource* clip : clips) {
        const auto [first, end] = pictures.equal_range(clip->GetLinkID());
        if (clip->GetMediaObject()->IsVideo() || first == end) {
            continue;
        }
        const auto isItsPicture = [=](const auto& one) {
            return one.second->IsOtherStreamOf(*clip) && GetSharedTime(*one.second, *clip) > 0;
        };
        const auto own = std::find_if(first, end, isItsPicture);
        sounds.emplace(clip, own != end ? own->second : nullptr);
    }
    return sounds;
}

SourceSelection GetCutOffSounds(const std::map<CSource*, const CSource*>& before) {
    SourceSelection sounds;
    for (const auto& [sound, picture] : before) { // of which a trim leaves a millisecond
        if (picture && sound->GetTimelineRange().Size() <= CTDur(Seconds(0.002))) {
            sounds.Add(sound);
        }
    }
    return sounds;
}

SourceSelection GetGroup(CSource& clip, const SourceSelection& among) {
    SourceSelection group(clip);
    for (CSource* other : among) {
        if (other->GetLinkID() == clip.GetLinkID() && clip.GetLinkID() != CSource::NotLinked) {
            group.Add(other);
        }
    }
    return group;
}

CTPos GetMoment(const CSource& clip, const CTimeXForm& map, CTPos position) {
    return clip.GetTimelineXForm().ApplyTo(map.GetInverse().ApplyTo(position, Round_Nearest), Round_Nearest);
}

// --- LinkedClips -----------------------------------------------------------------------------------------------------
// Sound may begin before its picture, and captions behind it.
class LinkedClips::Group {
public:
    void Add(const PlacedClip& clip) { // pictures come first
        m_members.push_back({clip, GetFileStart(*clip.clip)});
        const CSource* const first = m_members[m_first].placed.clip;
        if (clip.track->IsVideoTrack() && (IsCaption(first) || !IsCaption(clip.clip))) { // tracks come from the top
            m_first = m_members.size() - 1;
        }
    }
    void AddTracks(PtrSelection<CTrack>& tracks) const {
        for (const Member& member : m_members) {
            tracks.Add(const_cast<CTrack*>(member.placed.track));
        }
    }
    const PlacedClip& GetDecidingFor(const CSource& clip) const {
        const Member* const subject =
            &*std::ranges::find(m_members, &clip, [](const Member& one) { return one.placed.clip; });
        const auto isPictureOfMoment = [&](const Member& member) {
            return std::abs((member.fileStart - subject->fileStart).GetSamples()) < TicksPerSecond / 1000 &&
                   member.placed.track->IsVideoTrack() && member.placed.clip->IsOtherStreamOf(clip);
        };
        const auto decides = [this](const Member& member) {
            return member.placed.track == m_members[m_first].placed.track;
        };
        if (const Member* const picture = FindNearest(*subject, isPictureOfMoment)) {
            return picture->placed;
        }
        return decides(*subject) ? subject->placed : FindNearest(*subject, decides)->placed;
    }

private:
    struct Member {
        PlacedClip placed;
        CTPos fileStart; // where the first moment of its file would lie
    };
    template<class Test>
    const Member* FindNearest(const Member& to, Test test) const { // or null
        const Member* nearest = nullptr;
        CTDur most;
        for (const Member& member : m_members) {
            const CTRange &range = member.placed.range, &other = to.placed.range;
            const CTDur shared = std::min(range.GetRight(), other.GetRight()) -
                                 std::max(range.GetLeft(), other.GetLeft()); // below 0: a distance
            if ((!nearest || shared > most) && test(member)) {
                nearest = &member;
                most = shared;
            }
        }
        return nearest;
    }

    std::vector<Member> m_members;
    std::size_t m_first = 0;
};

LinkedClips::LinkedClips() {
    TrackEnum all;
    all.Traverse(CurrentFilm()->timeline.get());
    std::unordered_map<std::int32_t, std::shared_ptr<Group>> groups;
    for (const bool video : {true, false}) {
        for (const CTrack* track : all.tracks[video]) {
            for (const auto& [range, clip] : SourceRangeMap(*track)) {
                if (clip->GetLinkID() != CSource::NotLinked) {
                    std::shared_ptr<Group>& group = groups[clip->GetLinkID()];
                    if (!group) {
                        group = std::make_shared<Group>();
                    }
                    group->Add({clip, track, range});
                }
            }
        }
    }
    m_groups.insert(groups.begin(), groups.end());
}

PlacedClip LinkedClips::GetDecidingFor(const PlacedClip& clip) const {
    const auto group = m_groups.find(clip.clip->GetLinkID());
    return group != m_groups.end() ? group->second->GetDecidingFor(*clip.clip) : clip;
}

void LinkedClips::AddTracksOf(const CSource& clip, PtrSelection<CTrack>& tracks) const {
    if (const auto group = m_groups.find(clip.GetLinkID()); group != m_groups.end()) {
        group->second->AddTracks(tracks);
    }
}

// --- PictureRow ------------------------------------------------------------------------------------------------------
PictureRow::PictureRow(const CTrack& track) : m_clips(track) {
    for (const SourceRangeMap::Entry& clip : m_clips) {
        m_ends.push_back(m_ends.empty() ? clip.range.GetRight() : std::max(m_ends.back(), clip.range.GetRight()));
    }
}

const SourceRangeMap::Entry* PictureRow::Find(CTPos start) const {
    auto clip = std::ranges::partition_point(
        m_clips, [=](const SourceRangeMap::Entry& one) { return one.range.GetLeft() <= start; });
    while (clip != m_clips.begin() && m_ends[static_cast<std::size_t>(clip - m_clips.begin()) - 1] > start) {
        --clip;
        if (clip->range.GetRight() > start) {
            return &*clip;
        }
    }
    return nullptr;
}

bool PictureRow::IsCrossedBy(const CTRange& logo) const {
    const auto first = std::ranges::partition_point(
        m_clips, [&](const SourceRangeMap::Entry& one) { return one.range.GetLeft() < logo.GetLeft(); });
    int covered = 0;
    for (auto clip = first; clip != m_clips.end() && clip->range.GetLeft() < logo.GetRight() && covered < 3; ++clip) {
        covered += clip->range.GetRight() <= logo.GetRight();
    }
    return covered >= 3;
}
