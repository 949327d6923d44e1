#pragma once

// The parameter dialog of an effect or an animation, among the controls of another dialog. It edits the first key.

#include "app/properties/PropDlg.h"

class KeyframeNodeDlg;
namespace Timeline {
class CKeyframeEnvelope;
}

class EmbeddedParams : public CPropDlgDlgCtrl {
public:
    explicit EmbeddedParams(bool withHeading = false);
    ~EmbeddedParams() override;

    // At every refresh. As long as the envelope is the same, so is the dialog, with its focus and a slider that is
    // being dragged. Null shows nothing.
    void Show(Timeline::CKeyframeEnvelope* envelope, CWnd& parent);

private:
    const bool m_withHeading;
    const Timeline::CKeyframeEnvelope* m_envelope = nullptr; // only compared
    std::unique_ptr<KeyframeNodeDlg> m_shown;
};
