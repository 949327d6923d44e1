#include "app/document/tests/ExampleFilm.h"

#include "app/document/Animation.h"
#include "app/document/DrawObjects.h"
#include "app/document/Effects.h"
#include "app/document/Transition.h"
#include "engine/effects/TextParams.h"
#include "engine/parameters/CropParams.h"
#include "engine/parameters/MotionParams.h"
#include "engine/text/TextAttributes.h"

using namespace OrvanAV;
using namespace Timeline;

namespace {

constexpr CTPos Second = TicksPerSecond;

CTRange Between(int start, int end) {
    return {start * TicksPerSecond, end * TicksPerSecond};
}

// Settings with two keys. Which ones does not matter to the document.
CKeyframeEnvelope Settings(const CString& kindName) {
    const Kernel::CPtr<CMotionParams> params = new CMotionParams;
    CKeyframeEnvelope settings(nullptr, params, kindName);
    params->SetRotation(0.5);
    auto key = settings.GetFunction().GetKey(0);
    key.time = Second;
    key.value = params;
    settings.GetFunction().AddKey(key);
    settings.SetKeyModes(KeyMode_FromStart, Between(0, 4));
    return settings;
}

template<class Clip>
std::unique_ptr<Clip> FileClip(const CString& path, int start, int end) {
    auto clip = std::make_unique<Clip>();
    clip->SetFile(path, 0);
    clip->SetRange(Between(0, end - start));
    clip->SetMediaRange(Between(start, end), true);
    clip->SetTimeMap({1, start * TicksPerSecond});
    return clip;
}

CVideoStreamInfo HighDefinition() {
    CVideoStreamInfo stream;
    stream.SetDIBFormat(CDIBFormat(CSize(1920, 1080)));
    stream.SetFrameRate(25);
    stream.SetSampleCount(25 * 60);
    return stream;
}

void AddEffects(CEffectGroup& group, bool audio) {
    const CKeyframeEnvelope settings = Settings(u"ExampleEffect");
    std::unique_ptr<CEffectGroup> inner;
    std::unique_ptr<CEffectBase> effect;
    if (audio) {
        inner = std::make_unique<CAudioEffectGroup>();
        effect = std::make_unique<CAudioEffect>(nullptr, &settings, u"Echo");
    } else {
        inner = std::make_unique<CVideoEffectGroup2>();
        effect = std::make_unique<CVideoEffect2>(nullptr, &settings, u"Blur");
    }
    inner->AddEffect(effect->Clone());
    inner->SetName(u"Dream");
    inner->SetMuted(true);
    group.AddEffect(std::move(effect));
    group.AddEffect(std::move(inner));
}

std::unique_ptr<CDrawSource> Title() {
    const CKeyframeEnvelope text = Settings(u"TextSource");
    auto title = std::make_unique<CDrawSource>();
    title->SetName(u"The End");
    title->SetRange(Between(0, 5));
    title->SetScrollDirection(1);
    auto* const line = new CTextObject(text);
    line->SetAnimation(std::make_unique<CAnimation>(nullptr, u"Fly", &text), false);
    line->GetAnimation(false)->SetDuration(CTDur(Second));
    title->AddChild(line);
    title->AddChild(new CDrawObject);

    std::unique_ptr<CTextObject> words = CreateTextObject(u"The End\nof a long day by the sea, in May", 72);
    Story::CStory& story = *words->GetTextParams(0)->GetWritableColumn()->GetStory();
    OrvanGDI::CFillLinear gradient;
    gradient.Add({OrvanGDI::CRGBColour(RGB(255, 200, 0)), 5000});
    CLayerEffects shadow;
    shadow.GetEffect(Effect::OuterShadow)->SetOn(true);
    Story::CGlyphAttsDelta style(Story::GlyphBool::Bold, true);
    style.Add(Story::GlyphAtt::Fill, new CTextFillAtt(gradient, {0, 0, 9000, 3000}));
    style.Add(Story::GlyphAtt::Transparency, new CTextTransAtt(OrvanGDI::CTransparencyFlat(200), {}));
    style.Add(Story::GlyphAtt::Pen, new CTextPenAtt(OrvanAV::CPen(2000, RGB(0, 0, 90)), {}));
    style.Add(Story::GlyphAtt::Effects, new CTextEffectsAtt(shadow));
    story.Apply(0, 7, style);
    story.Apply(8, 0, Story::CParaAttsDelta{{}, Story::Left}); // the first line is centred
    title->AddChild(words.release());
    title->AddChild(new CTextObject);
    return title;
}

} // namespace

