#pragma once

// A parameter dialog that is a list of rows. Dialogs derive from TSimpleParamsDlg (ParamsRows.h), which knows the class
// of their set; here every value is a double, so that all this is compiled once.

#include "app/editors/ParamsDialog.h"

#include <deque>
#include <functional>

// An item of a combo box, and its value: by default its place in the list.
struct ChoiceItem {
    constexpr ChoiceItem(UINT textId) : text(textId) {}
    template<class Value>
    constexpr ChoiceItem(UINT textId, Value itsValue) : text(textId), value(static_cast<int>(itsValue)) {}

    UINT text;
    std::optional<int> value;
};
using ChoiceItems = std::vector<ChoiceItem>;

struct ParamsRow {
    CArrangeItems& controls;
    std::function<void(const OrvanAV::CParams&)> show;
    std::function<bool(OrvanAV::CParams&)> change; // false: the set is as it was
    std::function<bool(const OrvanAV::CParams&)> isEnabled{};
};

class CSimpleParamsDialog : public CParamsDialog {
    DECLARE_DYNAMIC(CSimpleParamsDialog)
protected:
    using CParamsDialog::CParamsDialog;

    // The rows that follow stand under this heading, which is collapsed until the user opens it.
    void Section(UINT title, const CString& settingsKey);
    // A combo box that only chooses what the other rows show. The answer follows it for as long as the dialog lives.
    const int& View(UINT label, const ChoiceItems& items);

    struct Accessors {
        std::function<double(const OrvanAV::CParams&)> get;
        std::function<void(OrvanAV::CParams&, double)> set;
    };
    ParamsRow& AddSlider(UINT label, const NumberRange& range, const Accessors& value);
    ParamsRow& AddSlider(CDoubleLabelSliderEdit& slider, const Accessors& value);
    ParamsRow& AddChoice(UINT label, const ChoiceItems& items, const Accessors& value);
    ParamsRow& AddCheck(UINT label, const Accessors& value);
    ParamsRow& AddColour(UINT label, const Accessors& value);
    ParamsRow& AddButton(UINT label, decltype(ParamsRow::change) change);
    ParamsRow& AddCustom(CArrangeItems& controls, decltype(ParamsRow::show) show, decltype(ParamsRow::change) change);

    void UpdateControls() override;
    bool RouteCommand(UINT id, int code, void* extra, HandlerInfo* info) override;

private:
    template<class Item, class... Arguments>
    Item& Make(Arguments&&... arguments);

    std::vector<std::unique_ptr<CArrangeItems>> m_items;
    std::deque<ParamsRow> m_rows;
    std::deque<int> m_views;
    CPropSection* m_section = nullptr; // that takes new rows
};
