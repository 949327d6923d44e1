#include "app/discs/FilmChapters.h"

#include "app/edits/MarkerCmds.h"
#include "app/edits/ValueCmds.h"
#include "app/program/MainWindow.h"
#include "app/storyboard/StoryboardControl.h"
#include "app/storyboard/StoryboardLayout.h"

using namespace OrvanAV;
using Timeline::CMarker;

namespace {

std::vector<CMarker*> FindMarkers(CKestravaDoc& document, CMarker::Kind kind) { // by their time, one for each
    Timeline::MarkerSet markers;
    markers.Assign(document.GetMarkers());
    std::vector<CMarker*> found;
    std::ranges::copy_if(markers, std::back_inserter(found),
                         [kind](const CMarker* marker) { return marker->GetKind() == kind; });
    const auto repeated = std::ranges::unique(found, {}, &CMarker::GetPos);
    found.erase(repeated.begin(), repeated.end());
    return found;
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

// While a clip fades in, the one before is still seen: the picture of a chapter that begins there comes from behind it.
class FadeIn : private Timeline::CVisitor {
public:
    FadeIn(CKestravaDoc& document, CTPos position) : m_position(position), m_end(position) {
        Traverse(document.GetTimeline()->GetVideoMaster());
    }
    CTDur GetRest() const { return m_end - m_position; }

private:
    Timeline::Visit_Result VisitSource(Timeline::CSource* clip) override {
        const Timeline::CTransition* const transition = clip->GetTransition(false);
        const CTRange range = transition ? transition->GetTimelineRange() : CTRange();
        m_end = range.Contains(m_position) ? std::max(m_end, range.GetRight()) : m_end;
        return Timeline::Visit_Continue;
    }

    const CTPos m_position;
    CTPos m_end;
};

std::int32_t GetOption(const ChapterPoint& point) {
    return point.progress == ChapterPoint::NextChapter ? 0 : 1;
}

} // namespace

std::vector<ChapterPoint> GetChapterPoints(CKestravaDoc& document) {
    std::vector<ChapterPoint> points;
    for (const CMarker* const marker : FindMarkers(document, CMarker::KindChapter)) {
        const CTDur chosen = marker->GetPosterPos() - CTPos();
        points.push_back(
            {.text = marker->GetName(),
             .position = marker->GetPos(),
             .posterFrameOffset = chosen != 0 ? chosen : FadeIn(document, marker->GetPos()).GetRest(),
             .progress = marker->GetChapterOption() ? ChapterPoint::ReturnToTitle : ChapterPoint::NextChapter});
    }
    return points;
}

// They are known by where they begin: the designer adds and deletes chapters, but moves none. A plain marker where one
// is added becomes the chapter, since there can be only one.
void SetChapterPoints(CCmdSession& session, CKestravaDoc& document, const std::vector<ChapterPoint>& points) {
    std::vector<CMarker*> chapters = FindMarkers(document, CMarker::KindChapter);
    const std::vector<CMarker*> plain = FindMarkers(document, CMarker::KindMarker);
    std::vector<ChapterPoint> added;
    for (const ChapterPoint& point : points) {
        if (point.isOnlyForDisc) {
            continue;
        }
        const auto chapter = std::ranges::find(chapters, point.position, &CMarker::GetPos);
        const auto beside = std::ranges::find(plain, point.position, &CMarker::GetPos);
        if (chapter == chapters.end() && beside == plain.end()) {
            added.push_back(point);
            continue;
        }
        CMarker* const marker = chapter != chapters.end() ? *chapter : *beside;
        session.Do(new ChapterPropertiesCmd(marker, CTPos() + point.posterFrameOffset));
        session.Do(new RenameCmd(*marker, point.text));
        session.Do(new MarkerPropertiesCmd(MarkerSelection(*marker), true, GetOption(point)));
        std::erase(chapters, marker);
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
