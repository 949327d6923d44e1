#include "app/edits/Tracks.h"
#include "app/document/Clipboard.h"
#include "app/document/SourceRangeMap.h"
#include "app/edits/Paster.h"
#include "app/edits/tests/WrittenFilm.h"
#include "platform/kernel/PtrMap.h"
#include "platform/windows/TestInput.h"
#include "ui/program/AppAttributesMgr.h"

#include <gtest/gtest.h>

#include <sstream>

using namespace OrvanAV;
using namespace Timeline;

namespace {

// Where clips land that were aimed at nothing, or at one track only.
class Tracks : public testing::Test, public EditedFilm {
protected:
    Tracks() {
        TestInput::Start();
        GetAppAttributesMgr().Set(u"Rippling", false);
        GetAppAttributesMgr().Set(u"RippleMode", 0);
        GetAppAttributesMgr().Set(u"Linking", true);
    }

    CTrack* AddNamed(NamedTrack name) {
        CmdTransaction edit(&document, {});
        return &EnsureTrack(edit, name);
    }
    // A picture of four seconds and its sound, as from the media pane.
    void Insert(int start, CTrack* target = nullptr) {
        EditedFilm::AddClip(&m_pane, 0, 0, 4);
        SourceSelection clips(static_cast<CSource&>(*m_pane.GetChild()));
        clips.Add(AddSound(static_cast<CVideoFileSource&>(*m_pane.GetChild()), &m_paneSounds));
        if (target) {
            VPaster paster(clips, VPaster::LinkAgain);
            paster.SetInsertPosition(start * TicksPerSecond);
            target->Accept(paster);
        } else {
            PasteAt(clips, start * TicksPerSecond);
        }
        clips.DeleteObjects();
    }
    void Copy(const SourceSelection& clips, int start) {
        clips.CopyToClipboard(GetSelectionClipboardFormat());
        const auto copied = ReadClipboardSelection(GetSelectionClipboardFormat());
        PasteAt(*copied, start * TicksPerSecond);
        copied->DeleteObjects();
    }

