#include "app/editors/SimpleParamsDialog.h"

#include "ui/rows/SwatchCtrls.h"

using OrvanAV::CParams;

namespace {

std::vector<UINT> GetTexts(const ChoiceItems& items) {
    std::vector<UINT> texts;
    for (const ChoiceItem& item : items) {
        texts.push_back(item.text);
    }
    return texts;
}

std::vector<int> GetValues(const ChoiceItems& items) {
    std::vector<int> values;
    for (const ChoiceItem& item : items) {
        values.push_back(item.value.value_or(static_cast<int>(values.size())));
    }
    return values;
}

bool IsChange(int code) {
    return code == BN_CLICKED || (code >= CN_VALUE_CHANGED && code <= CN_LIST_CHOSEN);
}

} // namespace

IMPLEMENT_DYNAMIC(CSimpleParamsDialog, CParamsDialog)

// --- The kinds of rows -----------------------------------------------------------------------------------------------
template<class Item, class... Arguments>
Item& CSimpleParamsDialog::Make(Arguments&&... arguments) {
    return static_cast<Item&>(*m_items.emplace_back(std::make_unique<Item>(std::forward<Arguments>(arguments)...)));
}

void CSimpleParamsDialog::Section(UINT title, const CString& settingsKey) {
    m_section = &Make<CPropSection>(title, settingsKey, true);
    AddParamsItem(*m_section);
}

ParamsRow& CSimpleParamsDialog::AddCustom(CArrangeItems& controls, decltype(ParamsRow::show) show,
                                          decltype(ParamsRow::change) change) {
    if (m_section) {
        m_section->AddItem(controls);
    } else {
        AddParamsItem(controls);
    }
    return m_rows.emplace_back(ParamsRow{controls, std::move(show), std::move(change)});
}

ParamsRow& CSimpleParamsDialog::AddSlider(UINT label, const NumberRange& range, const Accessors& value) {
    return AddSlider(Make<CDoubleLabelSliderEdit>(label, range), value);
}

ParamsRow& CSimpleParamsDialog::AddSlider(CDoubleLabelSliderEdit& slider, const Accessors& value) {
    return AddCustom(
        slider, [&slider, value](const CParams& params) { slider.SetValue(value.get(params)); },
        [&slider, value](CParams& params) { return value.set(params, slider.GetValue()), true; });
}

ParamsRow& CSimpleParamsDialog::AddChoice(UINT label, const ChoiceItems& items, const Accessors& value) {
    auto& combo = Make<TLabelledCtrl<CComboDlgCtrl>>(label, GetTexts(items));
    const std::vector<int> values = GetValues(items);
    const auto show = [&combo, values, value](const CParams& params) {
        const auto found = std::ranges::find(values, static_cast<int>(value.get(params)));
        combo->SetCurSel(found == values.end() ? -1 : static_cast<int>(found - values.begin()));
    };
    const auto change = [&combo, values, value](CParams& params) {
        const int item = combo->GetCurSel();
        if (item >= 0) {
            value.set(params, values[static_cast<std::size_t>(item)]);
        }
        return item >= 0;
    };
    return AddCustom(combo, show, change);
}

const int& CSimpleParamsDialog::View(UINT label, const ChoiceItems& items) {
    int& shown = m_views.emplace_back(GetValues(items).front());
    ParamsRow& row = AddChoice(label, items,
                               {[&shown](const CParams&) { return shown; },
                                [&shown](CParams&, double chosen) { shown = static_cast<int>(chosen); }});
    row.change = [choose = row.change](CParams& params) { return choose(params), false; };
    return shown;
}

ParamsRow& CSimpleParamsDialog::AddCheck(UINT label, const Accessors& value) {
    auto& box = Make<CCheckBoxDlgCtrl>(label);
    return AddCustom(
        box, [&box, value](const CParams& params) { box.SetCheck(value.get(params) != 0); },
        [&box, value](CParams& params) { return value.set(params, box.IsChecked()), true; });
}

ParamsRow& CSimpleParamsDialog::AddColour(UINT label, const Accessors& value) {
    auto& swatch = Make<TLabelledCtrl<CColourRectDlgCtrl>>(label);
    return AddCustom(
        swatch, [&swatch, value](const CParams& params) { swatch->SetColour(NumberAs<COLORREF>(value.get(params))); },
        [&swatch, value](CParams& params) { return value.set(params, swatch->GetColour()), true; });
}

ParamsRow& CSimpleParamsDialog::AddButton(UINT label, decltype(ParamsRow::change) change) {
    return AddCustom(
        Make<CButtonDlgCtrl>(label), [](const CParams&) {}, std::move(change));
}

// --- Between the rows and the set ------------------------------------------------------------------------------------
void CSimpleParamsDialog::UpdateControls() {
    CParamsDialog::UpdateControls();
    if (const CParams* const params = GetParams()) {
        for (const ParamsRow& row : m_rows) {
            row.show(*params);
            if (row.isEnabled) {
                row.controls.EnableControls(row.isEnabled(*params));
            }
        }
    }
}

bool CSimpleParamsDialog::RouteCommand(UINT id, int code, void* extra, HandlerInfo* info) {
    const auto row = std::ranges::find_if(m_rows, [id](const ParamsRow& one) { return one.controls.HasCtrlId(id); });
    if (row == m_rows.end() || !IsChange(code) || info) {
        return CParamsDialog::RouteCommand(id, code, extra, info);
    }
    const Kernel::CPtr<CParams> params = GetParams(); // a row may run a dialog of its own meanwhile
    if (params && row->change(*params)) {
        ParamsChanged(static_cast<UINT>(row - m_rows.begin()) + 1);
    } else {
        Refresh();
    }
    return true;
}
