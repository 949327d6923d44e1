#include "app/timeline/ObjectController.h"

#include "app/document/KestravaDoc.h"
#include "app/edits/Selected.h"
#include "app/timeline/AttributeController.h"
#include "app/timeline/ControllerVisitor.h"
#include "app/timeline/DrawObjectStrip.h"
#include "app/timeline/EnvelopeStrip.h"
#include "app/timeline/ObjectHeader.h"
#include "app/timeline/ObjectStrip.h"
#include "app/timeline/SourceController.h"
#include "app/timeline/TimelineControl.h"
#include "app/timeline/TrackMediaStrip.h"
#include "ui/controls/UiHelpers.h"

namespace TimelineUI {

using namespace Timeline;

class ObjectController::Folder : public SubController {
public:
    explicit Folder(ObjectController& owner) : SubController(owner) { SetNoOwnRow(true); }
    const Controller* GetRowAbove() const override { return &GetOwner(); }
    using SubController::RetireRows;
};

ObjectController::~ObjectController() {
    GetControl().Forget(*this);
}

bool ObjectController::Accept(Visitor& visitor) {
    return visitor.VisitObjectController(*this);
}

void ObjectController::Attach(Control& control) {
    Controller::Attach(control);
    control.Register(*this);
    if (!m_object.GetAppState()) {
        m_object.SetAppState(std::make_unique<CTimeObjectUIState>(GetDefaultRowHeight(), IsInitiallyMinimised()));
    }
}

void ObjectController::OnInserted() {
    Synchronise();
    if (HasOwnRow() || IsClip()) {
        const auto shown = GetState().shown;
        for (std::size_t type = 0; type < shown.size(); ++type) {
            if (shown[type]) {
                ShowAttribute(static_cast<AttributeType>(type), true);
            }
        }
    }
}

void ObjectController::Synchronise() {
    if (!IsClip()) { // what a title holds is shown as its attributes
        SynchroniseChildren(GetChildren(m_object), CreateObjectController);
    }
    Controller::Synchronise();
}

bool ObjectController::IsSelectedBy(const Selection& selection) const {
    const auto holds = [&]<class T>(const T*) {
        const auto* const objects = dynamic_cast<const PtrSelection<T>*>(&selection);
        return objects && objects->Contains(dynamic_cast<const T*>(&m_object));
    };
    return holds(static_cast<CTimeObject*>(nullptr)) || holds(static_cast<CSource*>(nullptr)) ||
           holds(static_cast<CTrack*>(nullptr)) || holds(static_cast<CGroup*>(nullptr)) ||
           holds(static_cast<CDrawObject*>(nullptr));
}

// --- The row ---------------------------------------------------------------------------------------------------------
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

void ObjectController::SetCollapsed(bool collapsed) {
    Set(GetState().collapsed, collapsed);
}
void ObjectController::SetMinimised(bool minimised) {
    Set(GetState().minimised, minimised);
}
void ObjectController::SetRowHeight(int height) {
    Set(GetState().rowHeight, height);
}
int ObjectController::GetRowHeight() const {
    return std::clamp<int>(GetState().rowHeight, MinimisedHeight, LargestHeight); // it comes from a file
}

void ObjectController::SetShowWaveforms(bool show) {
    Set(GetState().showWaveforms, show);
    GetControl().Invalidate();
}

void ObjectController::SetNoOwnRow(bool none) {
    Controller::SetNoOwnRow(none);
    if (none) {
        HideAllAttributes(true);
    }
}

MediaStrip* ObjectController::GetMediaStrip() const {
    return GetStrip() ? static_cast<ObjectStrip*>(GetStrip())->GetMediaStrip() : nullptr;
}

std::unique_ptr<Header> ObjectController::CreateHeader() {
    if (IsClip()) {
        return std::make_unique<Header>(*this);
    }
    if (IsAudio()) {
        return std::make_unique<AudioObjectHeader>(*this);
    }
    return std::make_unique<VideoObjectHeader>(*this);
}
std::unique_ptr<Strip> ObjectController::CreateStrip() {
    return std::make_unique<ObjectStrip>(*this, CreateMediaStrip());
}

// --- Attribute rows --------------------------------------------------------------------------------------------------
std::unique_ptr<AttributeController> ObjectController::CreateAttributeController(AttributeType type) {
    switch (type) {
    case AttributeType::Envelopes:
        return std::make_unique<EnvelopesController>(*this);
    case AttributeType::Effects:
        return std::make_unique<EffectAttributeController>(*this);
    default:
        return nullptr;
    }
}

std::vector<AttributeController*> ObjectController::GetAttributeControllers() const {
    std::vector<AttributeController*> rows;
    for (Controller* row = m_folder ? m_folder->GetChild() : nullptr; row; row = row->GetRightSibling()) {
        rows.push_back(static_cast<AttributeController*>(row));
    }
    return rows;
}

AttributeController* ObjectController::GetAttributeController(AttributeType type) const {
    const auto rows = GetAttributeControllers();
    const auto found = std::ranges::find(rows, type, &AttributeController::GetType);
    return found != rows.end() ? *found : nullptr;
}

AttributeController* ObjectController::ShowAttribute(AttributeType type, bool quiet) {
    if (AttributeController* const shown = GetAttributeController(type)) {
        return shown;
    }
    std::unique_ptr<AttributeController> row = CreateAttributeController(type);
    if (!row) {
        return nullptr;
    }
    if (!GetStrip()) {
        CreateRows(*GetParent()->GetHeader(), *GetParent()->GetStrip());
    }
    if (!m_folder) {
        m_folder = std::make_unique<Folder>(*this);
        AttachBelow(*m_folder);
    }
    const auto others = GetAttributeControllers();
    const auto behind = std::ranges::upper_bound(others, type, {}, &AttributeController::GetType);
    m_folder->InsertChild(std::move(row), behind != others.end() ? *behind : nullptr);
    GetState().shown[static_cast<std::size_t>(type)] = true;
    if (!quiet) {
        GetOpenDocument()->SetModifiedFlag(true);
        SetAttributePinned(type, false);
        for (std::size_t other = 0; other < CTimeObjectUIState::AttributeCount; ++other) {
            if (static_cast<AttributeType>(other) != type) {
                HideAttribute(static_cast<AttributeType>(other), false);
            }
        }
    }
    return GetAttributeController(type);
}

void ObjectController::HideAttribute(AttributeType type, bool quiet) {
    AttributeController* row = GetAttributeController(type);
    if (!row || (!quiet && IsAttributePinned(type))) {
        return;
    }
    // Nothing stays selected that cannot be seen.
    const Selection* const selection = GetSelected();
    if (selection && row->IsSelectable() &&
        FindRow(*row, [&](const Controller& below) { return below.IsSelectedBy(*selection); })) {
        SelectAndNotify(nullptr);
        if (row = GetAttributeController(type); !row) { // by whoever heard of that
            return;
        }
    }
    m_folder->RemoveChild(row);
    if (!m_folder->GetChild()) {
        static_cast<Folder&>(*m_folder).RetireRows();
        m_folder.reset();
        if (IsClip()) {
            RetireRows();
        }
    }
    SetAttributePinned(type, false);
    Set(GetState().shown[static_cast<std::size_t>(type)], false);
}

void ObjectController::HideAllAttributes(bool quiet) {
    for (std::size_t type = 0; type < CTimeObjectUIState::AttributeCount; ++type) {
        HideAttribute(static_cast<AttributeType>(type), quiet);
    }
}

void ObjectController::SetAttributePinned(AttributeType type, bool pinned) {
    Set(GetState().pinned[static_cast<std::size_t>(type)], pinned);
}

bool ObjectController::HasActiveAttributes() const {
    const CMediaObject& media = GetMediaObject();
    return media.GetEnvelopeGroup()->HasNonDefault() || (media.IsVideo() && media.GetEffectGroup()->GetChild());
}

int ObjectController::GetAttributesImage() const {
    return GetHeaderStateImage(HasActiveAttributes(), m_folder != nullptr);
}

EnvelopeStrip* ObjectController::FindEnvelopeStrip(const CEnvelope& envelope) const {
    const auto showsIt = [&](const Controller& row) {
        const auto* const strip = dynamic_cast<const EnvelopeStrip*>(row.GetStrip());
        return strip && strip->GetEnvelope() == &envelope;
    };
    const Controller* const row = m_folder ? FindRow(*m_folder, showsIt) : nullptr;
    return row ? static_cast<EnvelopeStrip*>(row->GetStrip()) : nullptr;
}

// --- The kinds -------------------------------------------------------------------------------------------------------
bool GroupController::Accept(Visitor& visitor) {
    return visitor.VisitGroupController(*this);
}
std::unique_ptr<Selection> GroupController::CreateSelection() const {
    return std::make_unique<GroupSelection>(static_cast<CGroup&>(GetTimeObject()));
}
std::unique_ptr<MediaStrip> GroupController::CreateMediaStrip() {
    return std::make_unique<GroupMediaStrip>(*this);
}

TrackMediaStrip& TrackController::GetTrackStrip() const {
    return static_cast<TrackMediaStrip&>(*GetMediaStrip());
}
std::unique_ptr<Selection> TrackController::CreateSelection() const {
    return std::make_unique<TrackSelection>(GetTrack());
}
std::unique_ptr<MediaStrip> TrackController::CreateMediaStrip() {
    return std::make_unique<TrackMediaStrip>(*this);
}
bool AudioTrackController::Accept(Visitor& visitor) {
    return visitor.VisitAudioTrackController(*this);
}
bool VideoTrackController::Accept(Visitor& visitor) {
    return visitor.VisitVideoTrackController(*this);
}

DrawObjectController::DrawObjectController(CDrawObject& object) : BaseTrackController(object) {}
CDrawObject& DrawObjectController::GetDrawObject() const {
    return static_cast<CDrawObject&>(GetTimeObject());
}
std::unique_ptr<Selection> DrawObjectController::CreateSelection() const {
    return std::make_unique<DrawObjectSelection>(GetDrawObject());
}
std::unique_ptr<MediaStrip> DrawObjectController::CreateMediaStrip() {
    return std::make_unique<DrawObjectStrip>(*this);
}

namespace {

class ObjectControllerCreator : public CVisitor {
public:
    std::unique_ptr<Controller> result;

