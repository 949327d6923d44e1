// The dialogs of one key of an envelope of numbers.

#include "app/editors/KeyframeNodeDlg.h"
#include "app/edits/KeyframeCmds.h"
#include "ui/controls/EnvMapper.h"

using Timeline::CDoubleEnvelope;

namespace {

constexpr UINT SliderId = 400, EditId = 401;
constexpr NumberRange Fraction{.scale = 100, .step = 0.5, .format = u"%.1lf%%"};

class CNodeDialog : public KeyframeNodeDlg {
protected:
    CNodeDialog(int helpTopic, UINT label, const NumberRange& range, std::unique_ptr<TextMapper> text = nullptr)
        : KeyframeNodeDlg(helpTopic), m_value(label) {
        m_value.SetRange(range, std::move(text));
        m_value.SetFixedIds(SliderId, EditId);
        AddParamsItem(m_value);
    }

    virtual double ToShown(double value, const EnvMapper&) const { return value; }
    virtual double FromShown(double shown, const EnvMapper&) const { return shown; }

private:
    const CDoubleEnvelope* GetNumbers() const {
        return GetKeySelection() ? dynamic_cast<const CDoubleEnvelope*>(GetKeySelection()->GetEnvelope()) : nullptr;
    }

    void UpdateControls() override {
        KeyframeNodeDlg::UpdateControls();
        if (const CDoubleEnvelope* const numbers = GetNumbers()) {
            const double value = numbers->GetFunction().GetKey(GetKeySelection()->GetAt(0)).value;
            m_value.SetValue(ToShown(value, numbers->GetMapper()));
        }
    }

    void OnValue() {
        if (const CDoubleEnvelope* const numbers = GetNumbers()) {
            const IndexSelection& keys = *GetKeySelection();
            auto* const move = new MoveNodeCmd(NodeSelection(keys.GetEnvelope(), keys.GetAll()));
            move->SetValue(FromShown(m_value.GetValue(), numbers->GetMapper()));
            ExecuteCmd(move);
        }
    }
    DECLARE_MESSAGE_MAP()

    CDoubleLabelSliderEdit m_value;
};

BEGIN_MESSAGE_MAP(CNodeDialog, KeyframeNodeDlg)
ON_CONTROL(CN_SLIDER_MOVED, SliderId, OnValue)
ON_CONTROL(CN_VALUE_CHANGED, EditId, OnValue)
END_MESSAGE_MAP()

class COpacityNodeDialog : public CNodeDialog {
    DECLARE_DYNCREATE(COpacityNodeDialog)
    COpacityNodeDialog() : CNodeDialog(44, EditorText::Opacity, Fraction) {}
};
IMPLEMENT_DYNCREATE(COpacityNodeDialog, KeyframeNodeDlg)

class CMixNodeDialog : public CNodeDialog {
    DECLARE_DYNCREATE(CMixNodeDialog)
    CMixNodeDialog() : CNodeDialog(NoHelp, EditorText::Mix, Fraction) {}
};
IMPLEMENT_DYNCREATE(CMixNodeDialog, KeyframeNodeDlg)

class CGainNodeDialog : public CNodeDialog {
    DECLARE_DYNCREATE(CGainNodeDialog)
    explicit CGainNodeDialog(double loudest = VolumeEnvMapper().FromNormal(1))
        : CNodeDialog(45, EditorText::Gain, {.low = -1, .high = loudest, .step = (loudest + 1) / 100},
                      std::make_unique<CGainMapper>(loudest)) {}
};
IMPLEMENT_DYNCREATE(CGainNodeDialog, KeyframeNodeDlg)

class CPanNodeDialog : public CNodeDialog {
    DECLARE_DYNCREATE(CPanNodeDialog)
    CPanNodeDialog() : CNodeDialog(46, EditorText::Pan, {.low = -100, .scale = 100}, std::make_unique<CPanMapper>()) {}
};
IMPLEMENT_DYNCREATE(CPanNodeDialog, KeyframeNodeDlg)

// -1 is muted and 0 is not, also for pictures, whose envelope keeps 0 and 1.
class CMuteNodeDialog : public CNodeDialog {
    DECLARE_DYNCREATE(CMuteNodeDialog)
    CMuteNodeDialog()
        : CNodeDialog(NoHelp, EditorText::Muted, {.low = -1, .high = 0}, std::make_unique<CDoubleMapper>()) {}

    double ToShown(double value, const EnvMapper& states) const override { return states.ToNormal(value) - 1; }
    double FromShown(double shown, const EnvMapper& states) const override { return states.FromNormal(shown + 1); }
};
IMPLEMENT_DYNCREATE(CMuteNodeDialog, KeyframeNodeDlg)

} // namespace
