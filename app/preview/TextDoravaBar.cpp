#include "app/preview/TextDoravaBar.h"

#include "app/document/DrawObjects.h"
#include "app/document/KestravaDoc.h"
#include "app/document/MadeSources.h"
#include "app/document/TextResources.h"
#include "app/edits/Selected.h"
#include "app/edits/SelectionHolder.h"
#include "app/preview/NewTextObjectTool.h"
#include "app/preview/PreviewPane.h"
#include "app/preview/TextObjectTool.h"
#include "app/preview/VideoObjectGeometry.h"
#include "app/program/MainWindow.h"
#include "engine/text/TextAttributes.h"
#include "engine/text/TextRenderer.h"
#include "platform/story/Commands.h"
#include "platform/uikit/Fonts.h"
#include "platform/windows/DC.h"
#include "platform/windows/Input.h"
#include "platform/windows/Look.h"
#include "ui/controls/UiHelpers.h"
#include "ui/fills/FillDlg.h"
#include "ui/fills/KVLayerEffectsDlg.h"
#include "ui/fills/LineStyleDlg.h"
#include "ui/fills/ObjectStyles.h"
#include "ui/program/Program.h"

using namespace Timeline;
using namespace OrvanGDI;
using OrvanAV::CTextEffectsAtt, OrvanAV::CTextFillAtt, OrvanAV::CTextPenAtt, OrvanAV::CTextTransAtt;
using Story::CSelection, Story::GlyphAtt, Story::GlyphBool, Story::GlyphInt, Story::GlyphString;

namespace {

enum Control : UINT {
    ObjectStylesId = 100,
    FaceId = 102,
    SizeId = 103,
    ButtonsId = 104,
    LeftId = 200,
    RightId = 202,
    BoldId = 203,
    ItalicId = 204,
    UnderlineId = 205,
    FillId = 206,
    TransparencyId = 207,
    LineId = 208,
    EffectsId = 209,
    AddTextId = 210
};

constexpr int SizeWidth = 70, FieldHeight = 22, FieldFrame = 6, LeastStylesHeight = 54, Gap = 4;
constexpr int Mixed = 2; // the check of a button

std::vector<CSelection*> GetSelections(std::size_t most = SIZE_MAX) {
    if (CSelection* const typed = GetEditedTextSelection()) {
        return {typed};
    }
    std::vector<CSelection*> selections;
    for (const CDrawObject* const object : SelectionHolder::Current() ? GetSelectedTexts() : DrawObjectSelection()) {
        const auto* const text = dynamic_cast<const CTextObject*>(object);
        if (Story::CStory* const story = text && selections.size() < most ? GetWritableStory(*text) : nullptr) {
            selections.push_back(story->GetFirstLayout()->GetSelection());
            selections.back()->SelectAll();
        }
    }
    return selections;
}

// How the first of the selections looks; as a new text while there is none.
Story::CGlyphAttsRange GetLooks() {
    const std::vector<CSelection*> first = GetSelections(1);
    return first.empty() ? Story::CGlyphAttsRange({Story::CGlyphAtts()}) : first[0]->GetGlyphAttsRange();
}

template<class Att>
const Att* GetAtt(const Story::CGlyphAttsRange& looks, GlyphAtt kind) { // null: none, or several
    return looks.Contains(kind) ? nullptr : dynamic_cast<const Att*>(looks.Get(kind));
}

Cloned<CFill> GetFill(const Story::CGlyphAttsRange& looks) { // none: several
    if (const auto* const att = GetAtt<CTextFillAtt>(looks, GlyphAtt::Fill); att && att->GetFill()) {
        return Cloned(*att->GetFill());
    }
    const Story::CAtt* const plain = looks.Get(GlyphAtt::Fill);
    return Cloned<CFill>(looks.Contains(GlyphAtt::Fill) ? nullptr : new CFillSolid(plain ? plain->GetColour() : 0));
}

const CFill& GetTransparency(const Story::CGlyphAttsRange& looks) {
    static const CTransparencyFlat opaque;
    const auto* const att = GetAtt<CTextTransAtt>(looks, GlyphAtt::Transparency);
    return att && att->GetFill() ? *att->GetFill() : opaque;
}

OrvanAV::CPen GetPen(const Story::CGlyphAttsRange& looks) {
    const auto* const att = GetAtt<CTextPenAtt>(looks, GlyphAtt::Pen);
    return att ? att->GetPen() : OrvanAV::CPen();
}

// Measures the selected letters.
class CVSelBBox : public OrvanAV::CTextVisitor {
public:
    // Empty if all of the text is selected: then its gradient also covers what is typed later.
    static CRect Of(CSelection& selection) {
        CVSelBBox visitor;
        if (selection.GetCount() < selection.GetLayout().GetStory().GetLength()) {
            visitor.VisitSelection(selection);
        }
        return visitor.m_box;
    }

private:
    void VisitLine(const Story::CLinePart& line, const Story::GlyphRange& range) override {
        m_box |= line.GetBBox(range);
    }

