#pragma once

// Lets the user pick one of the film's markers, by their time.

#include "app/document/Markers.h"
#include "platform/windows/Dialog.h"
#include "platform/windows/ListCtrl.h"

class CMarkersDlg : public CDialog {
public:
    explicit CMarkersDlg(const Timeline::CMarkers& markers);

    const Timeline::CMarker* GetMarker() const { return m_marker; } // after OK; null: none was selected

    bool OnInitDialog() override;
    void OnOK() override;
    void DoDataExchange(CDataExchange* exchange) override;

protected:
    void OnDoubleClick(NMHDR*, LRESULT*) { OnOK(); }
    DECLARE_MESSAGE_MAP()

private:
    Timeline::MarkerSet m_markers;
    CListCtrl m_list;
    const Timeline::CMarker* m_marker = nullptr;
};
