#include "app/editors/DlgCreators.h"

#include "app/document/SelectionVisitor.h"
#include "app/document/Timeline.h"
#include "app/editors/EndAttributeDlgs.h"
#include "app/editors/KeyframeNodeDlg.h"
#include "app/editors/ObjectEffectsDlg.h"
#include "app/editors/TextDlgs.h"
#include "app/edits/PositionCmds.h"
#include "app/properties/MarkerDlg.h"
#include "app/properties/MediaParts.h"
#include "app/properties/PartsDialog.h"
#include "app/properties/PictureParts.h"
#include "app/properties/SourceParts.h"
#include "app/properties/Texts.h"
#include "ui/program/Program.h"

#include <unordered_map>

using namespace Timeline;

namespace {

// The sound that is linked to each of some pictures.
class LinkedAudioMap : private CVisitor {
public:
    explicit LinkedAudioMap(const TimeObjectSelection& objects) {
        for (const CTimeObject* object : objects) {
            const auto* const clip = dynamic_cast<const CVideoFileSource*>(object);
            if (!clip || clip->GetLinkID() < 0) {
                return; // it is only shown when all of them have one
            }
            m_sounds.try_emplace(clip->GetLinkID());
        }
        m_missing = m_sounds.size();
        if (CTimeline* const timeline = objects.IsEmpty() ? nullptr : objects.GetAt(0)->GetTimeline()) {
            Traverse(timeline->GetAudioMaster());
        }
    }

    CAudioFileSource* Find(const CSource& clip) const { // or null
        const auto found = m_sounds.find(clip.GetLinkID());
        return found == m_sounds.end() ? nullptr : found->second;
    }

private:
    Visit_Result VisitAudioFileSource(CAudioFileSource* sound) override {
        if (const auto found = m_sounds.find(sound->GetLinkID()); found != m_sounds.end() && !found->second) {
            found->second = sound;
            --m_missing;
        }
        return m_missing ? Visit_Continue : Visit_Stop;
    }

    std::unordered_map<std::int32_t, CAudioFileSource*> m_sounds; // by link
    std::size_t m_missing = 0;
};

// --- Tracks, groups, clips and drawn objects -------------------------------------------------------------------------
// An object is visited as each of its classes, and joins the part or the whole dialog of that class. Only those that
// all selected objects have joined are shown.
class VTimeObjectPropDlgCreator : private CVisitor {
public:
    explicit VTimeObjectPropDlgCreator(const TimeObjectSelection& objects)
        : m_count(objects.GetCount()), m_linkedAudio(objects) {
        objects.Traverse(*this);
    }
    PropertyPages TakePages();

private:
    Visit_Result VisitTimeObject(CTimeObject* object) override {
        AddToPart<CTimeObjectDialogPart>(0, object);
        return Visit_Continue;
    }
    Visit_Result VisitVideoObject(CVideoObject* object) override {
        AddToPart<CVideoDialogPart>(1, object);
        return VisitMediaObject(object);
    }
    Visit_Result VisitAudioObject(CAudioObject* object) override {
        AddToPart<CAudioDialogPart>(1, object);
        return VisitMediaObject(object);
    }
    Visit_Result VisitMediaObject(CMediaObject* object) override {
        if (CEffectGroup* const effects = object->GetEffectGroup(); effects && ObjectEffectsDlg::IsOfUse(*effects)) {
            AddToDialog<ObjectEffectsDlg>(Page_Effects, effects);
        }
        return Visit_Continue;
    }

    // --- Tracks and groups ---
    Visit_Result VisitVideoTrack(CVideoTrack* track) override {
        SetKind(PropText::VideoTrack, 40);
        return CVisitor::VisitVideoTrack(track);
    }
    Visit_Result VisitVideoGroup(CVideoGroup* group) override {
        SetKind(PropText::VideoGroup, 40);
        return CVisitor::VisitVideoGroup(group);
    }
    Visit_Result VisitAudioTrack(CAudioTrack* track) override {
        SetKind(PropText::AudioTrack, 41);
        return CVisitor::VisitAudioTrack(track);
    }
    Visit_Result VisitAudioGroup(CAudioGroup* group) override {
        SetKind(PropText::AudioGroup, 41);
        return CVisitor::VisitAudioGroup(group);
    }