    CRect m_box;
};

int GetCheck(const Story::CGlyphAttsRange& looks, UINT style) {
    const auto check = [&](auto kind) { return looks.Contains(kind) ? Mixed : looks.Get(kind) ? 1 : 0; };
    return style == BoldId     ? check(GlyphBool::Bold)
           : style == ItalicId ? check(GlyphBool::Italic)
                               : check(GlyphInt::Underline);
}

CDrawSource* GetSelectedTitle() {
    return GetPreviewPane()->GetTitlePreview().GetSelected();
}

} // namespace

// --- The bar ---------------------------------------------------------------------------------------------------------
BEGIN_MESSAGE_MAP(CTextDoravaBar, CWnd)
ON_MESSAGE(WM_PAINT, OnPaint)
ON_MESSAGE(WM_SIZE, OnSize)
ON_CONTROL(CN_COMBO_CHOSEN, FaceId, OnFace)
ON_CONTROL(CN_COMBO_CHOSEN, SizeId, OnFontSize)
ON_COMMAND_RANGE(LeftId, RightId, OnAlign)
ON_COMMAND_RANGE(BoldId, UnderlineId, OnStyle)
ON_COMMAND(FillId, OnFill)
ON_COMMAND(TransparencyId, OnTransparency)
ON_COMMAND(LineId, OnLine)
ON_COMMAND(EffectsId, OnEffects)
ON_CONTROL(StyleSwatch::Chosen, ObjectStylesId, OnObjectStyle)
ON_COMMAND(AddTextId, OnAddText)
END_MESSAGE_MAP()

void CTextDoravaBar::Create(CWnd& parent, UINT id, CWnd& picture) {
    m_picture = &picture;
    CreateEx(WS_EX_CONTROLPARENT, AfxRegisterWndClass(0), u"TextDorava", WS_CHILD | WS_CLIPSIBLINGS | WS_CLIPCHILDREN,
             CRect(), &parent, id);
    m_face.Create(this, FaceId);
    m_face.SetPreviewText(LoadResourceString(Text_FontSample));
    m_size.Create(this, SizeId);
    for (UINT i = 0; i < 3; ++i) {
        m_styles[i].Create(Text_Bold + i, BoldId + i, Picture_Bold + i, &m_buttons);
        m_alignments[i].Create(Text_AlignLeft + i, LeftId + i, Picture_Bold + 3 + i, &m_buttons);
    }
    m_fill.Create(LoadResourceString(Text_Fill), {}, &m_buttons, FillId);
    m_transparency.Create(LoadResourceString(Text_Transparency), {}, &m_buttons, TransparencyId);
    m_line.Create(LoadResourceString(Text_Line), {}, &m_buttons, LineId);
    m_effects.Create(Text_Effects, EffectsId, Picture_TextEffects, &m_buttons);
    m_addText.Create(Text_AddMoreText, AddTextId, Picture_AddText, &m_buttons);
    for (OUIHotButtonBase* const button : std::initializer_list<OUIHotButtonBase*>{
             &m_styles[0], &m_styles[1], &m_styles[2], nullptr, &m_alignments[0], &m_alignments[1], &m_alignments[2],
             nullptr, &m_fill, &m_transparency, &m_line, &m_effects, nullptr, &m_addText}) {
        m_buttons.AddButton(button);
    }
    m_buttons.Create(this, ButtonsId);
    m_buttons.ModifyStyle(0, WS_TABSTOP);
    m_objectStyles.Create(this, ObjectStylesId);
    m_buttons.ResizeToContent();
    for (CComboBox* const field : std::initializer_list<CComboBox*>{&m_face, &m_size}) {
        field->SetItemHeight(-1, FieldHeight - FieldFrame);
    }
}

CSize CTextDoravaBar::GetBestSize() const {
    return m_buttons.GetContentSize() + CSize(0, FieldHeight + 2 * Gap + LeastStylesHeight);
}

void CTextDoravaBar::OnSize(UINT, int width, int height) {
    if (m_buttons.m_hWnd) {
        m_face.MoveWindow(CRect(0, 0, width - SizeWidth - Gap, FieldHeight));
        m_size.MoveWindow(CRect(width - SizeWidth, 0, width, FieldHeight));
        m_buttons.MoveWindow(CRect(CPoint(0, FieldHeight + Gap), m_buttons.GetContentSize()));
        m_objectStyles.MoveWindow(CRect(0, GetBestSize().cy - LeastStylesHeight, width, height));
    }
}

