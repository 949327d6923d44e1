#include "app/document/Film.h"
#include "app/document/Markers.h"
#include "app/document/Transition.h"
#include "app/document/VideoObjects.h"
#include "engine/foundation/MediaFileStreams.h"
#include "platform/base/File.h"

#include <gtest/gtest.h>

#include <optional>
#include <random>

using namespace OrvanAV;
using namespace Timeline;

namespace {

constexpr double Nothing = -1;

CTRange Between(double start, double end) {
    return {Seconds(start), Seconds(end)};
}

// "2 to 5.5"
std::string Text(const CTRange& range) {
    std::ostringstream text;
    text << range.GetLeft().GetSeconds() << " to " << range.GetRight().GetSeconds();
    return text.str();
}

CVideoStreamInfo Stream(double seconds) {
    CVideoStreamInfo stream;
    stream.SetFrameRate(25);
    stream.SetSampleCount(static_cast<int>(seconds * 25));
    return stream;
}

class Clips : public testing::Test {
protected:
    // On the video track, of a medium of 10 seconds.
    CVideoFileSource& AddClip(const CTRange& range, const CTRange& media, CFileSource::RepeatMode repeat,
                              bool reverse = false) {
        auto* const clip = new CVideoFileSource;
        track.AddChild(clip);
        clip->SetStreamInfo(Stream(10));
        clip->SetFileName(u"/films/sea.mp4");
        clip->SetRange(range);
        clip->SetMediaRange(media, true);
        clip->SetMediaStart(range.GetLeft());
        clip->SetRepeatMode(repeat);
        clip->SetReverse(reverse);
        return *clip;
    }