    Visit_Result VisitGroup(CGroup* group) override { return Make<GroupController>(*group); }
    Visit_Result VisitAudioTrack(CAudioTrack* track) override { return Make<AudioTrackController>(*track); }
    Visit_Result VisitVideoTrack(CVideoTrack* track) override { return Make<VideoTrackController>(*track); }
    Visit_Result VisitAudioFileSource(CAudioFileSource* clip) override {
        return Make<AudioFileSourceController>(*clip);
    }
    Visit_Result VisitVideoFileSource(CVideoFileSource* clip) override {
        return Make<VideoFileSourceController>(*clip);
    }
    Visit_Result VisitVideoProcSource(CVideoProcSource* clip) override {
        return Make<VideoProcSourceController>(*clip);
    }
    Visit_Result VisitDrawSource(CDrawSource* title) override { return Make<DrawSourceController>(*title); }
    Visit_Result VisitDrawObject(CDrawObject* object) override { return Make<DrawObjectController>(*object); }

private:
    template<class Kind, class Object>
    Visit_Result Make(Object& object) {
        result = std::make_unique<Kind>(object);
        return Visit_Continue;
    }
};

} // namespace

std::unique_ptr<Controller> CreateObjectController(CTimeObject& object) {
    ObjectControllerCreator creator;
    object.Accept(creator);
    return std::move(creator.result);
}

} // namespace TimelineUI
