#include "app/document/Animation.h"
#include "app/document/DrawObjects.h"
#include "app/edits/AnimationCmds.h"
#include "app/edits/ClipCmds.h"
#include "app/edits/FilmCmds.h"
#include "app/edits/KeyframeCmds.h"
#include "app/edits/MarkerCmds.h"
#include "app/edits/ReplaceCmds.h"
#include "app/edits/tests/RandomEdits.h"
#include "engine/effects/FilledSourceParams.h"

#include <filesystem>
#include <fstream>

// What people set in dialogs: of clips, titles, keys and markers, and of the whole film.

using namespace OrvanAV;
using namespace Timeline;

namespace {

template<class T>
T* Pick(RandomFilm& film) { // null when the film has none
    TimeObjectSelection all;
    TimeObjectSelectionCreator(all).Traverse(film.document.GetTimeline());
    std::vector<T*> fitting;
    for (CTimeObject* object : all) {
        if (auto* const found = dynamic_cast<T*>(object)) {
            fitting.push_back(found);
        }
    }
    return film.PickFrom(fitting);
}

template<class Command>
void DoOnClips(RandomFilm& film, Command* command, const SourceSelection& clips) {
    const Kernel::CPtr<Command> held = command;
    command->SetSelection(clips);
    film.Do(command);
}

CString MakeEmptyFile(const char* name) {
    std::ofstream file(name);
    return CString::FromUtf8(std::filesystem::absolute(name).string());
}

KeyInterpolation PickCurve(RandomFilm& film) {
    return static_cast<KeyInterpolation>(film.Below(7));
}

const AddRandomEdit rename("rename", [](RandomFilm& film) {
    film.Do(new RenameCmd(*Pick<CTimeObject>(film), film.Toss() ? u"Sea" : u"Land"));
});
const AddRandomEdit pan("pan", [](RandomFilm& film) {
    DoOnClips(film, new PanCmd({film.Below(21) / 10.0 - 1, film.Below(8)}), film.PickClips());
});
const AddRandomEdit blend("blend mode", [](RandomFilm& film) {
    if (CVideoTrack* const track = Pick<CVideoTrack>(film)) {
        film.Do(new BlendModeCmd(VideoObjectSelection(*track), static_cast<OrvanAV::LayerBlend>(1 + film.Below(20))));
    }
});

const AddRandomEdit media("media", [](RandomFilm& film) {
    CVideoFileSource* const clip = Pick<CVideoFileSource>(film);
    if (!clip || !clip->GetStreamInfo()) {
        return;
    }
    film.Name(*clip);
    CVideoStreamInfo info = static_cast<const CVideoStreamInfo&>(*clip->GetStreamInfo());
    info.SetFrameRate(film.Toss() ? 25 : 50);
    switch (film.Below(7)) {
    case 0:
        return DoOnClips(film, new StreamInfoCmd(info), SourceSelection(*clip));
    case 1:
        return DoOnClips(film, new InOutMediaCmd(CTRange(film.Time(0, 2), film.Time(3, 6))), SourceSelection(*clip));
    case 2:
        film.Do(new VFSAdvancedCmd(*clip, {film.Below(3), film.Below(3), film.Below(3)}));
        return;
    case 3:
        film.Do(new UndersampleCmd(PtrSelection<CVideoFileSource>(*clip), (1 + film.Below(4)) / 4.0));
        return;
    case 4: // without an engine any file will do
        film.Do(new ReplaceMediaCmd(*clip, MakeEmptyFile(film.Toss() ? "other.mp4" : "Other.mp4")));
        return;
    case 5:
        film.Do(new MoveMediaCmd(std::map<CString, CString>{{clip->GetFileName(), MakeEmptyFile("moved.mp4")}}));
        return;
    default:
        film.Do(new VideoSourceRotateCmd(PtrSelection<CVideoFileSource>(*clip), film.Below(4)));
    }
});

const AddRandomEdit fades("curves of transitions", [](RandomFilm& film) {
    if (const CSource* const clip = Pick<CSource>(film)) {
        CTransition& transition = *clip->GetTransition(film.Toss());
        auto* const sound = dynamic_cast<CAudioTransition*>(&transition);
        film.Do(sound && film.Toss() ? static_cast<CKestravaCmd*>(new CrossfadeModeCmd(*sound, film.Toss()))
                                     : new TransitionInterCmd(TransitionSelection(transition), PickCurve(film)));
    }
});

const AddRandomEdit titles("titles", [](RandomFilm& film) {
    if (CDrawSource* const title = Pick<CDrawSource>(film)) {
        film.Do(film.Toss() ? static_cast<CKestravaCmd*>(new AutoCaptionCmd(*title))
                            : new ScrollDirectionCmd(PtrSelection<CDrawSource>(*title), film.Below(5)));
    }
});
const AddRandomEdit animations("animations", [](RandomFilm& film) {
    CTextObject* const text = Pick<CTextObject>(film);
    if (!text) {
        return;
    }
    const bool out = film.Toss();
    CAnimation* const animation = text->GetAnimation(out);
    if (!animation || film.Below(3) == 0) {
        film.Do(new ChangeAnimationCmd(text, out, Pick<CTextObject>(film)->GetAnimation(film.Toss()), film.Toss()));
    } else if (film.Toss()) {
        film.Do(new AnimationInterCmd(*animation, PickCurve(film)));
    } else {
        const Kernel::CPtr<AnimationDurationCmd> command = new AnimationDurationCmd(AnimationSelection(*animation));
        if (film.Toss()) {
            command->SetDelta(CTDur(film.Time(-1, 1)));
        } else {
            command->SetDuration(CTDur(film.Time(0, 9)));
        }
        film.Do(command);
    }
});
const AddRandomEdit madePicture("another made picture", [](RandomFilm& film) {
    if (CVideoProcSource* const clip = Pick<CVideoProcSource>(film)) {
        film.Do(new ChangeProcSourceCmd(*clip, *Pick<CVideoProcSource>(film)));
    }
});

const AddRandomEdit colours("colours of made pictures", [](RandomFilm& film) {
    if (CVideoProcSource* const clip = Pick<CVideoProcSource>(film)) {
        CKeyframeEnvelope& envelope = clip->GetParamsEnvelope();
        const Kernel::CPtr<CParams> params(envelope.GetKeyParams(0)->Clone());
        if (auto* const filled = dynamic_cast<Sources::CFilledSourceParams*>(params.Get())) {
            const OrvanGDI::CFillSolid colour(film.Toss() ? RGB(255, 0, 0) : RGB(0, 0, 255));
            filled->SetFill(&colour);
            film.Name(*clip);
            film.Do(new ParamsCmd(KeyframeSelection(&envelope, {0}), *params));
        }
    }
});

const AddRandomEdit keyValues("values of keys", [](RandomFilm& film) {
    Timeline::CEnvelope* const envelope = film.PickEnvelope();
    if (envelope->GetKeyCount() == 0) {
        return;
    }
    const int key = film.Below(envelope->GetKeyCount());
    if (const auto* const sets = dynamic_cast<const CKeyframeEnvelope*>(envelope)) {
        film.Do(new ParamsCmd(KeyframeSelection(envelope, {key}), *sets->GetKeyParams(0)));
        return;
    }
    const Kernel::CPtr<MoveNodeCmd> command = new MoveNodeCmd(NodeSelection(envelope, {key}));
    if (film.Toss()) {
        command->SetValue(film.Below(30) / 10.0 - 1.5);
    } else {
        command->SetValueOffset(0.25);
    }
    command->SetPosition(film.Time());
    film.Do(command);
});

const AddRandomEdit chapters("chapters", [](RandomFilm& film) {
    CMarker* const marker = film.PickMarker();
    if (!marker->IsFixedKind()) {
        film.Do(film.Toss() ? static_cast<CKestravaCmd*>(new ChapterPropertiesCmd(marker, film.Time()))
                            : new MarkerPropertiesCmd(MarkerSelection(*marker), film.Toss(), film.Below(2)));
    }
});

const AddRandomEdit format("project settings", [](RandomFilm& film) {
    CVideoStreamInfo video;
    video.SetFrameRate(film.Toss() ? 25 : 29.97);
    video.GetDIBFormat().SetFrameSize(film.Toss() ? CSize(720, 576) : CSize(1920, 1080));
    film.Do(new CDocSettingsCmd(film.document, nullptr, &video));
});

} // namespace
