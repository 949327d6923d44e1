#include "app/editors/EmbeddedParams.h"

#include "app/document/Selections.h"
#include "app/editors/KeyframeNodeDlg.h"

EmbeddedParams::EmbeddedParams(bool withHeading) : m_withHeading(withHeading) {}
EmbeddedParams::~EmbeddedParams() = default;

void EmbeddedParams::Show(Timeline::CKeyframeEnvelope* envelope, CWnd& parent) {
    if (std::exchange(m_envelope, envelope) == envelope) {
        if (m_shown) {
            m_shown->Refresh();
        }
        return;
    }
    SetDlg(nullptr);
    PropDlg::Retire(std::move(m_shown));
    if (auto dialog = envelope ? CreateKeyDialog(KeyframeSelection(envelope, {0})) : nullptr;
        dialog && dialog->HasParamsItems()) {
        m_shown = std::move(dialog);
        m_shown->ShowOnlyParams(m_withHeading);
        m_shown->Create(&parent);
        m_shown->ShowWindow(SW_HIDE); // until it has its place
        SetDlg(m_shown.get());
    }
    RecalcPropertiesLayout();
}
