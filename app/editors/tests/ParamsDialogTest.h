#pragma once

// Checks parameter dialogs, a table of them in one go:
//
//   TEST_F(ParamsDialogTest, Animations) {
//       ExpectDialogs({{"CTextRainDlg", "Animators::CTextRainParams",
//                       "Direction: Down, Density: 50.0%, Roll characters: off, [Randomize]"}, ...});
//   }
//
// Each is made by its name for a key with the default settings, and must show that text. Then every field is changed in
// turn: the key must get other settings, the field must keep its new value, and one undo must bring all back.
//
// For what a dialog does beyond that:
//
//   Open(...).Set("Radius", "0");
//   EXPECT_EQ(Stored<CPageRollParams>().GetRadius(), ...);

#include "app/document/Hints.h"
#include "app/editors/KeyframeNodeDlg.h"
#include "app/editors/tests/DialogUser.h"
#include "app/shell/MainFrame.h"
#include "app/shell/tests/OpenFilm.h"

class ParamsDialogTest : public OpenFilm, private CHintObjectNotify {
protected:
    struct Case {
        const char* dialogClass;
        std::string paramsClass; // behind "OrvanAV::"
        const char* shows;
        std::string view{}; // the label of a combo box that only chooses what is shown
    };

    ParamsDialogTest() : CHintObjectNotify(GetMainFrame()) {}
    ~ParamsDialogTest() override { Close(); }

    DialogUser Open(const char* dialogClass, const std::string& paramsClass) {
        const CString kind = CString::FromUtf8(dialogClass);
        Timeline::GetEnvelopeDialogMap().Register(kind, dialogClass);
        const auto settings = Timeline::CreateParamsEnvelope(("class OrvanAV::" + paramsClass).c_str(), kind);
        if (!settings) {
            throw std::runtime_error("there is no class " + paramsClass);
        }
        return Open(*settings);
    }
    DialogUser Open(const Timeline::CKeyframeEnvelope& settings) {
        Close();
        // A muted effect can hold settings of any class: the engine never sees them.
        auto effect = std::make_unique<Timeline::CVideoEffect2>(nullptr, &settings, settings.GetKindName());
        effect->SetMuted(true);
        m_envelope = &effect->GetEnvelope();
        VideoTrack().GetMediaObject()->GetEffectGroup()->AddEffect(std::move(effect));

        m_dialog = CreateKeyDialog(KeyframeSelection(m_envelope, {0}));
        if (!m_dialog || !m_dialog->Create(GetMainFrame())) {
            throw std::runtime_error("there is no dialog for " + settings.GetKindName().ToUtf8());
        }
        return DialogUser(*m_dialog);
    }

    template<class Params = OrvanAV::CParams>
    const Params& Stored() const {
        return dynamic_cast<const Params&>(*m_envelope->GetKeyParams(0));
    }
    template<class Params, class Change> // (Params&), behind the dialog's back
    void Store(Change change) {
        const Kernel::CPtr<Params> params = static_cast<Params*>(Stored().Clone());
        change(*params);
        m_envelope->SetKeyParams(0, *params);
        m_dialog->Refresh();
    }

    std::string Shown() const {
        std::string text;
        for (const DialogUser::Field& field : GetParamsFields()) {
            text += text.empty() ? "" : ", ";
            text +=
                DialogUser::IsButton(field) ? "[" + field.label + "]" : field.label + ": " + DialogUser::Read(field);
        }
        return text;
    }

    void ExpectDialogs(const std::vector<Case>& cases) {
        for (const Case& one : cases) {
            SCOPED_TRACE(one.dialogClass);
            Open(one.dialogClass, one.paramsClass);
            EXPECT_EQ(Shown(), one.shows);
            for (const DialogUser::Field& field : GetParamsFields()) {
                if (!DialogUser::IsButton(field) && field.label != one.view && field.control->IsWindowEnabled()) {
                    ExpectEditAndUndo(field);
                }
            }
        }
    }

private:
    void OnHint(HintObject& hint) override {
        if (m_dialog) {
            m_dialog->OnUpdate(hint);
        }
    }

    void Close() {
        if (const auto dialog = std::move(m_dialog)) {
            dialog->DestroyWindow();
        }
    }

    // Between the heading's buttons and those of the key.
    std::vector<DialogUser::Field> GetParamsFields() const {
        std::vector<DialogUser::Field> fields = DialogUser(*m_dialog).GetFields();
        fields.erase(std::ranges::find(fields, "Add Keyframe", &DialogUser::Field::label), fields.end());
        std::erase_if(fields, [](const DialogUser::Field& field) { return field.label.empty(); });
        return fields;
    }

    // Values to try until one is taken: a number may stand at either end of its range.
    static std::vector<std::string> GetOtherValues(const DialogUser::Field& field) {
        if (const auto* const combo = dynamic_cast<const CComboBox*>(field.control)) {
            return {combo->GetLBText((combo->GetCurSel() + 1) % combo->GetCount()).ToUtf8()};
        }
        if (dynamic_cast<const CColourRect*>(field.control)) {
            return {"#c04020"};
        }
        const std::string now = DialogUser::Read(field);
        if (dynamic_cast<const CButton*>(field.control)) {
            return {now == "on" ? "off" : "on"};
        }
        return {std::to_string(std::stod(now) + 2), std::to_string(std::stod(now) - 2)};
    }

    void ExpectEditAndUndo(const DialogUser::Field& field) {
        SCOPED_TRACE(field.label);
        const Kernel::CPtr<const OrvanAV::CParams> before = &Stored();
        const std::string allBefore = Shown(), valueBefore = DialogUser::Read(field);
        const int steps = Document().GetCmdStack().UndoSize();
        for (const std::string& value : GetOtherValues(field)) {
            if (DialogUser::Read(field) == valueBefore) {
                DialogUser::Set(field, value);
            }
        }
        EXPECT_NE(DialogUser::Read(field), valueBefore) << "its getter does not answer what its setter was given";
        EXPECT_FALSE(Stored() == *before) << "the film has not changed";
        ASSERT_EQ(Document().GetCmdStack().UndoSize(), steps + 1);
        Document().Undo();
        EXPECT_TRUE(Stored() == *before);
        EXPECT_EQ(Shown(), allBefore);
    }

    Timeline::CKeyframeEnvelope* m_envelope = nullptr;
    std::unique_ptr<KeyframeNodeDlg> m_dialog;
};
