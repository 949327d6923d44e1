#include "app/discs/FilmChapters.h"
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
    const std::vector<ChapterPoint> first = {At(0, u"Beach"), At(10, u"Town"), At(20, u"Sun")};
    set(first);
    EXPECT_EQ(GetChapterPoints(Document()), first);
    const Timeline::CMarker* const town = Document().GetMarkers().GetAll().end()[-2];

    std::vector<ChapterPoint> changed = {At(5, u"Boats"), At(10, u"Old town"), At(15, u"Harbour")};
    changed[1].progress = ChapterPoint::ReturnToTitle;
    changed[1].posterFrameOffset = CTDur(Seconds(1));
    set(changed);
    EXPECT_EQ(GetChapterPoints(Document()), changed);
    EXPECT_EQ(town->GetName(), u"Old town") << "one that stays is the same marker";
    Press(ID_EDIT_UNDO);
    EXPECT_EQ(GetChapterPoints(Document()), first);
}

} // namespace
