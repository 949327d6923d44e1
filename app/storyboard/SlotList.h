#pragma once

// One track as a row of slots, each with a clip whatever its length, and what belongs to them: captions, linked sound,
// narration and music.
//
//   clips     [aaaaaaaaaa]                 overlap before and after: the transitions
//                     [bbbbbbbbbbb]        visible range: what lies between them
//                                    [ccccc]   gap before
//
// A list tells how the film was when it was made. Each edit is one undo step and leaves the list out of date:
//   StoryboardSlotList(track).DeleteSelection(clips);

#include "app/document/Selections.h"

#include <optional>
#include <set>
#include <unordered_map>

struct StoryboardSlot {
    Timeline::CSource* clip = nullptr;
    Timeline::CSource* caption = nullptr;   // linked to it, on the track of the captions
    std::vector<Timeline::CSource*> linked; // the others: mostly its sound
    OrvanAV::CTRange range;                 // of the clip, on the timeline
    OrvanAV::CTDur overlapBefore, overlapAfter;
    bool gapBefore = false;

    // --- While an edit runs ---
    OrvanAV::CTDur shift;                       // of the clip and all that belongs to it
    bool isChanged = false;                     // it has another place or length
    Timeline::CMarker* markerAtStart = nullptr; // which goes there again

    OrvanAV::CTRange GetVisibleRange() const;
    OrvanAV::CTRange GetShiftedRange() const { return range + shift; }
    Timeline::CMarker* GetOnlyMarker() const; // or null
    Timeline::CMarker* FindMarkerAtStart() const;
    Timeline::CMarker* GetChapter() const; // this marker, if it is a chapter
};

// One that was set at a place of the film, and hangs on no clip. It stays with the picture there.
struct FilmChapter {
    Timeline::CMarker* marker;
    Timeline::CSource* clip;
    OrvanAV::CTPos moment; // in the clip's own time
    bool isAtStart;        // of what is seen of the clip
};

struct SlotPosition {
    int index = 0;
    double fraction = 0; // of its visible range
    bool inGap = false;  // or of the transition or gap before it
};

// Beside a slot. The two sides of a transition differ in where its overlap goes when clips come between.
struct SlotBoundary {
    int index = 0;
    bool after = false;

    int GetNext() const { return index + after; } // the first slot behind it
    friend bool operator==(const SlotBoundary&, const SlotBoundary&) = default;
};

struct StoryboardAudioItem {
    SlotPosition start, end;
    Timeline::CSource* clip;
};

class StoryboardSlotList {
public:
    enum AudioRow { Narration, Music };
    static constexpr AudioRow AudioRows[] = {Narration, Music};

    explicit StoryboardSlotList(Timeline::CTrack* track); // null: an empty one

    int GetCount() const { return static_cast<int>(m_slots.size()); }
    bool IsSlot(int index) const { return index >= 0 && index < GetCount(); }
    const StoryboardSlot& operator[](int index) const { return m_slots.at(static_cast<std::size_t>(index)); }
    int Find(const Timeline::CTimeObject* clip) const; // the slot of a clip or of a caption; or -1
    const std::vector<StoryboardAudioItem>& GetAudioItems(AudioRow row) const { return m_audioItems[row]; }
    SlotPosition PositionToSlot(OrvanAV::CTPos position) const; // there must be one
    SlotBoundary GetEnd() const { return {std::max(GetCount() - 1, 0), GetCount() > 0}; }

    static Timeline::CTrack* FindAudioTrack(AudioRow row); // or null
    static OrvanAV::CTDur GetDefaultOverlap();
    static OrvanAV::CTPos GetFilmEnd(); // that of the last picture, whatever its track

    // --- Clips: SlotList-Clips.cpp ---
    // Copies of them, which are selected then. `isNew`: they come from a gallery, not from the clipboard.
    void InsertSelection(SlotBoundary place, const SourceSelection& clips, bool isNew);
    void MoveSelection(SlotBoundary place, const SourceSelection& clips);
    void DeleteSelection(const SourceSelection& clips);
    void SetTransitionDuration(const SourceSelection& clips, OrvanAV::CTDur duration); // of those before the clips
    void MakeOverlaps(const SourceSelection& clips); // with those before them, where there is a gap or a cut
    void SetClipDuration(const SourceSelection& clips, OrvanAV::CTDur duration); // moving pictures keep theirs
    bool SetPlaySpeed(const SourceSelection& clips, double speed); // only these have one. False: it was refused
    void TrimClip(Timeline::CSource& clip, const OrvanAV::CTRange& range);

