// A film with clips of all kinds, each effect and each transition: the preview shows what the export writes, whatever
// is selected.

#include "app/docking/PaneId.h"
#include "app/document/DrawObjects.h"
#include "app/document/Effects.h"
#include "app/document/Transition.h"
#include "app/edits/FilmCmds.h"
#include "app/exporting/ExportWizardData.h"
#include "app/exporting/FilmExport.h"
#include "app/panes/CategoryPane.h"
#include "app/panes/GalleriesPane.h"
#include "app/program/MainWindow.h"
#include "app/shell/tests/OpenFilm.h"
#include "engine/effects/TextParams.h"
#include "engine/parameters/MotionParams.h"
#include "engine/playback/RenderEngine.h"
#include "engine/templates/OptionIds.h"
#include "platform/drawing/FilterManager.h"
#include "platform/media/tests/TestMedia.h"
#include "ui/program/Ids.h"

using namespace OrvanAV;
using namespace Timeline;

namespace {

constexpr int Rate = 25, ClipFrames = 6, Fade = 4;
constexpr int Quality = 2;

CTPos FrameTime(int frame) {
    return FrameStart(frame, Rate);
}

class SeenAsExported : public OpenFilm {
protected:
    void SetFormat(const CSize& size, double pixelAspect, InterlaceType fields) {
        CVideoStreamInfo format = *Document().GetTimeline()->GetVideoMaster()->GetStreamInfo();
        format.GetDIBFormat().SetFrameSize(size);
        format.GetDIBFormat().SetPixelAspectRatio(pixelAspect);
        format.SetInterlacingType(fields);
        format.SetFrameRate(Rate);
        ExecuteCmd(new CDocSettingsCmd(Document(), nullptr, &format), &Document());
    }

    // On the track, behind what is there.
    template<class Clip>
    Clip& Place(CTimeObject& track, std::unique_ptr<Clip> clip, int start, int frames) {
        clip->SetRange({CTPos(0), FrameTime(frames)});
        clip->SetTimeMap({1, FrameTime(start).GetSamples()});
        track.AddChild(clip.get());
        return *clip.release();
    }
    CVideoFileSource& PlaceFile(CTimeObject& track, const CString& path, int start, int frames) {
        auto clip = std::make_unique<CVideoFileSource>();
        clip->SetFileName(path);
        clip->RefreshFromFile(Document().GetRenderEngine());
        clip->SetMediaRange({CTPos(0), FrameTime(frames)}, true);
        return Place(track, std::move(clip), start, frames);
    }

    template<class Use>
    static void ForEachCategory(int gallery, const Use& use) {
        const GalleryWnd& presets = GetGalleriesPane()->FindGallery(gallery)->GetGalleryWnd();
        for (const auto* const folder : presets.GetRootFolder().GetFolders()) {
            use(static_cast<const CParamsFolder*>(folder)->GetCategory());
        }
    }

    // Each effect, then each transition, then clips of other kinds over a file.
    void MakeFilm() {
        CTimeObject& lower = VideoTrack();
        auto* const upper = new CVideoTrack;
        lower.InsertLsibling(upper);
        ForEachCategory(Pane_Effects, [&](const CParamsCategory& effect) {
            CVideoFileSource& clip = PlaceFile(lower, m_sea, m_end, ClipFrames);
            const Timeline::CEnvelope& settings =
                effect.firstPresets.empty() ? *effect.envelope : *effect.firstPresets.back().envelope;
            clip.GetEffectGroup()->AddEffect(std::make_unique<CVideoEffect2>(
                nullptr, static_cast<const CKeyframeEnvelope*>(&settings), effect.label));
            Watch(clip, effect.label);
        });
        ForEachCategory(Pane_Transitions, [&](const CParamsCategory& transition) {
            m_end -= Fade;
            const CString& path = m_moments.size() % 2 ? m_hill : m_sea;
            CVideoFileSource& clip = PlaceFile(lower, path, m_end, ClipFrames + Fade);
            clip.SetTransition(
                std::make_unique<CVideoTransition>(nullptr, transition.label,
                                                   static_cast<const CKeyframeEnvelope*>(transition.envelope.get())),
                false);
            clip.GetInTransition()->SetDuration(CTDur(FrameTime(Fade)));
            m_moments.push_back({m_end + Fade / 2, &clip, transition.label});
            m_end += ClipFrames + Fade;
        });
        AddOverlays(lower, *upper);
    }

