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

#include "app/edits/FilmLayout.h"

#include <map>
#include <span>

struct StoryboardSlot {
    Timeline::CSource* clip = nullptr;
    Timeline::CSource* caption = nullptr;     // linked to it, on the track of the captions
    std::vector<Timeline::CSource*> linked;   // the others: mostly its sound
    std::vector<Timeline::CSource*> overlays; // texts and pictures on tracks above that begin over it, and their sound
    std::vector<Timeline::CMarker*> markers;  // of the film, set while this clip was seen
    OrvanAV::CTRange range;                   // of the clip, on the timeline
    OrvanAV::CTimeXForm map;                  // from its own time
    OrvanAV::CTDur overlapBefore, overlapAfter;
    bool gapBefore = false;

    OrvanAV::CTRange GetVisibleRange() const;
    Timeline::CMarker* GetChapter() const; // the first one of the clip, or null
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
    SourceSelection GetTitlesOver(const SourceSelection& clips) const; // that go with them when they are cut or copied
    SourceSelection GetLayersOver(const SourceSelection& clips) const; // that show little without them
    SlotPosition PositionToSlot(OrvanAV::CTPos position) const;        // there must be one
    SlotBoundary GetEnd() const { return {std::max(GetCount() - 1, 0), GetCount() > 0}; }

    static std::vector<Timeline::CTrack*> FindAudioTracks(AudioRow row); // the first one gets what comes in
    static OrvanAV::CTDur GetDefaultOverlap();
    static OrvanAV::CTDur GetFrame();   // how long one of the film lasts
    static OrvanAV::CTPos GetFilmEnd(); // that of the last picture, whatever its track

    // --- Clips: SlotList-Clips.cpp ---
    // Copies of them, which are selected then. `isNew`: they come from a gallery, not from the clipboard.
    void InsertSelection(SlotBoundary place, const SourceSelection& clips, bool isNew);
    void MoveSelection(SlotBoundary place, const SourceSelection& clips);
    void DeleteSelection(const SourceSelection& clips, bool isCut = false);
    // Of those before the clips. This closes a gap.
    void SetTransitionDuration(const SourceSelection& clips, OrvanAV::CTDur duration);
    void MakeOverlaps(const SourceSelection& clips); // with those before them, where there is a gap or a cut
    void SetClipDuration(const SourceSelection& clips, OrvanAV::CTDur duration); // moving pictures keep theirs
    bool SetPlaySpeed(const SourceSelection& clips, double speed); // only these have one. False: it was refused
    void TrimClip(Timeline::CSource& clip, const OrvanAV::CTRange& range);

    // --- Captions, chapters and sound: SlotList-Attached.cpp ---
    Timeline::CSource* AddCaption(int index); // to a slot that has none
    void OnCaptionDurationChanged(Timeline::CSource& caption, OrvanAV::CTDur duration);
    void AddChapterMarkers(const SourceSelection& clips);
    void DropAudio(int index, const SourceSelection& sounds, AudioRow row); // copies, one after the other
    void DropAudioAt(OrvanAV::CTPos start, const SourceSelection& sounds, AudioRow row);
    void MoveAudioItem(int index, Timeline::CSource& clip);
    void TrimAudioItemEnd(int index, Timeline::CSource& clip); // it ends with the slot before this one

private:
    class Edit;
    class RowEdit;
    struct PastedClips;

    StoryboardSlot& At(int index) { return m_slots.at(static_cast<std::size_t>(index)); }
    bool IsAudioRow(const Timeline::CTimeObject* track) const;
    bool BelongsToPicture(const Timeline::CSource& sound) const { return m_pictureLinks.contains(sound.GetLinkID()); }
    void CollectLinkedClips();
    void CollectOverlays();
    void CollectMarkers();
    void ComputeOverlaps();
    std::vector<StoryboardAudioItem> BuildAudioItems(const Timeline::CTrack& track) const;

