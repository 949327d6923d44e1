#include "app/properties/PartsDialog.h"

#include "app/properties/PictureTexts.h"
#include "app/properties/Texts.h"

// --- CDialogPart -----------------------------------------------------------------------------------------------------
std::unique_ptr<PropDlg> CDialogPart::CreateTabDialog(PropertyPage) {
    return nullptr;
}

void CDialogPart::AddToSection(PartSection section, CArrangeItems& item, int id) {
    m_owner->GetSection(section).AddItem(item, id);
}

bool CDialogPart::ExecuteCmd(CKestravaCmd* command) {
    return m_owner->ExecuteCmd(command);
}

// --- CPartsDialog ----------------------------------------------------------------------------------------------------
IMPLEMENT_DYNAMIC(CPartsDialog, PropDlg)

CPartsDialog::CPartsDialog(const CString& kindName)
    : m_kindName(kindName), m_sections{CPropSection(),
                                       CPropSection(PropText::Playback),
                                       CPropSection(PropText::Video),
                                       CPropSection(PropText::Audio),
                                       CPropSection(PropText::Position, u"ShowProperties Position"),
                                       CPropSection(PictureText::Crop, u"ShowProperties Crop", true),
                                       CPropSection(PropText::More, u"ShowProperties More")} {
    SetHeading(m_kindName + u":");
    for (CPropSection& section : m_sections) {
        AddItem(section);
    }
}

void CPartsDialog::AddPart(std::unique_ptr<CDialogPart> part) {
    part->m_owner = this;
    m_parts.emplace_back(std::move(part))->PlaceControls();
}

bool CPartsDialog::CanMergeWith(const PropDlg& other) const {
    const auto* const dialog = dynamic_cast<const CPartsDialog*>(&other);
    return dialog && dialog->m_kindName == m_kindName &&
           std::ranges::equal(m_parts, dialog->m_parts, [](auto& a, auto& b) { return a->CanMergeWith(*b); });
}

void CPartsDialog::MergeFrom(PropDlg& other) {
    for (std::size_t index = 0; index < m_parts.size(); ++index) {
        m_parts[index]->MergeFrom(*static_cast<CPartsDialog&>(other).m_parts[index]);
    }
}

void CPartsDialog::InitControls() {
    std::ranges::for_each(m_parts, &CDialogPart::InitControls);
}

void CPartsDialog::UpdateControls() {
    std::ranges::for_each(m_parts, &CDialogPart::UpdateControls);
}

void CPartsDialog::OnUpdate(HintObject& hint) {
    PropDlg::OnUpdate(hint);
    for (const auto& part : m_parts) {
        part->OnUpdate(hint);
    }
}

void CPartsDialog::OnRetire() {
    std::ranges::for_each(m_parts, &CDialogPart::OnRetire);
}

void CPartsDialog::GetContextCommands(std::vector<UINT>& commands) const {
    for (const auto& part : m_parts) {
        part->GetContextCommands(commands);
    }
}

std::unique_ptr<PropDlg> CPartsDialog::CreateTabDialog(PropertyPage page) {
    for (const auto& part : m_parts) {
        if (std::unique_ptr<PropDlg> dialog = part->CreateTabDialog(page)) {
            return dialog;
        }
    }
    return nullptr;
}

bool CPartsDialog::CanAddToLibrary(bool& toMediaPane) const {
    return std::ranges::any_of(m_parts, [&](const auto& part) { return part->CanAddToLibrary(toMediaPane); });
}

void CPartsDialog::AddToLibrary() {
    for (const auto& part : m_parts) {
        if (bool toMediaPane = false; part->CanAddToLibrary(toMediaPane)) {
            return part->AddToLibrary();
        }
    }
}

bool CPartsDialog::RouteCommand(UINT id, int code, void* extra, HandlerInfo* info) {
    return std::ranges::any_of(m_parts, [&](const auto& part) { return part->OnCmdMsg(id, code, extra, info); }) ||
           PropDlg::RouteCommand(id, code, extra, info);
}
