// A film is made from nothing with the mouse, saved, and opened again.

#include "app/document/EnvelopeKinds.h"
#include "app/document/Film.h"
#include "app/document/SourceRangeMap.h"
#include "app/document/Transition.h"
#include "app/document/VideoObjects.h"
#include "app/journeys/tests/Journey.h"

#include <cmath>

using namespace Timeline;

namespace {

constexpr Colour BelowTheTracks{120, 120, 120}; // near it, and far from the grey of any row
constexpr Colour Selected{72, 72, 255};
constexpr Colour White{290, 290, 290}; // near it, and far from the colour of the panes

class Editing : public Journey {
protected:
    Editing() : Journey({1280, 1200}) {}

    CRect MediaArea() const { // below the field for searching, which is white as a background is
        return {PreviewArea().right, 166, GetScreen().GetRect().right, PreviewArea().bottom};
    }

    // Places are counted from the room below the tracks. A new film has one of each kind; the first clip tells the
    // scale.
    void EnlargeTimeline() {
        CRect small, gap;
        WaitUntil("the room below the tracks, and the gap between the panes", [&] {
            small = GetScreen().FindPatch(BelowTheTracks, TimelineArea());
            gap = GetScreen().FindPatch(BelowTheTracks, {small.left, TimelineArea().top, small.right, small.top - 160});
            return !small.IsRectEmpty() && !gap.IsRectEmpty();
        });
        const CSize more(0, 120);
        Drag(gap.CenterPoint(), gap.CenterPoint() - more);
        WaitUntil("room for rows", [&] { // all of it: a busy program follows the mouse late
            m_empty = WaitForPatch(BelowTheTracks, TimelineArea());
            return m_empty.Height() == small.Height() + more.cy;
        });
    }
    CPoint OnPictures(double seconds) const { return {X(seconds), m_empty.top - 113}; }
    CPoint OnRuler(double seconds) const { return OnPictures(seconds) - CSize(0, 50); }
    CPoint OnSound(double seconds) const { return {X(seconds), m_empty.top - 36}; }
    CPoint BelowSound(double seconds) const { return {X(seconds), m_empty.top + 24}; }
    int X(double seconds) const { return m_empty.left + static_cast<int>(std::lround(seconds * m_pixelsPerSecond)); }

    // Around all that has the colour of a selected clip's frame, or of a selected curve.
    CRect FindSelected(const CRect& within) const {
        CRect found;
        for (int y = within.top; y < within.bottom; ++y) {
            for (int x = within.left; x < within.right; ++x) {
                const Colour colour = GetScreen().GetPixel({x, y});
                if (colour.red == Selected.red && colour.green == Selected.green && colour.blue == Selected.blue) {
                    found = found | CRect(x, y, x + 1, y + 1);
                }
            }
        }
        return found;
    }
    void WaitForSelected(double start, double end) {
        WaitUntil("a selected clip from " + std::to_string(start) + " to " + std::to_string(end), [&] {
            const CRect clip = FindSelected(TimelineArea());
            return std::abs(clip.left - X(start)) <= 6 && std::abs(clip.right - X(end)) <= 6;
        });
    }

    void Import(const Path& file) {
        Key("ctrl+i");
        ChooseFile("Add media", file);
    }
    void DragFromPane(Colour thumbnail, CPoint to) {
        const CPoint from = WaitForPatch(thumbnail, MediaArea()).CenterPoint();
        const CRect there(to.x, to.y - 40, to.x + 60, to.y + 40);
        const std::size_t before = GetScreen().GetHash(there);
        Move(from);
        Press();
        Glide(from, to);
        WaitUntil("a frame where it would land", [&] {
            Glide(to + CSize(0, 8), to); // as a hand would, until it sees one
            return GetScreen().GetHash(there) != before;
        });
        Release();
    }
    // By the button on the sound that begins at 0.
    void OpenRow(const std::string& keysInMenu) {
        const CPoint button = OnSound(0) + CSize(11, -6);
        WaitForChange({button.x, m_empty.top + 2, button.x + 40, m_empty.top + 12}, [&] { Click(button); });
        Key(keysInMenu + " Return");
        WaitForNoPatch(BelowTheTracks, {X(30), m_empty.top + 2, X(32), m_empty.top + 40});
    }

    static std::vector<SourceRangeMap::Entry> Clips(const CTimeObject* master) {
        const SourceRangeMap clips(dynamic_cast<const CTrack&>(*master->GetChild()));
        return {clips.begin(), clips.end()};
    }

