#pragma once

#include "app/edits/KeyframeCmds.h"
#include "engine/effects/TextParams.h"

// Gives the texts of all keys the same alignment and scrolling. Their letters stay.
class TextParamsCmd : public KeyframeSelectionCmd {
public:
    using Data = OrvanAV::Sources::CTextParams::CData;

    TextParamsCmd(const KeyframeSelection& keys, const Data& data) : KeyframeSelectionCmd(keys), m_data(data) {}
    CString GetDescription(int lengthLimit) const override;
    bool IsNoOp() const override;

protected:
    void Change() override;

private:
    Timeline::CKeyframeEnvelope& GetTexts() const;
    const OrvanAV::Sources::CTextParams* GetText(int key) const; // null when the key holds none

    const Data m_data;
};
