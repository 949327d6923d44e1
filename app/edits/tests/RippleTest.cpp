#include "app/document/Clipboard.h"
#include "app/edits/ClipCmds.h"
#include "app/edits/ClipEdits.h"
#include "app/edits/DeleteCmds.h"
#include "app/edits/Paster.h"
#include "app/edits/SplitCmd.h"
#include "app/edits/Tracks.h"
#include "app/edits/tests/WrittenFilm.h"
#include "platform/kernel/PtrMap.h"
#include "ui/program/AppAttributesMgr.h"

#include <gtest/gtest.h>

// Where everything is after an edit that names only some clips.

using namespace OrvanAV;
using namespace Timeline;

namespace {

struct Case {
    const char* what;
    const char* before;
    std::function<void(WrittenFilm&)> edit;
    const char* after;
    int mode = RippleCmd::Mode_Tracks;
    bool ripples = true;
};

class Rippling : public testing::Test {
protected:
    ~Rippling() override {
        GetAppAttributesMgr().Set(u"Rippling", false);
        GetAppAttributesMgr().Set(u"RippleMode", 0);
    }
    static void Check(std::initializer_list<Case> cases) {
        for (const Case& test : cases) {
            SCOPED_TRACE(test.what);
            GetAppAttributesMgr().Set(u"Rippling", test.ripples);
            GetAppAttributesMgr().Set(u"RippleMode", test.mode);
            WrittenFilm film(test.before);
            const std::string stored = film.Store();
            test.edit(film);
            EXPECT_EQ(film.Show(), test.after);
            const std::string edited = film.Store();
            film.document.Undo();
            EXPECT_TRUE(film.Store() == stored) << film.Show();
            film.document.Redo();
            EXPECT_TRUE(film.Store() == edited) << film.Show();
        }
    }
};

void Edit(const SourceSelection& clips, SourceCmd* command, RippleCmd::Kind kind = RippleCmd::Resizes) {
    RippleEdit edit(clips, kind);
    command->SetSelection(edit.GetClips());
    ASSERT_TRUE(edit.GetTransaction().Do(command));
    edit.Finish();
}

auto TrimEnd(const char* names, double by) {
    return [=](WrittenFilm& film) {
        auto* const trim = new TrimCmd;
        trim->SetStartOrEnd(false, CTDur(Seconds(by)));
        Edit(film.Clips(names), trim);
    };
}
auto TrimStart(const char* names, double by) {
    return [=](WrittenFilm& film) {
        auto* const trim = new TrimCmd;
        trim->SetStartOrEnd(true, CTDur(Seconds(by)));
        Edit(film.Clips(names), trim);
    };
}
auto SetSpeed(const char* names, double speed) {
    return [=](WrittenFilm& film) { Edit(film.Clips(names), new CPlaySpeedCmd(speed)); };
}
auto Move(const char* names, double by) {
    return [=](WrittenFilm& film) {
        Edit(film.Clips(names), new CMoveSizeCmd({1, CTPos(Seconds(by)).GetSamples()}), RippleCmd::Moves);
    };
}
auto Delete(const char* names) {
    return [=](WrittenFilm& film) { film.Do(new DeleteSourceCmd(film.Clips(names))); };
}

auto Paste(const char* names, double at) {
    return [=](WrittenFilm& film) {
        const SourceSelection clips = film.Clips(names);
        CClipboardWriter writer(0);
        writer.GetArchive() << static_cast<const Selection*>(&clips);
        CClipboardReader reader(0, &writer);
        const std::unique_ptr<Selection> copied = Persist::ReadOwned<Selection>(reader.GetArchive());
        film.selection.Set(nullptr);
        PasteAt(*copied, CTPos(Seconds(at)));
        copied->DeleteObjects();
    };
}

auto Split(const char* name, double at, const char* deleted = "") { // and the first clip of that name
    return [=](WrittenFilm& film) {
        const CmdTransaction together(&film.document, {});
        if (const Kernel::CPtr split = CreateSplitCmd(film.Clips(name, false), CTPos(Seconds(at))); !split->IsNoOp()) {
            SplitClips(*split);
        }
        if (*deleted) {
            film.Do(new DeleteSourceCmd(film.Clips(deleted)));
        }
    };
}

TEST_F(Rippling, GoesAsItsHeadSays) {
    Check({
        {"b ends at 6", "v9-10 | a0-4 b4-8 c8-12 || A0-4 B4-9 C8-12 | m0-20", TrimEnd("b", -2),
         "v9-10 | a0-4 b4-6 c6-10 || A0-4 B4-7 C6-10 | m0-20"},
        {"b goes", "v5-7 w9-10 | a0-4 b4-8 c8-12", Delete("b"), "v5-7 w9-10 | a0-4 c4-8"},
        {"b is dropped at 12", "w9-10 | a0-4 b4-8 c8-12 d12-16", Move("b", 8), "w9-10 | a0-4 b12-16 c16-20 d20-24"},
        {"x is pasted at 6", "v7-8 | a0-4 b4-8 x20-23", Paste("x", 6), "v7-8 | a0-4 b4-6 x6-9 b9-11 x23-26"},
    });
}

TEST_F(Rippling, ThePictureDecidesAndWhatIsLinkedFollows) {
    constexpr auto Photo = "T: t10-12@a | a10-20 b20-24 || A10-20";
    constexpr auto Split = "a0-4 b4-8 c8-12 || A0-6 B3-8 C8-12"; // heard under the next one, and before the picture
    Check({
        {"a caption stays whole", Photo, TrimEnd("a", -6), "T: t10-12 | a10-14 b20-24 || A10-14", 0, false},
        {"also when what follows moves up", Photo, TrimEnd("a", -6), "T: t10-12 | a10-14 b14-18 || A10-14"},
        {"as long as its clip is", Photo, TrimEnd("a", -9), "T: t10-11 | a10-11 b11-15 || A10-11"},
        {"and begins with it", Photo, TrimStart("a", 3), "T: t10-12 | a10-17 b17-21 || A10-17"},
        {"sound that goes on", Split, TrimEnd("a", -1), "a0-3 b3-7 c7-11 || A0-5 B2-7 C7-11"},
        {"sound that begins earlier", Split, TrimStart("b", 1), "a0-4 b4-7 c7-11 || A0-6 B3-7 C7-11"},
        {"at the start of the film", "a0-4 b4-8 || A0-4 B4-8", TrimStart("a", -2), "a0-6 b6-10 || A0-6 B6-10"},
        {"near it, too", "a0-1 b1-4 || B0.52-4", TrimStart("b", -2), "a0-1 b1-6 || B0.52-6"},
        {"deleted with its picture", Split, Delete("b"), "a0-4 c4-8 || A0-6 C4-8"},
        {"faster", Split, SetSpeed("b", 2), "a0-4 b4-6 c6-10 || A0-6 B3.5-6 C6-10"},
    });
}

TEST_F(Rippling, ShorterSoundFollowsItsPictures) {
    constexpr auto Half = "a0-10 b10-14 || A0-4 B10-14";
    Check({
        {"it loses nothing while they go on", Half, TrimEnd("a", -5), "a0-5 b5-9 || A0-4 B5-9"},
        {"and ends with them", Half, TrimEnd("a", -8), "a0-2 b2-6 || A0-2 B2-6"},
        {"nor beside a transition", "a0-6 b4-9 || A0-2 B4-9", TrimEnd("a", -2), "a0-4 b2-7 || A0-2 B2-7"},
        {"nothing is left of it", Half, TrimStart("a", 5), "a0-5 b5-9 || B5-9"},
        {"without rippling", Half, TrimStart("a", 5), "a5-10 b10-14 || B10-14", 0, false},
        {"that makes way for the next", "a0-4 b4-8 || A0-3 B3-8", TrimEnd("a", -1), "a0-3 b3-7 || A0-2 B2-7"},
    });
}

TEST_F(Rippling, EachClipOfARowClosesItsOwnGap) {
    constexpr auto Linked = "a0-5 b5-10@a c10-15@a d15-20";
    Check({
        {"linked photos", Linked, TrimEnd("a", -1), "a0-4 b4-8 c8-12 d12-17"},
        {"starts", "a0-4 b4-8 c8-12", TrimStart("ab", 1), "a0-3 b3-6 c6-10"},
        {"a gap stays", "a0-4 b6-8 c8-12", TrimEnd("a", -1), "a0-3 b5-7 c7-11"},
        {"of each that goes", "a0-4 b4-8 c8-12 d12-16", Delete("ac"), "b0-4 d4-8"},
        {"also around a short one", "a0-4 b4-9 c8.6-9.4 d9-11", Delete("bd"), "a0-4 c4-4.8"},
    });
}

TEST_F(Rippling, WhatLiesOverPicturesStaysOverThem) {
    constexpr auto Interview = "v5-7 w9-11 | a0-4 b4-8 c8-12";
    Check({
        {"the next one gets a track of its own", Interview, TrimEnd("v", 4), "v5-11 w13-15 | a0-4 b4-8 c8-12"},
        {"it begins with what is left of its clip", "v4.4-5.2 | a0-4 b4-8", TrimStart("b", 2.4),
         "v4.4-5.2 | a0-4 b4-5.6"},
        {"near the start of the film, too", "v0.4-1.2 | a0-4 b4-8", TrimStart("a", 2.4), "v0.4-1.2 | a0-1.6 b1.6-5.6"},
        {"or ends with it", "v7-7.4 w9-10 | a0-4 b4-8 c8-12", TrimEnd("b", -2), "v7-7.4 w9-10 | a0-4 b4-6 c6-10"},
        {"it covers as much of the next one", "v7-9 | a0-4 b4-8 c8-12", TrimEnd("b", -2), "v7-9 | a0-4 b4-6 c6-10"},
        {"over a cut", "v7-9 | a0-4 b4-8 c8-12", TrimEnd("a", -2), "v7-9 | a0-2 b2-6 c6-10"},
        {"a title over a picture whose neighbour above goes", "T: t9-11 | v5-7 | a0-4 b4-8 c8-12", Delete("v"),
         "T: t9-11 | | a0-4 b4-8 c8-12"},
        {"also those of the same track", "v1-3 w9-11 | a0-4 b4-8 c8-12", Delete("v"), "w7-9 | a0-4 b4-8 c8-12"},
        {"but not in the middle of a row", "v1-3 w3-5 x9-11 | a0-4 b4-8 c8-12", Delete("v"),
         "w1-3 x7-9 | a0-4 b4-8 c8-12"},
        {"a logo moves with its first picture", "l4-16 | a0-4 b4-8 c8-12 d12-16", TrimEnd("a", -2),
         "l4-16 | a0-2 b2-6 c6-10 d10-14"},
    });
}

TEST_F(Rippling, OnlyWhatLiesOverTheEditedPicturesGoesWithThem) {
    Check({
        {"it ends before the transition", "T: t6.4-7 | a0-4 b4-8 c7-11", TrimEnd("b", -2),
         "T: t6.4-7 | a0-4 b4-6 c5-9"},
        {"it stays over the film below a cutaway", "T: t3-4 | v1-5 | a0-4 b4-8", TrimEnd("v", -3),
         "T: t3-4 | v1-2 | a0-4 b4-8"},
        {"music has none", "T: t5-6 u20-21 | a0-4 b4-8 || A0-4 B4-8 | m2-10", SetSpeed("m", 2),
         "T: t5-6 u20-21 | a0-4 b4-8 || A0-4 B4-8 | m2-6"},
        {"a cutaway that is moved together with a clip", "v1-2 w5-6 x9-10 | a0-4 b4-8 c8-12", Move("vc", 1),
         "v2-3 w5-6 x10-11 | a0-4 b4-8 c9-13"},
        {"what begins under a song stays with it", "a0-4 b4-8 c8-12 || A0-4 B4-8 C8-12 | m0-7 n8-10",
         SetSpeed("m", 0.5), "a0-4 b11-15 c15-19 || A0-4 B11-15 C15-19 | m0-14 n15-17", RippleCmd::Mode_All},
        {"what begins in the transition of a clip that moves", "v4-5 | a0-5 b4-8", Move("b", 1), "v4-5 | a0-5 b5-9"},
        {"a copy that reaches farther than its clip", "v2-5 w9-10 | a0-4 b4-8 c8-12", Paste("av", 8),
         "v2-5 v10-13 w14-15 | a0-4 b4-8 a8-12 c13-17"},
    });
}

TEST_F(Rippling, ASecondCameraStaysARow) {
    constexpr auto Cameras =
        "v0-4 w4-8 x8-12 y12-16 | a0-4 b4-8 c8-12 d12-16 || V0-4 W4-8 X8-12 Y12-16 | A0-4 B4-8 C8-12";
    Check({
        {"a piece below it goes", Cameras, Delete("b"),
         "v0-4 w4-8 x8-12 y12-16 | a0-4 c4-8 d8-12 || V0-4 W4-8 X8-12 Y12-16 | A0-4 C4-8"},
        {"or ends earlier", Cameras, TrimEnd("b", -2),
         "v0-4 w4-8 x8-12 y12-16 | a0-4 b4-6 c6-10 d10-14 || V0-4 W4-8 X8-12 Y12-16 | A0-4 B4-6 C6-10"},
        {"or begins later", Cameras, TrimStart("a", 1),
         "v0-4 w4-8 x8-12 y12-16 | a0-3 b3-7 c7-11 d11-15 || V0-4 W4-8 X8-12 Y12-16 | A0-3 B3-7 C7-11"},
    });
}

TEST_F(Rippling, ALinkedCutawayLeavesItsNeighboursOverTheirPictures) {
    Check({
        {"its clip is dragged away", "v0-4@a w4-8 | a0-4 b4-8 c8-12", Move("a", 8),
         "v8-12 w12-16 | a8-12 b12-16 c16-20"},
        {"or back", "v8-12@c w12-14 | a0-4 b4-8 c8-12 d12-16", Move("c", -8), "v0-4 w8-10 | a0-4 c0-4 b4-8 d8-12"},
    });
}

TEST_F(Rippling, OthersMakeRoomForWhatIsDragged) {
    constexpr auto Film = "w9-10 | a0-4 b4-8 c8-12 d12-16 || A0-4 B4-8 C8-12 D12-16 | m0-20";
    Check({
        {"to a cut", Film, Move("b", 8), "w9-10 | a0-4 b12-16 c16-20 d20-24 || A0-4 B12-16 C16-20 D20-24 | m0-20"},
        {"onto the next one", Film, Move("b", 3),
         "w9-10 | a0-4 b7-11 c11-15 d15-19 || A0-4 B7-11 C11-15 D15-19 | m0-20"},
        {"not far enough", Film, Move("b", 1.8),
         "w9-10 | a0-4 b5.8-9.8 c9.8-13.8 d13.8-17.8 || A0-4 B5.8-9.8 C9.8-13.8 D13.8-17.8 | m0-20"},
        {"back", Film, Move("c", -7), "w9-10 | a0-4 c1-5 b4-8 d8-12 || A0-4 C1-5 B4-8 D8-12 | m0-20"},
        {"a little: it fades in", Film, Move("c", -1),
         "w9-10 | a0-4 b4-8 c7-11 d11-15 || A0-4 B4-8 C7-11 D11-15 | m0-20"},
        {"two together", Film, Move("bc", -4), "w9-10 | a0-4 b0-4 c4-8 d8-12 || A0-4 B0-4 C4-8 D8-12 | m0-20"},
        {"two apart", Film, Move("ac", 4), "w9-10 | a4-8 b8-12 c12-16 d16-20 || A4-8 B8-12 C12-16 D16-20 | m0-20"},
        {"behind the film", Film, Move("b", 14),
         "w9-10 | a0-4 b18-22 c22-26 d26-30 || A0-4 B18-22 C22-26 D26-30 | m0-20"},
        {"over the end of another", "a0-4 b4-8 c8-12 d12-16", Move("a", 7), "a7-11 b11-15 c15-19 d19-23"},
        {"a cutaway", "v5-7 w7-9 x13-15 | a0-4 b4-8 c8-20", Move("w", 3), "v5-7 w10-12 x16-18 | a0-4 b4-8 c8-20"},
        {"from a second camera", "v0-4 w4-8 x8-12 | a0-12", Move("v", 4), "v4-8 w8-12 x12-16 | a0-12"},
        {"into a gap", "a0-4 b10-14 c14-18", Move("c", -8), "a0-4 c6-10 b10-14"},
    });
}

// As it is made with "Linking" off.
TEST_F(Rippling, SoundThatIsHeardEarlierOrLongerMovesNoOther) {
    constexpr auto Film = "a0-4 b4-8 c8-12 || A0-4 B4-8 C8-12";
    GetAppAttributesMgr().Set(u"Linking", false);
    for (const int mode : {RippleCmd::Mode_Tracks, RippleCmd::Mode_All}) {
        Check({
            {"longer", Film, TrimEnd("A", 0.8), "a0-4 b4-8 c8-12 || A0-4.8 B4-8 C8-12", mode},
            {"earlier", Film, TrimStart("B", -0.8), "a0-4 b4-8 c8-12 || A0-4 B3.2-8 C8-12", mode},
            {"later", Film, TrimStart("B", 1), "a0-4 b4-8 c8-12 || A0-4 B5-8 C8-12", mode},
            {"moved", Film, Move("B", 1), "a0-4 b4-8 c8-12 || A0-4 B5-9 C8-12", mode},
            {"its picture ends earlier", Film, TrimEnd("b", -1), "a0-4 b4-7 c7-11 || A0-4 B4-8 C7-11", mode},
            {"or begins later", Film, TrimStart("b", 1), "a0-4 b4-7 c7-11 || A0-4 B3-7 C7-11", mode},
            {"or goes", Film, Delete("b"), "a0-4 c4-8 || B4-8 | A0-4 C4-8", mode},
            {"or goes, and was heard earlier", "a0-4 b4-8 c8-12 || A0-4 B3-8 C8-12", Delete("b"),
             "a0-4 c4-8 || B3-8 | A0-4 C4-8", mode},
            {"or is dragged elsewhere", Film, Move("b", 4), "a0-4 b8-12 c12-16 || A0-4 B4-8 C12-16", mode},
            {"or not far enough", Film, Move("b", 1), "a0-4 b5-9 c9-13 || A0-4 B4-8 C9-13", mode},
            {"or is moved together with others", Film, Move("bc", 2), "a0-4 b6-10 c10-14 || A0-4 B4-8 C8-12", mode},
        });
    }
    GetAppAttributesMgr().Set(u"Linking", true);
}

TEST_F(Rippling, WhatLosesItsPictureCoversNothing) {
    Check({
        {"a cutaway", "v5-7 w9-11 | a0-4 b4-8 c8-12", Delete("b"), "v5-7 w9-11 | a0-4 c4-8"},
        {"a title", "T: t5-7 u9-11 | a0-4 b4-8 c8-12", Delete("b"), "T: t5-7 u9-11 | a0-4 c4-8"},
        {"nor the title of the next one", "T: u8-9.2@c | v5-7 | a0-4 b4-8 c8-12", Delete("b"),
         "T: u4-5.2 | v5-7 | a0-4 c4-8"},
        {"names stay with their speakers", "T: t1-4 u9-12 v17-20 | a0-8 b8-16 c16-24", Delete("b"),
         "T: t1-4 u9-12 v17-20 | a0-8 c8-16"},
        {"far from the cut", "v50-52 | a0-4 b4-60 c60-90", Delete("b"), "v50-52 | a0-4 c4-34"},
        {"on a track of its own", "v5-7 | w9-11 | a0-4 b4-8 c8-12", Delete("b"), "v5-7 | w9-11 | a0-4 c4-8"},
        {"nor the cutaway of the next scene", "v5-7 w9-11 | a0-4 b4-8 c8-12", Delete("b"), "v5-7 w5-7 | a0-4 c4-8",
         RippleCmd::Mode_All},
    });
}

TEST_F(Rippling, MarkersStayWithTheirPictures) {
    GetAppAttributesMgr().Set(u"Rippling", true);
    GetAppAttributesMgr().Set(u"RippleMode", RippleCmd::Mode_RelatedAndMarkers);
    const struct {
        std::function<void(WrittenFilm&)> edit;
        std::map<double, double> positions; // before and after
    } cases[] = {{TrimEnd("b", -2), {{3, 3}, {4.4, 4.4}, {6.6, 5}, {7.4, 5.4}, {12, 10}}},
                 {TrimStart("b", 2), {{3, 3}, {4.4, 4}, {6.6, 4.6}, {12, 10}}},
                 {Delete("b"), {{3, 3}, {4.4, 4}, {7.4, 4.4}, {12, 9}}}};
    for (const auto& [edit, positions] : cases) {
        for (const auto& [before, after] : positions) {
            WrittenFilm film("a0-4 b4-8 c7-11 d11-15");
            auto* const marker = new CMarker(CTPos(Seconds(before)));
            film.document.GetMarkers().Add(marker);
            edit(film);
            EXPECT_DOUBLE_EQ(marker->GetPos().GetSeconds(), after) << film.Show() << ", from " << before;
        }
    }
}

TEST_F(Rippling, AllTracksMoveTogetherAsFarAsTheyHaveRoom) {
    constexpr auto Cutaway = "v5-8 | a0-5 b4-9 c8-13";
    constexpr auto Music = "a0-4 b4-8 c10-14 || m0-8 n12-16";
    for (const int mode : {RippleCmd::Mode_Related, RippleCmd::Mode_All}) {
        Check({
            {"no room below", Cutaway, Delete("v"), "| a0-5 b4-9 c8-13", mode},
            {"a gap below", "v5-8 w20-21 | a0-4 c6-13", Delete("v"), "w18-19 | a0-4 c4-11", mode},
        });
    }
    for (const int mode : {RippleCmd::Mode_Related, RippleCmd::Mode_RelatedAndMarkers, RippleCmd::Mode_All}) {
        constexpr auto Song = "a0-4 b4-8 || A0-4 B4-8 | m0-20", Longer = "a0-6 b6-10 || A0-6 B6-10 | m0-20";
        constexpr auto Later = "a0-4 b4-8 || A0-4 B4-8 | m1-20";
        Check({
            {"a song from the start", Song, TrimEnd("a", 2), Longer, mode},
            {"and back", Longer, TrimEnd("a", -2), Song, mode},
            {"a song that begins a little later", Later, TrimEnd("a", -2), "a0-2 b2-6 || A0-2 B2-6 | m0-19", mode},
            {"under a clip that is deleted", Later, Delete("a"), "b0-4 || B0-4 | m0-19", mode},
        });
    }
    Check({{"the next song", "a0-4 b4-8 || m0-14 n14-30", Delete("a"), "b0-4 || m0-14 n10-26", RippleCmd::Mode_All}});
    constexpr auto Gap = "a0-4 b4-8 c8-12 || A0-4 B4-8 C8-12 | m0-3 n9-12";
    Check({{"a gap before a song", Gap, Delete("b"), "a0-4 c4-8 || A0-4 C4-8 | m0-3 n5-8", RippleCmd::Mode_All},
           {"and back", "a0-4 c4-8 b20-24 || A0-4 C4-8 B20-24 | m0-5 n5-8", Paste("b", 4),
            "a0-4 b4-8 c8-12 b24-28 || A0-4 B4-8 C8-12 B24-28 | m0-5 n9-12", RippleCmd::Mode_All}});
    Check({{"music", Music, TrimEnd("m", -6), "a0-4 b4-8 c8-12 || m0-2 n10-14", RippleCmd::Mode_All}});
}

TEST_F(Rippling, NoClipPassesAnother) {
    Check({
        {"that was covered", "a0-10 b4-8 c8-12 d12-16", SetSpeed("a", 2.5), "a0-4 b4-8 c8-12 d12-16"},
        {"a short one that lies on it", "a0-4 b4-8 c7-7.4 || m0-7.6", SetSpeed("m", 0.5),
         "a0-4 b11.6-15.6 c14.6-15 || m0-15.2", RippleCmd::Mode_All},
        {"a clip shorter than its transitions", "a0-4 b3-7 c6-10", TrimEnd("b", -3.2), "a0-4 b3-3.8 c3.4-7.4"},
        {"from its start", "a0-4 b3-7 c6-10", TrimStart("b", 3.2), "a0-4 b3-3.8 c3.4-7.4"},
    });
}

TEST_F(Rippling, AnInsertLeavesNoGap) {
    constexpr auto Film = "x0-2 a2-6 b6-10 || X0-2 A2-6 B6-10", Fades = "x0-2 a2-6 b5-10 || X0-2 A2-6 B5-10";
    Check({
        {"just behind a cut", Film, Paste("x", 6.4),
         "x0-2 a2-6 b6-6.4 x6.4-8.4 b8.4-12 || X0-2 A2-6 B6-6.4 X6.4-8.4 B8.4-12"},
        {"just before it", Film, Paste("x", 5.6),
         "x0-2 a2-5.6 x5.6-7.6 a7.6-8 b8-12 || X0-2 A2-5.6 X5.6-7.6 A7.6-8 B8-12"},
        {"on a last frame that is not complete", "x0-2 a2-6.03 b6.04-10", Paste("x", 6),
         "x0-2 a2-6.03 x6.04-8.04 b8.04-12"},
        {"in a transition", Fades, Paste("x", 5.4), "x0-2 a2-6 x5.4-7.4 b7-12 || X0-2 A2-6 X5.4-7.4 B7-12"},
        {"sound that begins earlier", "x2-4 a4-8 || X1-5 A4-8", Paste("x", 4), "x2-4 x4-6 a6-10 || X3-7 | X1-5 A6-10"},
        {"at the start", "x2-4 a4-8 || X1-5 A4-8", Paste("x", 0), "x0-2 x4-6 a6-10 || X0-3 X3-7 A6-10"},
        {"at a cut under a cutaway", "v2-6 | a0-4 b4-8 x10-12", Paste("x", 4), "v2-6 | a0-4 x4-6 b6-10 x12-14"},
        {"under a cutaway", "T: t3-6 | v2-6 | a0-8 x10-12", Paste("x", 4), "T: t3-6 | v2-6 | a0-4 x4-6 a6-10 x12-14"},
    });
}

TEST_F(Rippling, NothingThatWasSeenOrHeardIsLost) {
    Check({
        {"a cut where a transition begins", "a0-5 b4-9", Split("a", 4), "a0-5 b4-9"},
        {"a clip there", "a0-5 b4-9 x9-12", Paste("x", 4), "a0-5 x4-7 b7-12 x12-15"},
        {"a cut, and what is before it goes", "a0-4 b3-7 c6-10 d9-13", Split("b", 6.48, "b"),
         "a0-4 c3.76-4.24 c4.24-7.76 d6.76-10.76"},
        {"sound that is heard earlier", "a0-5 b5-8 c8-12 || A0-3 B3-6 C6-12", TrimStart("b", 1.48),
         "a0-5 b5-6.52 c6.52-10.52 || A0-3 B3-4.52 C4.52-10.52"},
        {"an effect that is linked by hand", "a0-6 b6-10 || A0-6 B6-10 | e1-2@a", TrimStart("a", 4),
         "a0-2 b2-6 || A0-2 B2-6 | e0-1"},
        {"a cutaway still hides the cut", "v11.6-13.2 | a0-4 b4-8 c8-12 d12-16", Delete("c"),
         "v11.6-13.2 | a0-4 b4-8 d8-12"},
        {"cutaways that come to meet fade", "v6-9 w11.6-14 | a0-4 b4-8 c8-11 d11-15", Delete("c"),
         "v6-9 w11.6-14 | a0-4 b4-8 d8-12"},
        {"music does not keep the film black", "a0-4 b4-8 c8-12 || A0-4 B4-8 C8-12 | m0-11 n12-30", Delete("b"),
         "a0-4 c4-8 || A0-4 C4-8 | m0-11 n8-26", RippleCmd::Mode_Related},
        {"sound goes beside music", "a0-4 b20-28 || A0-4 m6-15 B20-28", Paste("b", 4),
         "a0-4 b4-12 b20-28 || B4-12 | A0-4 m6-15 B20-28", 0, false},
        {"credits follow the film", "T: t12-16 | a0-4 b4-12", TrimEnd("b", -2), "T: t12-16 | a0-4 b4-10"},
    });
}

void FadeIn(WrittenFilm& film, const char* name) {
    CTransition& fade = *film.Clips(name, false).GetAt(0)->GetInTransition();
    fade.SetDuration(CTDur(Seconds(1)));
    fade.SetOverlap(true);
}

TEST_F(Rippling, ACutLeavesTheSoundOfOtherPicturesWhole) {
    GetAppAttributesMgr().Set(u"Rippling", true);
    constexpr auto Early = "a0-5 b5-10 || A0-5 B3-10", Late = "a0-5 b5-10 || A0-7 B5-10";
    const struct {
        const char* before;
        std::function<void(WrittenFilm&)> edit;
        const char* after;
    } cases[] = {{Early, Split("a", 4), "a0-4 a4-5 b5-10 || A0-4 B3-10"},
                 {Early, Split("a", 4, "a"), "a0-1 b1-6 || B0-6"},
                 {Late, Split("b", 6), "a0-5 b5-6 b6-10 || A0-7 B6-10"}};
    for (const auto& [before, edit, after] : cases) {
        WrittenFilm film(before);
        FadeIn(film, "B");
        edit(film);
        EXPECT_EQ(film.Show(), after);
    }
}

TEST_F(Rippling, AClipThatIsPastedIntoAnotherLeavesTheFadeAtItsStart) {
    GetAppAttributesMgr().Set(u"Rippling", true);
    WrittenFilm film("a0-5 b4-9 x9-12");
    FadeIn(film, "b");
    Paste("x", 6)(film);
    EXPECT_EQ(film.Show(), "a0-5 b4-6 x6-9 b9-12 x12-15");
    EXPECT_EQ(film.Clips("b", false).GetAt(0)->GetInTransition()->GetDuration(), CTDur(Seconds(1)));
}

TEST_F(Rippling, AFreeTrackLooksLikeTheOldOne) {
    WrittenFilm film("| v5-7 w6-8 | a0-4");
    TrackEnum all;
    all.Traverse(film.document.GetTimeline());
    all.pictures[0]->GetMediaObject()->SetMuted(true);
    CmdTransaction edit(&film.document, {});
    MoveToFreeTrack(edit, film['w']);
    EXPECT_EQ(film.Show(), "w6-8 | | v5-7 | a0-4") << "not on the hidden track";
}

TEST_F(Rippling, WhatFollowsStartsOnAFrame) {
    Check({{"an odd number of frames", "a0-9.72 b9.72-12 c12-14 || A0-9.72 B9.72-12", SetSpeed("a", 2),
            "a0-4.86 b4.84-7.12 c7.12-9.12 || A0-4.86 B4.84-7.12"},
           {"and back", "a0-2.5 b2.48-6.48", SetSpeed("a", 0.5), "a0-5 b5-9"},
           {"where one ends between two", "a0-4.86", Paste("a", 4.86), "a0-4.86 a4.84-9.7"}});
}

} // namespace
