// Records as older programs wrote them. Inner ones that do not matter to a test are written as they are today.

#include "app/document/DrawObjects.h"
#include "app/document/EnvelopeKinds.h"
#include "app/document/Film.h"
#include "app/document/FilmUpgrades.h"
#include "app/document/Transition.h"
#include "engine/effects/TextParams.h"
#include "engine/parameters/CropParams.h"
#include "engine/parameters/MotionParams.h"
#include "engine/playback/PreviewFile.h"
#include "platform/base/File.h"
#include "platform/base/Path.h"
#include "platform/kernel/PtrMap.h"
#include "platform/windows/TestInput.h"

#include <gtest/gtest.h>

using namespace OrvanAV;
using namespace Timeline;

namespace {

template<class Object, class F>
void ReadInto(Object& object, F write) {
    CSharedFile file;
    {
        CArchive archive(&file, CArchive::store);
        const Persist::CPtrMapsSession session(archive);
        write(archive);
    }
    file.SeekToBegin();
    CArchive archive(&file, CArchive::load);
    const Persist::CPtrMapsSession session(archive);
    object.Serialize(archive);
    BYTE rest = 0;
    EXPECT_EQ(archive.Read(&rest, 1), 0u) << "something was left over";
}

CVideoFileSource ClipOfOneSecond() {
    CVideoFileSource clip;
    CVideoStreamInfo stream;
    stream.SetFrameRate(25);
    stream.SetSampleCount(250);
    clip.SetStreamInfo(stream);
    clip.SetRange({CTPos(0), CTPos(Seconds(1))});
    return clip;
}

// They counted the distances of tied keys from the start of the media.
TEST(OldRecords, OfFadesKeepTheirPlaceAndFollowTheClipFromNowOn) {
    CVideoFileSource old = ClipOfOneSecond(), clip;
    old.SetRange({CTPos(Seconds(4)), CTPos(Seconds(9))});
    Timeline::CEnvelope& fade = *old.GetEnvelopeGroup()->GetEnvelope(0);
    fade.Reset(CTPos(Seconds(5)));
    fade.SetKeyModes(KeyMode_FromStart, {CTPos(0), CTPos(Seconds(9))});
    ReadInto(clip, [&](CArchive& archive) { old.Serialize(archive); });
    const Timeline::CEnvelope& read = *clip.GetEnvelopeGroup()->GetEnvelope(0);
    EXPECT_EQ(read.GetKeyTime(0), CTPos(Seconds(5)));
    clip.UpdateRange({CTPos(Seconds(6)), CTPos(Seconds(9))});
    EXPECT_EQ(read.GetKeyTime(0), CTPos(Seconds(7)));
}

TEST(OldRecords, OfVideoClips) {
    struct Case {
        std::int32_t version, cropMode;
        double undersampling;
        std::int32_t resampling;
        CCropParams::CropMode crop;
    };
    const Case cases[] = {
        {1, 4, 1, 4, CCropParams::CropAuto},   {1, 0, 1, 4, CCropParams::CropAuto},
        {2, 3, 1, 7, CCropParams::CropNormal}, {5, 1, 0.5, 7, CCropParams::CropStretch},
        {9, 4, 0.5, 7, CCropParams::CropAuto},
    };
    for (const Case& test : cases) {
        SCOPED_TRACE(test.version);
        CVideoFileSource stored = ClipOfOneSecond(), clip;
        ReadInto(clip, [&](CArchive& archive) {
            archive << test.version;
            stored.CVideoSource::Serialize(archive);
            archive << 5 << CString(u"/sea.mp4") << 0 << CTRange(CTPos(0), CTPos(Seconds(1))) << CTPos(0) << BYTE{0}
                    << false;
            if (test.version >= 3) {
                archive << test.undersampling;
            } else if (test.version == 2) {
                archive << 99;
            }
            if (test.version >= 2) {
                archive << test.resampling << 2 << 1 << 3;
            }
            if (test.version < 7) {
                archive << test.cropMode;
            }
            if (test.version >= 6) {
                archive << 0;
            }
            if (test.version >= 5) {
                archive.WriteObject(nullptr);
            }
        });
        EXPECT_EQ(clip.GetFileName(), u"/sea.mp4");
        EXPECT_EQ(clip.GetUndersampling(), test.undersampling);
        EXPECT_EQ(clip.GetSpatialResampling(), test.resampling);
        const auto& crop = dynamic_cast<CCropEnvelope&>(*clip.GetEnvelopeGroup()->GetEnvelope(1));
        ASSERT_EQ(crop.GetKeyCount(), 1);
        EXPECT_EQ(dynamic_cast<const CCropParams&>(*crop.GetKeyParams(0)).GetMode(), test.crop);
    }
}

// They counted frames, and knew only whether the media repeats.
TEST(OldRecords, OfFiles) {
    for (const bool repeats : {false, true}) {
        CVideoFileSource stored = ClipOfOneSecond(), clip;
        ReadInto(clip, [&](CArchive& archive) {
            archive << 10;
            stored.CVideoSource::Serialize(archive);
            archive << 3 << CString(u"/sea.mp4") << 0 << CTRange(50, 75) << CTPos(Seconds(0.02)) << repeats << true;
            archive << 1.0 << 4 << 2 << 1 << 3 << 0;
            archive.WriteObject(nullptr);
        });
        EXPECT_EQ(clip.GetRepeatMode(), repeats ? CFileSource::RepeatLoop : CFileSource::RepeatStatic);
        EXPECT_TRUE(clip.IsReversed());
        EXPECT_EQ(clip.GetMediaRange(false), CTRange(CTPos(Seconds(49 / 25.0)), CTPos(Seconds(3))))
            << "a gap of half a frame is closed";
    }
}

TEST(OldRecords, OfSounds) {
    CAudioFileSource stored, clip;
    ReadInto(clip, [&](CArchive& archive) {
        const auto writeFade = [&](bool first, bool out) {
            if (first) { // of a class that had one form less
                archive << WORD{0xFFFF} << WORD{1} << WORD{16};
                archive.Write("CAudioTransition", 16);
            } else {
                archive << WORD{0x8001};
            }
            archive << 1 << 10 << CString(u"Old") << 77 << BYTE{7} << CTDur(Seconds(0.5));
            archive.WriteObject(nullptr);
            archive << out << 4;
        };
        archive << 10 << 10 << 10; // the clip, its sound, its place
        archive << 2 << 0;         // the oldest node: no children, and its state beside it
        archive.WriteObject(nullptr);
        archive << 10 << CString(u"Waves") << CTimeXForm();
        archive.WriteObject(nullptr);
        archive << CTRange(CTPos(0), CTPos(Seconds(2)));
        writeFade(true, false);
        writeFade(false, true);
        archive << 5;                              // linked
        archive << 1 << 10 << 10 << false << true; // the first form of sounds, soloed
        archive.WriteObject(nullptr);
        archive << CGain(-6) << 0.25 << true;
        archive.WriteObject(nullptr);
        archive << 1;
        archive << 5 << CString() << 0 << CTRange() << CTPos(0) << BYTE{2} << false;
    });
    EXPECT_EQ(clip.GetName(), u"Waves");
    EXPECT_EQ(clip.GetLinkID(), 5);
    EXPECT_FALSE(clip.IsSoloed());
    EXPECT_EQ(clip.GetGain(), CGain(-6));
    EXPECT_EQ(clip.GetPan(), 0.25);
    EXPECT_TRUE(clip.GetEnvelopeGroup() && clip.GetEffectGroup());
    for (const bool out : {false, true}) {
        EXPECT_EQ(clip.GetTransition(out)->GetName(), u"Old");
        EXPECT_EQ(clip.GetTransition(out)->GetDuration(), CTDur(Seconds(0.5)));
        EXPECT_EQ(clip.GetTransition(out)->IsOut(), out);
    }
}

TEST(OldRecords, OfTitlesBecomeAClipForEachText) {
    TestInput::Start(); // where a text lies depends on its font
    const std::unique_ptr<Film> film = CreateFilm();
    const FilmScope scope(film.get());
    CKeyframeEnvelope texts(nullptr, Kernel::CPtr(new Sources::CTextParams), u"TextSource");
    texts.RemoveKey(0);
    for (const auto& [text, seconds, x] : {std::tuple{u"Two", 3.0, 0.25}, {u"One", 0.0, 0.75}, {u"Late", 9.0, 0.5}}) {
        const Kernel::CPtr params = new Sources::CTextParams;
        params->SetText(text, 20);
        Sources::CTextParams::CData data;
        data.SetAlignPoint({x, 0.5});
        data.SetScroll(seconds == 3 ? Scroll_Left : Scroll_None);
        params->SetData(data);
        C1DKeyVal<Kernel::CPtr<CParams>> key;
        key.time = CTPos(Seconds(seconds));
        key.value = params;
        texts.GetFunction().AddKey(key);
    }
    auto* const old = new CVideoProcSource(texts);
    old->SetRange({CTPos(Seconds(1)), CTPos(Seconds(5))});
    old->SetTimeMap({1, 10 * TicksPerSecond});
    old->SetName(u"Credits");
    old->GetOutTransition()->SetDuration(CTDur(Seconds(0.5)));
    Timeline::CEnvelope& fade = *old->GetEnvelopeGroup()->GetEnvelope(0);
    for (const double seconds : {2.0, 4.0}) {
        fade.AddKeyAt(CTPos(Seconds(seconds)));
    }
    CTimeObject& track = *film->timeline->GetVideoMaster()->GetChild();
    track.AddChild(old);

    ASSERT_TRUE(ConvertTextSources(*film->timeline));
    ASSERT_EQ(track.GetChildCount(), 2);
    const auto& second = dynamic_cast<CDrawSource&>(*track.GetChild());
    const auto& first = dynamic_cast<const CDrawSource&>(*second.GetRightSibling());
    EXPECT_EQ(first.GetTimelineRange(), CTRange(CTPos(Seconds(11)), CTPos(Seconds(13))));
    EXPECT_EQ(second.GetTimelineRange(), CTRange(CTPos(Seconds(13)), CTPos(Seconds(15))));
    EXPECT_EQ(first.GetName() + first.GetChild()->GetName() + second.GetChild()->GetName(), u"CreditsOneTwo");
    EXPECT_EQ(second.GetScrollDirection(), Scroll_Left);
    EXPECT_EQ(first.GetOutTransition()->GetDuration(), CTDur());
    EXPECT_EQ(second.GetOutTransition()->GetDuration(), CTDur(Seconds(0.5)));
    EXPECT_EQ(second.GetEnvelopeGroup()->GetEnvelope(0)->GetKeyRange().GetLeft(), CTPos(Seconds(-1)));
    const auto& motion =
        dynamic_cast<CKeyframeEnvelope&>(*first.GetChild()->GetMediaObject()->GetEnvelopeGroup()->GetEnvelope(2));
    EXPECT_EQ(motion.GetKeyTime(1), CTPos(Seconds(2)));
    EXPECT_NEAR(dynamic_cast<const CMotionParams*>(motion.GetKeyParams(0))->GetPosX(), 0.25, 0.01);
    EXPECT_NEAR(dynamic_cast<const CMotionParams*>(motion.GetKeyParams(1))->GetPosX(), -0.25, 0.01);
    EXPECT_FALSE(ConvertTextSources(*film->timeline));
}

// As damaged ones do.
TEST(OldRecords, MayReferToValuesThatWereReplaced) {
    struct : CCropEnvelope {
        void Serialize(CArchive& archive) override {
            CCropEnvelope::Serialize(archive);
            Persist::ReadPointer(archive, value);
            EXPECT_EQ(value->GetMode(), CCropParams::CropStretch);
        }
        CCropParams* value = nullptr;
    } read;
    ReadInto(read, [](CArchive& archive) {
        const Kernel::CPtr<CCropParams> value = new CCropParams;
        value->SetMode(CCropParams::CropStretch);
        CKeyframeEnvelope envelope(nullptr, value, u"CropEnv");
        envelope.Serialize(archive);
        Persist::WritePointer(archive, envelope.GetDefaultParams());
    });
}

TEST(OldRecords, OfFilms) {
    const CString path = GetTempPathW() + u"old.ksf";
    for (const std::int32_t version : {3, 9, 14}) {
        SCOPED_TRACE(version);
        const std::unique_ptr<Film> stored = CreateFilm();
        {
            CFile file(path, CFile::modeCreate | CFile::modeWrite);
            CArchive archive(&file, CArchive::store);
            const Persist::CPtrMapsSession session(archive);
            archive << version; // without a signature
            if (version < 5) {
                Persist::WritePointer(archive, nullptr); // the texts of titles
            }
            archive.WriteObject(stored->timeline.get());
            archive << CString(u"DVD");
            Persist::WritePointer(archive, nullptr); // no media
            if (version == 9) {
                archive << CString(u"<menu/>") << 7 << 8;
                stored->markers.Serialize(archive);
                stored->appStates.Serialize(archive);
                archive << CString(u"AVI") << CTRange() << true << 1 << CString(); // the last export
            } else if (version == 14) {
                archive << 10 << CString(u"<menu/>"); // one text held both
                archive.WriteObject(nullptr);
                archive.WriteObject(nullptr);
                archive << 7 << 8;
                stored->markers.Serialize(archive);
                stored->appStates.Serialize(archive);
                stored->exportRecord.Serialize(archive);
                PreviewFileRecord().Serialize(archive);
            }
        }
        Report report;
        const std::unique_ptr<Film> film = ReadFilm(path, report);
        ASSERT_TRUE(film) << report.GetTexts().at(0).ToUtf8();
        EXPECT_EQ(film->settingsTemplate, u"DVD");
        EXPECT_EQ(film->disc.burnSettings, version == 3 ? u"" : u"<menu/>");
        EXPECT_EQ(film->markerCounter, version == 3 ? 1 : 7);
        EXPECT_EQ(film->markers.GetAll().size(), 2u);
    }
}

} // namespace