void CTextDoravaBar::OnPaint() {
    CPaintDC dc(this);
    dc.FillSolidRect(&dc.m_ps.rcPaint, GetSysColor(COLOR_3DFACE));
}

// --- Showing ---------------------------------------------------------------------------------------------------------
void CTextDoravaBar::UpdateFromSelection() {
    m_addText.Enable(GetSelectedTitle() != nullptr);
    const std::vector<CSelection*> first = GetSelections(1);
    if (first.empty()) {
        return;
    }
    const Story::CGlyphAttsRange looks = first[0]->GetGlyphAttsRange();
    const Story::CParaAttsRange paragraphs = first[0]->GetParaAttsRange();
    m_face.SetTheText(looks.Contains(GlyphString::Face) ? CString() : looks.Get(GlyphString::Face));
    if (looks.Contains(GlyphInt::Size)) {
        m_size.SetTheText({});
    } else {
        m_size.SetPointSize(looks.Get(GlyphInt::Size) / 100);
    }
    for (UINT i = 0; i < 3; ++i) {
        m_styles[i].SetCheck(GetCheck(looks, BoldId + i));
        m_alignments[i].SetCheck(paragraphs.Contains({}) ? Mixed : paragraphs.Get({}) == static_cast<int>(i));
    }

    const OrvanAV::CPen pen = GetPen(looks);
    m_fill.SetFill(GetFill(looks).Get());
    m_transparency.SetFill(&GetTransparency(looks));
    m_line.SetPen(&pen);
    m_effects.SetCheck(
        looks.Contains(GlyphAtt::Effects) ? Mixed : GetAtt<CTextEffectsAtt>(looks, GlyphAtt::Effects) != nullptr);
}

// --- Changing --------------------------------------------------------------------------------------------------------
// Who has typed a title and then chooses a colour means all of it: a caret stands for the whole text.
void CTextDoravaBar::ForEachSelection(const std::function<void(CSelection&)>& change) {
    const CmdTransaction transaction(GetOpenDocument(), {});
    for (CSelection* const selection : GetSelections()) {
        const int caret = selection->GetCaret();
        const bool isCaret = selection->empty();
        if (isCaret) {
            selection->SelectAll();
        }
        change(*selection);
        if (isCaret && !selection->empty()) { // else the look is that of what is typed next
            selection->Set(caret, caret);
        }
    }
    if (!IsUsedByKeys()) {
        m_picture->SetFocus();
    }
}

// Who chooses with the arrow keys goes on with the next choice.
bool CTextDoravaBar::IsUsedByKeys() const {
    constexpr int Arrows[] = {VK_LEFT, VK_UP, VK_RIGHT, VK_DOWN};
    return GetFocus() == &m_buttons || (GetFocus() == &m_objectStyles && std::ranges::any_of(Arrows, IsKeyDown));
}

void CTextDoravaBar::ApplyGlyphDelta(const Story::CGlyphAttsDelta& delta) {
    ForEachSelection(
        [&](CSelection& selection) { ExecuteStoryCommand(new Story::CCmdApplyGlyphDelta(delta), selection); });
}

void CTextDoravaBar::ApplyAttributes(const std::function<Story::CGlyphAttsDelta(const CRect&)>& change) {
    ForEachSelection([&](CSelection& selection) {
        ExecuteStoryCommand(new Story::CCmdApplyGlyphDelta(change(CVSelBBox::Of(selection))), selection);
    });
}

void CTextDoravaBar::OnFace() {
    const std::optional<CString> face = m_face.GetSelFace();
    ApplyGlyphDelta(face ? Story::CGlyphAttsDelta(GlyphString::Face, *face) : Story::CGlyphAttsDelta());
}

void CTextDoravaBar::OnFontSize() {
    const std::optional<int> tenths = m_size.GetPointSize();
    ApplyGlyphDelta(tenths ? Story::CGlyphAttsDelta(GlyphInt::Size, *tenths * 100) : Story::CGlyphAttsDelta());
}

void CTextDoravaBar::OnStyle(UINT id) { // on, unless all have it
    const bool on = GetCheck(GetLooks(), id) != 1;
    ApplyGlyphDelta(id == UnderlineId ? Story::CGlyphAttsDelta(GlyphInt::Underline, int{on})
                                      : Story::CGlyphAttsDelta(id == BoldId ? GlyphBool::Bold : GlyphBool::Italic, on));
}

void CTextDoravaBar::OnAlign(UINT id) {
    const Story::CParaAttsDelta delta{Story::ParaInt::Alignment, static_cast<int>(id - LeftId)};
    ForEachSelection(
        [&](CSelection& selection) { ExecuteStoryCommand(new Story::CCmdApplyParaDelta(delta), selection); });
}