    // --- Captions, chapters and sound: SlotList-Attached.cpp ---
    Timeline::CSource* AddCaption(int index); // to a slot that has none
    void OnCaptionDurationChanged(Timeline::CSource& caption, OrvanAV::CTDur duration);
    void AddChapterMarkers(const SourceSelection& clips);
    void DropAudio(int index, const SourceSelection& sounds, AudioRow row); // copies, one after the other
    void MoveAudioItem(int index, Timeline::CSource& clip);
    void TrimAudioItemEnd(int index, Timeline::CSource& clip); // it ends with the slot before this one

private:
    class Edit;
    struct PastedClips;

    StoryboardSlot& At(int index) { return m_slots.at(static_cast<std::size_t>(index)); }
    bool IsAudioRow(const Timeline::CTimeObject* track) const;
    bool BelongsToPicture(const Timeline::CSource& sound) const { return m_pictureLinks.contains(sound.GetLinkID()); }
    void CollectLinkedClips();
    void ComputeOverlaps();
    void FindChapters();
    void BuildAudioItems(AudioRow row);

    // --- What the edits share: EditSteps.cpp. Clips come, go and move first in the list, and then in the film ---
    std::vector<StoryboardSlot> TakeOut(const SourceSelection& clips); // the others close up
    // Side by side. Of new ones, those that touched each other still do so.
    void PutIn(SlotBoundary place, const std::vector<StoryboardSlot>& slots, bool areNew);
    void ShiftFrom(int index, OrvanAV::CTDur by);
    void SetOverlap(int index, OrvanAV::CTDur overlap); // with the clip before it
    void FitShifts();
    bool ApplyShifts(Edit& edit); // false: the user has refused, and the edit is called off
    // `songs`: those that have lost the picture to which they began.
    void FinishEdit(Edit& edit, const SourceSelection& songs = {});
    bool FinishResizing(Edit& edit); // after clips have got another length
    void MoveChapters(Edit& edit, const std::vector<StoryboardSlot>& before) const;
    static void FitCaptions(Edit& edit, const std::vector<const StoryboardSlot*>& slots);
    void TrimMusicToEnd(Edit& edit, const SourceSelection& songs) const;

    // --- Clips ---
    static std::optional<PastedClips> Classify(const SourceSelection& clips);
    SourceSelection InsertPictures(SlotBoundary place, const PastedClips& pasted, bool isNew); // answers the copies
    void InsertOnlySounds(SlotBoundary place, const SourceSelection& sounds, AudioRow row);
    SourceSelection GetSongsOf(const SourceSelection& pictures) const; // that begin under them
    void TrimSound(Timeline::CSource& clip, const OrvanAV::CTRange& range);

    // --- Sound ---
    // One after the other, until the next clip of the row or the end of the film. False: some have no room.
    bool InsertSounds(const SourceSelection& sounds, AudioRow row, OrvanAV::CTPos start);
    bool AddSounds(Edit& edit, const SourceSelection& sounds, AudioRow row, OrvanAV::CTPos start);
    // Behind sound of the row that begins there. If all of it is to stay, also behind what can still be heard there.
    OrvanAV::CTPos FindRoomForSound(AudioRow row, OrvanAV::CTPos start, bool keepsAll) const;
    OrvanAV::CTPos GetAudioLimit(const Timeline::CTrack& track, OrvanAV::CTPos nextStart) const;
    OrvanAV::CTPos NextAudioClipStart(const Timeline::CTrack& track, OrvanAV::CTPos after,
                                      const Timeline::CSource* leftOut) const;
    OrvanAV::CTPos ClearAudioRange(Edit& edit, const Timeline::CTrack& track, OrvanAV::CTPos start,
                                   const Timeline::CSource* keep) const;

    std::vector<StoryboardSlot> m_slots; // by their starts
    std::unordered_map<const Timeline::CTimeObject*, int> m_indices;
    std::vector<StoryboardAudioItem> m_audioItems[2];
    std::vector<FilmChapter> m_chapters;
    Timeline::CTrack* m_track;
    Timeline::CTrack* m_captionTrack = nullptr;
    Timeline::CTrack* m_audioTracks[2] = {};
    std::set<Timeline::CTrack*> m_linkedTracks; // that hold linked clips of the slots
    std::set<std::int32_t> m_pictureLinks;      // of all tracks: sound with one of these goes with its picture
    OrvanAV::CTDur m_roomForSound;              // so late the film begins, as sound begins before its picture
};
