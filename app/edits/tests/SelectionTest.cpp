#include "app/document/Clipboard.h"
#include "app/document/DrawObjects.h"
#include "app/document/EnvelopeKinds.h"
#include "app/document/FilmPicture.h"
#include "app/document/tests/ExampleFilm.h"
#include "app/edits/FilmCmds.h"
#include "app/edits/Paster.h"
#include "app/edits/tests/EditedFilm.h"
#include "engine/parameters/MotionParams.h"
#include "platform/windows/TestInput.h"

#include <gtest/gtest.h>

using namespace OrvanAV;
using namespace Timeline;

namespace {

// Through the same archive form as the clipboard.
std::unique_ptr<Selection> Copy(const Selection& selection) {
    selection.CopyToClipboard(GetSelectionClipboardFormat());
    return ReadClipboardSelection(GetSelectionClipboardFormat());
}

class Selections : public testing::Test, public EditedFilm {
protected:
    Selections() { TestInput::Start(); }
    SourceSelection Of(std::initializer_list<CSource*> clips) { return SourceSelection(std::vector<CSource*>(clips)); }

    CTrack* const track = GetTrack();
    CVideoFileSource* const a = AddClip(track, 0, 0, 4);
    CVideoFileSource* const b = AddClip(track, 4, 4, 8);
    CVideoFileSource* const c = AddClip(track, 8, 8, 12);
    CVideoFileSource* const d = AddClip(track, 12, 12, 16);
};

TEST_F(Selections, AreExtendedAndCombinedByClicks) {
    struct Click {
        CSource* clip;
        int flags;
        std::vector<CSource*> selected;
    };
    const Click clicks[] = {{b, 0, {b}},
                            {d, SelectionHolder::ExtendRange, {b, d, c}},
                            {c, SelectionHolder::Combine, {b, d}},
                            {a, SelectionHolder::Combine, {b, d, a}},
                            {c, 0, {c}},
                            {a, SelectionHolder::ExtendRange, {c, a, b}}};
    for (const Click& click : clicks) {
        selection.Select(Of({click.clip}).Clone(), click.flags);
        EXPECT_EQ(dynamic_cast<const SourceSelection&>(*selection.Get()).GetAll(), click.selected);
    }
    selection.Unselect(TrackSelection(*track).Clone().get());
    EXPECT_EQ(selection.Get(), nullptr);
}

TEST_F(Selections, ComeBackFromTheClipboard) {
    CMarker early(4 * TicksPerSecond), late(10 * TicksPerSecond);
    const auto sources = Of({a, b});
    const Selection* const kinds[] = {
        new SourceSelection(sources),
        new TrackSelection(*track),
        new TransitionSelection(*a->GetOutTransition()),
        new NodeEnvSelection(dynamic_cast<Timeline::CNodeEnvelope&>(*a->GetEnvelopeGroup()->GetEnvelope(0))),
        new EffectGroupSelection(*a->GetEffectGroup()),
        new MarkerSelection(std::vector{&late, &early})};
    for (const Selection* kind : kinds) {
        const std::unique_ptr<Selection> copy = Copy(*kind);
        ASSERT_TRUE(copy);
        EXPECT_EQ(typeid(*copy), typeid(*kind));
        EXPECT_EQ(copy->GetCount(), kind->GetCount());
        if (const auto* const markers = dynamic_cast<const MarkerSelection*>(copy.get())) {
            EXPECT_EQ(markers->GetAt(0)->GetStoredPos(), 6 * TicksPerSecond);
            EXPECT_EQ(markers->GetAt(1)->GetStoredPos(), 0);
        }
        copy->DeleteObjects();
        delete kind;
    }
}

TEST_F(Selections, ADamagedCopyHarmsNothing) {
    const std::string before = Store();
    const UINT format = GetSelectionClipboardFormat();
    const SourceSelection clips = Of({a, b, c});
    CClipboardWriter whole(format);
    whole.GetArchive() << &clips;
    const HGLOBAL memory = whole.Take();
    const auto* const start = static_cast<const char*>(GlobalLock(memory));
    const std::string bytes(start, GlobalSize(memory));
    GlobalFree(memory);

    int refused = 0;
    for (std::size_t at = 0; at < bytes.size(); at += 13) {
        std::string damaged = at % 2 ? bytes.substr(0, at) : bytes;
        damaged.resize(bytes.size(), '\x7f');
        damaged[at] = static_cast<char>(~damaged[at]);
        {
            CClipboardWriter writer(format);
            writer.GetArchive().Write(damaged.data(), static_cast<UINT>(damaged.size()));
        }
        try {
            if (const std::unique_ptr<Selection> read = ReadClipboardSelection(format)) {
                PasteAt(*read, 0);
                document.Undo();
                read->DeleteObjects();
            }
        } catch (CException* exception) {
            exception->Delete();
            ++refused;
        }
    }
    EXPECT_GT(refused, 20);
    EXPECT_EQ(Store(), before);
}

TEST_F(Selections, PastedClipsKeepTheirDistanceInTracks) {
    std::vector<CTrack*> tracks{track};
    while (tracks.size() < 6) {
        tracks.push_back(AddTrack());
    }
    CVideoFileSource* const upper = AddClip(tracks[1], 0, 0, 2);
    CVideoFileSource* const lower = AddClip(tracks[2], 0, 2, 4);
    const std::unique_ptr<Selection> copied = Copy(Of({upper, lower}));
    const auto paste = [&](int target) {
        VPaster paster(*copied, VPaster::LinkAgain);
        paster.SetInsertPosition(3 * TicksPerSecond);
        tracks[static_cast<std::size_t>(target)]->Accept(paster);
        EXPECT_EQ(paster.GetPlaceCode(), VPaster::IntoTarget);
    };
    for (const int target : {4, 5}) { // there is none below the last one
        paste(target);
        EXPECT_EQ(Show(*tracks[4]), "---ab");
        EXPECT_EQ(Show(*tracks[5]), "---cd");
        document.Undo();
    }
    copied->DeleteObjects();
}

TEST_F(Selections, CopiesKeepTheirSizeInTheFrameOfAnotherFilm) {
    CDrawSource* const title = AddCaption(*a);
    auto* const text = new CTextObject;
    title->AddChild(text);
    Of({title}).CopyToClipboard(GetSelectionClipboardFormat());
    CVideoStreamInfo larger = *GetDocumentVideoStreamInfo();
    larger.GetDIBFormat().SetFrameSize({1440, 1152});
    ASSERT_TRUE(Do(new CDocSettingsCmd(document, nullptr, &larger)));
    ASSERT_EQ(text->GetTextEnvelope().GetSpatialScale(), 2);

    const std::unique_ptr<Selection> copied = ReadClipboardSelection(GetSelectionClipboardFormat());
    const CTimeObject* const copy = dynamic_cast<const SourceSelection&>(*copied).GetAt(0)->GetChild();
    EXPECT_EQ(dynamic_cast<const CTextObject&>(*copy).GetTextEnvelope().GetSpatialScale(), 2);
    copied->DeleteObjects();
}

TEST_F(Selections, PastedTextsLieOnNoOther) {
    CDrawSource* const title = AddCaption(*a);
    std::vector<CDrawObject*> texts;
    for (const double pixels : {0, 10}) { // the second one where a copy of the first one would go
        const CSize frame = GetDocumentSquarePixelSize();
        CMotionParams place;
        place.SetPosX(pixels / frame.cx);
        place.SetPosY(pixels / frame.cy);
        title->AddChild(texts.emplace_back(new CTextObject));
        GetMotionEnvelope(*texts.back()).SetKeyParams(0, place);
    }
    const DrawObjectSelection both{texts};
    VPaster paster(both);
    texts.front()->Accept(paster);
    std::set<int> places;
    for (const CTimeObject* text = title->GetChild(); text; text = text->GetRightSibling()) {
        const CKeyframeEnvelope& motion = GetMotionEnvelope(dynamic_cast<const CDrawObject&>(*text));
        places.insert(RoundToInt(1000 * dynamic_cast<const CMotionParams*>(motion.GetKeyParams(0))->GetPosX()));
    }
    EXPECT_EQ(places.size(), 4u);
}

TEST_F(Selections, ACutTrackIsPastedWhenNothingIsSelected) {
    const std::unique_ptr<Selection> cut = Copy(TrackSelection(*track));
    const std::string film = Show(*track);
    selection.Select(nullptr);
    ASSERT_TRUE(PasteAt(*cut, 0));
    const CTimeObject* const first = document.GetTimeline()->GetVideoMaster()->GetChild();
    ASSERT_NE(first, track);
    EXPECT_EQ(Show(static_cast<const CTrack&>(*first)), film);
}

TEST_F(Selections, ACopiedTextComesWhereItIsSeen) {
    CDrawSource* const title = AddCaption(*a);
    auto* const text = new CTextObject;
    title->AddChild(text);
    const DrawObjectSelection copied(*text);

    selection.Select(copied.Clone());
    EXPECT_TRUE(PasteAt(copied, title->GetTimelineRange().GetLeft()));
    EXPECT_EQ(title->GetChildCount(), 2);
    document.Undo();

    selection.Select(copied.Clone());
    const CTPos later = title->GetTimelineRange().GetRight();
    EXPECT_TRUE(PasteAt(copied, later));
    EXPECT_EQ(title->GetChildCount(), 1);
    const auto* const clips = dynamic_cast<const SourceSelection*>(selection.Get());
    ASSERT_TRUE(clips && clips->GetSingle());
    EXPECT_EQ(clips->GetRange(), CTRange(later, later + title->GetTimelineRange().Size()));
    EXPECT_TRUE(dynamic_cast<const CTextObject*>(clips->GetSingle()->GetChild()));
}

} // namespace
