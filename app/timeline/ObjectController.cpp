#include "app/timeline/ObjectController.h"

#include "app/document/AudioObjects.h"
#include "app/document/KestravaDoc.h"
#include "app/edits/Selections.h"
#include "app/shell/AppAttributesMgr.h"
#include "app/timeline/MediaDisplay.h"
#include "app/timeline/TimelineControl.h"
#include "app/timeline/TrackMediaStrip.h"
#include "app/timeline/UIHeader.h"

namespace TimelineUI {

using namespace Timeline;

ObjectController::~ObjectController() {
    GetControl().Forget(*this);
}

void ObjectController::Attach(Control& control) {
    Controller::Attach(control);
    control.Register(*this);
    if (!m_object.GetAppState()) {
        m_object.SetAppState(std::make_unique<CTimeObjectUIState>(GetDefaultRowHeight(), IsInitiallyMinimised()));
    }
}

CTimeObjectUIState& ObjectController::GetState() const {
    static CTimeObjectUIState none; // of an object that an edit has taken out; its row goes with the next hint
    auto* const state = dynamic_cast<CTimeObjectUIState*>(m_object.GetAppState());
    return state ? *state : none;
}

template<class T>
void ObjectController::Set(T& field, T value) {
    if (std::exchange(field, value) != value) {
        GetOpenDocument()->SetModifiedFlag(true);
    }
}

bool ObjectController::IsSelectedBy(const Selection& selection) const {
    const auto holds = [&]<class T>(T* object) {
        const auto* const objects = dynamic_cast<const PtrSelection<T>*>(&selection);
        return objects && objects->Contains(object);
    };
    return holds(&m_object) || holds(dynamic_cast<CSource*>(&m_object)) || holds(dynamic_cast<CTrack*>(&m_object)) ||
           holds(dynamic_cast<CGroup*>(&m_object));
}

MediaStrip* ObjectController::GetMediaStrip() const {
    const auto* const strip = dynamic_cast<const ObjectStrip*>(GetStrip());
    return strip ? &strip->GetMediaStrip() : nullptr;
}

std::unique_ptr<MediaStrip> ObjectController::CreateMediaStrip() {
    return std::make_unique<MediaStrip>(*this);
}
std::unique_ptr<Header> ObjectController::CreateHeader() {
    return std::make_unique<UIHeader>(*this);
}
std::unique_ptr<Strip> ObjectController::CreateStrip() {
    return std::make_unique<ObjectStrip>(*this, CreateMediaStrip());
}

// --- Changes ---------------------------------------------------------------------------------------------------------
void ObjectController::OnUpdate(HintObject& hint) {
    if (hint.GetID() == Hint_AfterChange || hint.GetID() == Hint_RowsChanged) {
        Synchronise();
    }
    Controller::OnUpdate(hint);
}

// Controllers stay with their objects; those of objects that have gone go too.
void ObjectController::Synchronise() {
    Controller* next = GetChild();
    for (CTimeObject* object = m_object.GetChild(); object; object = object->GetRightSibling()) {
        Controller* const known = GetControl().FindObjectController(object);
        if (known && known == next) {
            next = next->GetRightSibling();
        } else if (known && known->GetParent() == this) {
            next->InsertLsibling(known);
        } else {
            if (known) { // it has come from another parent, which has not noticed yet
                known->GetParent()->RemoveChild(known);
            }
            InsertChild(CreateObjectController(*object), next);
        }
    }
    while (next) {
        Controller* const gone = std::exchange(next, next->GetRightSibling());
        RemoveChild(gone);
    }
}

// --- The kinds -------------------------------------------------------------------------------------------------------
std::unique_ptr<Selection> GroupController::CreateSelection() const {
    return std::make_unique<GroupSelection>(static_cast<CGroup&>(GetTimeObject()));
}
std::unique_ptr<Selection> TrackController::CreateSelection() const {
    return std::make_unique<TrackSelection>(GetTrack());
}
std::unique_ptr<Selection> SourceController::CreateSelection() const {
    return std::make_unique<SourceSelection>(GetSource());
}

std::unique_ptr<MediaStrip> TrackController::CreateMediaStrip() {
    return std::make_unique<TrackMediaStrip>(*this);
}

void SourceController::RepaintHeader() {
    if (const auto* const track = dynamic_cast<const TrackController*>(GetParent()); track && track->GetStrip()) {
        static_cast<TrackMediaStrip*>(track->GetMediaStrip())->InvalidateClip(GetSource());
    }
}

// --- What a clip looks or sounds like --------------------------------------------------------------------------------
SourceController::SourceController(CTimeObject& clip) : ObjectController(clip) {
    SetHasRow(false);
}
SourceController::~SourceController() = default;

void SourceController::DrawMedia(CDC& dc, const CRect& rect) {
    if (GetMediaObject()->IsVideo() ? GetAppAttributesMgr().GetBool(u"Show Posters", true) : ShowsWaveforms()) {
        if (!m_media) {
            m_media = CreateMediaDisplay(GetControl(), GetSource());
        }
        m_media->Draw(dc, rect);
    }
}

void SourceController::OnMediaReady(std::int64_t place) {
    if (m_media) {
        m_media->OnReady(place);
        RepaintHeader();
    }
}

void SourceController::UpdateMediaDisplay() {
    if (m_media) {
        m_media->OnViewChanged();
    }
}

void SourceController::OnUpdate(HintObject& hint) {
    if (hint.GetID() == Hint_AfterChange || hint.GetID() == Hint_FormatChanged) {
        m_media = nullptr;
    }
    ObjectController::OnUpdate(hint);
}

std::unique_ptr<Controller> CreateObjectController(CTimeObject& object) {
    if (object.IsSource()) {
        return std::make_unique<SourceController>(object);
    }
    if (object.IsTrack()) {
        return std::make_unique<TrackController>(object);
    }
    return std::make_unique<GroupController>(object);
}

} // namespace TimelineUI
