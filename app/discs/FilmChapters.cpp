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
    return chapters;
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

void SetChapterPoints(CCmdSession& session, CKestravaDoc& document, const std::vector<ChapterPoint>& points) {
    const std::vector<CMarker*> chapters = FindChapters(document);
    const std::size_t added = points.size() - std::min(points.size(), chapters.size()); // at the beginning
    for (std::size_t i = 0; i < std::min(chapters.size(), points.size()); ++i) {
        CMarker& chapter = *chapters[i];
        const ChapterPoint& point = points[added + i];
        auto* const move = new MoveMarkerCmd(MarkerSelection(chapter));
        move->SetPosition(std::max(point.position, CTPos()));
        session.Do(move);
        session.Do(new ChapterPropertiesCmd(&chapter, CTPos() + point.posterFrameOffset));
        session.Do(new RenameCmd(chapter, point.text));
        session.Do(new MarkerPropertiesCmd(MarkerSelection(chapter), true, GetOption(point)));
    }
    for (std::size_t i = points.size(); i < chapters.size(); ++i) {
        session.Do(new DeleteMarkerCmd(MarkerSelection(*chapters[i])));
    }
    if (added == 1) {
        CMarker chapter(points.front().position, CMarker::KindChapter);
        chapter.SetName(points.front().text);
        chapter.SetChapterOption(GetOption(points.front()));
        if (IsStoryboardMode() && GetStoryboardControl()->GetLayout().GetSlots().GetCount() > 0) {
            chapter.SetSource(GetStoryboardControl()->GetLayout().GetSlots()[0].clip); // and moves with it
            chapter.SetStoredPos({});
        }
        session.Do(new InsertMarkerCmd(MarkerSelection(chapter))); // a copy
    }
}
