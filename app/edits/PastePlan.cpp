#include "app/edits/PastePlan.h"

#include "app/document/DrawObjects.h"
#include "app/document/SelectionCreators.h"
#include "app/document/Timeline.h"

#include <map>
#include <set>

using namespace Timeline;

namespace {

struct PastedClip {
    CSource* clip;
    std::int64_t row; // of the tracks of its medium from which clips were copied; 0 is the uppermost
};

// Only what comes from the clipboard knows its rows.
std::vector<PastedClip> GetClips(const Selection& pasted, bool video) {
    AVSourceGetter getter;
    pasted.Traverse(getter);
    const auto* const copied = dynamic_cast<const SourceSelection*>(&pasted);
    const std::vector<std::int32_t> rows = copied ? copied->GetTrackOffsets(video) : std::vector<std::int32_t>();
    std::vector<PastedClip> clips;
    for (CSource* clip : getter.clips[video]) {
        clips.push_back({clip, std::ssize(rows) == getter.clips[video].GetCount() ? rows[clips.size()] : 0});
    }
    return clips;
}

std::int64_t GetFirstRow(const std::vector<PastedClip>& clips) {
    return clips.empty() ? 0 : std::ranges::min(clips, {}, &PastedClip::row).row;
}

std::int64_t GetLastRow(const std::vector<PastedClip>& clips) {
    return std::ranges::max(clips, {}, &PastedClip::row).row;
}

std::vector<CTrack*> GetTracks(const CTrack& like) {
    TrackEnum all;
    all.Traverse(const_cast<CTimeline*>(like.GetTimeline()));
    return all.tracks[like.IsVideoTrack()];
}

class Planner {
public:
    Planner(CTrack& target, std::optional<CTrack*> partner, CmdTransaction& edit) : m_target(target), m_edit(edit) {
        if (partner) {
            m_partners.emplace(&target, *partner);
        }
    }

    void PlaceCaptions(std::vector<PastedClip>& pictures, const SourceSelection& captions) {
        CTrack* const below = m_target.IsVideoTrack() ? &m_target : GetPartner(m_target);
        std::vector<PastedClip> lower = pictures;
        std::erase_if(lower, [&](const PastedClip& one) { return captions.Contains(one.clip); });
        const std::int64_t height = lower.empty() ? 1 : GetLastRow(lower) - GetFirstRow(lower) + 1;
        CTrack* const track = below && !captions.IsEmpty() ? FindCaptionTrack(*below, height) : nullptr;
        if (!track) {
            return;
        }
        std::vector<CTrack*> tracks = GetTracks(*track); // from the lowest, for clips with several titles
        std::ranges::reverse(tracks);
        std::erase_if(tracks, [=](const CTrack* other) {
            return other != track && !(IsNamedTrack(track) && IsNamedTrack(other));
        });
        const auto others = std::ranges::stable_partition(
            pictures, [&](const PastedClip& one) { return !captions.Contains(one.clip); });
        std::set<std::int64_t, std::greater<>> rows;
        std::ranges::transform(others, std::inserter(rows, rows.end()), &PastedClip::row);
        for (const PastedClip& one : others) {
            const auto above = static_cast<std::size_t>(std::distance(rows.begin(), rows.find(one.row)));
            Add(*tracks[std::min(above, tracks.size() - 1)], *one.clip);
        }
        pictures.erase(others.begin(), others.end());
    }

    // The first row comes onto the target, or above it where there are too few tracks below: a small picture would
    // hide the one under it if both came to lie on the last track.
    void PlaceOnTarget(const std::vector<PastedClip>& clips) {
        std::int64_t first = GetFirstRow(clips);
        if (m_target.IsVideoTrack() && !clips.empty()) {
            const std::vector<CTrack*> tracks = GetTracksFor(m_target);
            const std::int64_t needed = GetLastRow(clips) - first + 1;
            first += std::max<std::int64_t>(needed - (tracks.end() - std::ranges::find(tracks, &m_target)), 0);
        }
        for (const PastedClip& one : clips) {
            CTrack& track = GetTrackBelow(m_target, one.row - first);
            m_places.try_emplace(one.clip->GetLinkID(), &track);
            Add(track, *one.clip);
        }
        m_places.erase(CSource::NotLinked);
    }

    // Each beside the clip to which it is linked. The others keep their distance to those.
    void PlacePartners(const std::vector<PastedClip>& clips) {
        const auto getPlace = [this](const PastedClip& one) {
            const auto place = m_places.find(one.clip->GetLinkID());
            return place != m_places.end() ? place->second : nullptr;
        };
        std::map<const CTrack*, std::int64_t> firstRows; // by the tracks of the others
        for (const PastedClip& one : clips) {
            if (const CTrack* const place = getPlace(one)) {
                std::int64_t& row = firstRows.try_emplace(place, one.row).first->second;
                row = std::min(row, one.row);
            }
        }
        firstRows.try_emplace(&m_target, GetFirstRow(clips));
        for (const PastedClip& one : clips) {
            const CTrack* const place = getPlace(one) ? getPlace(one) : &m_target;
            if (CTrack* const first = GetPartner(*place)) {
                Add(GetTrackBelow(*first, one.row - firstRows[place]), *one.clip);
            }
        }
    }