    // "Captions 1 | Video Track 1 0 4 | Audio Track 1 0 4": the starts of the clips of each track.
    std::string Show() {
        TrackEnum all;
        all.Traverse(document.GetTimeline());
        std::ostringstream text;
        for (const bool video : {true, false}) {
            for (const CTrack* track : all.Of(video)) {
                text << (text.tellp() > 0 ? " | " : "") << track->GetName().ToUtf8();
                for (const auto& [range, clip] : SourceRangeMap(*track)) {
                    text << ' ' << range.GetLeft().GetSeconds();
                }
            }
        }
        return text.str();
    }

private:
    CVideoTrack m_pane;
    CAudioTrack m_paneSounds;
};

TEST_F(Tracks, EachTrackOfPicturesHasOneForItsSound) {
    Insert(0);
    CTrack* const second = AddTrack();
    second->SetName(u"Second");
    Insert(0, second);
    Insert(4, second);
    selection.Set(nullptr);
    Insert(4);
    EXPECT_EQ(Show(), "Video Track 1 0 4 | Second 0 4 | Audio Track 2 0 4 | Audio Track 1 0 4");
}

TEST_F(Tracks, NewClipsKeepOutOfCaptionsAndVoice) {
    for (const NamedTrack name : {NamedTrack::Captions, NamedTrack::Narration, NamedTrack::Music}) {
        AddNamed(name);
    }
    Insert(0);
    EXPECT_EQ(Show(), "Captions | Video Track 1 0 | Music | Narration | Audio Track 1 0");
    auto& picture = dynamic_cast<CVideoFileSource&>(*FindTrackFor(true)->GetChild());
    CSource* const belongingElsewhere[] = {AddCaption(picture), AddSound(picture, FindTrack(NamedTrack::Narration))};
    int start = 0;
    for (CSource* selected : belongingElsewhere) {
        selection.Set(std::make_unique<SourceSelection>(*selected));
        Insert(start += 4);
    }
    EXPECT_EQ(Show(), "Captions 1 | Video Track 1 0 4 8 | Music | Narration 0 | Audio Track 1 0 4 8");
}

// A track that was added on top, with captions below it.
TEST_F(Tracks, ACaptionIsKnownByItsLink) {
    AddNamed(NamedTrack::Captions);
    auto* const top = new CVideoTrack;
    top->SetName(u"Top");
    GetTrack()->InsertLsibling(top);
    CVideoFileSource* const clip = AddClip(top, 0, 0, 4);
    SourceSelection group(*clip);
    group.Add(AddSound(*clip, GetTrack(false)));
    group.Add(AddCaption(*clip));
    selection.Set(std::make_unique<SourceSelection>(*clip));
    Copy(group, 4);
    EXPECT_EQ(Show(), "Top 0 4 | Captions 1 5 | Video Track 1 | Audio Track 1 0 4");
}

TEST_F(Tracks, ATitleHidesNoPictures) {
    AddClip(GetTrack(), 0, 0, 10);
    CDrawSource title;
    CVideoProcSource shape;
    const auto insert = [&](int start, CSource& clip) {
        clip.SetRange({0, 3 * TicksPerSecond});
        selection.Set(nullptr);
        PasteAt(SourceSelection(clip), start * TicksPerSecond);
    };
    insert(10, title); // behind them
    insert(4, shape);
    EXPECT_EQ(Show(), "Captions 4 | Video Track 1 0 10 | Audio Track 1");
    insert(5, title); // where one stands already
    insert(8, title);
    EXPECT_EQ(Show(), "Captions 5 | Captions 4 8 | Video Track 1 0 10 | Audio Track 1");
    GetAppAttributesMgr().Set(u"Rippling", true);
    insert(2, title);
    insert(0, title); // at a cut it comes in between
    EXPECT_EQ(Show(), "Captions 2 5 | Captions 4 8 | Video Track 1 0 3 13 | Audio Track 1");
    Insert(20);
    EXPECT_EQ(Show(), "Captions 2 5 | Captions 4 8 | Video Track 1 0 3 13 20 | Audio Track 1 20");
}

TEST_F(Tracks, NothingIsHiddenByWhatIsAimedAtNoTrack) {
    Insert(0);
    Insert(4);
    const auto add = [&](CSource& clip, int start) {
        clip.SetRange({0, 3 * TicksPerSecond});
        selection.Set(nullptr);
        PasteAt(SourceSelection(clip), start * TicksPerSecond);
    };
    CAudioFileSource song;
    add(song, 0);
    add(song, 3);
    add(song, 1); // where the first one plays
    EXPECT_EQ(Show(), "Video Track 1 0 4 | Audio Track 3 1 | Audio Track 2 0 3 | Audio Track 1 0 4");
    AddNamed(NamedTrack::Captions);
    Insert(2);
    EXPECT_EQ(Show(), "Captions | Video Track 2 2 | Video Track 1 0 4 | Audio Track 4 2 | Audio Track 3 1 | "
                      "Audio Track 2 0 3 | Audio Track 1 0 4");
}

TEST_F(Tracks, RipplingCutsAClipToLetAnotherIn) {
    Insert(0);
    Insert(4);
    GetAppAttributesMgr().Set(u"Rippling", true);
    selection.Set(nullptr);
    Insert(2);
    EXPECT_EQ(Show(), "Video Track 1 0 2 6 8 | Audio Track 1 0 2 6 8");
    document.Undo();
    EXPECT_EQ(Show(), "Video Track 1 0 4 | Audio Track 1 0 4");
}

TEST_F(Tracks, ASongThatIsDroppedOnTheFilmCutsNothing) {
    Insert(0);
    Insert(4);
    GetAppAttributesMgr().Set(u"Rippling", true);
    CAudioFileSource song;
    song.SetRange({0, 3 * TicksPerSecond});
    const SourceSelection clips(song);
    VPaster paster(clips, VPaster::AsStored);
    paster.SetInsertPosition(2 * TicksPerSecond);
    GetTrack(false)->Accept(paster);
    EXPECT_EQ(Show(), "Video Track 1 0 4 | Audio Track 2 2 | Audio Track 1 0 4");
}

TEST_F(Tracks, WhatIsSaidStaysAmongTheNarration) {
    AddNamed(NamedTrack::Music);
    CAudioFileSource* const words = AddSound(*AddClip(GetTrack(), 0, 0, 4), AddNamed(NamedTrack::Narration));
    words->SetLinkID(CSource::NotLinked);
    Copy(SourceSelection(*words), 6);
    EXPECT_EQ(Show(), "Video Track 1 0 | Narration 0 6 | Music | Audio Track 1");
}

TEST_F(Tracks, ACopiedCaptionStaysAboveItsClip) {
    CVideoFileSource* const clip = AddClip(GetTrack(), 0, 0, 4);
    SourceSelection group(*clip);
    group.Add(AddSound(*clip, GetTrack(false)));
    group.Add(AddCaption(*clip));
    selection.Set(std::make_unique<SourceSelection>(*clip));
    Copy(group, 4);
    EXPECT_EQ(Show(), "Captions 1 5 | Video Track 1 0 4 | Audio Track 1 0 4");
}

// Into another film, which has other tracks.
TEST(PastedClips, KeepTheirTracksApart) {
    const struct {
        const char *copied, *before, *after;
    } cases[] = {
        {"va", "a0-1 || A0-1", "T: t21-22 | v21-23 | a0-1 a20-24 || V21-23 | A0-1 A20-24"},
        {"va", "T: q0-1 | c0-1 | a0-1 || C0-1 | A0-1",
         "T: q0-1 t21-22 | c0-1 v21-23 | a0-1 a20-24 || C0-1 V21-23 | A0-1 A20-24"},
        {"va", "T: q0-1 | d0-1 | c0-1 | a0-1", "T: q0-1 t21-22 | d0-1 | c0-1 v21-23 | a0-1 a20-24 || V21-23 | A20-24"},
        {"b", "T: q0-1 | a0-1 || A0-1 | n0-1", "T: q0-1 | a0-1 b20-24 || A0-1 B20-24 | n0-1"}};
    for (const auto& [copied, before, after] : cases) {
        CClipboardWriter writer(0);
        {
            WrittenFilm film("T: t1-2@a | v1-3 | a0-4 b4-8 || V1-3 | A0-4 B4-8 | m0-8");
            const SourceSelection clips = film.Clips(copied);
            writer.GetArchive() << static_cast<const Selection*>(&clips);
        }
        CClipboardReader reader(0, &writer);
        const std::unique_ptr<Selection> clips = Persist::ReadOwned<Selection>(reader.GetArchive());
        WrittenFilm film(before);
        PasteAt(*clips, 20 * TicksPerSecond);
        EXPECT_EQ(film.Show(), after);
        clips->DeleteObjects();
    }
}

} // namespace