    // --- What the edits share: EditSteps.cpp ---
    using Row = std::vector<FilmLayout::Place>; // as it is to be
    Row GetRow(const SourceSelection& leaving = {}) const;
    static void Insert(Row& row, std::size_t at, bool follows, const Row& clips);
    enum class Sounds { EndWithFilm, OnlyEndMusic, Stay }; // new clips may bring their own songs
    // False: the user has refused, and the edit is called off.
    bool Finish(RowEdit& edit, const Row& row, Sounds sounds = Sounds::EndWithFilm,
                const SourceSelection& retimed = {}) const;
    bool EndSounds(Edit& edit, Sounds sounds, bool isFilmShorter, const SourceSelection& retimed) const;
    void ContinueMusic(Edit& edit, OrvanAV::CTPos oldEnd) const;
    static void FitCaptions(Edit& edit, const std::vector<const StoryboardSlot*>& slots);
    void PlaceChapters(Edit& edit, const std::vector<const StoryboardSlot*>& slots) const;

    // --- What is said stays with its pictures: SlotList-Narration.cpp ---
    struct Words;
    void MoveNarration(Edit& edit, const StoryboardSlotList& now) const;
    int FindPictureOf(const OrvanAV::CTRange& words, const StoryboardSlotList& now) const;
    OrvanAV::CTPos FollowPicture(const OrvanAV::CTRange& words, int index, const StoryboardSlotList& now) const;
    bool HasLeftItsPlace(int index, const StoryboardSlotList& now) const;
    static void KeepApart(std::vector<Words>& all, OrvanAV::CTPos filmEnd);
    static OrvanAV::CTPos FindFreePlace(const Words& words, std::span<const Words> others, OrvanAV::CTPos filmEnd);

    // --- Clips ---
    static std::optional<PastedClips> Classify(const SourceSelection& clips);
    SourceSelection InsertPictures(SlotBoundary place, const PastedClips& pasted, bool isNew); // answers the copies
    void InsertSongs(SlotBoundary place, const SourceSelection& songs);
    void TrimSound(Timeline::CSource& clip, const OrvanAV::CTRange& range);

    // --- Sound ---
    // One after the other, until the next clip of the row or the end of the film. False: some have no room.
    bool InsertSounds(const SourceSelection& sounds, AudioRow row, OrvanAV::CTPos start);
    bool AddSounds(Edit& edit, const SourceSelection& sounds, AudioRow row, OrvanAV::CTPos start);
    // Behind music that begins there. If all of it is to stay, also behind what can still be heard there.
    OrvanAV::CTPos FindRoomForMusic(OrvanAV::CTPos start, bool keepsAll) const;
    OrvanAV::CTPos GetAudioLimit(const Timeline::CTrack& track, OrvanAV::CTPos nextStart) const;
    OrvanAV::CTPos FindLatestEnd(const Timeline::CSource& clip, OrvanAV::CTPos wanted) const;
    OrvanAV::CTPos NextAudioClipStart(const Timeline::CTrack& track, OrvanAV::CTPos after,
                                      const Timeline::CSource* leftOut) const;
    OrvanAV::CTPos ClearAudioRange(Edit& edit, const Timeline::CTrack& track, OrvanAV::CTPos start,
                                   const Timeline::CSource* keep) const;

    std::vector<StoryboardSlot> m_slots; // by their starts
    std::unordered_map<const Timeline::CTimeObject*, int> m_indices;
    std::vector<StoryboardAudioItem> m_audioItems[2];
    Timeline::CTrack* m_track;
    Timeline::CTrack* m_captionTrack = nullptr;
    std::vector<Timeline::CTrack*> m_audioTracks[2];
    std::set<Timeline::CTrack*> m_linkedTracks; // that hold linked clips or overlays of the slots
    std::set<std::int32_t> m_pictureLinks;      // of all tracks: sound with one of these goes with its picture
    OrvanAV::CTPos m_filmEnd;                   // when the list was made
};
