#include "app/discs/FilmChapters.h"
#include "app/document/DrawObjects.h"
#include "app/shell/tests/OpenFilm.h"

using namespace OrvanAV;

namespace {

ChapterPoint At(double seconds, const char16_t* name) {
    ChapterPoint point;
    point.text = name;
    point.position = CTPos(Seconds(seconds));
    return point;
}

TEST_F(OpenFilm, ChaptersOfTheDesignerBecomeThoseOfTheFilm) {
    const auto set = [](const std::vector<ChapterPoint>& points) {
        CCmdSession session(&Document(), u"Edit Disc Menu");
        SetChapterPoints(session, Document(), points);
    };
    Document().GetMarkers().Add(new Timeline::CMarker); // where the first chapter begins
    const std::vector<ChapterPoint> first = {At(0, u"Beach"), At(10, u"Town"), At(20, u"Sun")};
    set(first);
    EXPECT_EQ(GetChapterPoints(Document()), first);
    const Timeline::CMarker* const town = Document().GetMarkers().GetAll().end()[-2];

    std::vector<ChapterPoint> changed = {At(5, u"Boats"), At(10, u"Old town"), At(15, u"Harbour")};
    changed[1].progress = ChapterPoint::ReturnToTitle;
    changed[1].posterFrameOffset = CTDur(Seconds(1));
    std::vector<ChapterPoint> onDisc = changed;
    onDisc.insert(onDisc.begin(), At(0, u"Beginning"))->isOnlyForDisc = true;
    set(onDisc);
    EXPECT_EQ(GetChapterPoints(Document()), changed);
    EXPECT_EQ(town->GetName(), u"Old town") << "one that stays is the same marker";
    Press(ID_EDIT_UNDO);
    EXPECT_EQ(GetChapterPoints(Document()), first);
}

TEST_F(OpenFilm, ChaptersOfClipsThatFadeInShowThese) {
    auto* const clip = new Timeline::CDrawSource;
    VideoTrack().AddChild(clip);
    clip->SetRange({CTPos(Seconds(4)), CTPos(Seconds(9))});
    clip->GetTransition(false)->SetDuration(CTDur(Seconds(1)));
    Document().GetMarkers().Add(new Timeline::CMarker(CTPos(Seconds(4)), Timeline::CMarker::KindChapter));
    EXPECT_EQ(GetChapterPoints(Document()).front().GetPosterFramePosition(), CTPos(Seconds(5)));
}

TEST_F(OpenFilm, ChaptersGoAndComeWithTheirMomentsOfAClip) {
    auto* const clip = new Timeline::CDrawSource;
    VideoTrack().AddChild(clip);
    for (const int second : {0, 2, 4, 8}) {
        auto* const chapter = new Timeline::CMarker(CTPos(Seconds(second)), Timeline::CMarker::KindChapter);
        chapter->SetSource(clip);
        clip->GetMarkers().push_back(chapter);
        Document().GetMarkers().Add(chapter);
    }
    const struct {
        double start, end;
        std::vector<double> chapters;
    } cases[] = {{0, 10, {0, 2, 4, 8}}, {3, 10, {3, 4, 8}}, {4, 7, {4}}, {5, 6, {5}}, {0, 10, {0, 2, 4, 8}}};
    for (const auto& [start, end, chapters] : cases) {
        clip->SetRange({CTPos(Seconds(start)), CTPos(Seconds(end))});
        std::vector<double> found;
        for (const ChapterPoint& point : GetChapterPoints(Document())) {
            found.push_back(point.position.GetSeconds());
        }
        EXPECT_EQ(found, chapters) << start << " to " << end;
    }
}

} // namespace
