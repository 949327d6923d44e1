#pragma once

// Shows the fills or transparencies of a table, and keeps in step with it. A right click offers to delete one.

#include "platform/uikit/SwatchWnd.h"
#include "ui/fills/FillTable.h"

#include <functional>

// A transparency is black where it is opaque, and white where it is clear.
class FillSwatchCell : public OUISwatchCell {
public:
    static constexpr int NoEntry = -1;

    explicit FillSwatchCell(const OrvanGDI::CFill& fill, int entry = NoEntry) : entry(entry), m_fill(fill) {}

    const OrvanGDI::CFill& GetFill() const { return *m_fill; }
    void Paint(CDC& dc, const CRect& content) const override;
    CString ToolTip() const override;

    int entry; // its index in the table

private:
    Cloned<OrvanGDI::CFill> m_fill;
};

class FillSwatch : public OUISwatchWnd {
public:
    static constexpr UINT Id = 516;

    bool Create(CWnd* parent, int cellSize, const CRect& rect = {});
    void AddFill(const OrvanGDI::CFill& fill); // one that is in no table
    // After the cells that are there. The table outlives the window.
    void AddTable(FillTable& table, const std::function<bool(const OrvanGDI::CFill&)>& wanted = {});
    FillTable* GetTable() const { return m_table; }
    void AddToTable(const OrvanGDI::CFill& fill); // and selects it
    void DeleteFromTable(int cell);

    const OrvanGDI::CFill* GetSelectedFill() const;  // or null
    int FindFill(const OrvanGDI::CFill& fill) const; // an equal one, else the same without its shade, else -1
    void SelectFill(const OrvanGDI::CFill& fill);

private:
    void SendCmd(Notification what) override;
    FillSwatchCell* GetFillCell(int index) const { return static_cast<FillSwatchCell*>(GetCell(index)); }

    FillTable* m_table = nullptr;
};