bool CTextDoravaBar::Ask(DialogWithHelp& dialog) {
    dialog.OpenBeside(*m_picture);
    const bool accepted = dialog.DoModal() == IDOK;
    m_picture->SetFocus();
    return accepted;
}

void CTextDoravaBar::OnFill() {
    if (CFillDlg dialog(GetFill(GetLooks()).Get()); Ask(dialog)) {
        ApplyAttributes([&](const CRect& box) {
            return Story::CGlyphAttsDelta(GlyphAtt::Fill, new CTextFillAtt(dialog.GetResult(), box));
        });
    }
}

void CTextDoravaBar::OnTransparency() {
    if (CTransDlg dialog(&GetTransparency(GetLooks())); Ask(dialog)) {
        const bool opaque = dialog.GetResult() == CTransparencyFlat();
        ApplyAttributes([&](const CRect& box) {
            return Story::CGlyphAttsDelta(GlyphAtt::Transparency,
                                          opaque ? nullptr : new CTextTransAtt(dialog.GetResult(), box));
        });
    }
}

void CTextDoravaBar::OnLine() {
    if (CLineStyleDlg dialog(GetPen(GetLooks())); Ask(dialog)) {
        ApplyAttributes([&](const CRect& box) {
            return Story::CGlyphAttsDelta(GlyphAtt::Pen, new CTextPenAtt(dialog.GetPen(), box));
        });
    }
}

void CTextDoravaBar::OnEffects() {
    const Story::CGlyphAttsRange looks = GetLooks();
    const auto* const att = GetAtt<CTextEffectsAtt>(looks, GlyphAtt::Effects);
    CLayerEffects effects = att ? att->GetEffects() : CLayerEffects();
    if (KVLayerEffectsDlg dialog(effects); Ask(dialog)) {
        ApplyGlyphDelta({GlyphAtt::Effects, effects.IsAnyEnabled() ? new CTextEffectsAtt(effects) : nullptr});
    }
}

std::optional<CObjectStyle> CTextDoravaBar::GetCurrentStyle() {
    if (GetSelections(1).empty()) {
        return std::nullopt;
    }
    const Story::CGlyphAttsRange looks = GetLooks();
    CObjectStyle style;
    style.face = looks.Get(GlyphString::Face);
    style.fill = GetFill(looks);
    if (GetAtt<CTextTransAtt>(looks, GlyphAtt::Transparency)) {
        style.transparency = Cloned(GetTransparency(looks));
    }
    if (const auto* const att = GetAtt<CTextPenAtt>(looks, GlyphAtt::Pen)) {
        style.pen = att->GetPen();
    }
    if (const auto* const att = GetAtt<CTextEffectsAtt>(looks, GlyphAtt::Effects)) {
        style.effects = att->GetEffects();
    }
    return style;
}

void CTextDoravaBar::OnObjectStyle() {
    const CObjectStyle style = m_objectStyles.GetSelectedStyle();
    ApplyAttributes([&](const CRect& box) {
        Story::CGlyphAttsDelta delta;
        if (style.fill) {
            delta.Add(GlyphAtt::Fill, new CTextFillAtt(*style.fill, box));
        }
        if (style.transparency) {
            delta.Add(GlyphAtt::Transparency, new CTextTransAtt(*style.transparency, box));
        }
        if (style.pen) {
            delta.Add(GlyphAtt::Pen, new CTextPenAtt(*style.pen, box));
        }
        if (style.effects) {
            delta.Add(GlyphAtt::Effects, new CTextEffectsAtt(*style.effects));
        }
        if (OCInstalledFonts::Find(style.face) >= 0) {
            delta.Add(GlyphString::Face, style.face);
        }
        return delta;
    });
}

// In the middle of the picture, or below the texts that stand there.
void CTextDoravaBar::OnAddText() {
    CDrawSource* const title = GetSelectedTitle();
    auto* const view = dynamic_cast<CToolOwner*>(m_picture);
    if (!title || !view) {
        return;
    }
    constexpr int LineHeight = NewTextPoints * 3 / 2;
    CRect client;
    m_picture->GetClientRect(&client);
    O2DDblPoint at = view->GetDeviceToProject(true).ApplyTo(O2DDblRect(client).CenterPoint());
    const VideoObjectGeometry geometry = VideoObjectGeometry::AtCaret(*title);
    const CRect taken = geometry.GetTransform().ApplyToMaxRect(geometry.GetContentRect(*title));
    const double lowest = view->GetDeviceToProject(true).ApplyTo(O2DDblPoint(client.BottomRight())).y;
    if (taken.top < at.y && taken.bottom > at.y - LineHeight && taken.bottom + LineHeight < lowest) {
        at.y = taken.bottom + LineHeight;
    }
    AddTextObject(*title, LoadResourceString(Text_MyTitle), NewTextPoints, at);
}
