#include "app/edits/PastePlan.h"

#include "app/document/DrawObjects.h"
#include "app/document/SelectionCreators.h"
#include "app/document/Timeline.h"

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
    for (CSource* clip : getter.Of(video)) {
        clips.push_back({clip, std::ssize(rows) == getter.Of(video).GetCount() ? rows[clips.size()] : 0});
    }
    return clips;
}

std::vector<CTrack*> GetTracks(const CTrack& like) {
    TrackEnum all;
    all.Traverse(const_cast<CTimeline*>(like.GetTimeline()));
    return all.Of(like.IsVideoTrack());
}

class Planner {
public:
    Planner(CTrack& target, std::optional<CTrack*> partner, CmdTransaction& edit)
        : m_target(target), m_partner(partner), m_edit(edit) {}

    void PlaceCaptions(const std::vector<PastedClip>& clips) {
        if (!clips.empty()) {
            Place(clips, EnsureTrack(m_edit, NamedTrack::Captions),
                  [](const CTrack* track) { return IsNamedTrack(track, NamedTrack::Captions); });
        }
    }
    void PlacePictures(const std::vector<PastedClip>& clips) { // captions keep their track to themselves
        Place(clips, m_target, [](const CTrack* track) { return !IsNamedTrack(track); });
    }
    // Beside the pictures to which they are linked.
    void PlaceSounds(const std::vector<PastedClip>& clips) {
        if (clips.empty() || (m_partner && !*m_partner)) {
            return;
        }
        const CTrack& pictures = FindPicturesOf(*clips.front().clip);
        CTrack* const first = m_partner && &pictures == &m_target ? *m_partner : FindPartnerTrack(pictures);
        Place(clips, first ? *first : AddTrack(m_edit, false), [](const CTrack*) { return true; });
    }
    std::vector<PasteDestination> Take() { return std::move(m_plan); }

private:
    // From this track downwards, or from a higher one where there are too few below. No two rows share a track: one
    // would hide the other.
    void Place(std::vector<PastedClip> clips, CTrack& target, bool (*suits)(const CTrack*)) {
        if (clips.empty()) {
            return;
        }
        std::set<std::int64_t> rows;
        std::ranges::transform(clips, std::inserter(rows, rows.end()), &PastedClip::row);
        std::vector<CTrack*> tracks = GetTracks(target);
        std::erase_if(tracks, [&](const CTrack* track) { return track != &target && !suits(track); });
        const bool keepsDistance = *rows.rbegin() - *rows.begin() < std::ssize(tracks);
        for (PastedClip& one : clips) {
            one.row = keepsDistance ? one.row - *rows.begin() : std::distance(rows.begin(), rows.find(one.row));
        }
        const std::int64_t needed = std::ranges::max(clips, {}, &PastedClip::row).row + 1;
        while (std::ssize(tracks) < needed) {
            const bool isCaptions = IsNamedTrack(&target, NamedTrack::Captions);
            tracks.insert(tracks.begin(), isCaptions ? &AddTrack(m_edit, true, GetTrackName(NamedTrack::Captions))
                                                     : &AddTrack(m_edit, target.IsVideoTrack()));
        }
        const std::int64_t first =
            std::min<std::int64_t>(std::ranges::find(tracks, &target) - tracks.begin(), std::ssize(tracks) - needed);
        for (const PastedClip& one : clips) {
            Add(*tracks[static_cast<std::size_t>(first + one.row)], *one.clip);
        }
    }

    const CTrack& FindPicturesOf(const CSource& sound) const {
        for (const PasteDestination& one : m_plan) {
            const auto isLinked = [&](const CSource* clip) { return clip->GetLinkID() == sound.GetLinkID(); };
            if (sound.GetLinkID() != CSource::NotLinked && !IsNamedTrack(one.track) &&
                std::ranges::any_of(one.clips, isLinked)) {
                return *one.track;
            }
        }
        return m_target;
    }

    void Add(CTrack& track, CSource& clip) {
        auto destination = std::ranges::find(m_plan, &track, &PasteDestination::track);
        if (destination == m_plan.end()) {
            destination = m_plan.insert(m_plan.end(), {&track, {}});
        }
        destination->clips.Add(&clip);
    }

    CTrack& m_target;
    const std::optional<CTrack*> m_partner; // null: its clips stay out
    CmdTransaction& m_edit;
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

NamedTrack GetTrackForSounds(const Selection& pasted) {
    const auto* const copied = dynamic_cast<const SourceSelection*>(&pasted);
    const bool areWords = copied && copied->GetSoundTrack() == GetTrackName(NamedTrack::Narration);
    return areWords ? NamedTrack::Narration : NamedTrack::Music;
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
    std::vector<PastedClip> pictures = GetClips(pasted, true), captions;
    if (!target.IsVideoTrack() && !pictures.empty()) { // they decide how the rows lie
        CTrack* const film = partner ? *partner : FindPartnerTrack(target);
        CTrack* const track = film || partner ? film : FindTrackFor(true);
        if (track || !partner) {
            return PlanPaste(pasted, track ? *track : AddTrack(edit, true), &target, edit);
        }
        pictures.clear();
    }
    Planner planner(target, target.IsVideoTrack() ? partner : &target, edit);
    if (const auto* const copied = dynamic_cast<const SourceSelection*>(&pasted)) {
        const SourceSelection titles = GetCopiedCaptions(*copied);
        const auto others =
            std::ranges::stable_partition(pictures, [&](const PastedClip& one) { return !titles.Contains(one.clip); });
        captions.assign(others.begin(), others.end());
        pictures.erase(others.begin(), others.end());
    }
    planner.PlaceCaptions(captions);
    planner.PlacePictures(pictures);
    planner.PlaceSounds(GetClips(pasted, false));
    return planner.Take();
}