    CRect m_empty;
    double m_pixelsPerSecond = 0;
};

TEST_F(Editing, AFilmFromNothing) {
    StartEmpty();
    EnlargeTimeline();
    Import(MakeClip("sea.mp4", {Cyan}, 20));
    Import(MakeClip("sun.mp4", {Yellow, Magenta}, 10));

    DragFromPane(Cyan, OnPictures(0) + CSize(3, 0)); // locks into the start
    WaitForPatch(Cyan, PreviewArea());
    WaitUntil("the clip in the timeline", [&] { return !FindSelected(TimelineArea()).IsRectEmpty(); });
    m_pixelsPerSecond = FindSelected(TimelineArea()).Width() / 20.0;
    DragFromPane(Yellow, OnPictures(30));
    WaitForSelected(30, 50);

    // Into a cross-fade; what Escape cancels leaves no trace.
    Drag(OnPictures(40), OnPictures(26));
    WaitForSelected(16, 36);
    Move(OnPictures(26));
    Press();
    Glide(OnPictures(26), OnPictures(60));
    WaitForSelected(50, 70);
    Key("Escape");
    Release();
    WaitForSelected(16, 36);
    Click(OnRuler(30));
    WaitForPatch(Magenta, PreviewArea());
    Click(OnRuler(2));

    // The preview follows the edge that is trimmed, and returns to the caret.
    Move(OnPictures(36));
    Press();
    Glide(OnPictures(36), OnPictures(24));
    WaitForPatch(Yellow, PreviewArea());
    Glide(OnPictures(24), OnPictures(32));
    WaitForPatch(Magenta, PreviewArea());
    Release();
    WaitForPatch(Cyan, PreviewArea());

    // To half its speed: Ctrl comes when the drag has begun.
    Move(OnPictures(32));
    Press();
    Glide(OnPictures(32), OnPictures(48));
    WaitForSelected(16, 36); // there is no more of it
    Xdotool("keydown ctrl");
    WaitForSelected(16, 48);
    Release();
    Xdotool("keyup ctrl");
    m_pixelsPerSecond = (FindSelected(TimelineArea()).right - m_empty.left) / 48.0; // a longer stretch tells it better

    // A copy behind it, selected by a band, deleted, and brought back.
    Click(OnPictures(48));
    Key("ctrl+c ctrl+v");
    WaitForSelected(48, 80);
    Drag(BelowSound(84), OnSound(40));
    WaitForSelected(16, 80);
    Key("Delete");
    WaitForNoPatch(Yellow, TimelineArea());
    Key("ctrl+z");
    WaitForPatch(Yellow, TimelineArea());

    // Split at the caret.
    Click(OnRuler(60));
    Click(OnPictures(70));
    WaitForSelected(48, 80);
    Key("s");
    Click(OnPictures(54));
    WaitForSelected(48, 60);

    // The first clip loses its first seconds of media, and its sound fades.
    Drag(OnPictures(20), OnPictures(18)); // under the other one
    OpenRow("Up");
    Drag(BelowSound(10), BelowSound(8));
    OpenRow("Down");
    CRect curve;
    WaitUntil("the curve", [&] {
        return !(curve = FindSelected({X(4), m_empty.top, X(5), m_empty.bottom})).IsRectEmpty();
    });
    Click({X(4), curve.top});
    Drag({X(12), curve.top}, {X(12), curve.top + 60});
    WaitUntil("its fall", [&] {
        return FindSelected({X(14), m_empty.top, X(15), m_empty.bottom}).top > curve.top + 20;
    });

    // A colour from the media pane, behind the rest.
    const CRect thumbnail = WaitForPatch(Cyan, MediaArea());
    WaitForChange(thumbnail, [&] { Click({thumbnail.CenterPoint().x, thumbnail.top - 43}); }); // "Add Media..."
    Key("Right Right Right Right Right Right Return");
    WaitUntil("its thumbnail", [&] { // the menu, which covers the first one, is white too
        return GetScreen().FindPatch(Cyan, MediaArea()).Height() >= thumbnail.Height() - 2 &&
               GetScreen().FindPatch(White, MediaArea()).Height() > 40;
    });
    DragFromPane(White, OnPictures(80) + CSize(2, 0));
    WaitForSelected(80, 85);

    Key("ctrl+s");
    ChooseFile("Save As", File("holiday.ksf"));
    WaitForWindow("holiday.ksf");
    Key("alt+F4");
    EXPECT_EQ(WaitForExit(), 0);

    const std::unique_ptr<Film> film = ReadFilm(File("holiday.ksf"));
    const auto pictures = Clips(film->timeline->GetVideoMaster()), sounds = Clips(film->timeline->GetAudioMaster());
    ASSERT_EQ(pictures.size(), 5u);
    ASSERT_EQ(sounds.size(), 4u);
    constexpr double Pixel = 0.2; // in seconds, at most
    EXPECT_NEAR(dynamic_cast<CFileSource*>(pictures[0].source)->GetMediaRange(false).GetLeft().GetSeconds(), 2, Pixel);
    EXPECT_NEAR(pictures[1].source->GetInTransition()->GetTimelineRange().Size().GetSeconds(), 2, Pixel);
    EXPECT_NEAR(pictures[1].source->GetTimeMap().GetScale(), 2, 0.001);
    EXPECT_EQ(pictures[2].range, sounds[2].range);
    const auto& volume =
        dynamic_cast<CVolumeEnvelope&>(*sounds[0].source->GetMediaObject()->GetEnvelopeGroup()->GetEnvelope(0));
    EXPECT_EQ(volume.GetKeyCount(), 3);
    EXPECT_EQ(volume.Evaluate(OrvanAV::CTPos(OrvanAV::Seconds(14))), -1);

    Start({File("holiday.ksf")});
    WaitForWindow("holiday.ksf");
    WaitForPatch(Cyan, PreviewArea());
    WaitForPatch(Magenta, TimelineArea());
    WaitForPatch(Yellow, MediaArea());
    EXPECT_GT(WaitForPatch(BelowTheTracks, TimelineArea()).Height(), 60); // the pane is as it was left
}

} // namespace