std::unique_ptr<Film> CreateExampleFilm() {
    std::unique_ptr<Film> film = CreateFilm();
    const FilmScope scope(film.get());
    CKestravaTimeline& timeline = *film->timeline;
    CVideoMaster& video = *timeline.GetVideoMaster();
    CAudioMaster& audio = *timeline.GetAudioMaster();
    video.SetStreamInfo(HighDefinition());

    // A recording, its picture and its sound linked
    auto clip = FileClip<CVideoFileSource>(u"/films/sea.mp4", 2, 8);
    clip->SetStreamInfo(HighDefinition());
    clip->SetLinkID(timeline.GetLinkIDs().Allocate());
    clip->SetOpacity(0.9);
    clip->SetRotation(1);
    const CKeyframeEnvelope settings = Settings(u"ExampleTransition");
    clip->SetTransition(std::make_unique<CVideoTransition>(nullptr, u"Wipe", &settings), false);
    clip->GetInTransition()->SetDuration(CTDur(Second));
    AddEffects(*clip->GetEffectGroup(), false);
    clip->GetEnvelopeGroup()->SetEnvelope(std::make_unique<CMuteVideoEnvelope>());
    auto* const marker = new CMarker(Second, CMarker::KindChapter);
    marker->SetName(u"Waves");
    marker->SetSource(clip.get());
    clip->GetMarkers().push_back(marker);
    film->markers.Add(marker);

    auto sound = FileClip<CAudioFileSource>(u"/films/sea.mp4", 2, 8);
    sound->SetStreamInfo(CAudioStreamInfo(CPCMFormat(48'000)));
    sound->SetLinkID(clip->GetLinkID());
    sound->SetGain(CGain(-3));
    sound->GetEnvelopeGroup()->SetEnvelope(std::make_unique<CMuteAudioEnvelope>());
    AddEffects(*sound->GetEffectGroup(), true);

    // One that plays backwards, over and over, with its own sound
    auto loop = FileClip<CVideoFileSource>(u"/films/birds/gull.mp4", 8, 10);
    loop->SetReverse(true);
    loop->SetRepeatMode(CFileSource::RepeatLoop);
    loop->SetRange(Between(0, 7));
    loop->SetEmbeddedAudio(FileClip<CAudioFileSource>(u"/films/birds/gull.mp4", 8, 10));

    auto colour = std::make_unique<CVideoProcSource>(Settings(u"ColourSource"));
    colour->SetRange(Between(0, 3));
    colour->SetAnimation(std::make_unique<CAnimation>(nullptr, u"Spin", &settings), true);

    auto* const group = new CVideoGroup;
    auto* const titles = new CVideoTrack;
    group->SetName(u"Titles");
    group->AddChild(titles);
    video.AddChild(group);
    auto* const voices = new CAudioGroup;
    voices->AddChild(new CAudioTrack);
    audio.AddChild(voices);

    titles->AddChild(Title().release());
    titles->AddChild(colour.release());
    video.GetChild()->AddChild(clip.release());
    video.GetChild()->AddChild(loop.release());
    audio.GetChild()->AddChild(sound.release());

    // What is not on the timeline
    film->markers.Add(new CMarker(3 * TicksPerSecond));
    film->markers.FindSelectionMarker(true)->SetStoredPos(Second);
    film->settingsTemplate = u"HD 25";
    film->disc.menuDesign = u"<menu/>";
    film->exportRecord.fileType = u"MP4";
    film->basket = std::make_unique<CMediaBasket>();
    film->basket->items.push_back(std::make_unique<CMediaItem>(u"/films/sea.mp4", Between(1, 2)));
    film->basket->items.push_back(std::make_unique<CProcMediaItem>(settings));
    film->basket->folders.push_back(std::make_unique<CMediaFolder>(u"Titles", true));
    film->basket->folders[0]->items.push_back(std::make_unique<CDrawSourceMediaItem>(*Title()));
    return film;
}

void SwapWithExample(Film& film) {
    const std::unique_ptr<Film> example = CreateExampleFilm();
    film.timeline.swap(example->timeline);
    std::vector<CMarker*> markers;
    example->markers.Swap(markers);
    film.markers.Swap(markers);
    example->markers.Swap(markers);
}

std::unique_ptr<Film> CreateLargeFilm(int clipCount) {
    constexpr int TracksOfEachKind = 10;
    std::unique_ptr<Film> film = CreateFilm();
    const FilmScope scope(film.get());
    CTimeObject* const masters[] = {film->timeline->GetVideoMaster(), film->timeline->GetAudioMaster()};
    for (int number = 0; number < TracksOfEachKind; ++number) {
        auto* const pictures = new CVideoTrack;
        auto* const sounds = new CAudioTrack;
        masters[0]->AddChild(pictures);
        masters[1]->AddChild(sounds);
        for (int i = 0; i < clipCount / (2 * TracksOfEachKind); ++i) {
            CString path;
            path.Format(u"/films/holiday/day%d/clip%d.mp4", number, i);
            auto clip = FileClip<CVideoFileSource>(path, i * 4, i * 4 + 4);
            auto sound = FileClip<CAudioFileSource>(path, i * 4, i * 4 + 4);
            clip->SetStreamInfo(HighDefinition());
            sound->SetStreamInfo(CAudioStreamInfo());
            clip->SetLinkID(film->timeline->GetLinkIDs().Allocate());
            sound->SetLinkID(clip->GetLinkID());
            pictures->AddChild(clip.release());
            sounds->AddChild(sound.release());
        }
    }
    return film;
}
