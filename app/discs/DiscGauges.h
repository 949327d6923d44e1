#pragma once

// What the pages for discs show of the disc. They take over labels.

#include "platform/drawing/Bitmap.h"
#include "platform/windows/Controls.h"

class DiscGauge : public CStatic {
protected:
    virtual void Draw(CDC& dc, const CRect& client) const = 0;
    virtual CString GetTip() const { return {}; }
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

// The first page of the disc's menu; nothing while there is none.
class CMenuPreview : public DiscGauge {
public:
    void SetPicture(const Kernel::CPtr<OrvanGDI::CBitmap>& picture, bool isWide);

private:
    void Draw(CDC& dc, const CRect& client) const override;

    Kernel::CPtr<OrvanGDI::CBitmap> m_picture;
    bool m_isWide = false;
};
