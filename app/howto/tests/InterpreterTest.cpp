// Steps do what they say to the film that is open, or tell what they need.

#include "app/howto/Interpreter.h"
#include "app/document/Effects.h"
#include "app/document/Hints.h"
#include "app/document/SourceRangeMap.h"
#include "app/panes/tests/Answering.h"
#include "app/preview/TextObjectTool.h"
#include "app/shell/tests/OpenFilm.h"
#include "platform/media/tests/TestMedia.h"
#include "ui/program/Ids.h"

namespace {

using namespace Timeline;

class HowToSteps : public OpenFilm {
protected:
    static bool AsksWhenRunning(const CString& script) {
        const Answering answer([] { TestInput::Key(VK_RETURN); });
        RunHowToScript(script);
        return answer.WasAsked();
    }
};

TEST_F(HowToSteps, ChangeTheSelectedClip) {
    auto* const clip = new CVideoFileSource;
    VideoTrack().AddChild(clip);
    clip->SetRange({OrvanAV::CTPos(0), OrvanAV::CTPos(OrvanAV::Seconds(3))});
    const auto countEffects = [&] { return clip->GetEffectGroup()->GetChildCount(); };

    SelectAndNotify(nullptr);
    EXPECT_TRUE(AsksWhenRunning(u"EFFECT Greyscale 50"));
    Select<SourceSelection>(*clip);
    EXPECT_FALSE(AsksWhenRunning(u"EFFECT Greyscale 50;;EFFECT OldFilm Sepia"));
    EXPECT_EQ(countEffects(), 2);
    EXPECT_TRUE(AsksWhenRunning(u"EFFECT Greyscale 51")); // added all the same
    EXPECT_EQ(countEffects(), 3);
    RunHowToScript(u"EFFECT REMOVEALL");
    EXPECT_EQ(countEffects(), 0);
}

TEST_F(HowToSteps, PutTitlesAtBothEndsOfTheStoryboard) {
    AddClip(MakeMedia("second.mkv", "-f lavfi -i color=red:s=64x48:r=25:d=1"));
    Document().SendHint(Hint_NewDocument);
    Press(ID_STORYBOARD_SHOW);
    RunHowToScript(u"INSERT TEXT END;INSERT TEXT START");
    EndTextEditing();
    const SourceRangeMap row(static_cast<CTrack&>(VideoTrack()));
    ASSERT_EQ(row.GetCount(), 3u);
    EXPECT_TRUE(dynamic_cast<CVideoFileSource*>(std::next(row.begin())->source));
    Press(ID_STORYBOARD_HIDE);
}

TEST_F(HowToSteps, TellWhatIsWrongWithThem) {
    for (const char16_t* script : {u"JUMP", u"show pane media", u"SHOW PANE  MEDIA", u"DIALOG EXPORTFILE"}) {
        EXPECT_TRUE(AsksWhenRunning(script)) << CString(script).ToUtf8();
    }
}

} // namespace
