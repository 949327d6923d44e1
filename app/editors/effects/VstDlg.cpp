// The dialog of plug-ins for sound. Nobody knows their parameters before: it opens an instance of its own and asks. One
// with controls of its own is edited in a floating frame; of others, each parameter is a row.

#include "app/editors/ParamsRows.h"
#include "app/editors/effects/VstEditorFrame.h"
#include "engine/audioeffects/vst/VstEffect.h"
#include "ui/controls/UiHelpers.h"

using OrvanAV::CVstInstance;
using OrvanAV::Effects::Audio::CVstParams;

namespace {

enum : UINT { Program = 89, SettingsTitle = 930, OpenSettings = 936, NotInstalled = 41600 };
constexpr Resources::Text Texts[] = {{Program, u"Program"},
                                     {SettingsTitle, u"VST Settings"},
                                     {OpenSettings, u"VST Properties..."},
                                     {NotInstalled, u"This plug-in is not installed."}};
const Resources::Add addTexts(Texts);

constexpr UINT WM_PLUGIN_CHANGED = 0x8100; // posted: during its call the plug-in may still answer the old value

// Many plug-ins write "11.000000".
CString WithoutZeros(CString number) {
    if (number.Find(u'.') >= 0 && number.SpanIncluding(u"-0123456789.") == number) {
        number.TrimRight(u"0");
        number.TrimRight(u".");
    }
    return number;
}

// The text of a value is the plug-in's own, of the value that it has. It cannot be read back.
class PluginText : public TextMapper {
public:
    PluginText(const CVstInstance& plugin, int parameter) : m_plugin(plugin), m_parameter(parameter) {}
    CString ToControl(const double&) const override {
        return WithoutZeros(m_plugin.GetParameterDisplay(m_parameter)) + m_plugin.GetParameterLabel(m_parameter);
    }
    double ToModel(const CString&) const override { return m_plugin.GetParameter(m_parameter); }
    bool IsValue(const CString&) const override { return false; }

private:
    const CVstInstance& m_plugin;
    const int m_parameter;
};

} // namespace

class CVstDlg : public TSimpleParamsDlg<CVstParams> {
    DECLARE_DYNCREATE(CVstDlg)
public:
    CVstDlg();
    ~CVstDlg() override { LeavePlugin(); }
    bool CanMergeWith(const PropDlg& other) const override;

protected:
    DECLARE_MESSAGE_MAP()

private:
    void BeforeInitDialog() override;
    void InitControls() override;
    void SetParams(const OrvanAV::CParams* params) override;
    void OnRetire() override { LeavePlugin(); }

    void AddParameters();
    void AddParameter(int parameter, const CVstInstance::Properties& properties);
    void ApplyState();
    void LeavePlugin();
    LRESULT OnPluginChanged(WPARAM, LPARAM);

    // Changes the plug-in, whose state then goes into the set.
    template<class Change>
    void ChangePlugin(CVstParams& params, Change change) {
        m_isApplying = true;
        change(*m_plugin);
        params.SetState(m_plugin->GetState());
        m_isApplying = false;
    }

    Kernel::CPtr<CVstInstance> m_plugin; // null: it is not installed
    VstEditorFrame m_frame;
    bool m_isApplying = false; // what the plug-in reports is our own doing
    bool m_isPosted = false;
    TLabelledCtrl<CComboDlgCtrl> m_program{Program};
    CButtonDlgCtrl m_open{OpenSettings};
    CLabelDlgCtrl m_missing{NotInstalled, false, SizeLimits::Unlimited};
    std::vector<std::unique_ptr<CArrangeItems>> m_rows;
};

IMPLEMENT_DYNCREATE(CVstDlg, CSimpleParamsDialog)

BEGIN_MESSAGE_MAP(CVstDlg, CSimpleParamsDialog)
ON_MESSAGE(WM_PLUGIN_CHANGED, OnPluginChanged)
END_MESSAGE_MAP()

CVstDlg::CVstDlg() : TSimpleParamsDlg(NoHelp) {
    m_program.SetHidden(true);
    m_open.SetHidden(true);
    m_missing.SetHidden(true);
    AddParamsItem(m_missing);
    Custom(
        m_program, [this](const P&) { m_program->SetCurSel(m_plugin ? m_plugin->GetProgram() : -1); },
        [this](P& params) {
            ChangePlugin(params, [this](CVstInstance& plugin) { plugin.SetProgram(m_program->GetCurSel()); });
        });
    Custom(
        m_open, [](const P&) {},
        [this](P& params) {
            m_frame.Open(*m_plugin, params.GetInfo().name + u" - " + LoadResourceString(SettingsTitle),
                         GetTopLevelParent());
            return false;
        });
}

