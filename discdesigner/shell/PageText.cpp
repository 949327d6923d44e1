#include "discdesigner/shell/PageText.h"

#include "discdesigner/rendering/DrawObjects.h"
#include "discdesigner/shell/BurnView.h"
#include "discdesigner/templates/MenuResources.h"
#include "engine/text/TextAttributes.h"

using OrvanAV::CTextColumn;
using OrvanAV::CTextManager;

namespace {

Story::CGlyphAtts GetLook(const XmlText& text) {
    const MenuResources& resources = *MenuResources::Get();
    Story::CGlyphAtts look;
    look.Set(Story::GlyphString::Face, resources.ValidateFontFace(text.GetFont()));
    look.Set(Story::GlyphInt::Size, text.GetPointSize()); // both count thousandths of a point
    look.Set(Story::GlyphBool::Bold, text.GetBold());
    look.Set(Story::GlyphBool::Italic, text.GetItalic());
    look.Set(Story::GlyphInt::Underline, text.GetUnderline());
    if (const auto* const colour = MenuResources::Find<XmlColour>(MenuPlaces::Colours, text.GetColour())) {
        look.Set(Story::GlyphAtt::Fill, new OrvanAV::CTextFillAtt(OrvanGDI::CFillSolid(colour->GetColour()), {}));
    }
    return look;
}

Story::Alignment GetAlignment(const XmlText& text) {
    return text.GetAlign() == XmlText::Centre  ? Story::Centre
           : text.GetAlign() == XmlText::Right ? Story::Right
                                               : Story::Left;
}

Kernel::CPtr<CTextColumn> MakeColumn(CTextManager* manager, const DrawObject& shown) {
    const auto& text = dynamic_cast<const XmlText&>(shown);
    manager->GetStoryRoot().SetStyleSheet(GetLook(text));
    const Kernel::CPtr<CTextColumn> column = CTextColumn::NewWritable(manager);
    Story::CStory& story = *column->GetStory();
    story.Replace(0, 0, text.GetText());
    story.Apply(0, story.GetLength() + 1, Story::CParaAttsDelta{Story::ParaInt::Alignment, GetAlignment(text)});
    return column;
}

template<class Object>
O2DLtGeneral GetTransform(const Object& object, const CString& text, int pointSize) {
    const Kernel::CPtr<Object> copy = new Object(object);
    copy->SetDim({}); // all that is typed is seen
    copy->SetText(text);
    copy->SetPointSize(pointSize);
    const double scale = static_cast<double>(pointSize) / object.GetPointSize();
    return O2DLtScale(scale, scale) + copy->GetLogicalQuads().transform;
}

} // namespace

PageText::PageText(BurnView& view, const PageElement& element, const DrawObject& shown)
    : m_view(view), m_element(element), m_shown(&shown), m_manager(new CTextManager),
      m_column(MakeColumn(m_manager, shown)), m_editor(*m_column->GetStory(), view, *this) {
    m_editor.GetSelection().SelectAll(); // typing replaces it
}

// The page places texts by the box of their letters.
CRect PageText::GetTextBox() const {
    const CRect letters = m_column->GetTextBox();
    return letters.IsRectEmpty() ? m_editor.GetTextBox() : letters;
}

O2DLtGeneral PageText::GetTextToPage() const {
    const CString text = GetText();
    const CRect box = GetTextBox();
    const O2DLtTranslate toBox(-box.left, -box.top);
    if (const auto* const title = dynamic_cast<const TitleDrawObject*>(m_shown.Get())) {
        XmlPage page = *m_view.GetPage();
        SetTitleText(page, text); // a long one becomes smaller
        return toBox + GetTransform(*title, text, page.GetLook().title.pointSize);
    }
    const auto& label = dynamic_cast<const LabelDrawObject&>(*m_shown);
    return toBox + GetTransform(label, text, label.GetPointSize());
}

O2DDblRect PageText::GetBox() const {
    O2DDblQuad box = O2DDblRect(GetTextBox());
    box.Transform(GetTextToPage());
    return box.GetBBox();
}

// The page is drawn anew, for a longer text pushes its neighbours aside.
void PageText::OnTextChanged() {
    m_view.GetDoc().SetModifiedFlag(); // each letter is worth a copy for the case of a crash
    m_view.ShowPage(true);
}

InPlaceText& PageText::GetEditor() {
    m_editor.SetTransform(GetTextToPage() + m_view.GetLogicalToDevice());
    return m_editor;
}

void PageText::Execute(const Kernel::CPtr<Story::CCmd>& command, Story::CSelection& selection) {
    m_undo.Open();
    command->Do(selection);
    if (command->IsEdit()) {
        m_undo.Add(command);
    }
    m_undo.Close();
}
