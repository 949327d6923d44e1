#include "ui/fills/FillSwatch.h"

#include "platform/uikit/MenuMgr.h"
#include "platform/windows/DC.h"
#include "platform/windows/Input.h"
#include "ui/fills/FillResources.h"
#include "ui/program/Ids.h"
#include "ui/program/Program.h"

using namespace OrvanGDI;

// --- FillSwatchCell --------------------------------------------------------------------------------------------------
void FillSwatchCell::Paint(CDC& dc, const CRect& content) const {
    if (m_fill->IsNone()) {
        const CPoint middle = content.CenterPoint();
        const CRect upper(middle.x, content.top, content.right, middle.y);
        const CRect lower(content.left, middle.y, middle.x, content.bottom);
        dc.FillSolidRect(&content, RGB(255, 255, 255));
        dc.FillSolidRect(&upper, RGB(127, 127, 127));
        dc.FillSolidRect(&lower, RGB(127, 127, 127));
        return;
    }
    const CRect all(CPoint(), content.Size());
    CLtBitmap picture(all.Width(), all.Height(), 32);
    m_fill->Draw(picture, O2DLtGeneral::FromTo(CFill::GetDefaultControlRect(), all));
    picture.PaintToDevice(dc, content, all);
    if (m_fill->IsTransparency()) {
        dc.InvertRect(&content);
    }
}

CString FillSwatchCell::ToolTip() const {
    const auto* const solid = dynamic_cast<const CFillSolid*>(m_fill.Get());
    return m_fill->IsNone() ? LoadResourceString(Text_NoFill) : solid ? solid->GetLastColour().GetName() : CString();
}

// --- FillSwatch ------------------------------------------------------------------------------------------------------
bool FillSwatch::Create(CWnd* parent, int cellSize, const CRect& rect) {
    return OUISwatchWnd::Create(parent, Id, {cellSize, cellSize}, rect);
}

void FillSwatch::AddFill(const CFill& fill) {
    AddCell(std::make_unique<FillSwatchCell>(fill));
}

void FillSwatch::AddTable(FillTable& table, const std::function<bool(const CFill&)>& wanted) {
    m_table = &table;
    for (int i = 0; i < table.GetCount(); ++i) {
        if (!wanted || wanted(table.GetAt(i))) {
            AddCell(std::make_unique<FillSwatchCell>(table.GetAt(i), i));
        }
    }
}

void FillSwatch::AddToTable(const CFill& fill) {
    m_table->Add(fill);
    m_table->Save();
    Select(AddCell(std::make_unique<FillSwatchCell>(fill, m_table->GetCount() - 1)));
}

void FillSwatch::DeleteFromTable(int cell) {
    if (!GetCell(cell) || GetFillCell(cell)->entry == FillSwatchCell::NoEntry) {
        return;
    }
    m_table->RemoveAt(GetFillCell(cell)->entry);
    m_table->Save();
    DelCell(cell);
    for (int i = cell; i < GetCount(); ++i) {
        --GetFillCell(i)->entry;
    }
}

const CFill* FillSwatch::GetSelectedFill() const {
    return GetSelection() < 0 ? nullptr : &GetFillCell(GetSelection())->GetFill();
}

int FillSwatch::FindFill(const CFill& fill) const {
    const Cloned<CFill> unshaded(fill);
    unshaded->SetShade(0);
    for (const CFill* const wanted : {&fill, static_cast<const CFill*>(unshaded.Get())}) {
        for (int i = 0; i < GetCount(); ++i) {
            if (GetFillCell(i)->GetFill() == *wanted) {
                return i;
            }
        }
    }
    return -1;
}

// Some colours are in the palette twice: the one that was clicked stays selected.
void FillSwatch::SelectFill(const CFill& fill) {
    const int found = FindFill(fill);
    if (found < 0 || !GetSelectedFill() || *GetSelectedFill() != GetFillCell(found)->GetFill()) {
        Select(found);
    }
}

void FillSwatch::SendCmd(Notification what) {
    if (what == RightClicked && GetSelection() >= 0 && GetFillCell(GetSelection())->entry != FillSwatchCell::NoEntry) {
        const CPoint at = GetCursorPos();
        if (OUIMenuSession(u"FillSwatch").TrackPopupMenu(TPM_RETURNCMD | TPM_RIGHTBUTTON, at.x, at.y, this) ==
            ID_SWATCH_DELETE) {
            DeleteFromTable(GetSelection());
        }
    }
    OUISwatchWnd::SendCmd(what);
}
