#pragma once

// What the pages of the export wizard show of a template.

#include "engine/exporting/ExportTemplate.h"
#include "platform/windows/Controls.h"

ULONGLONG GetEstimatedSize(OrvanAV::CTDur duration, int bitRate);       // bytes; 0 when the rate is unknown
CString GetEstimatedSizeUIString(OrvanAV::CTDur duration, int bitRate); // empty then
CString FormatFileSize(ULONGLONG bytes);

// How well a film is rendered: from 0, a draft, to 4.
class CManufactureQualityCombo : public CComboBox {
public:
    void Populate();
    int GetQuality() const;
    void SetQuality(int quality);
};

// Takes over a label.
class ExportSummaryWnd : public CStatic {
public:
    void SetSummary(const CString& name, const OrvanAV::ExportSummary& summary, OrvanAV::CTDur duration);

private:
    struct Row {
        UINT label; // a text, or 0
        CString value;
    };

    void OnPaint();
    DECLARE_MESSAGE_MAP()

    CString m_name;
    CString m_refusal;
    std::vector<Row> m_rows;
};
