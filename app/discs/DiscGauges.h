#pragma once

// How full the disc gets, and how good the film looks on it. They take over labels.

#include "platform/windows/Controls.h"

class DiscGauge : public CStatic {
protected:
    virtual void Draw(CDC& dc, const CRect& client) const = 0;
    virtual CString GetTip() const = 0;
    static void Fill(CDC& dc, const CRect& client, int from, int to, COLORREF colour);

private:
    void OnPaint();
    void OnMouseMove(UINT keys, CPoint point);
    void OnMouseLeave();
    DECLARE_MESSAGE_MAP()
};

// The disc ends at a mark; green is safe, yellow close to it.
class CSpaceGauge : public DiscGauge {
public:
    void SetSizes(ULONGLONG used, ULONGLONG capacity);

private:
    void Draw(CDC& dc, const CRect& client) const override;
    CString GetTip() const override;

    double m_used = 0; // of the disc
};

class CQualityGauge : public DiscGauge {
public:
    void SetBitRate(double rate);

private:
    void Draw(CDC& dc, const CRect& client) const override;
    CString GetTip() const override;

    double m_bitRate = 0;
};
