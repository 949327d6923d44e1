#pragma once

// The settings of one layer effect, which it changes in place.

#include "platform/raster/LayerEffects.h"
#include "platform/windows/Dialog.h"
#include "ui/rows/MappedCtrls.h"

class LayerEffectPage : public CDialog {
public:
    LayerEffectPage(CLayerEffect& effect, std::function<void()> onChanged);
    ~LayerEffectPage() override;

    void Create(CWnd& dialog, UINT id); // in the place of the window with this id
    void Commit();                      // what the user has changed, also what is still being typed

private:
    bool OnCmdMsg(UINT id, int code, void* extra, HandlerInfo* info) override;
    bool PreTranslateMessage(MSG*) override { return false; } // Tab, Enter and Escape are the dialog's

    void AddBevel(CBevelEmbossEffect& bevel);
    void AddMirror(CPhongBevelEffect& bevel);
    void AddGradient(CColourFillEffect& fill);
    void Show();

    template<class Control, class Get, class Set>
    void Add(Control* control, Get get, Set set);
    template<class Control, class Owner, class Value, class Base>
    void Add(Control* control, Owner& owner, Value (Base::*get)() const, void (Base::*set)(Value));

    struct Row {
        std::unique_ptr<CArrangeItems> control;
        std::function<void()> show;
        std::function<bool()> commit;                 // true when that has changed something
        std::function<bool(UINT id)> press = nullptr; // the same, for buttons
    };
    std::vector<Row> m_rows;
    CVertContainer m_root;
    const std::function<void()> m_onChanged;
};
