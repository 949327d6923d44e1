#pragma once

// A dialog for a class of parameter sets is the list of its rows. Each names a getter and a setter:
//
//   PARAMS_DIALOG(CTextZoomFadeDlg, CTextZoomFadeParams, NoHelp) {
//       Choice(Label::Unit, {Label::Character, Label::Word, Label::Line, Label::All}, &P::GetUnit, &P::SetUnit);
//       Slider(Label::Scale, {10, 1000, 100, 1, PercentFormat}, &P::GetScale, &P::SetScale);
//       Check(Label::RandomOrder, &P::IsRandom, &P::SetRandom);
//       Button(Label::Randomize, &P::Randomize).EnableIf(&P::IsRandom);
//   }
//
// Where a row is more than one accessor, lambdas take their place: (const P&) -> value, and (P&, value). The value may
// be any number, a bool or an enum. Only the row that the user has changed is written, so the others keep all their
// digits, and of two bounds the one that was moved wins.

#include "app/editors/SimpleParamsDialog.h"
#include "ui/rows/Labels.h"

inline constexpr const char16_t* WholeFormat = u"%.0lf";
inline constexpr const char16_t* DecimalFormat = u"%.1lf";
inline constexpr const char16_t* PercentFormat = u"%.1lf%%";

inline constexpr NumberRange FractionAsPercent{0, 100, 100, 0.5, PercentFormat};
inline constexpr NumberRange RadiansAsDegrees{0, 360, Degrees, 1, DecimalFormat};

template<class Params>
class TSimpleParamsDlg : public CSimpleParamsDialog {
protected:
    using P = Params;
    using CSimpleParamsDialog::CSimpleParamsDialog;

    // The dialog's own copy of the settings of its key; null while it has none. After changing it: ParamsChanged().
    P* GetEdited() const { return static_cast<P*>(GetParams()); }

    struct Row {
        template<class Condition> // (const P&) -> bool
        Row EnableIf(Condition condition) const {
            row.isEnabled = Reading<bool>(condition);
            return *this;
        }
        ParamsRow& row;
    };

    template<class Get, class Set>
    Row Slider(UINT label, const NumberRange& range, Get get, Set set) {
        return {AddSlider(label, range, Bind(get, set))};
    }
    // A slider that the dialog has set up itself, with mappers of its own.
    template<class Get, class Set>
    Row Slider(CDoubleLabelSliderEdit& slider, Get get, Set set) {
        return {AddSlider(slider, Bind(get, set))};
    }
    template<class Get, class Set>
    Row Choice(UINT label, ChoiceItems items, Get get, Set set) {
        return {AddChoice(label, items, Bind(get, set))};
    }
    template<class Get, class Set>
    Row Check(UINT label, Get get, Set set) {
        return {AddCheck(label, Bind(get, set))};
    }
    template<class Get, class Set> // of a COLORREF
    Row Colour(UINT label, Get get, Set set) {
        return {AddColour(label, Bind(get, set))};
    }
    template<class Change> // (P&); one that asks the user answers false when nothing was changed
    Row Button(UINT label, Change change) {
        return {AddButton(label, Writing(change))};
    }
    // Controls of any other kind, which are members of the dialog. `change` is called when one of them sends a click or
    // a ControlNotification.
    template<class Show, class Change> // (const P&), and as for Button
    Row Custom(CArrangeItems& controls, Show show, Change change) {
        return {AddCustom(controls, Reading<void>(show), Writing(change))};
    }

private:
    bool CanEdit(const OrvanAV::CParams& params) const override { return dynamic_cast<const P*>(&params) != nullptr; }

    template<class Result, class Read>
    static auto Reading(Read read) {
        return [read](const OrvanAV::CParams& params) {
            return static_cast<Result>(std::invoke(read, static_cast<const P&>(params)));
        };
    }
    template<class Change>
    static auto Writing(Change change) {
        return [change](OrvanAV::CParams& params) {
            if constexpr (std::is_void_v<std::invoke_result_t<Change, P&>>) {
                std::invoke(change, static_cast<P&>(params));
                return true;
            } else {
                return std::invoke(change, static_cast<P&>(params));
            }
        };
    }
    template<class Get, class Set>
    static Accessors Bind(Get get, Set set) {
        using Value = std::remove_cvref_t<std::invoke_result_t<Get, const P&>>;
        using Number = std::conditional_t<std::is_enum_v<Value>, int, Value>;
        return {Reading<double>(get), [set](OrvanAV::CParams& params, double number) {
                    std::invoke(set, static_cast<P&>(params), static_cast<Value>(NumberAs<Number>(number)));
                }};
    }
};

// Defines a dialog that is found by its name, and begins its constructor. One that needs members is written out:
// a class with DECLARE_DYNCREATE, and IMPLEMENT_DYNCREATE(Class, CSimpleParamsDialog).
#define PARAMS_DIALOG(Class, Params, helpTopic) PARAMS_DIALOG_ON(Class, TSimpleParamsDlg<Params>, helpTopic)

// The same over a base of one's own, which has rows that several dialogs share.
#define PARAMS_DIALOG_ON(Class, Base, helpTopic)                                                                       \
    class Class : public Base {                                                                                        \
        DECLARE_DYNCREATE(Class)                                                                                       \
        Class();                                                                                                       \
    };                                                                                                                 \
    IMPLEMENT_DYNCREATE(Class, CSimpleParamsDialog)                                                                    \
    Class::Class() : Base(helpTopic)