    void AddOverlays(CTimeObject& lower, CTimeObject& upper) {
        const auto add = [&](const char16_t* name, auto clip, auto change) {
            PlaceFile(lower, m_sea, m_end, ClipFrames);
            CVideoSource& placed = Place(upper, std::move(clip), m_end, ClipFrames);
            change(placed);
            Watch(placed, name);
        };
        const auto makeTitle = [](int scroll) {
            auto title = std::make_unique<CDrawSource>();
            title->AddChild(CreateTextObject(u"Sea", 60).release());
            title->SetScrollDirection(scroll);
            return title;
        };
        const auto turn = [](CVideoSource& clip) {
            CMotionParams turned;
            turned.SetRotation(0.4);
            turned.SetPosX(0.1);
            turned.SetS(O2DLtScale(0.7, 0.7));
            GetMotionEnvelope(clip).SetKeyParams(0, turned);
        };
        add(u"title", makeTitle(Scroll_None), [](auto&) {});
        add(u"faint title", makeTitle(Scroll_None), [](auto& clip) { clip.SetOpacity(0.4); });
        add(u"turned title", makeTitle(Scroll_None), turn);
        add(u"rolling title", makeTitle(Scroll_Up), [](auto&) {});
        for (const char16_t* const source : {u"Colour", u"QuickShape", u"TimeCode"}) {
            const auto params = CreateParamsEnvelope(("C" + CString(source).ToUtf8() + "Params").c_str(), source);
            ASSERT_TRUE(params) << CString(source).ToUtf8();
            add(source, std::make_unique<CVideoProcSource>(*params), [](auto& clip) { clip.SetOpacity(0.8); });
        }
        const auto makePicture = [&](const CString& path) {
            auto clip = std::make_unique<CVideoFileSource>();
            clip->SetFileName(path);
            clip->RefreshFromFile(Document().GetRenderEngine());
            clip->SetMediaRange({CTPos(0), FrameTime(ClipFrames)}, true);
            return clip;
        };
        add(u"small film", makePicture(m_hill), turn);
        add(u"faint film", makePicture(m_hill), [](auto& clip) { clip.SetOpacity(0.5); });
        add(u"photo", makePicture(m_photo), turn);
    }

    void Watch(CSource& clip, const CString& name) {
        m_moments.push_back({m_end + ClipFrames / 2, &clip, name});
        m_end += ClipFrames;
    }

    // Uncompressed, and frame by frame.
    void Export() {
        const auto factory = CreateFileTypeFactory(ExportKind::File, Document());
        factory->SelectFileType(factory->FindFileType(u"AVI"));
        CExportFileType& type = *factory->GetCurrentFileType();
        CExportTemplate& avi = *type.SelectExporter(type.GetTemplateIndex(u"Uncompressed 1280 x 720"));
        const CVideoStreamInfo& film = *Document().GetTimeline()->GetVideoMaster()->GetStreamInfo();
        CExportOptions& options = avi.SetAndGetExportOptions();
        options.Set(GUID_OptionSize, film.GetDIBFormat().GetFrameSize());
        options.Set(GUID_OptionPixelAspectRatio, film.GetDIBFormat().GetPixelAspectRatio());
        options.Set(GUID_OptionInterlacing, static_cast<std::int32_t>(film.GetInterlacingType()));
        options.Set(GUID_OptionFramerate, film.GetFrameRate());
        {
            FilmExport exported(Document(), avi, u"seen.avi", {CTPos(0), FrameTime(m_end)}, Quality);
            std::atomic<bool> isDone = false;
            exported.GetFile().Start(
                [&](CExportFile::Notice notice, HRESULT) { isDone = notice == CExportFile::Notice_Finished; });
            EXPECT_TRUE(WaitUntil([&] { return isDone.load(); }));
        }
        EXPECT_EQ(std::system("rm -f seen-*.png; ffmpeg -nostdin -v error -i seen.avi seen-%05d.png"), 0);
    }

    // How many pixels differ, over black.
    static int CountDifferences(const PixelView& a, const PixelView& b) {
        if (a.width != b.width || a.height != b.height) {
            return a.width * a.height + b.width * b.height;
        }
        int count = 0;
        for (int y = 0; y < a.height; ++y) {
            for (int x = 0; x < a.width; ++x) {
                const auto getColour = [=](const PixelView& picture, int channel) {
                    const BYTE* const pixel = picture.At(x, y);
                    return picture.hasAlpha ? pixel[channel] * pixel[3] / 255 : pixel[channel];
                };
                bool isSame = true;
                for (int channel = 0; channel < 3; ++channel) {
                    isSame = isSame && std::abs(getColour(a, channel) - getColour(b, channel)) <= Tolerance;
                }
                count += !isSame;
            }
        }
        return count;
    }

