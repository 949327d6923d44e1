#pragma once

// The controls for one crop of a clip. Whoever has them shows a crop, and offers them what the dialog's controls
// report.

#include "app/properties/crop/CropCtrl.h"
#include "ui/rows/ImageButtonDlgCtrl.h"
#include "ui/rows/MappedCtrls.h"
#include "ui/rows/PropSection.h"

namespace OrvanAV {
class CCropParams;
}

class CCropDlgCtrl : public TDlgCtrl<CCropCtrl> {
public:
    CCropDlgCtrl() { SetSizes({50, 150}, {SizeLimits::Unlimited, SizeLimits::Unlimited}); }

private:
    bool CreateWnd(int id, CWnd* parent) override { return Create(parent, static_cast<UINT>(id)); }
};

// The still with its rectangle, and how that fills the frame.
class CropPanel : public CVertContainer {
public:
    CropPanel();

    virtual void Show(const Timeline::CVideoFileSource& clip, OrvanAV::CTPos position,
                      const OrvanAV::CCropParams& crop);
    // Writes what a control has reported. False: that was none of these.
    virtual bool Change(UINT id, int code, const Timeline::CVideoFileSource& clip, OrvanAV::CCropParams& crop) const;

protected:
    CCropDlgCtrl m_picture;
    CCheckBoxDlgCtrl m_stretch;

private:
    CHorzContainer m_fit{Start, 8};
    CImageButtonDlgCtrl m_match;
};

// The same for the Properties pane: lower, with a button to take it back, and with the edges as numbers.
class CropRows : public CropPanel {
public:
    CropRows();

    void Show(const Timeline::CVideoFileSource& clip, OrvanAV::CTPos position,
              const OrvanAV::CCropParams& crop) override;
    bool Change(UINT id, int code, const Timeline::CVideoFileSource& clip, OrvanAV::CCropParams& crop) const override;
    bool IsEdge(UINT id) const { return m_manual.HasCtrlId(id); }

private:
    CImageButtonDlgCtrl m_reset;
    CPropSection m_manual;
    CDoubleLabelSpinEdit m_edges[4];
};
