#include "app/timeline/Controller.h"

#include "app/document/AudioObjects.h"
#include "app/document/KestravaDoc.h"
#include "app/document/VideoObjects.h"
#include "app/timeline/Header.h"
#include "app/timeline/ObjectController.h"
#include "app/timeline/Strip.h"
#include "app/timeline/TimelineControl.h"
#include "platform/kernel/Colours.h"
#include "platform/uikit/Util.h"
#include "platform/windows/Look.h"

namespace TimelineUI {

namespace {

COLORREF Lighter(COLORREF colour, double by) {
    double hue = 0, saturation = 0, lightness = 0;
    Kernel::RGBToHSL(colour, hue, saturation, lightness);
    return Kernel::HSLToRGB(hue, saturation, std::clamp(lightness + by, 0.0, 1.0));
}

} // namespace

// --- The row ---------------------------------------------------------------------------------------------------------
int Controller::GetHeight() const {
    return !m_hasRow ? 0 : IsMinimised() ? MinimisedHeight : m_liveHeight ? m_liveHeight : GetRowHeight();
}

int Controller::GetChildrenHeight() const {
    int height = 0;
    for (const Controller* child = IsCollapsed() ? nullptr : GetChild(); child; child = child->GetRightSibling()) {
        height += child->GetTotalHeight();
    }
    return height;
}

bool Controller::IsVisible() const {
    return !GetParent() || (!GetParent()->IsCollapsed() && GetParent()->IsVisible());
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
    UpdateMediaDisplay();
}

void Controller::CommitRowHeight(int height) {
    m_liveHeight = 0;
    if (!SnapRowHeight(height)) {
        SetRowHeight(height);
    }
    UpdateMediaDisplay();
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

void Controller::UpdateActive(bool parentActive) {
    if (const Timeline::CMutable* const self = GetMutable()) {
        const Timeline::CSoloable* const solo = GetSoloable();
        const bool silenced = solo && !solo->IsSoloed() && solo->GetSoloed();
        const bool active = parentActive && !self->IsMuted() && !silenced;
        if (!m_activeShown || active != m_active) {
            m_active = active;
            m_activeShown = true;
            RepaintHeader();
        }
    } else {
        m_active = parentActive;
    }
    for (Controller* child = GetChild(); child; child = child->GetRightSibling()) {
        child->UpdateActive(m_active);
    }
}

void Controller::RepaintHeader() {
    if (m_header) {
        m_header->Refresh();
    }
}

// --- Changes ---------------------------------------------------------------------------------------------------------
void Controller::OnUpdate(HintObject& hint) {
    for (Controller *child = GetChild(), *next = nullptr; child; child = next) {
        next = child->GetRightSibling();
        child->OnUpdate(hint);
    }
}

void Controller::UpdateMediaDisplay() {
    for (Controller* child = GetChild(); child; child = child->GetRightSibling()) {
        child->UpdateMediaDisplay();
    }
}

void Controller::MakeRow(OUI::Box& headerParent, OUI::Box& stripParent) {
    if (auto header = CreateHeader()) {
        m_header = header.release();
        m_header->Create(&headerParent);
    }
    if (auto strip = CreateStrip()) {
        m_strip = strip.release();
        m_strip->Create(&stripParent);
    }
}

// Perhaps one of them is just handling the click that removes it.
void Controller::RetireRow() {
    GetControl().Retire(std::exchange(m_header, nullptr));
    GetControl().Retire(std::exchange(m_strip, nullptr));
}

void Controller::InsertChild(std::unique_ptr<Controller> owned, Controller* before) {
    Controller* const child = owned.release();
    if (before) {
        before->InsertLsibling(child);
    } else {
        AddChild(child);
    }
    child->Attach(GetControl());
    if (m_header && m_strip) {
        child->MakeRow(*m_header, *m_strip);
    }
    child->Synchronise();
}

void Controller::RemoveChild(Controller* child) {
    child->RetireRow();
    delete child;
}

// --- The masters -----------------------------------------------------------------------------------------------------
void RootController::Build(OUI::Box* const (&headers)[2], OUI::Box* const (&strips)[2]) {
    Clear();
    const CKestravaTimeline& timeline = *GetOpenDocument()->GetTimeline();
    Timeline::CTimeObject* const masters[] = {timeline.GetVideoMaster(), timeline.GetAudioMaster()};
    for (int i = 0; i < 2; ++i) {
        Controller* const master = CreateObjectController(*masters[i]).release();
        AddChild(master);
        master->Attach(GetControl());
        master->MakeRow(*headers[i], *strips[i]);
        master->Synchronise();
    }
}

void RootController::Clear() {
    while (GetChild()) {
        RemoveChild(GetChild());
    }
}

const Controller* RootController::GetSection(bool audio) const {
    return GetChild() && audio ? GetChild()->GetRightSibling() : GetChild();
}

void RootController::SetShowMasters(bool show) {
    for (Controller* master = GetChild(); master; master = master->GetRightSibling()) {
        master->SetHasRow(show);
    }
}

} // namespace TimelineUI