    std::vector<PasteDestination> Take() { return std::move(m_plan); }

    CTrack* GetPartner(const CTrack& track) {
        if (const auto known = m_partners.find(&track); known != m_partners.end()) {
            return known->second;
        }
        CTrack* partner = FindPartnerTrack(track);
        const bool isTaken =
            std::ranges::any_of(m_partners, [=](const auto& pair) { return partner && pair.second == partner; });
        if (!partner || isTaken) {
            // A track with pictures is shared rather than made: the storyboard shows the last one.
            CTrack* const shared = track.IsVideoTrack() ? nullptr : FindTrackFor(true);
            partner = shared ? shared : &AddTrack(m_edit, !track.IsVideoTrack());
        }
        return m_partners[&track] = partner;
    }

private:
    // Captions keep their track to themselves, unless the clips are meant for it.
    static std::vector<CTrack*> GetTracksFor(const CTrack& target) {
        std::vector<CTrack*> tracks = GetTracks(target);
        std::erase_if(
            tracks, [&](const CTrack* other) { return other != &target && IsNamedTrack(other, NamedTrack::Captions); });
        return tracks;
    }

    static CTrack& GetTrackBelow(CTrack& track, std::int64_t distance) { // or above it when the distance is negative
        const std::vector<CTrack*> tracks = GetTracksFor(track);
        const std::int64_t index = std::ranges::find(tracks, &track) - tracks.begin() + distance;
        return *tracks[static_cast<std::size_t>(std::clamp<std::int64_t>(index, 0, std::ssize(tracks) - 1))];
    }

    // Null: the titles are the first of the row. There is no room for that above the lowest track.
    CTrack* FindCaptionTrack(CTrack& pictures, std::int64_t rowsBelow) {
        CTrack* const captions = FindTrack(NamedTrack::Captions);
        if (captions || GetTracks(pictures).back() != &pictures) {
            return captions != &pictures ? captions : nullptr;
        }
        CTrack& above = GetTrackBelow(pictures, -rowsBelow);
        return &GetTrackBelow(above, rowsBelow) == &pictures && &above != &pictures
                   ? &above
                   : &EnsureTrack(m_edit, NamedTrack::Captions);
    }

    void Add(CTrack& track, CSource& clip) {
        auto destination = std::ranges::find(m_plan, &track, &PasteDestination::track);
        if (destination == m_plan.end()) {
            destination = m_plan.insert(m_plan.end(), {&track, {}});
        }
        destination->clips.Add(&clip);
    }

    CTrack& m_target;
    CmdTransaction& m_edit;
    std::map<const CTrack*, CTrack*> m_partners; // null: their clips stay out
    std::map<std::int32_t, CTrack*> m_places;    // of linked clips on the target and below it
    std::vector<PasteDestination> m_plan;
};

} // namespace

SourceSelection GetCopiedCaptions(const SourceSelection& copied) {
    const std::vector<PastedClip> pictures = GetClips(copied, true);
    const auto isTitle = [](const PastedClip& one) { return dynamic_cast<const CDrawSource*>(one.clip) != nullptr; };
    std::map<std::int32_t, std::int64_t> rows; // of linked pictures that are no titles
    for (const PastedClip& one : pictures) {
        if (one.clip->GetLinkID() != CSource::NotLinked && !isTitle(one)) {
            rows.emplace(one.clip->GetLinkID(), one.row);
        }
    }
    const bool hasLower = std::ranges::any_of(pictures, [](const PastedClip& one) { return one.row > 0; });
    SourceSelection captions;
    for (const PastedClip& one : pictures) {
        const auto linked = rows.find(one.clip->GetLinkID());
        const bool isOverPicture = linked != rows.end() && linked->second != one.row;
        if (isTitle(one) && (isOverPicture || (hasLower && one.row == 0))) {
            captions.Add(one.clip);
        }
    }
    return captions;
}

bool ComeFromOneTrack(const Selection& pasted) {
    const auto* const copied = dynamic_cast<const SourceSelection*>(&pasted);
    const SourceSelection captions = copied ? GetCopiedCaptions(*copied) : SourceSelection();
    std::vector<PastedClip> pictures = GetClips(pasted, true);
    std::erase_if(pictures, [&](const PastedClip& one) { return captions.Contains(one.clip); });
    return std::ranges::all_of(pictures, [&](const PastedClip& one) { return one.row == pictures.front().row; });
}

std::vector<PasteDestination> PlanPaste(const Selection& pasted, CTrack& target, std::optional<CTrack*> partner,
                                        CmdTransaction& edit) {
    const bool video = target.IsVideoTrack();
    std::vector<PastedClip> clips[] = {GetClips(pasted, false), GetClips(pasted, true)};
    Planner planner(target, partner, edit);
    if (CTrack* const pictures = video || clips[true].empty() ? nullptr : planner.GetPartner(target)) {
        return PlanPaste(pasted, *pictures, &target, edit); // they decide how the rows lie
    }
    if (const auto* const copied = dynamic_cast<const SourceSelection*>(&pasted)) {
        planner.PlaceCaptions(clips[true], GetCopiedCaptions(*copied));
    }
    planner.PlaceOnTarget(clips[video]);
    planner.PlacePartners(clips[!video]);
    return planner.Take();
}
