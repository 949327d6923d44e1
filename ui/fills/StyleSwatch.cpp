#include "ui/fills/StyleSwatch.h"

#include "engine/text/GDIContext.h"
#include "platform/uikit/MenuMgr.h"
#include "platform/windows/Input.h"
#include "ui/fills/FillResources.h"
#include "ui/fills/ObjectStyles.h"
#include "ui/program/AppAttributesMgr.h"
#include "ui/program/Ids.h"
#include "ui/program/Program.h"

namespace {

constexpr const char16_t* SizeSetting = u"Object Style Preview Size";
constexpr int Small = 30, Large = 45;

int GetPreviewSize() {
    return GetAppAttributesMgr().GetInt(SizeSetting) == Small ? Small : Large;
}

CSize GetCellSize() {
    constexpr int Frame = 6;
    return {GetPreviewSize() + Frame, GetPreviewSize() + Frame};
}

// A letter of a new title, made small with its line and effects, on a grey against which white and black both show.
class CStyleCell : public OUISwatchCell {
public:
    explicit CStyleCell(const CObjectStyle& style) : style(style) {}

    CString ToolTip() const override { return style.face; }

    void Paint(CDC& dc, const CRect& content) const override {
        if (m_picture.SetRect(CRect(CPoint(), content.Size()))) {
            Draw(content.Height());
        }
        m_picture.PaintToDevice(dc, content.TopLeft());
    }

    const CObjectStyle style;

private:
    void Draw(int pixels) const {
        constexpr int LetterSize = 72000, Side = 84000; // thousandths of a point
        const CRect all(0, 0, Side, Side), source = OrvanGDI::CFill::GetDefaultControlRect();
        OrvanAV::CBrush brush = style.fill ? OrvanAV::CBrush(*style.fill) : OrvanAV::CBrush(RGB(255, 255, 255));
        if (style.transparency) {
            brush.SetTrans(*style.transparency);
        }
        OrvanAV::CPen pen = style.pen.value_or(OrvanAV::CPen());
        brush.Transform(all, source);
        pen.Transform(all, source);

        m_picture.Clear(RGB(136, 134, 142));
        m_picture.SetUPI(72000);
        m_picture.PushWorldTransform(O2DLtGeneral::FromTo(all, CRect(0, 0, pixels, pixels)));
        m_picture.PushFont(style.face, LetterSize);
        m_picture.PushAlignment(OrvanAV::TextAlign_Centre | OrvanAV::TextAlign_Middle);
        m_picture.PushBrush(&brush);
        m_picture.PushPen(&pen);
        m_picture.PushEffects(style.effects ? &*style.effects : nullptr);
        m_picture.TextOutW(all.CenterPoint(), u"A");
        m_picture.PopEffects();
        m_picture.PopPen();
        m_picture.PopBrush();
        m_picture.PopAlignment();
        m_picture.PopFont();
        m_picture.PopWorldTransform();
    }

    mutable OrvanAV::CScreenContext m_picture; // kept until the size changes
};

} // namespace

BEGIN_MESSAGE_MAP(StyleSwatch, OUISwatchWnd)
ON_COMMAND(ID_STYLE_ADD, OnAdd)
ON_COMMAND(ID_STYLE_DELETE, OnDelete)
ON_COMMAND_RANGE(ID_STYLE_PREVIEW_SMALL, ID_STYLE_PREVIEW_LARGE, OnPreviewSize)
END_MESSAGE_MAP()

bool StyleSwatch::Create(CWnd* parent, UINT id) {
    if (!OUISwatchWnd::Create(parent, id, GetCellSize())) {
        return false;
    }
    SetWindowText(LoadResourceString(Text_NoStyles));
    for (const CObjectStyle& style : GetObjectStyles().styles) {
        AddCell(std::make_unique<CStyleCell>(style));
    }
    return true;
}

const CObjectStyle& StyleSwatch::GetSelectedStyle() const {
    return static_cast<const CStyleCell*>(GetCell(GetSelection()))->style;
}

void StyleSwatch::SendCmd(Notification what) {
    if (what != RightClicked) {
        return OUISwatchWnd::SendCmd(what);
    }
    const OUIMenuSession session(u"ObjectStyle");
    CMenu& menu = *session.GetMenu();
    menu.EnableMenuItem(ID_STYLE_DELETE, GetSelection() >= 0 ? MF_ENABLED : MF_GRAYED);
    menu.CheckMenuItem(GetPreviewSize() == Small ? ID_STYLE_PREVIEW_SMALL : ID_STYLE_PREVIEW_LARGE, MF_CHECKED);
    const CPoint at = GetCursorPos();
    if (const int command = session.TrackPopupMenu(TPM_RETURNCMD | TPM_RIGHTBUTTON, at.x, at.y, this)) {
        SendMessage(WM_COMMAND, static_cast<WPARAM>(command));
    }
}

void StyleSwatch::OnAdd() {
    if (const std::optional<CObjectStyle> style = m_getCurrent()) {
        GetObjectStyles().styles.push_back(*style);
        GetObjectStyles().Save();
        Select(AddCell(std::make_unique<CStyleCell>(*style)));
    }
}

void StyleSwatch::OnDelete() {
    std::vector<CObjectStyle>& styles = GetObjectStyles().styles;
    if (const int index = GetSelection(); index >= 0 && index < std::ssize(styles)) {
        styles.erase(styles.begin() + index);
        GetObjectStyles().Save();
        DelCell(index);
    }
}

void StyleSwatch::OnPreviewSize(UINT id) {
    GetAppAttributesMgr().Set(SizeSetting, id == ID_STYLE_PREVIEW_SMALL ? Small : Large);
    SetCellSize(GetCellSize());
}
