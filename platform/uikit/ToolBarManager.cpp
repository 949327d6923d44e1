#include "platform/uikit/ToolBarManager.h"

#include "platform/base/Resources.h"
#include "platform/base/Translation.h"
#include "platform/common/AppRegistry.h"
#include "platform/uikit/FloatingBar.h"
#include "platform/uikit/Tip.h"

#include <algorithm>

void OUIToolBarManager::Create(OUIFrameWnd* frame, std::span<const OUIBtnMapEntry> buttonMap) {
    m_frame = frame;
    m_buttonMap = buttonMap;
}

std::unique_ptr<OUIToolBarButton> OUIToolBarManager::NewButton(UINT command, OUIToolBar* bar) const {
    OUIBtnMapEntry entry{nullptr, command, command ? OUIToolBarButton::Button : OUIToolBarButton::Separator};
    if (const auto special = std::ranges::find(m_buttonMap, command, &OUIBtnMapEntry::command);
        command && special != m_buttonMap.end()) {
        entry = *special;
    }
    const CRuntimeClass* const buttonClass = entry.buttonClass ? entry.buttonClass : RUNTIME_CLASS(OUIToolBarButton);
    std::unique_ptr<OUIToolBarButton> button(dynamic_cast<OUIToolBarButton*>(buttonClass->CreateObject()));
    const CString caption = Translated(Resources::FindText(entry.caption ? entry.caption : command)); // without its key
    button->Init(entry.style, bar, command, entry.caption ? caption : TipOf(caption));
    return button;
}

OUIToolBar* OUIToolBarManager::DefineDefaultToolBar(UINT id, std::span<const UINT> commands, bool docked, UINT beside) {
    OUIToolBar* const bar = m_bars.emplace_back(std::make_unique<OUIToolBar>()).get();
    bar->Create(m_frame, id, m_pictures);
    for (const UINT command : commands) {
        bar->AddButton(-1, NewButton(command, bar));
    }
    bar->Measure();
    if (docked) {
        int row = INT_MAX; // a new one, behind the others
        int offset = 0;
        const std::vector<OUIDockBar::Row>& rows = m_frame->GetDockBar(CBRS_ALIGN_TOP)->GetRows();
        for (std::size_t i = 0; beside && i < rows.size(); ++i) {
            if (std::ranges::count(rows[i], ToolBarFromID(beside), &OUIDockBar::Docked::bar)) {
                row = static_cast<int>(i);
                offset = rows[i].back().offset + 1; // as near as there is room
            }
        }
        m_frame->DockControlBar(*bar, CBRS_ALIGN_TOP, row, offset);
    }
    return bar;
}

OUIToolBar* OUIToolBarManager::ToolBarFromID(UINT id) const {
    const auto found = std::ranges::find_if(m_bars, [=](const auto& bar) { return bar->GetId() == id; });
    return found == m_bars.end() ? nullptr : found->get();
}

OUIToolBar* OUIToolBarManager::ToolBarFromButtonID(UINT command) const {
    const auto found = std::ranges::find_if(m_bars, [=](const auto& bar) { return bar->FindButton(command); });
    return found == m_bars.end() ? nullptr : found->get();
}

OUIToolBarButton* OUIToolBarManager::GetToolBarButton(UINT command) const {
    const OUIToolBar* const bar = ToolBarFromButtonID(command);
    return bar ? bar->FindButton(command) : nullptr;
}

void OUIToolBarManager::InvalidateAll() {
    for (const auto& bar : m_bars) {
        bar->Invalidate(false);
    }
}

// --- Where the bars stand: "id side row offset hidden;" for each, row by row. Floating ones: "id 0 y x hidden;" ------
void OUIToolBarManager::SaveState(const CString& section) const {
    const OCRegistry* const registry = OCAppRegistry::Instance().GetRegistry(OCAppRegistry::User);
    if (!registry) {
        return;
    }
    CString state;
    const auto append = [&](const OUIToolBar& bar, DWORD side, int row, int offset) {
        state.AppendFormat(u"%u %u %d %d %d;", bar.GetId(), side, row, offset, int{!bar.IsShown()});
    };
    for (const auto& bar : m_bars) {
        if (const OUIFloatingBar* const floating = m_frame->GetFloatingOf(*bar)) {
            append(*bar, 0, floating->GetCorner().y, floating->GetCorner().x);
        }
    }
    for (const DWORD side : {CBRS_ALIGN_TOP, CBRS_ALIGN_BOTTOM, CBRS_ALIGN_LEFT, CBRS_ALIGN_RIGHT}) {
        const OUIDockBar* const dockBar = m_frame->GetDockBar(side);
        for (std::size_t row = 0; dockBar && row < dockBar->GetRows().size(); ++row) {
            for (const OUIDockBar::Docked& docked : dockBar->GetRows()[row]) {
                append(*docked.bar, side, static_cast<int>(row), docked.offset);
            }
        }
    }
    registry->Set(section, m_name, state);
}

void OUIToolBarManager::LoadState(const CString& section) {
    const OCRegistry* const registry = OCAppRegistry::Instance().GetRegistry(OCAppRegistry::User);
    CString state;
    if (!registry || !registry->Get(section, m_name, state)) {
        return;
    }
    struct Place {
        OUIToolBar* bar;
        DWORD side;
        int row;
        int offset;
        bool hidden;
    };
    std::vector<Place> places;
    for (int start = 0; start >= 0;) {
        const CString entry = state.Tokenize(u";", start);
        int at = 0;
        const auto next = [&] { return _wtoi(entry.Tokenize(u" ", at)); };
        Place place{};
        place.bar = ToolBarFromID(static_cast<UINT>(next()));
        place.side = static_cast<DWORD>(next());
        place.row = next();
        place.offset = next();
        place.hidden = next() != 0;
        OUIDockBar* const before = place.bar ? m_frame->GetDockBarOf(*place.bar) : nullptr;
        if (before && (!place.side || m_frame->GetDockBar(place.side))) {
            before->Remove(*place.bar);
            places.push_back(place);
        }
    }
    for (const Place& place : places) {
        place.bar->ShowControlBar(!place.hidden);
        if (place.side) {
            m_frame->DockControlBar(*place.bar, place.side, place.row, place.offset);
        } else {
            m_frame->FloatControlBar(*place.bar, {place.offset, place.row});
        }
    }
}
