#pragma once

// The "Properties" page of tracks, groups, clips and drawn objects: sections, filled by its parts.

#include "app/properties/DialogPart.h"
#include "app/properties/PropDlg.h"
#include "ui/rows/PropSection.h"

class CPartsDialog : public PropDlg {
    DECLARE_DYNAMIC(CPartsDialog)
public:
    explicit CPartsDialog(const CString& kindName);

    void AddPart(std::unique_ptr<CDialogPart> part); // before there is a window
    CPropSection& GetSection(PartSection section) { return m_sections[section]; }

    bool CanMergeWith(const PropDlg& other) const override;
    void MergeFrom(PropDlg& other) override;
    void OnUpdate(HintObject& hint) override;
    void GetContextCommands(std::vector<UINT>& commands) const override;
    std::unique_ptr<PropDlg> CreateTabDialog(PropertyPage page) override;

private:
    void InitControls() override;
    void UpdateControls() override;
    void OnRetire() override;
    bool ShowsName() const override { return true; }
    bool CanAddToLibrary(bool& toMediaPane) const override;
    void AddToLibrary() override;
    bool RouteCommand(UINT id, int code, void* extra, HandlerInfo* info) override;

    CString m_kindName;
    CPropSection m_sections[SectionCount];
    std::vector<std::unique_ptr<CDialogPart>> m_parts;
};
