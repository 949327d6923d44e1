#pragma once

// The properties of one marker: name, place, and whether a chapter of a disc begins there.

#include "app/properties/PropDlg.h"
#include "ui/rows/MappedCtrls.h"

namespace Timeline {
class CMarker;
}

class MarkerDlg : public PropDlg {
    DECLARE_DYNAMIC(MarkerDlg)
public:
    MarkerDlg();
    void SetMarker(Timeline::CMarker& marker) { m_marker = &marker; }
    void MergeFrom(PropDlg& other) override { m_marker = static_cast<MarkerDlg&>(other).m_marker; }

private:
    bool ShowsName() const override { return true; }
    void UpdateControls() override;
    void OnName();
    void OnPosition();
    void OnChapter();

    Timeline::CMarker* m_marker = nullptr;
    CTimeLabelSpinEdit m_position;
    CCheckBoxDlgCtrl m_chapter;
    CVertContainer m_chapterOptions;
    CLabelDlgCtrl m_endAction;
    CRadioDlgCtrl m_nextChapter;
    CRadioDlgCtrl m_titleMenu;

    DECLARE_MESSAGE_MAP()
};