// The rows are those of one plug-in.
bool CVstDlg::CanMergeWith(const PropDlg& other) const {
    const auto* const dialog = dynamic_cast<const CVstDlg*>(&other);
    return dialog && GetEdited() && dialog->GetEdited() &&
           GetEdited()->GetInfo().id == dialog->GetEdited()->GetInfo().id;
}

// --- The plug-in -----------------------------------------------------------------------------------------------------
void CVstDlg::BeforeInitDialog() {
    if (!GetEdited()) {
        return;
    }
    m_plugin = OrvanAV::CVstCatalogue::Instance().Open(GetEdited()->GetInfo().id);
    m_missing.SetHidden(m_plugin != nullptr);
    if (!m_plugin) {
        return;
    }
    constexpr int UsualRate = 48'000; // it plays nothing here
    m_plugin->SetSampleRate(UsualRate);
    m_plugin->onAutomated = [this](int parameter) {
        if (!m_isApplying && !std::exchange(m_isPosted, true)) {
            PostMessage(WM_PLUGIN_CHANGED, static_cast<WPARAM>(parameter));
        }
    };
    ApplyState();
    m_program.SetHidden(m_plugin->GetProgramCount() < 2);
    if (VstEditorFrame::CanShow(*m_plugin)) {
        m_open.SetHidden(false);
    } else {
        AddParameters();
    }
}

void CVstDlg::InitControls() {
    for (int program = 0; m_plugin && program < m_plugin->GetProgramCount(); ++program) {
        const CString name = m_plugin->GetProgramName(program);
        m_program->AddString(name.IsEmpty() ? FormatText(u"%d", program + 1) : name);
    }
    TSimpleParamsDlg::InitControls();
}

void CVstDlg::SetParams(const OrvanAV::CParams* params) {
    TSimpleParamsDlg::SetParams(params);
    ApplyState();
}

void CVstDlg::ApplyState() {
    if (m_plugin && GetEdited() && GetEdited()->GetState()) {
        m_isApplying = true;
        m_plugin->SetState(*GetEdited()->GetState());
        m_isApplying = false;
    }
}

void CVstDlg::LeavePlugin() {
    m_frame.Close();
    if (m_plugin) {
        m_plugin->onAutomated = nullptr;
    }
}

LRESULT CVstDlg::OnPluginChanged(WPARAM parameter, LPARAM) {
    m_isPosted = false;
    if (m_plugin && GetEdited()) {
        GetEdited()->SetState(m_plugin->GetState());
        constexpr UINT FirstKnob = 1000; // behind the rows of the dialog
        ParamsChanged(FirstKnob + static_cast<UINT>(parameter));
    }
    return 0;
}

// --- Its parameters --------------------------------------------------------------------------------------------------
// In the plug-in's own order. Where two parameters want one place, the second goes to the end.
void CVstDlg::AddParameters() {
    const int count = m_plugin->GetParameterCount();
    std::vector<int> order(static_cast<std::size_t>(count), -1);
    std::vector<CVstInstance::Properties> properties(order.size(), {false, 0, -1});
    for (int i = 0; i < count; ++i) {
        auto& own = properties[static_cast<std::size_t>(i)];
        const int place = m_plugin->GetParameterProperties(i, own) ? own.displayIndex : i;
        if (place >= 0 && place < count && order[static_cast<std::size_t>(place)] < 0) {
            order[static_cast<std::size_t>(place)] = i;
        } else {
            order.push_back(i);
        }
    }
    for (const int parameter : order) {
        if (parameter >= 0) {
            AddParameter(parameter, properties[static_cast<std::size_t>(parameter)]);
        }
    }
}

void CVstDlg::AddParameter(int parameter, const CVstInstance::Properties& properties) {
    const CString name = m_plugin->GetParameterName(parameter);
    const auto set = [this, parameter](P& params, double value) {
        ChangePlugin(params, [&](CVstInstance& plugin) { plugin.SetParameter(parameter, static_cast<float>(value)); });
    };
    if (properties.isSwitch) {
        auto box = std::make_unique<TLabelledCtrl<CCheckBoxDlgCtrl>>();
        box->SetLabel(name);
        Custom(
            *box, [this, parameter, &row = *box](const P&) { row->SetCheck(m_plugin->GetParameter(parameter) != 0); },
            [set, &row = *box](P& params) { set(params, row->IsChecked()); });
        m_rows.push_back(std::move(box));
        return;
    }
    const double step = properties.step > 0 && properties.step <= 1 ? properties.step : 0.01;
    auto slider = std::make_unique<CDoubleLabelSliderEdit>();
    slider->SetLabel(name);
    slider->SetRange({0, 1, 1, step, u""}, std::make_unique<PluginText>(*m_plugin, parameter));
    Slider(
        *slider, [this, parameter](const P&) { return double{m_plugin->GetParameter(parameter)}; }, set);
    m_rows.push_back(std::move(slider));
}