    // --- Clips ---
    Visit_Result VisitSource(CSource* clip) override {
        AddToPart<CSourceDialogPart>(5, clip);
        return CVisitor::VisitSource(clip);
    }
    Visit_Result VisitFileSource(CFileSource* file) override {
        if (HasTimedMedia(*file->GetTimeObject())) {
            AddToPart<CTimeFileSourceDialogPart>(3, file);
        }
        AddToPart<CFileSourceDialogPart>(6, file);
        return Visit_Continue;
    }
    Visit_Result VisitVideoFileSource(CVideoFileSource* clip) override {
        SetKind(PropText::VideoClip, 1);
        AddToPart<CVideoFileSourceDialogPart>(7, clip);
        AddToPart<CMotionDialogPart>(8, clip);
        AddToPart<CCropDialogPart>(9, clip);
        if (CAudioFileSource* const sound = m_linkedAudio.Find(*clip)) {
            AddToPart<CAudioDialogPart>(10, sound);
        }
        return CVisitor::VisitVideoFileSource(clip);
    }
    Visit_Result VisitAudioFileSource(CAudioFileSource* clip) override {
        SetKind(PropText::AudioClip, 39);
        return CVisitor::VisitAudioFileSource(clip);
    }
    Visit_Result VisitVideoProcSource(CVideoProcSource* clip) override {
        SetKind(PropText::MadeClip, 18);
        AddToPart<CProcSourceDialogPart>(3, clip);
        AddToPart<CMotionDialogPart>(8, clip);
        return CVisitor::VisitVideoProcSource(clip);
    }

    // --- Titles ---
    Visit_Result VisitDrawSource(CDrawSource* title) override {
        SetKind(PropText::TextClip, 127);
        for (CTimeObject* child = title->GetChild(); child; child = child->GetRightSibling()) {
            AddTextPages(dynamic_cast<CTextObject*>(child));
        }
        AddToPart<CDrawSourceDialogPart>(8, title);
        return CVisitor::VisitDrawSource(title);
    }
    Visit_Result VisitDrawObject(CDrawObject* object) override {
        if (CDrawSource* const title = object->GetDrawSource()) {
            AddToPart<CSourceDialogPart>(5, title);
        }
        AddToPart<CDrawObjectDialogPart>(8, object); // unless it is a text, which has its own by now
        return CVisitor::VisitDrawObject(object);
    }
    Visit_Result VisitTextObject(CTextObject* text) override {
        SetKind(PropText::TextObject, 127);
        AddTextPages(text);
        AddToPart<CTextObjectDialogPart>(8, text);
        return CVisitor::VisitTextObject(text);
    }
    void AddTextPages(CTextObject* text) {
        if (text) {
            AddToDialog<TextFormatDlg>(Page_Format, text);
            AddToDialog<TextObjectAnimationDlg>(Page_Animation, text);
        }
    }

    // --- Gathering ---
    template<class Base>
    struct Slot {
        std::unique_ptr<Base> made;
        int count = 0;

        // The first object decides the class; those that want another are left out.
        template<class Wanted, class Object>
        void Add(Object* object) {
            if (!made) {
                made = std::make_unique<Wanted>();
            }
            if (typeid(*made) == typeid(Wanted)) {
                static_cast<Wanted&>(*made).AddObject(object);
                ++count;
            }
        }
    };

