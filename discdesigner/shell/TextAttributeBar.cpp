#include "discdesigner/shell/TextAttributeBar.h"

#include "discdesigner/design/PageCmds.h"
#include "discdesigner/shell/Ids.h"
#include "discdesigner/templates/MenuResources.h"
#include "platform/windows/DC.h"
#include "platform/windows/Look.h"

namespace {

constexpr UINT FaceId = 15036, SizeId = 15035, BarId = 15015, BoldId = ID_BOLD_TEXT, ItalicId = ID_ITALIC_TEXT;
constexpr int Gap = 6, FieldHeight = 25;
constexpr int PerTenth = MenuUnits::PerPoint / 10; // of a point

} // namespace

BEGIN_MESSAGE_MAP(TextAttributeBar, CWnd)
ON_MESSAGE(WM_SIZE, OnSize)
ON_CONTROL(CN_COMBO_CHOSEN, FaceId, OnFace)
ON_CONTROL(CN_COMBO_CHOSEN, SizeId, OnPointSize)
ON_COMMAND(BoldId, OnStyle)
ON_COMMAND(ItalicId, OnStyle)
END_MESSAGE_MAP()

bool TextAttributeBar::Create(CWnd* parent, UINT id) {
    const CString kind = AfxRegisterWndClass(0, nullptr, *GetSysColorBrush(COLOR_BTNFACE));
    if (!CreateEx(WS_EX_CONTROLPARENT, kind, u"", WS_CHILD | WS_CLIPCHILDREN, CRect(), parent, id)) {
        return false;
    }
    m_size.Create(this, SizeId);
    m_face.Create(this, FaceId);
    m_face.SetPreviewText(u"AaBbYyZz");
    m_bar.Create(this, BarId);
    m_bar.ModifyStyle(0, WS_TABSTOP);
    m_bold.Create(BoldId, BoldId, BoldId, &m_bar);
    m_italic.Create(ItalicId, ItalicId, ItalicId, &m_bar);
    m_bar.AddButton(&m_bold);
    m_bar.AddButton(&m_italic);
    m_bar.ResizeToContent(Gap);
    return true;
}

void TextAttributeBar::OnSize(UINT, int width, int) {
    const CSize bar = m_bar.GetContentSize();
    const int right = width - Gap, secondRow = 2 * Gap + FieldHeight;
    m_size.MoveWindow({Gap, Gap, right - bar.cx - Gap, Gap + FieldHeight});
    m_bar.MoveWindow(CRect(CPoint(right - bar.cx, Gap), bar));
    m_face.MoveWindow({Gap, secondRow, right, secondRow + FieldHeight});
}

void TextAttributeBar::Show(BurnDoc& document, PagePart part) {
    m_document = &document;
    m_part = part;
    if (const Page* const page = document.GetActivePage(); page && MenuResources::Get()) {
        const PageLook::Text& text = part == PagePart::Title ? page->GetLook().title : page->GetLook().label;
        m_face.SetTheText(MenuResources::Get()->ValidateFontFace(text.font));
        m_size.SetPointSize(text.pointSize / PerTenth);
        m_bold.SetCheck(text.bold);
        m_italic.SetCheck(text.italic);
    }
}

// What makes no sense gives way to what the page has.
void TextAttributeBar::OnFace() {
    if (const std::optional<CString> face = m_face.GetSelFace()) {
        CmdPageTextAtts(*m_document, m_part, [&](PageLook::Text& text) { text.font = *face; });
    }
    Show(*m_document, m_part);
}

void TextAttributeBar::OnPointSize() {
    if (const std::optional<int> tenths = m_size.GetPointSize()) {
        CmdPageTextAtts(*m_document, m_part, [&](PageLook::Text& text) {
            text.pointSize = std::clamp(*tenths * PerTenth, LeastPointSize, MostPointSize);
        });
    }
    Show(*m_document, m_part);
}

void TextAttributeBar::OnStyle(UINT command) {
    const bool isBold = command == BoldId;
    const bool on = !(isBold ? m_bold : m_italic).IsChecked();
    CmdPageTextAtts(*m_document, m_part, [&](PageLook::Text& text) { (isBold ? text.bold : text.italic) = on; });
}