    const std::unique_ptr<Film> film = CreateFilm();
    const FilmScope scope{film.get()};
    CTimeObject& track = *film->timeline->GetVideoMaster()->GetChild();
};

// The second of the medium that a clip shows at a second of its own time.
double Shown(const CVideoFileSource& clip, double second) {
    const CTRange range = clip.GetRange(), media = clip.GetMediaRange(false);
    const double at =
        clip.IsReversed() ? (range.GetLeft().GetSeconds() + range.GetRight().GetSeconds()) - second : second;
    double offset = at - clip.GetMediaStart().GetSeconds();
    const double length = media.Size().GetSeconds();
    if (clip.GetRepeatMode() == CFileSource::RepeatLoop) {
        offset -= std::floor(offset / length) * length;
    }
    return offset < 0 || offset >= length ? Nothing : media.GetLeft().GetSeconds() + offset;
}

// Whatever is cut off a clip, what is left shows the same as before.
TEST_F(Clips, ShowTheSameWhenTheyAreTrimmed) {
    std::mt19937 random(1);
    const auto number = [&](double from, double to) { return std::uniform_real_distribution(from, to)(random); };
    for (int i = 0; i < 3000; ++i) {
        const auto repeat = static_cast<CFileSource::RepeatMode>(random() % 3);
        const double used = number(1, 8), length = repeat == CFileSource::RepeatNone ? used : number(1, 30);
        const double in = number(0, 10 - used);
        CVideoFileSource& clip = AddClip(Between(0, length), Between(in, in + used), repeat, random() % 2);
        if (repeat != CFileSource::RepeatNone) {
            clip.SetMediaStart(Seconds(number(-used / 2, length - used / 2)));
        }
        const std::unique_ptr<CVideoFileSource> before = CloneAs<CVideoFileSource>(clip);
        const double start = random() % 3 ? number(0, length * 0.9) : 0;
        const double end = random() % 3 ? number(start + length * 0.05, length) : length;
        clip.SetClipRange(Between(start, end));
        const auto same = [&](double second) {
            const double was = Shown(*before, second), is = Shown(clip, second);
            return std::fabs(was - is) < 1e-6 || std::fabs(std::fabs(was - is) - used) < 1e-6; // the seam of a loop
        };
        for (int probe = 1; probe < 10; ++probe) {
            const double second = start + (end - start) * probe / 10;
            EXPECT_TRUE(same(second)) << "clip " << i << ", mode " << repeat << (clip.IsReversed() ? ", reversed" : "")
                                      << " at " << second << " of " << start << " to " << end << ": "
                                      << Shown(*before, second) << " became " << Shown(clip, second);
        }
        if (HasFailure()) {
            return;
        }
        delete &clip;
    }
}

TEST_F(Clips, UseTheirMedia) {
    struct Case {
        const char* name;
        CTRange range, media;
        CFileSource::RepeatMode repeat;
        bool reverse;
        std::function<void(CVideoFileSource&)> change;
        const char *clip, *used; // ranges afterwards
    };
    using enum CFileSource::RepeatMode;
    const Case cases[] = {
        {"all that there is", Between(0, 10), Between(-1, 20), RepeatNone, false, [](auto&) {}, "0 to 10", "0 to 10"},
        {"not less than a millisecond", Between(0, 10), Between(0, 10), RepeatNone, false,
         [](auto& clip) { clip.SetMediaRange(Between(5, 5), true); }, "0 to 10", "5 to 5.001"},
        {"back from the end", Between(0, 10), Between(0, 10), RepeatNone, false,
         [](auto& clip) { clip.SetMediaRange(Between(5, 5), false); }, "0 to 10", "4.999 to 5"},
        {"a medium that became shorter", Between(0, 8), Between(2, 10), RepeatNone, false,
         [](auto& clip) { EXPECT_TRUE(clip.ClampMediaRangeTo(CTPos(Seconds(6)))); }, "0 to 8", "2 to 6"},
        {"a medium that is whole again", Between(0, 8), Between(2, 10), RepeatNone, false,
         [](auto& clip) {
             for (const double length : {6, 1, 20}) {
                 EXPECT_TRUE(clip.ClampMediaRangeTo(CTPos(Seconds(length))));
             }
         },
         "0 to 8", "2 to 10"},
        {"one that the user has changed meanwhile", Between(0, 8), Between(2, 10), RepeatNone, false,
         [](auto& clip) {
             clip.ClampMediaRangeTo(CTPos(Seconds(6)));
             clip.SetMediaRange(Between(3, 5), true);
             EXPECT_FALSE(clip.ClampMediaRangeTo(CTPos(Seconds(20))));
         },
         "0 to 8", "3 to 5"},
        {"trimmed to what it has", Between(0, 10), Between(0, 4), RepeatStatic, false,
         [](auto& clip) { clip.SetMediaStart(CTPos(Seconds(3))), clip.TrimToMedia(); }, "3 to 7", "0 to 4"},
        {"the same, reversed", Between(0, 10), Between(0, 4), RepeatStatic, true,
         [](auto& clip) { clip.SetMediaStart(CTPos(Seconds(3))), clip.TrimToMedia(); }, "3 to 7", "0 to 4"},
        {"a part of a reversed clip", Between(0, 10), Between(0, 10), RepeatNone, true,
         [](auto& clip) { clip.NarrowToRange(Between(0, 6)); }, "0 to 6", "4 to 10"},
        {"a loop that is cut inside one round", Between(0, 20), Between(2, 6), RepeatLoop, false,
         [](auto& clip) { clip.SetClipRange(Between(9, 11)); }, "9 to 11", "3 to 5"},
        {"a loop that goes on", Between(0, 20), Between(2, 6), RepeatLoop, false,
         [](auto& clip) { clip.SetClipRange(Between(3, 20)); }, "3 to 20", "2 to 6"},
    };
    for (const Case& test : cases) {
        SCOPED_TRACE(test.name);
        CVideoFileSource& clip = AddClip(test.range, test.media, test.repeat, test.reverse);
        test.change(clip);
        EXPECT_EQ(Text(clip.GetRange()), test.clip);
        EXPECT_EQ(Text(clip.GetMediaRange(false)), test.used);
    }
    CVideoFileSource& reversed = AddClip(Between(0, 1), Between(2, 3), CFileSource::RepeatNone, true);
    EXPECT_EQ(Text(reversed.GetMediaRange(true)), "7 to 8");
    EXPECT_TRUE(reversed.IsPartOfMedia());
}

TEST_F(Clips, AlwaysHaveSomeOfTheirMediaUnderThem) {
    for (const bool reverse : {false, true}) {
        CVideoFileSource& clip = AddClip(Between(0, 5), Between(0, 5), CFileSource::RepeatStatic, reverse);
        for (const double start : {-20.0, 20.0}) {
            clip.SetMediaStart(Seconds(start));
            clip.UpdateRepeat();
            const CTRange shared = clip.GetRange() & clip.GetLocalMediaRange(true);
            EXPECT_NEAR(shared.Size().GetSeconds(), 0.01, 1e-6) << start << reverse;
        }
    }
    CVideoFileSource& unknown = AddClip(Between(0, 5), {}, CFileSource::RepeatLoop);
    unknown.SetStreamInfo(CVideoStreamInfo());
    unknown.UpdateRepeat(); // media that was never found has no length
    EXPECT_EQ(unknown.GetMediaStart(), 0);
}

TEST_F(Clips, AreSplit) {
    CVideoFileSource& clip = AddClip(Between(0, 5), Between(3, 8), CFileSource::RepeatNone);
    clip.GetMarkers().push_back(new CMarker(CTPos(Seconds(1))));
    EXPECT_FALSE(clip.CreateSplitPart(0, true));
    EXPECT_FALSE(clip.CreateSplitPart(CTPos(Seconds(5)), false));
    const std::unique_ptr<CSource> first = clip.CreateSplitPart(CTPos(Seconds(2)), true);
    const std::unique_ptr<CSource> second = clip.CreateSplitPart(CTPos(Seconds(2)), false);
    EXPECT_EQ(Text(first->GetRange()), "0 to 2");
    EXPECT_EQ(Text(second->GetRange()), "2 to 5");
    EXPECT_EQ(Text(dynamic_cast<CVideoFileSource&>(*second).GetMediaRange(false)), "5 to 8");
    EXPECT_EQ(Text(clip.GetRange()), "0 to 5");
    ASSERT_EQ(second->GetMarkers().size(), 1u);
    EXPECT_EQ(second->GetMarkers()[0]->GetSource(), second.get());
    const std::unique_ptr<CSource> shortest = clip.CreateSplitPart(1, true);
    EXPECT_EQ(shortest->GetRange().Size(), 1);
    for (CSource* source : {first.get(), second.get(), shortest.get(), static_cast<CSource*>(&clip)}) {
        delete source->GetMarkers()[0];
        source->GetMarkers().clear();
    }
}

TEST_F(Clips, AlwaysHaveTwoTransitionsThatKnowEachOther) {
    CVideoFileSource& clip = AddClip(Between(0, 5), Between(0, 5), CFileSource::RepeatNone);
    clip.GetOutTransition()->SetOverlap(true);
    CTransition* const old = clip.GetOutTransition();
    const std::unique_ptr<CTransition> replaced = clip.SetTransition(nullptr, true);
    EXPECT_EQ(replaced.get(), old);
    CTransition& in = *clip.GetInTransition();
    CTransition& out = *clip.GetOutTransition();
    EXPECT_TRUE(out.IsOut() && out.IsOverlap() && out.IsVideo() && !in.IsOut());

    in.SetDuration(CTDur(Seconds(2)));
    out.SetDuration(CTDur(Seconds(4)));
    EXPECT_EQ(Text(in.GetLocalRange()), "0 to 2");
    EXPECT_EQ(Text(out.GetLocalRange()), "2 to 5");
    in.SetDuration(CTDur(Seconds(9)));
    EXPECT_TRUE(out.GetLocalRange().IsEmpty());
}

// The same places on both kinds of tracks: pictures come over each other, sounds fade.
TEST_F(Clips, ThatOverlapSayHowLongTheirTransitionsAre) {
    for (const bool audio : {false, true}) {
        CTimeObject* const master = audio ? film->timeline->GetAudioMaster()->GetTimeObject()
                                          : film->timeline->GetVideoMaster()->GetTimeObject();
        auto& clips = dynamic_cast<CTrack&>(*master->GetChild());
        std::vector<CSource*> sources;
        for (const auto& [start, end] : {std::pair(0.0, 5.0), {4.0, 9.0}, {6.0, 7.0}, {9.0, 12.0}}) {
            sources.push_back(audio ? static_cast<CSource*>(new CAudioFileSource) : new CVideoFileSource);
            sources.back()->SetRange(Between(0, (end - start) * 2)); // at double speed
            sources.back()->SetTimeMap({0.5, CTPos(Seconds(start)).GetSamples()});
            clips.AddChild(sources.back());
        }
        sources[1]->GetInTransition()->SetMode(KeyInterpolation_CubicSmooth);
        const OverlapMap overlaps = clips.GetOverlaps();
        EXPECT_EQ(overlaps.size(), 2u);
        const auto [in, inMode] = overlaps.at(sources[1]->GetInTransition());
        const auto [out, outMode] = overlaps.at(sources[0]->GetOutTransition());
        EXPECT_EQ(in, CTDur(Seconds(2)));
        EXPECT_EQ(inMode, KeyInterpolation_CubicSmooth);
        EXPECT_EQ(out, CTDur(Seconds(audio ? 2 : 0)));
        EXPECT_EQ(outMode, audio ? KeyInterpolation_CubicSharp : KeyInterpolation_Linear);
    }
}

TEST_F(Clips, LearnWhatIsInTheirFile) {
    const Kernel::CPtr<CMediaFileStreamsInfo> file = new CMediaFileStreamsInfo;
    file->SetFilePath(u"/films/sea.mp4");
    file->SetFileStreamCount(1);
    CVideoStreamInfoArray streams;
    streams.AddFormat(Stream(6));
    file->SetStream(0, streams);

    CVideoFileSource& clip = AddClip(Between(0, 10), Between(0, 10), CFileSource::RepeatNone);
    bool offline = true;
    EXPECT_FALSE(clip.UpdateFromFileInfo(*file, true, false, offline));
    EXPECT_FALSE(offline);
    EXPECT_EQ(Text(clip.GetMediaRange(false)), "0 to 10");
    EXPECT_TRUE(clip.UpdateFromFileInfo(*file, false, false, offline));
    EXPECT_EQ(Text(clip.GetMediaRange(false)), "0 to 6");
    EXPECT_FALSE(clip.UpdateFromFileInfo(*file, false, false, offline)) << "nothing new";

    CAudioFileSource sound;
    EXPECT_FALSE(sound.UpdateFromFileInfo(*file, false, false, offline));
    EXPECT_TRUE(offline) << "the file has no sound";
}

TEST_F(Clips, LearnThatTheSoundInTheirFileHasGrown) {
    const auto ofSeconds = [](int seconds) {
        const Kernel::CPtr<CMediaFileStreamsInfo> file = new CMediaFileStreamsInfo;
        file->SetFilePath(u"/films/sea.mp4");
        file->SetFileStreamCount(2);
        CVideoStreamInfoArray pictures;
        pictures.AddFormat(Stream(seconds));
        file->SetStream(0, pictures);
        CAudioStreamInfo sound;
        sound.GetPCMFormat().SetSampleRate(48000);
        sound.SetSampleCount(seconds * 48000);
        CAudioStreamInfoArray sounds;
        sounds.AddFormat(sound);
        file->SetStream(1, sounds);
        return file;
    };
    CVideoFileSource& clip = AddClip(Between(0, 10), Between(0, 10), CFileSource::RepeatNone);
    clip.SetEmbeddedAudio(std::make_unique<CAudioFileSource>());
    for (const int seconds : {4, 9}) {
        bool offline = true;
        clip.UpdateFromFileInfo(*ofSeconds(seconds), false, false, offline);
        EXPECT_EQ(clip.GetEmbeddedAudio()->GetFileSource()->GetMediaDuration(), CTDur(Seconds(seconds)));
    }
}

TEST_F(Clips, KeepTheirEmbeddedSoundInLine) {
    CVideoFileSource& clip = AddClip(Between(1, 5), Between(3, 7), CFileSource::RepeatLoop, true);
    clip.SetEmbeddedAudio(std::make_unique<CAudioFileSource>());
    clip.SetTimeMap({2, 100});
    clip.GetEmbeddedAudio()->Follow(clip);
    const CAudioFileSource& sound = *clip.GetEmbeddedAudio()->GetFileSource();
    EXPECT_EQ(Text(sound.GetRange()), "1 to 5");
    EXPECT_EQ(Text(sound.GetMediaRange(false)), "3 to 7");
    EXPECT_EQ(sound.GetMediaStart(), clip.GetMediaStart());
    EXPECT_EQ(sound.GetTimeMap(), clip.GetTimeMap());
    EXPECT_TRUE(sound.IsReversed() && sound.GetRepeatMode() == CFileSource::RepeatLoop);
}

TEST_F(Clips, HearEmbeddedSoundThatBeginsLaterWithItsPicture) {
    CVideoFileSource& clip = AddClip(Between(0, 8), Between(1, 9), CFileSource::RepeatNone);
    auto later = std::make_unique<CAudioFileSource>();
    CAudioStreamInfo stream(CPCMFormat(48'000));
    stream.SetSampleCount(10 * 48'000);
    stream.SetStartTime(CTPos(Seconds(3)));
    later->SetStreamInfo(stream);
    clip.SetEmbeddedAudio(std::move(later));
    clip.GetEmbeddedAudio()->Follow(clip);
    const CAudioFileSource& sound = *clip.GetEmbeddedAudio()->GetFileSource();
    EXPECT_EQ(Text(sound.GetMediaRange(false)), "0 to 6");
    EXPECT_EQ(sound.GetMediaStart(), CTPos(Seconds(2)));
}

TEST_F(Clips, FindSoloedNeighboursAndTracks) {
    CVideoFileSource& first = AddClip(Between(0, 1), Between(0, 1), CFileSource::RepeatNone);
    EXPECT_FALSE(first.CanSolo());
    CVideoFileSource& second = AddClip(Between(1, 2), Between(0, 1), CFileSource::RepeatNone);
    EXPECT_TRUE(first.CanSolo());
    EXPECT_FALSE(film->timeline->GetVideoMaster()->CanSolo());
    EXPECT_FALSE(first.GetSoloed());
    second.SetSoloed(true);
    EXPECT_EQ(first.GetSoloed(), &second);
    film->timeline->GetVideoMaster()->SetSoloed(true);
    EXPECT_FALSE(film->timeline->GetAudioMaster()->GetSoloed()) << "it is heard";

    auto* const inner = new CVideoGroup;
    auto* const captions = new CVideoTrack;
    captions->SetName(u"Captions");
    film->timeline->GetVideoMaster()->AddChild(inner);
    inner->AddChild(captions);
    EXPECT_EQ(film->timeline->GetVideoMaster()->FindTrack(u"CAPTIONS"), captions);
    EXPECT_EQ(film->timeline->GetAudioMaster()->FindTrack(u"Captions"), nullptr);
    EXPECT_EQ(GetOutermostVideoStreamInfo(first), film->timeline->GetVideoMaster()->GetStreamInfo());
    EXPECT_EQ(GetNearestVideoStreamInfo(first), first.GetStreamInfo());
}

} // namespace