    void Compare(const char* how) {
        CRenderEngine& engine = *Document().GetRenderEngine();
        for (const Moment& moment : m_moments) {
            CString name;
            name.Format(u"seen-%05d.png", moment.frame + 1);
            const auto exported = OrvanGDI::FilterManager::GetInstance()->Load(name);
            ASSERT_TRUE(exported) << name.ToUtf8();
            if (*how) {
                SelectAndNotify(std::make_unique<SourceSelection>(*moment.clip));
            } else {
                SelectAndNotify(nullptr);
            }
            Document().Seek(FrameTime(moment.frame));
            int differences = 0;
            const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(10);
            Kernel::CPtr<CVideoFrame> shown;
            do {
                TestInput::HandleMessages(5);
                shown = engine.GetVideoPreviewFrame();
                differences =
                    shown && shown->GetBitmap()
                        ? CountDifferences(std::as_const(*shown).GetBitmap()->GetPixels(), exported->GetPixels())
                        : 1;
            } while (differences > 0 && std::chrono::steady_clock::now() < end);
            EXPECT_EQ(differences, 0) << moment.name.ToUtf8() << how << ", frame " << moment.frame;
            if (differences > 0 && shown && shown->GetBitmap()) {
                OrvanGDI::FilterManager::GetInstance()->Save(
                    *shown->GetBitmap(), CString::FromUtf8("differs-" + moment.name.ToUtf8() + how + ".png"));
            }
        }
    }

    static constexpr int Tolerance = 2;
    struct Moment {
        int frame;
        CSource* clip;
        CString name;
    };
    std::vector<Moment> m_moments;
    int m_end = 0; // of the film, in frames

    const CString m_sea = MakeMedia("sea.mp4", "-f lavfi -i testsrc2=s=320x180:r=25:d=2 -pix_fmt yuv420p");
    const CString m_hill = MakeMedia("hill.mp4", "-f lavfi -i mandelbrot=s=200x160:r=25 -t 2 -pix_fmt yuv420p");
    const CString m_photo = MakeMedia("photo.png", "-f lavfi -i testsrc=s=100x140:r=1 -frames:v 1");
};

TEST_F(SeenAsExported, InThePixelsOfADvdAndInSquareOnes) {
    const struct {
        CSize size;
        double pixelAspect;
        InterlaceType fields;
    } formats[] = {{{180, 144}, 12 / 11.0, Interlace_BottomFirst}, {{192, 108}, 1, Interlace_None}};
    for (const auto& [size, pixelAspect, fields] : formats) {
        SetFormat(size, pixelAspect, fields);
        MakeFilm();
        CRenderEngine& engine = *Document().GetRenderEngine();
        CVideoRenderOptions whole = engine.GetVideoRenderOptions();
        whole.fixedScale = true; // all of the frame, however small the window is
        engine.SetVideoRenderOptions(whole);
        CAVQuality quality;
        InitQuality(quality, Quality);
        engine.SetAVQuality(quality, true);
        Document().SendHint(Hint_NewDocument);
        Document().UpdateRender();
        Export();
        Compare("");
        Compare(" (selected)");
        NewFilm();
        m_moments.clear();
        m_end = 0;
    }
}

TEST_F(SeenAsExported, RollingCreditsBeginAndEndWithAnEmptyPicture) {
    SetFormat({180, 144}, 1, Interlace_None);
    auto credits = std::make_unique<CDrawSource>();
    credits->AddChild(CreateTextObject(u"EEE\nEEE", 60).release());
    credits->SetScrollDirection(Scroll_Up);
    m_end = 10;
    Place(VideoTrack(), std::move(credits), 0, m_end);
    Document().UpdateRender();
    Export();
    const auto isEmpty = [](int frame) {
        CString name;
        name.Format(u"seen-%05d.png", frame + 1);
        const auto picture = OrvanGDI::FilterManager::GetInstance()->Load(name);
        const Kernel::CPtr<OrvanGDI::CLtBitmap> black = new OrvanGDI::CLtBitmap(*picture);
        black->Clear(0xFF000000);
        return CountDifferences(picture->GetPixels(), std::as_const(*black).GetPixels()) == 0;
    };
    EXPECT_TRUE(isEmpty(0));
    EXPECT_FALSE(isEmpty(1));
    EXPECT_FALSE(isEmpty(m_end - 2));
    EXPECT_TRUE(isEmpty(m_end - 1));
}

} // namespace
