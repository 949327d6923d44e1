#include "ui/fills/KVLayerEffectsDlg.h"

#include "engine/text/GDIContext.h"
#include "platform/base/Translation.h"
#include "platform/geometry/QuickShape.h"
#include "platform/uikit/DlgUtils.h"
#include "platform/windows/DC.h"
#include "ui/fills/LayerEffectPage.h"

namespace {

constexpr UINT DialogId = 53000;
constexpr int HelpTopic = 107;
enum : UINT { ListId = 100, HeadingId, PageId, PreviewId };

constexpr DWORD Tab = WS_VISIBLE | WS_TABSTOP;
constexpr Resources::DialogControl Controls[] = {
    {u"SysListView32", ListId, u"", Tab | WS_BORDER | LVS_REPORT | LVS_SINGLESEL | LVS_NOCOLUMNHEADER, 7, 7, 120, 84},
    {u"STATIC", PreviewId, u"", WS_VISIBLE, 7, 96, 120, 118},
    {u"BUTTON", HeadingId, u"", WS_VISIBLE | BS_GROUPBOX, 134, 4, 184, 210},
    {u"STATIC", PageId, u"", WS_VISIBLE, 141, 18, 170, 193},
    {u"BUTTON", IDOK, u"OK", Tab | BS_DEFPUSHBUTTON, 160, 220, 50, 14},
    {u"BUTTON", IDCANCEL, u"Cancel", Tab, 214, 220, 50, 14},
    {u"BUTTON", IDHELP, u"&Help", Tab, 268, 220, 50, 14},
};
constexpr Resources::Dialog Dialogs[] = {
    {DialogId, u"Filter Effects", WS_POPUP | WS_CAPTION | WS_SYSMENU, 325, 241, Controls}};
const Resources::Add addDialogs(Dialogs);

constexpr struct {
    Effect::Type type;
    const char16_t* name;
} Rows[] = {
    {Effect::OuterShadow, ListText(u"Drop Shadow")}, {Effect::InnerShadow, ListText(u"Inner Shadow")},
    {Effect::OuterGlow, ListText(u"Outer Glow")},    {Effect::InnerGlow, ListText(u"Inner Glow")},
    {Effect::BevelEmboss, ListText(u"Bevel")},       {Effect::PhongBevel, ListText(u"Glossy Bevel")},
    {Effect::ColourFill, ListText(u"Colour Fill")},  {Effect::Blur, ListText(u"Blur")},
    {Effect::Source, ListText(u"Soft Edges")},
};
constexpr int RowCount = std::ssize(Rows);

} // namespace

// --- The sample ----------------------------------------------------------------------------------------------------
BEGIN_MESSAGE_MAP(CLayerEffectsPreview, CWnd)
ON_MESSAGE(WM_PAINT, OnPaint)
ON_MESSAGE(WM_ERASEBKGND, OnEraseBkgnd)
END_MESSAGE_MAP()

void CLayerEffectsPreview::OnPaint() {
    constexpr int Shape = 15;
    CPaintDC dc(this);
    CRect rect;
    GetClientRect(&rect);
    OrvanAV::CScreenContext context(rect);
    context.ClearChequerboard(8);
    rect.DeflateRect(rect.Width() / 8, rect.Height() / 12); // room for shadows
    const OrvanAV::CBrush brush(0x808000);
    context.PushBrush(&brush);
    context.PushEffects(&m_effects);
    context.PolyCurve(O2DQuickShape(Shape).GetOutline(rect));
    context.PopEffects();
    context.PaintToDevice(dc);
}

// --- The dialog ----------------------------------------------------------------------------------------------------
BEGIN_MESSAGE_MAP(KVLayerEffectsDlg, DialogWithHelp)
ON_NOTIFY(LVN_ITEMCHANGED, ListId, OnListChanged)
END_MESSAGE_MAP()

KVLayerEffectsDlg::KVLayerEffectsDlg(CLayerEffects& effects, KVLayerEffectsDlgNotify* sink)
    : DialogWithHelp(DialogId, HelpTopic), m_effects(effects), m_sink(sink) {}
KVLayerEffectsDlg::~KVLayerEffectsDlg() = default;

CLayerEffect& KVLayerEffectsDlg::GetEffect(int row) const {
    return *m_effects.GetEffect(Rows[row].type);
}

bool KVLayerEffectsDlg::OnInitDialog() {
    m_preview.Create(AfxRegisterWndClass(0), u"", WS_CHILD | WS_VISIBLE | WS_BORDER, CRect(), this, PreviewId);
    PutInPlaceOf(m_preview, PreviewId);

    m_list.SubclassDlgItem(ListId, this);
    m_list.SetExtendedStyle(LVS_EX_CHECKBOXES | LVS_EX_FULLROWSELECT);
    m_list.InsertColumn(0, {});
    int first = -1; // that is on
    for (int row = 0; row < RowCount; ++row) {
        m_list.InsertItem(row, Translated(Rows[row].name));
        m_list.SetCheck(row, GetEffect(row).IsOn());
        first = first < 0 && GetEffect(row).IsOn() ? row : first;
    }
    m_list.SetColumnWidth(0, LVSCW_AUTOSIZE_USEHEADER);
    ShowPage(std::max(first, 0));
    return DialogWithHelp::OnInitDialog();
}

void KVLayerEffectsDlg::ShowPage(int row) {
    if (std::exchange(m_row, row) == row) {
        return;
    }
    // To adjust an effect is to want it.
    auto page = std::make_unique<LayerEffectPage>(GetEffect(row), [this, row] {
        GetEffect(row).SetOn(true);
        m_list.SetCheck(row);
        OnEffectsChanged();
    });
    page->Create(*this, PageId);
    m_page = std::move(page);
    SetDlgItemText(HeadingId, Translated(Rows[row].name));
    m_list.SetItemState(row, LVIS_SELECTED | LVIS_FOCUSED, LVIS_SELECTED | LVIS_FOCUSED);
}

void KVLayerEffectsDlg::OnListChanged(NMHDR* header, LRESULT*) {
    const auto& change = *reinterpret_cast<const NMLISTVIEW*>(header);
    const int row = change.iItem;
    if (!m_page || row < 0) {
        return;
    }
    const bool switched = m_list.GetCheck(row) != GetEffect(row).IsOn();
    if (switched) {
        GetEffect(row).SetOn(m_list.GetCheck(row));
        OnEffectsChanged();
    }
    if (switched || change.uNewState & LVIS_SELECTED) {
        ShowPage(row);
    }
}

void KVLayerEffectsDlg::OnEffectsChanged() {
    m_preview.Invalidate(false);
    if (m_sink) {
        m_sink->OnLayerEffectsChanged(m_effects);
    }
}

void KVLayerEffectsDlg::OnOK() {
    m_page->Commit();
    DialogWithHelp::OnOK();
}
