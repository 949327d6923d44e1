#pragma once

// Puts copies of objects into the film: from the clipboard, from a gallery, or from elsewhere in the film. It is
// offered targets, which are visited, until one takes something:
//
//   VPaster paster(*copied, VPaster::LinkAgain);
//   paster.SetInsertPosition(caret);
//   track->Accept(paster);
//   if (paster.GetPlaceCode() == VPaster::Nowhere) ...
//
// All of it is one undo step, and selected in the end.

#include "app/document/CmdStack.h"
#include "app/document/Links.h"
#include "app/document/SelectionCreators.h"

class CKestravaCmd;

class VPaster : public Timeline::CVisitor {
public:
    enum Option : int {
        TestOnly = 1,    // only says whether something fits
        Move = 2,        // what is pasted leaves its old place
        LinkAgain = 4,   // copies of linked clips are linked to each other
        KeepTimes = 8,   // the insert position is an offset to the clips' own times
        AsStored = 0x10, // from a gallery: clips on no other track than the target, new names
        NoRippling = 0x20,
        NoCrossFades = 0x40,
        ToStart = 0x80, // animations become the one at the start of their object
        ToEnd = 0x100,
        DontSelect = 0x200,
        HideNothing = 0x400 // clips that would hide others of the track get another one
    };
    // Or the quarter of the target's row that was aimed at, from 0 above: a row that can hold what is pasted takes it
    // in the middle two; beside others it comes above or below.
    enum PlaceMode : int { Into = -1, Before = 0, After = 3 };
    enum PlaceCode : int { Nowhere, IntoTarget, BeforeTarget, AfterTarget };

    explicit VPaster(const Selection& pasted, int options = 0, int placeMode = Into);
    ~VPaster() override;
    void Finish(); // deletes what has moved from its old place, and selects the copies

    void SetInsertPosition(OrvanAV::CTPos position) { m_insertPosition = position; }
    void SetLinkedTrack(Timeline::CTrack* track) { m_partnerTrack = track; } // for clips of the other medium
    PlaceCode GetPlaceCode() const { return m_placeCode; }
    bool HasPasted() const { return m_hasPasted; }
    bool SuitsTrack(const Timeline::CTimeObject* track) const; // false among captions, or in voice and music

    Timeline::Visit_Result VisitTimeline(Timeline::CTimeline* timeline) override;
    Timeline::Visit_Result VisitAudioGroup(Timeline::CAudioGroup* group) override;
    Timeline::Visit_Result VisitVideoGroup(Timeline::CVideoGroup* group) override;
    Timeline::Visit_Result VisitAudioTrack(Timeline::CAudioTrack* track) override;
    Timeline::Visit_Result VisitVideoTrack(Timeline::CVideoTrack* track) override;
    Timeline::Visit_Result VisitAudioObject(Timeline::CAudioObject* object) override;
    Timeline::Visit_Result VisitVideoObject(Timeline::CVideoObject* object) override;
    Timeline::Visit_Result VisitEnvelopeGroup(Timeline::CEnvelopeGroup* group) override;
    Timeline::Visit_Result VisitEnvelope(Timeline::CEnvelope* envelope) override;
    Timeline::Visit_Result VisitEffectGroup(Timeline::CEffectGroup* group) override;
    Timeline::Visit_Result VisitEffect(Timeline::CEffect* effect) override;
    Timeline::Visit_Result VisitDrawObject(Timeline::CDrawObject* object) override;
    Timeline::Visit_Result VisitDrawSource(Timeline::CDrawSource* title) override;
    Timeline::Visit_Result VisitAnimation(Timeline::CAnimation* animation) override;
    Timeline::Visit_Result VisitAudioTransition(Timeline::CAudioTransition* transition) override;
    Timeline::Visit_Result VisitVideoTransition(Timeline::CVideoTransition* transition) override;

private:
    bool Has(Option option) const { return (m_options & option) != 0; }
    bool IsAimedBeside() const { return m_placeMode == Before || m_placeMode == After; } // and not into a row
    bool IsAimedBelow() const { return m_placeMode > 1; }                                // its middle
    bool Execute(CKestravaCmd* command, PlaceCode code, const Selection& originals);

    TimeObjectSelection GetRows(bool video, const Timeline::CTimeObject& target) const;
    Timeline::Visit_Result PasteIntoGroup(Timeline::CGroup* group, bool video);
    Timeline::Visit_Result PasteOnTrack(Timeline::CTrack* track, bool video);
    void InsertInto(Timeline::CTimeObject* parent, const TimeObjectSelection& objects);
    void InsertBeside(Timeline::CTimeObject* sibling, const TimeObjectSelection& objects, bool after);
    bool PasteWithoutAim(bool video);
    bool PasteClips(Timeline::CTrack* target, bool video);
    Timeline::CTrack* EnsureRoom(const AVSourceGetter& clips, Timeline::CTrack& target, const OrvanAV::CTRange& time,
                                 bool ripples);

    Timeline::Visit_Result PasteOnMedia(Timeline::CMediaObject* object);
    bool ChangeEnvelope(Timeline::CEnvelope* target, const Timeline::CEnvelope& source);
    EffectBaseSelection GetEffects(bool audio, const Timeline::CEffectBase& target) const;
    void InsertEffects(const EffectBaseSelection& effects, Timeline::CEffectBase* group, PlaceCode place,
                       Timeline::CEffectBase* before);
    Timeline::Visit_Result ReplaceTransition(Timeline::CTransition* transition);

    const Selection& m_pasted;
    const int m_options;
    const int m_placeMode;
    CmdTransaction m_transaction;
    OrvanAV::CTPos m_insertPosition;
    std::optional<Timeline::CTrack*> m_partnerTrack;
    Timeline::LinkIdRemap m_linkMap;

    PlaceCode m_placeCode = Nowhere;
    bool m_hasPasted = false;
    bool m_isFinished = false;
    std::unique_ptr<Selection> m_result;
    std::unique_ptr<Selection> m_moved; // whose copies are in the film
};

// For clips: looks for a place that takes them around what is selected.
class IntelligentPaster : public Timeline::CVisitor {
public:
    explicit IntelligentPaster(VPaster& paster) : m_paster(paster) {}
    Timeline::Visit_Result VisitOwnable(Timeline::COwnable* attribute) override;
    Timeline::Visit_Result VisitSource(Timeline::CSource* clip) override;

private:
    VPaster& m_paster;
};

// What was copied, at a time: onto what is selected, or else wherever it suits. False when it suits nowhere.
bool PasteAt(const Selection& copied, OrvanAV::CTPos position);
OrvanAV::CTPos GetEndOfPasted(); // of clips: the frame behind them, where the next ones come
