#pragma once

#include "engine/video/Command.h"

namespace OrvanAV::Cmd {

// Hands one result to several readers, who then find it shared.
class CDuplicateCmd : public CCmd {
    DECLARE_DYNCREATE(CDuplicateCmd)
public:
    explicit CDuplicateCmd(int outputCount = 2) : CCmd(1, outputCount) {}
    void AddOutput() { AddPin(std::make_unique<CPin>(CPin::Output, this)); }

    void Serialize(CArchive& archive) override;
    CString GetName() const override { return u"Duplicate"; }
    // Asks upstream only once, however many readers ask: behind a row of duplicates these would be too many.
    std::unique_ptr<CConfig> GetPreConfig(const CPin& output) override;

protected:
    CmdResult Execute() override;

private:
    bool m_hasAsked = false;
};

} // namespace OrvanAV::Cmd
