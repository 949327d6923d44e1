#include "app/edits/Companions.h"

#include "app/document/Film.h"
#include "app/edits/FilmTimes.h"
#include "app/edits/PositionCmds.h"
#include "app/edits/Tracks.h"

#include <ranges>

using FilmTimes::GetShared;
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
            return one.second->IsOtherStreamOf(*clip) &&
                   GetShared(one.second->GetTimelineRange(), clip->GetTimelineRange()) > 0;
        };
        const auto own = std::find_if(first, end, isItsPicture);
        sounds.emplace(clip, own != end ? own->second : nullptr);
    }
    return sounds;
}

SourceSelection GetCutOffSounds(const std::map<CSource*, const CSource*>& before) {
    SourceSelection sounds;
    for (const auto& [sound, picture] : before) { // of which a trim leaves a millisecond
        if (picture && sound->GetParent() && sound->GetTimelineRange().Size() <= CTDur(Seconds(0.002))) {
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

// --- LinkedPictures --------------------------------------------------------------------------------------------------
static bool IsPicture(const CSource& clip) {
    return clip.GetMediaObject()->IsVideo() && !IsCaption(&clip);
}

void LinkedPictures::Add(CSource& clip, const CTRange& range) {
    if (clip.GetLinkID() != CSource::NotLinked && IsPicture(clip)) {
        m_byLink.emplace(clip.GetLinkID(), std::pair(&clip, range));
    }
}

CSource* LinkedPictures::FindFor(const CSource& clip, const CTRange& range) const {
    const auto [first, last] = m_byLink.equal_range(clip.GetLinkID());
    if (first == last || IsPicture(clip)) {
        return nullptr;
    }
    const auto getNearness = [&](const auto& one) {
        const auto& [picture, other] = one.second;
        const CTDur apart =
            picture->IsOtherStreamOf(clip) ? GetFileStart(*picture) - GetFileStart(clip) : CTDur(TicksPerSecond);
        return std::pair(std::abs(apart.GetSamples()) < TicksPerSecond / 1000, GetShared(range, other));
    };
    return std::ranges::max_element(std::ranges::subrange(first, last), {}, getNearness)->second.first;
}
