#include "app/document/Clipboard.h"
#include "app/document/DrawObjects.h"
#include "app/edits/AnimationCmds.h"
#include "app/edits/ClipCmds.h"
#include "app/edits/ClipEdits.h"
#include "app/edits/DeleteCmdCreator.h"
#include "app/edits/DeleteCmds.h"
#include "app/edits/InsertCmds.h"
#include "app/edits/KeyframeCmds.h"
#include "app/edits/LinkCmds.h"
#include "app/edits/MarkerCmds.h"
#include "app/edits/Paster.h"
#include "app/edits/ReplaceCmds.h"
#include "app/edits/SplitCmd.h"
#include "app/edits/tests/RandomEdits.h"
#include "platform/kernel/PtrMap.h"
#include "ui/program/AppAttributesMgr.h"

#include <gtest/gtest.h>

// What people do with clips, tracks, markers and what belongs to them.

using namespace OrvanAV;
using namespace Timeline;

namespace {

// Runs a command on some clips, with what an edit of the timeline does around it.
void Edit(RandomFilm& film, SourceCmd* command, RippleCmd::Kind kind = RippleCmd::Resizes) {
    const Kernel::CPtr<SourceCmd> held = command;
    RippleEdit edit(film.PickClips(), kind);
    command->SetSelection(edit.GetClips());
    if (edit.GetTransaction().Do(command)) {
        edit.Finish();
    }
}

IndexSelection* PickKeys(RandomFilm& film, std::unique_ptr<IndexSelection>& keys) {
    Timeline::CEnvelope* const envelope = film.PickEnvelope();
    if (dynamic_cast<CDoubleEnvelope*>(envelope)) {
        keys = std::make_unique<NodeSelection>(envelope);
    } else {
        keys = std::make_unique<KeyframeSelection>(envelope);
    }
    for (int key = 0; key < envelope->GetKeyCount(); ++key) {
        if (film.Toss()) {
            keys->Add(key);
        }
    }
    return keys.get();
}

std::unique_ptr<Selection> Resolve(CEffectBase& effect) {
    SelectionResolver resolver;
    effect.Accept(resolver);
    return resolver.Take();
}

const AddRandomEdit move("move", [](RandomFilm& film) {
    Edit(film, new CMoveSizeCmd({1, film.Time(-5, 5).GetSamples()}), RippleCmd::Moves);
});
const AddRandomEdit stretch("stretch", [](RandomFilm& film) {
    Edit(film, new CMoveSizeCmd({film.Toss() ? 0.7 : 1.5, 0}, true));
});
const AddRandomEdit speed("speed", [](RandomFilm& film) { Edit(film, new CPlaySpeedCmd(0.5 + film.Below(4))); });
const AddRandomEdit trim("trim", [](RandomFilm& film) {
    const Kernel::CPtr<TrimCmd> command = new TrimCmd;
    const bool start = film.Toss();
    command->SetStartOrEnd(start, CTDur(film.Time(-3, 3)));
    Edit(film, command);
});
const AddRandomEdit trimTo("trim to a point", [](RandomFilm& film) {
    const Kernel::CPtr<TrimCmd> command = new TrimCmd;
    command->SetPoint(film.Toss(), film.Time());
    Edit(film, command);
});
const AddRandomEdit startEnd("start and end", [](RandomFilm& film) {
    const Kernel::CPtr<StartEndCmd> command = new StartEndCmd;
    command->SetStartOrEnd(film.Toss(), CTDur(film.Time(-2, 2)));
    Edit(film, command);
});
const AddRandomEdit slip("slip", [](RandomFilm& film) {
    const Kernel::CPtr<InOutCmd> command = new InOutCmd;
    const CTDur by(film.Time(-2, 2));
    const int dragged = film.Below(3); // the start, the end, or the media under the clip
    command->SetStartOrEnd(true, dragged != 1 ? by : CTDur());
    command->SetStartOrEnd(false, dragged != 0 ? by : CTDur());
    Edit(film, command);
});
const AddRandomEdit duration("duration", [](RandomFilm& film) { Edit(film, new DurationCmd(CTDur(film.Time(1, 6)))); });
const AddRandomEdit repeat("repeat", [](RandomFilm& film) {
    Edit(film, new RepeatModeCmd(static_cast<CFileSource::RepeatMode>(film.Below(3))));
});
const AddRandomEdit reverse("reverse", [](RandomFilm& film) { Edit(film, new ReverseCmd(film.Toss())); });
const AddRandomEdit split("split", [](RandomFilm& film) {
    const Kernel::CPtr<CSplitCmd> command = new CSplitCmd(film.Time());
    command->SetSelection(film.PickClips());
    AutoXFadeEdit edit;
    edit.AddSelection(*command->GetSelection());
    edit.GetTransaction().Do(command);
    edit.Finish();
});
const AddRandomEdit changeTrack("other track", [](RandomFilm& film) {
    const Kernel::CPtr<SourceParentCmd> command = new SourceParentCmd;
    for (CSource* clip : film.PickClips()) {
        if (CTrack* const track = film.PickTrack()) {
            command->AddMove(clip, track);
        }
    }
    film.Do(command);
});

const AddRandomEdit link("link", [](RandomFilm& film) {
    const Kernel::CPtr<CLinkCmd> commands[] = {new CCreateLinkCmd, new CAddLinkCmd, new CRemoveLinkCmd,
                                               new CClearLinkCmd};
    CLinkCmd* const command = commands[film.Below(4)];
    command->SetSelection(film.PickClips());
    film.Do(command);
});

const AddRandomEdit deleteClips("delete clips",
                                [](RandomFilm& film) { film.Do(new DeleteSourceCmd(film.PickClips())); });
const AddRandomEdit deleteTrack("delete a track", [](RandomFilm& film) {
    if (CTrack* const track = film.PickTrack(); track && film.Below(3) == 0) {
        film.Do(new DeleteTimeObjectCmd(TrackSelection(*track)));
    }
});
const AddRandomEdit paste("paste", [](RandomFilm& film) {
    const SourceSelection clips = film.PickClips();
    CTrack* const track = film.PickTrack();
    if (clips.IsEmpty() || !track) {
        return;
    }
    VPaster paster(clips, (film.Toss() ? VPaster::Move : 0) | VPaster::LinkAgain);
    paster.SetInsertPosition(film.Time());
    track->Accept(paster);
});
bool HasCaptionOnTrackOfClip(const SourceSelection& clips) {
    return std::ranges::any_of(clips, [&](const CSource* caption) {
        return dynamic_cast<const CDrawSource*>(caption) && std::ranges::any_of(clips, [=](const CSource* clip) {
                   return !dynamic_cast<const CDrawSource*>(clip) && clip->GetLinkID() == caption->GetLinkID() &&
                          clip->GetLinkID() != CSource::NotLinked && clip->GetParent() == caption->GetParent();
               });
    });
}

// What began behind the place and has no link to another track, which may decide for it.
std::vector<CSource*> GetMovable(RandomFilm& film, CTPos place) {
    const SourceSelection all = film.GetAllClips();
    std::vector<CSource*> movable;
    std::ranges::copy_if(all, std::back_inserter(movable), [&](const CSource* clip) {
        return clip->GetTimelineRange().GetLeft() >= place && std::ranges::none_of(all, [=](const CSource* other) {
                   return clip->GetLinkID() != CSource::NotLinked && other->GetLinkID() == clip->GetLinkID() &&
                          other->GetParent() != clip->GetParent();
               });
    });
    return movable;
}

// As through the clipboard, which knows from which tracks the clips came.
const AddRandomEdit copyPaste("copy and paste", [](RandomFilm& film) {
    const SourceSelection picked = film.PickClips();
    if (picked.IsEmpty()) {
        return;
    }
    CClipboardWriter writer(0);
    writer.GetArchive() << static_cast<const Selection*>(&picked);
    CClipboardReader reader(0, &writer);
    const std::unique_ptr<Selection> copied = Persist::ReadOwned<Selection>(reader.GetArchive());
    film.selection.Set(film.Toss() ? picked.Clone() : nullptr);
    const CTPos place = film.Time();
    const std::vector<CSource*> behind = GetMovable(film, place);
    const bool hadCaption = HasCaptionOnTrackOfClip(picked);
    PasteAt(*copied, place);
    copied->DeleteObjects();
    const auto& pasted = dynamic_cast<const SourceSelection&>(*film.selection.Get());
    EXPECT_EQ(pasted.GetCount(), picked.GetCount());
    EXPECT_TRUE(hadCaption || !HasCaptionOnTrackOfClip(pasted)) << "a caption hides its clip";
    const CTDur frame = film.document.GetTimeline()->GetVideoUnitDuration(); // clips start on one
    const auto isHidden = [&](const CTRange& range, const CTRange& by) {     // more than in a transition
        const CTDur half = std::min(range.Size(), by.Size()).GetSamples() / 2;
        const CTDur shared = std::min(range.GetRight(), by.GetRight()) - std::max(range.GetLeft(), by.GetLeft());
        return shared > std::min(half, CTDur(TicksPerSecond)) + frame;
    };
    const bool needsRoom = std::ranges::any_of( // titles, shapes and sound can go elsewhere
        picked, [](const CSource* clip) { return dynamic_cast<const CVideoFileSource*>(clip) != nullptr; });
    if (needsRoom && GetAppAttributesMgr().GetBool(u"Rippling")) {
        for (const CSource* clip : behind) {
            const CTRange range = clip->GetTimelineRange();
            EXPECT_TRUE(std::ranges::none_of(pasted, [&](const CSource* one) { // sound may go on under the next one
                return one->GetMediaObject()->IsVideo() && one->GetParent() == clip->GetParent() &&
                       isHidden(range, one->GetTimelineRange());
            })) << "no room for what was pasted";
        }
    }
});
const AddRandomEdit pasteTrack("paste a track", [](RandomFilm& film) {
    if (CTrack* const track = film.PickTrack(); track && film.Below(3) == 0) {
        const TrackSelection copied(*track);
        VPaster paster(copied, film.Toss() ? VPaster::Move : 0, film.Toss() ? VPaster::Before : VPaster::After);
        if (CTrack* const target = film.PickTrack()) {
            target->Accept(paster);
        }
    }
});

const AddRandomEdit insertMarker("insert a marker", [](RandomFilm& film) {
    CMarker marker(film.Time(), static_cast<CMarker::Kind>(film.Below(4)));
    film.Do(new InsertMarkerCmd(MarkerSelection(marker)));
});
const AddRandomEdit moveMarker("move a marker", [](RandomFilm& film) {
    const Kernel::CPtr<MoveMarkerCmd> command = new MoveMarkerCmd(MarkerSelection(*film.PickMarker()));
    if (film.Toss()) {
        command->SetPosition(film.Time(), film.Toss());
    } else {
        command->SetOffset(CTDur(film.Time(-2, 2)));
    }
    film.Do(command);
});
const AddRandomEdit deleteMarker("delete a marker", [](RandomFilm& film) {
    film.Do(new DeleteMarkerCmd(MarkerSelection(*film.PickMarker())));
});

const AddRandomEdit transition("transitions", [](RandomFilm& film) {
    TransitionSelection transitions;
    for (const CSource* clip : film.PickClips()) {
        transitions.Add(clip->GetTransition(film.Toss()));
    }
    if (film.Toss()) {
        film.Do(new ChangeTransitionCmd(transitions, nullptr, ChangeTransitionCmd::NewDuration));
        return;
    }
    const Kernel::CPtr<TransitionDurationCmd> command = new TransitionDurationCmd(transitions);
    command->SetDelta(CTDur(film.Time(-1, 1)));
    film.Do(command);
});
const AddRandomEdit mute("mute and solo", [](RandomFilm& film) {
    if (CSource* const clip = film.PickFrom(film.GetAllClips().GetAll())) {
        CMediaObject* const media = clip->GetMediaObject();
        film.Do(film.Toss() ? static_cast<CKestravaCmd*>(new MuteCmd(MutableSelection(*media)))
                            : new SoloCmd(SoloableSelection(*media)));
    }
});
const AddRandomEdit gain("gain, opacity", [](RandomFilm& film) {
    const Kernel::CPtr<GainCmd> louder = new GainCmd(CGain(film.Below(10)));
    const Kernel::CPtr<OpacityCmd> fainter = new OpacityCmd(film.Below(10) / 10.0);
    louder->SetSelection(film.PickClips());
    fainter->SetSelection(film.PickClips());
    film.Do(film.Toss() ? static_cast<CKestravaCmd*>(louder) : fainter);
});

// Effects and groups of effects, wherever they are; not the groups that belong to every object.
const AddRandomEdit effects("effects", [](RandomFilm& film) {
    struct Collector : CEnvelopeTraverser {
        Visit_Result VisitEffectBase(CEffectBase* effect) override {
            if (effect->GetParent()) {
                effects.push_back(effect);
            }
            return Visit_Continue;
        }
        std::vector<CEffectBase*> effects;
    } collector;
    collector.Traverse(film.document.GetTimeline());
    CEffectBase* const effect = film.PickFrom(collector.effects);
    CSource* const clip = film.PickFrom(film.GetAllClips().GetAll());
    if (!effect || !clip) {
        return;
    }
    const std::unique_ptr<Selection> picked = Resolve(*effect);
    if (film.Below(3) == 0) {
        film.Do(new DeleteEffectCmd(*picked));
        return;
    }
    VPaster paster(*picked, film.Toss() ? VPaster::Move : VPaster::AsStored,
                   film.Toss() ? VPaster::Before : VPaster::After);
    if (film.Toss()) {
        film.PickFrom(collector.effects)->Accept(paster);
    } else {
        clip->Accept(paster);
    }
});

const AddRandomEdit addKey("add a key",
                           [](RandomFilm& film) { film.Do(new AddKeyframeCmd(*film.PickEnvelope(), film.Time())); });
const AddRandomEdit changeKeys("change keys", [](RandomFilm& film) {
    std::unique_ptr<IndexSelection> keys;
    PickKeys(film, keys);
    const Kernel::CPtr<MoveKeyframeCmd> move = new MoveKeyframeCmd(*keys);
    move->SetOffset(CTDur(film.Time(-1, 1)));
    const Kernel::CPtr<CKestravaCmd> commands[] = {
        move.Get(), new DeleteKeyframeCmd(*keys), new ScaleKeyframeCmd(*keys, static_cast<KeyMode>(film.Below(4))),
        new ChangeKeyframeTypeCmd(*keys, static_cast<KeyInterpolation>(film.Below(7)))};
    film.Do(commands[film.Below(4)]);
});
const AddRandomEdit replaceEnvelope("replace an envelope", [](RandomFilm& film) {
    film.Do(new ChangeEnvelopeCmd(*film.PickEnvelope(), film.Toss() ? nullptr : film.PickEnvelope(), film.Toss(),
                                  film.Toss()));
});

} // namespace
