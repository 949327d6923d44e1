#include "app/timeline/SubHeader.h"

#include "app/document/Hints.h"
#include "app/document/KestravaDoc.h"
#include "app/timeline/AttributeController.h"
#include "app/timeline/ObjectController.h"
#include "app/timeline/Texts.h"
#include "ui/controls/UiHelpers.h"
#include "ui/program/ImageLists.h"

namespace TimelineUI {

namespace {

enum Command : int { Command_Hide = 200, Command_Pin };
enum Image : int { Image_Hide = 4, Image_Loose, Image_Pinned };

} // namespace

HCURSOR SubHeader::GetCursorAndHint(CPoint point, CString& hint) {
    const HCURSOR cursor = UIHeader::GetCursorAndHint(point, hint);
    if (hint.IsEmpty() && !IsCaptured()) {
        GetParent()->GetCursorAndHint(point + GetParentOffset(), hint);
    }
    return cursor;
}

AttributeHeader::AttributeHeader(AttributeController& controller) : UIHeader(controller, false) {}

AttributeController& AttributeHeader::GetAttributes() const {
    return static_cast<AttributeController&>(GetController());
}

void AttributeHeader::CreateExtraButtons() {
    CreateButton(m_hide, IDS_HIDE_BUTTON, Command_Hide, GetImageLists().GetSmallIcons(), Image_Hide);
    CreateButton(m_pin, IDS_PIN_BUTTON, Command_Pin, GetImageLists().GetSmallIcons(), Image_Loose);
}

void AttributeHeader::SetRect(const CRect& rect) {
    UIHeader::SetRect(rect);
    const auto& icons = GetImageLists().GetSmallIcons();
    const CRect slot(CPoint(2, 4), CSize(icons.GetWidth() + 2, icons.GetHeight() + 2));
    m_hide.SetRect(slot);
    m_pin.SetRect(slot + CPoint(slot.Width(), 0));
}

void AttributeHeader::Refresh() {
    m_pin.SetImage(GetAttributes().IsPinned() ? Image_Pinned : Image_Loose);
    m_pin.SetCheck(GetAttributes().IsPinned());
}

// What is unpinned has no reason to stay.
void AttributeHeader::OnCommand(int id) {
    AttributeController& attributes = GetAttributes();
    if (id == Command_Pin && !attributes.IsPinned()) {
        attributes.SetPinned(true);
        Refresh();
    } else {
        attributes.GetOwner().HideAttribute(attributes.GetType(), true);
        GetOpenDocument()->SendHint(Hint_RowsChanged);
    }
}

HCURSOR AttributeHeader::GetCursorAndHint(CPoint, CString& hint) {
    hint = LoadAndFormat(IDS_ATTRIBUTES_OF, GetAttributes().GetOwner().GetName());
    return nullptr;
}

} // namespace TimelineUI