    // Parts stand in their sections in the order of their levels.
    template<class Part, class Object>
    void AddToPart(std::size_t level, Object* object) {
        m_parts.at(level).Add<Part>(object);
    }
    template<class Dialog, class Object>
    void AddToDialog(PropertyPage page, Object* object) {
        m_dialogs.at(page).Add<Dialog>(object);
    }
    void SetKind(UINT nameId, int helpTopic) {
        const bool isMixed = m_kindNameId && m_kindNameId != nameId;
        m_kindNameId = isMixed ? UINT{PropText::SeveralKinds} : nameId;
        m_helpTopic = helpTopic;
    }

    const int m_count;
    const LinkedAudioMap m_linkedAudio;
    std::array<Slot<CDialogPart>, 11> m_parts;
    std::array<Slot<PropDlg>, PageCount> m_dialogs;
    UINT m_kindNameId = 0;
    int m_helpTopic = -1;
};

PropertyPages VTimeObjectPropDlgCreator::TakePages() {
    auto properties = std::make_unique<CPartsDialog>(LoadResourceString(m_kindNameId));
    properties->SetHelpId(m_helpTopic);
    for (Slot<CDialogPart>& part : m_parts) {
        if (part.made && part.count == m_count) {
            properties->AddPart(std::move(part.made));
        }
    }
    PropertyPages pages;
    pages[Page_Properties] = std::move(properties);
    for (std::size_t page = 0; page < pages.size(); ++page) {
        if (m_dialogs[page].made && m_dialogs[page].count >= m_count) { // a title adds each of its texts
            pages[page] = std::move(m_dialogs[page].made);
        }
    }
    return pages;
}

// --- Any selection ---------------------------------------------------------------------------------------------------
class MainDlgCreator : public SelectionVisitor {
public:
    PropertyPages pages;

    bool VisitTimeObjectSelection(const TimeObjectSelection& objects) override {
        pages = VTimeObjectPropDlgCreator(objects).TakePages();
        return true;
    }

    bool VisitEnvelopeSelection(const EnvelopeSelection& envelopes) override {
        if (CEnvelope* const envelope = envelopes.GetSingle()) {
            SetPage<EnvelopeDlg>(Page_Properties).SetEnvelope(*envelope);
        }
        return true;
    }

    bool VisitEffectBaseSelection(const EffectBaseSelection& effects) override {
        if (auto* const group = dynamic_cast<CEffectGroup*>(effects.GetSingle())) {
            SetPage<EffectGroupDlg>(Page_Properties).SetEffect(*group);
            SetPage<ObjectEffectsDlg>(Page_Effects).AddObject(group);
        } else if (CEffectBase* const effect = effects.GetSingle()) {
            SetPage<EffectDlg>(Page_Properties).SetEffect(*effect);
        }
        return true;
    }

    bool VisitTransitionSelection(const TransitionSelection& transitions) override {
        SetPage<TransitionDlg>(Page_Properties).SetSelection(transitions);
        return true;
    }

    bool VisitAnimationSelection(const AnimationSelection& animations) override {
        if (CAnimation* const animation = animations.GetSingle()) {
            SetPage<AnimationDlg>(Page_Properties).SetAnimation(*animation);
        }
        return true;
    }

    bool VisitMarkerSelection(const MarkerSelection& markers) override {
        if (CMarker* const marker = markers.GetSingle()) {
            SetPage<MarkerDlg>(Page_Properties).SetMarker(*marker);
        }
        return true;
    }

private:
    template<class Dialog>
    Dialog& SetPage(PropertyPage page) {
        pages[page] = std::make_unique<Dialog>();
        return static_cast<Dialog&>(*pages[page]);
    }
};

} // namespace

PropertyPages CreateMainPages(const Selection& selection) {
    MainDlgCreator creator;
    if (!selection.IsEmpty()) {
        selection.Accept(creator);
    }
    return std::move(creator.pages);
}

// --- One key or node -------------------------------------------------------------------------------------------------
std::unique_ptr<PropDlg> CreateKeyPage(const Selection& selection) {
    const auto* const keys = dynamic_cast<const IndexSelection*>(&selection);
    return keys && keys->GetCount() == 1 ? CreateKeyDialog(*keys) : nullptr;
}
