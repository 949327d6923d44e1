#include "app/timeline/Controller.h"

#include "app/document/Hints.h"
#include "app/document/KestravaDoc.h"
#include "app/document/VideoObjects.h"
#include "app/timeline/Colours.h"
#include "app/timeline/ControllerVisitor.h"
#include "app/timeline/Header.h"
#include "app/timeline/ObjectController.h"
#include "app/timeline/Strip.h"
#include "app/timeline/TimelineControl.h"
#include "platform/uikit/Util.h"
#include "platform/windows/Look.h"

namespace TimelineUI {

Controller::~Controller() {
    if (m_control && m_control->GetRangeAnchor() == this) {
        m_control->SetRangeAnchor(nullptr);
    }
}

bool Controller::Accept(Visitor& visitor) {
    return visitor.VisitController(*this);
}

// --- What it stands for ----------------------------------------------------------------------------------------------
Timeline::CMutable* Controller::GetMutable() const {
    return GetSoloable();
}

bool Controller::IsActive() const {
    const Timeline::CMutable* const self = GetMutable();
    const Timeline::CSoloable* const solo = GetSoloable();
    if ((self && self->IsMuted()) || (solo && !solo->IsSoloed() && solo->GetSoloed())) {
        return false;
    }
    // Attributes follow what is above their owner: they can be prepared while it is muted.
    const Controller* const above = GetParent() || !GetRowAbove() ? GetParent() : GetRowAbove()->GetRowAbove();
    return !above || above->IsActive();
}

// --- The row ---------------------------------------------------------------------------------------------------------
int Controller::GetHeight() const {
    return !m_hasOwnRow ? 0 : IsMinimised() ? MinimisedHeight : m_liveHeight ? m_liveHeight : GetRowHeight();
}

bool Controller::SnapRowHeight(int& height) {
    const int steps = (height + MinimisedHeight / 2) / MinimisedHeight;
    if (steps <= 3) {
        height = steps * MinimisedHeight;
    }
    const bool minimised = height <= MinimisedHeight;
    height = std::clamp(height, MinimisedHeight, LargestHeight);
    SetMinimised(minimised);
    return minimised;
}

void Controller::SetLiveRowHeight(int height) {
    SnapRowHeight(height);
    m_liveHeight = height;
    GetOpenDocument()->SendHint(Hint_RowHeight);
}

void Controller::CommitRowHeight(int height) {
    m_liveHeight = 0;
    if (!SnapRowHeight(height)) {
        SetRowHeight(height);
    }
}

// --- The rows around it ----------------------------------------------------------------------------------------------
int Controller::GetChildrenHeight() const {
    int height = 0;
    ForEachRowBelow([&](Controller&, int top, int bottom) { height += bottom - top; });
    return height;
}

void Controller::ForEachRowBelow(const std::function<void(Controller&, int, int)>& use) const {
    int top = GetHeight();
    const auto stack = [&](Controller* row, bool shown) {
        if (row && row->GetStrip()) {
            const int bottom = top + (shown ? row->GetTotalHeight() : 0);
            use(*row, std::exchange(top, bottom), bottom);
        }
    };
    stack(GetAttributeFolder(), true);
    const bool shown = !IsCollapsed();
    for (Controller* child = const_cast<Controller*>(GetChild()); child; child = child->GetRightSibling()) {
        stack(child, shown);
    }
}

bool Controller::IsVisible() const {
    return !(GetParent() && GetParent()->IsCollapsed()) && (!GetRowAbove() || GetRowAbove()->IsVisible());
}

bool Controller::Holds(const Controller& other) const {
    return &other == this || (other.GetRowAbove() && Holds(*other.GetRowAbove()));
}

void Controller::Reveal() {
    if (GetParent()) {
        GetParent()->SetCollapsed(false);
    }
    if (GetRowAbove()) {
        const_cast<Controller*>(GetRowAbove())->Reveal();
    }
}

// --- Its looks -------------------------------------------------------------------------------------------------------
void Controller::GetColours(COLORREF& top, COLORREF& bottom) const {
    const auto [first, second] = GetColourOffsets();
    top = Lighter(GetSysColor(COLOR_BTNFACE), first);
    bottom = Lighter(GetSysColor(COLOR_BTNFACE), second);
}
COLORREF Controller::GetColour() const {
    COLORREF top = 0, bottom = 0;
    GetColours(top, bottom);
    return OUIUtil::GetColourBlend(top, bottom, 0.5);
}
void Controller::GetEdgeColours(COLORREF& light, COLORREF& dark) const {
    light = Lighter(GetColour(), 0.2);
    dark = Lighter(GetColour(), -0.2);
}

// --- Changes ---------------------------------------------------------------------------------------------------------
void Controller::Synchronise() {
    for (Controller* child = GetChild(); child; child = child->GetRightSibling()) {
        child->Synchronise();
    }
    if (Controller* const folder = GetAttributeFolder()) {
        folder->Synchronise();
    }
}

void Controller::UpdateMediaDisplay() {
    for (Controller* child = GetChild(); child; child = child->GetRightSibling()) {
        child->UpdateMediaDisplay();
    }
    if (Controller* const folder = GetAttributeFolder()) {
        folder->UpdateMediaDisplay();
    }
}

void Controller::MatchChildren(std::span<const void* const> subjects,
                               const std::function<std::unique_ptr<Controller>(std::size_t)>& create) {
    std::size_t index = 0;
    Controller* next = GetChild(); // the first one that has no place yet
    for (; next && index < subjects.size() && next->m_subject == subjects[index]; ++index) {
        next = next->GetRightSibling();
    }
    std::unordered_map<const void*, Controller*> unplaced;
    for (Controller* child = next; child; child = child->GetRightSibling()) {
        unplaced.emplace(child->m_subject, child);
    }
    for (; index < subjects.size(); ++index) {
        const auto known = unplaced.find(subjects[index]);
        if (known == unplaced.end()) {
            InsertChild(create(index), next);
        } else if (known->second == next) {
            next = next->GetRightSibling();
        } else {
            next->InsertLsibling(known->second);
        }
    }
    while (next) {
        RemoveChild(std::exchange(next, next->GetRightSibling()));
    }
}

void Controller::InsertChild(std::unique_ptr<Controller> owned, Controller* before) {
    Controller* const child = owned.release();
    if (before) {
        before->InsertLsibling(child);
    } else {
        AddChild(child);
    }
    AttachBelow(*child);
}

void Controller::AttachBelow(Controller& row) {
    row.Attach(GetControl());
    if (row.NeedsRows()) {
        row.CreateRows(*m_header, *m_strip);
    }
    row.OnInserted();
}

void Controller::RemoveChild(Controller* child) {
    child->RetireRows();
    delete child;
}

std::unique_ptr<Header> Controller::CreateHeader() {
    return std::make_unique<Header>(*this);
}
std::unique_ptr<Strip> Controller::CreateStrip() {
    return std::make_unique<Strip>(*this);
}

void Controller::CreateRows(OUI::Box& headers, OUI::Box& strips) {
    m_header = CreateHeader().release();
    m_header->Create(&headers);
    m_strip = CreateStrip().release();
    m_strip->Create(&strips);
}

// The boxes are deleted later: one of them may be handling the very click that removes it.
void Controller::RetireRows() {
    GetControl().Retire(std::exchange(m_header, nullptr));
    GetControl().Retire(std::exchange(m_strip, nullptr));
}

// --- The masters -----------------------------------------------------------------------------------------------------
void RootController::Build() {
    Clear();
    const CKestravaTimeline& timeline = *GetOpenDocument()->GetTimeline();
    for (const Section section : {Section::Video, Section::Audio}) {
        Controller* const master = section == Section::Audio ? new GroupController(*timeline.GetAudioMaster())
                                                             : new GroupController(*timeline.GetVideoMaster());
        AddChild(master);
        master->m_hasOwnRow = GetControl().IsShowMasters();
        master->Attach(GetControl());
        master->CreateRows(GetControl().GetHeaders(section), GetControl().GetStrips(section));
        master->OnInserted();
    }
}

void RootController::Clear() {
    while (GetChild()) {
        RemoveChild(GetChild());
    }
}

const Controller* RootController::GetSection(Section section) const {
    return GetChild() && section == Section::Audio ? GetChild()->GetRightSibling() : GetChild();
}

void RootController::SetShowMasters(bool show) {
    for (Controller* master = GetChild(); master; master = master->GetRightSibling()) {
        master->SetNoOwnRow(!show);
    }
}

} // namespace TimelineUI
