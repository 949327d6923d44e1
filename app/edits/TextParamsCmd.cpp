#include "app/edits/TextParamsCmd.h"

#include "app/edits/Texts.h"
#include "ui/program/Program.h"

using OrvanAV::Sources::CTextParams;

CString TextParamsCmd::GetDescription(int) const {
    return LoadResourceString(Text_KeyProperties);
}

Timeline::CKeyframeEnvelope& TextParamsCmd::GetTexts() const {
    return dynamic_cast<Timeline::CKeyframeEnvelope&>(GetEnvelope());
}

const CTextParams* TextParamsCmd::GetText(int key) const {
    return dynamic_cast<const CTextParams*>(GetTexts().GetKeyParams(key));
}

bool TextParamsCmd::IsNoOp() const {
    return std::ranges::all_of(m_indices, [&](int key) { return !GetText(key) || GetText(key)->GetData() == m_data; });
}

void TextParamsCmd::Change() {
    for (const int key : m_indices) {
        if (GetText(key)) {
            const Kernel::CPtr<CTextParams> changed = GetText(key)->Clone();
            changed->SetData(m_data);
            GetTexts().SetKeyParams(key, *changed);
        }
    }
}
