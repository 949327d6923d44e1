#include "app/discs/FilmChapters.h"

#include "app/edits/MarkerCmds.h"
#include "app/edits/ValueCmds.h"
#include "app/program/MainWindow.h"
#include "app/storyboard/StoryboardControl.h"
#include "app/storyboard/StoryboardLayout.h"

using namespace OrvanAV;
using Timeline::CMarker;

namespace {

std::vector<CMarker*> FindChapters(CKestravaDoc& document) { // by their time
    Timeline::MarkerSet markers;
    markers.Assign(document.GetMarkers());
    std::vector<CMarker*> chapters;
    std::ranges::copy_if(markers, std::back_inserter(chapters),
                         [](const CMarker* marker) { return marker->GetKind() == CMarker::KindChapter; });
    const auto repeated = std::ranges::unique(chapters, {}, &CMarker::GetPos); // a disc has one for each time
    chapters.erase(repeated.begin(), repeated.end());
    return chapters;
}

// On a storyboard chapters belong to clips, and move with them. Null where the film is a timeline.
Timeline::CSource* FindStoryboardClip(CTPos position) {
    if (IsStoryboardMode()) {
        const StoryboardSlotList& slots = GetStoryboardControl()->GetLayout().GetSlots();
        for (int i = 0; i < slots.GetCount(); ++i) {
            if (slots[i].GetVisibleRange().Contains(position)) {
                return slots[i].clip;
            }
        }
    }
    return nullptr;
}

std::int32_t GetOption(const ChapterPoint& point) {
    return point.progress == ChapterPoint::NextChapter ? 0 : 1;
}

} // namespace

std::vector<ChapterPoint> GetChapterPoints(CKestravaDoc& document) {
    std::vector<ChapterPoint> points;
    for (const CMarker* const marker : FindChapters(document)) {
        points.push_back(
            {.text = marker->GetName(),
             .position = marker->GetPos(),
             .posterFrameOffset = marker->GetPosterPos() - CTPos(),
             .progress = marker->GetChapterOption() ? ChapterPoint::ReturnToTitle : ChapterPoint::NextChapter});
    }
    return points;
}

// They are known by where they begin: the designer adds and deletes chapters, but moves none.
void SetChapterPoints(CCmdSession& session, CKestravaDoc& document, const std::vector<ChapterPoint>& points) {
    std::vector<CMarker*> chapters = FindChapters(document);
    std::vector<ChapterPoint> added;
    for (const ChapterPoint& point : points) {
        const auto chapter = std::ranges::find(chapters, point.position, &CMarker::GetPos);
        if (chapter == chapters.end()) {
            added.push_back(point);
            continue;
        }
        session.Do(new ChapterPropertiesCmd(*chapter, CTPos() + point.posterFrameOffset));
        session.Do(new RenameCmd(**chapter, point.text));
        session.Do(new MarkerPropertiesCmd(MarkerSelection(**chapter), true, GetOption(point)));
        chapters.erase(chapter);
    }
    for (CMarker* const deleted : chapters) {
        session.Do(new DeleteMarkerCmd(MarkerSelection(*deleted)));
    }
    for (const ChapterPoint& point : added) {
        CMarker chapter({}, CMarker::KindChapter);
        chapter.SetSource(FindStoryboardClip(point.position));
        chapter.SetPos(point.position);
        chapter.SetPosterPos(CTPos() + point.posterFrameOffset);
        chapter.SetName(point.text);
        chapter.SetChapterOption(GetOption(point));
        session.Do(new InsertMarkerCmd(MarkerSelection(chapter))); // a copy
    }
}
