#include "app/properties/PictureParts.h"

#include "app/docking/PaneManager.h"
#include "app/document/CropAspect.h"
#include "app/document/DrawObjects.h"
#include "app/document/Hints.h"
#include "app/document/KestravaDoc.h"
#include "app/edits/DeleteCmds.h"
#include "app/edits/InsertCmds.h"
#include "app/edits/Selected.h"
#include "app/edits/ValueCmds.h"
#include "app/panes/MediaBinGallery.h"
#include "app/panes/MediaPane.h"
#include "app/preview/NewTextObjectTool.h"
#include "app/preview/PreviewPane.h"
#include "app/preview/TextObjectTool.h"
#include "app/preview/VideoObjectGeometry.h"
#include "app/program/MainWindow.h"
#include "app/properties/KeyEdit.h"
#include "app/properties/PartsDialog.h"
#include "app/properties/PictureTexts.h"
#include "app/properties/crop/ObjectCropDlg.h"
#include "ui/program/Ids.h"
#include "ui/program/Program.h"

using namespace OrvanAV;
using namespace Timeline;

namespace {

enum : UINT { ForwardId = 2100, BackId, ScrollingId = 2150 };
constexpr int ForwardImage = 12, BackImage = 13;

bool MovesCaret(const HintObject& hint) {
    return hint.GetID() == Hint_CaretMoved || hint.GetID() == Hint_Paused;
}

CDrawSource* GetTitleOf(CVideoObject& object) { // that it is, or is in; or null
    auto* const part = dynamic_cast<CDrawObject*>(&object);
    return part ? part->GetDrawSource() : dynamic_cast<CDrawSource*>(&object);
}

Kernel::CPtr<CCropParams> GetCropAtCaret(const CVideoFileSource& clip) { // a copy
    const CKeyframeEnvelope& envelope = GetCropEnvelope(clip);
    const Kernel::CPtr<CParams> params = envelope.GetFunction().Evaluate(GetCaretIn(envelope));
    const auto* const crop = dynamic_cast<const CCropParams*>(params.Get());
    return crop ? crop->Clone() : new CCropParams;
}

// A change in the order of the objects of one title, in which the first lies on top.
struct Restacking {
    Restacking(const std::vector<CVideoObject*>& objects, bool forward) {
        const auto isMoved = [&](CTimeObject* object) {
            return std::ranges::count(objects, dynamic_cast<CVideoObject*>(object)) > 0;
        };
        for (CTimeObject* object = objects.front()->GetTimeObject()->GetParent()->GetChild(); object;
             object = object->GetRightSibling()) {
            if (isMoved(object)) {
                moved.Add(static_cast<CDrawObject*>(object));
            }
        }
        passed = forward ? moved.GetAt(0)->GetLeftSibling() : moved.GetAt(moved.GetCount() - 1)->GetRightSibling();
    }

    DrawObjectSelection moved;
    CTimeObject* passed; // null: they can go no farther
};

} // namespace

// --- Place, size and turn --------------------------------------------------------------------------------------------
void CMotionDialogPart::CreateTools(CVideoObject& object) {
    m_tools.SetObjectTool(m_tools.MakeHandles<CClipTool>(object, {}, dynamic_cast<CVideoSource&>(object)));
}

void CMotionDialogPart::PlaceControls() {
    AddToSection(Section_Position, m_rows);
}

void CMotionDialogPart::UpdateControls() {
    CVideoObject* const object = GetSingle();
    if (std::exchange(m_withTools, object) != object) {
        m_tools.Remove();
        if (object) {
            CreateTools(*object);
        }
    }
    m_rows.SetHidden(!object);
    if (object) {
        m_rows.Show(*VideoObjectGeometry::AtCaret(*object).GetMotion());
        m_rows.EnableControls(CanChangeAtCaret(GetMotionEnvelope(*object)));
    }
}

void CMotionDialogPart::OnUpdate(HintObject& hint) {
    m_tools.OnHint(hint);
    if (MovesCaret(hint) && GetSingle() && GetMotionEnvelope(GetFirst()).GetKeyCount() > 1) {
        GetOwner().Refresh();
    }
}

bool CMotionDialogPart::OnCmdMsg(UINT id, int code, void* extra, HandlerInfo* info) {
    if (info || !GetSingle() || !m_rows.HasCtrlId(id) || (code != BN_CLICKED && code != CN_VALUE_CHANGED)) {
        return CDialogPart::OnCmdMsg(id, code, extra, info);
    }
    if (const Kernel::CPtr<CMotionParams> motion = VideoObjectGeometry::AtCaret(GetFirst()).GetMotion();
        m_rows.Change(id, code, *motion)) {
        EndTextEditing(); // or Undo would still be the typing's
        ChangeKey(GetMotionEnvelope(GetFirst()), {}, *motion, PictureText::Transform, code == BN_CLICKED ? 0 : id);
    }
    GetOwner().Refresh();
    return true;
}

// --- Titles ----------------------------------------------------------------------------------------------------------
BEGIN_MESSAGE_MAP(CTitleDialogPart, CCmdTarget)
ON_CONTROL(CN_COMBO_CHOSEN, ScrollingId, OnScrolling)
END_MESSAGE_MAP()

CTitleDialogPart::CTitleDialogPart()
    : m_scrolling(PictureText::Scrolling,
                  {PictureText::None, PictureText::Up, PictureText::Down, PictureText::Left, PictureText::Right}) {}

void CTitleDialogPart::PlaceControls() {
    AddToSection(Section_Top, m_scrolling, ScrollingId);
    CMotionDialogPart::PlaceControls();
}

void CTitleDialogPart::UpdateControls() {
    CMotionDialogPart::UpdateControls();
    const auto direction = [](CVideoObject& object) {
        return GetTitleOf(object) ? GetTitleOf(object)->GetScrollDirection() : -1;
    };
    m_scrolling->SetCurSel(GetCommon(direction).value_or(-1));
}

void CTitleDialogPart::GetContextCommands(std::vector<UINT>& commands) const {
    commands.insert(commands.end(), {ID_ANIMATION_MENU, ID_SHOW_FORMAT});
}

void CTitleDialogPart::OnScrolling() {
    PtrSelection<CDrawSource> titles;
    for (CVideoObject* object : m_objects) {
        if (CDrawSource* const title = GetTitleOf(*object)) {
            titles.Add(title);
        }
    }
    if (m_scrolling->GetCurSel() >= 0) {
        ExecuteCmd(new ScrollDirectionCmd(titles, m_scrolling->GetCurSel()));
    }
}

void CDrawSourceDialogPart::CreateTools(CVideoObject& object) {
    m_tools.SetObjectTool(std::make_unique<CDrawSourceTool>(*GetTitleOf(object)));
    m_tools.SetContextTool(std::make_unique<CNewTextObjectTool>(*GetTitleOf(object)), false);
}

bool CDrawSourceDialogPart::CanAddToLibrary(bool& toMediaPane) const {
    toMediaPane = true;
    return GetSingle();
}

void CDrawSourceDialogPart::AddToLibrary() {
    const CDrawSource& title = *GetTitleOf(GetFirst());
    GetMediaPane()->GetActiveGallery().AddDrawSourceItem(title, title.GetName());
    GetPaneManager().ShowPane(Pane_Media);
}

// --- The objects of a title ------------------------------------------------------------------------------------------
BEGIN_MESSAGE_MAP(CDrawObjectDialogPart, CTitleDialogPart)
ON_COMMAND(ForwardId, OnMove)
ON_COMMAND(BackId, OnMove)
END_MESSAGE_MAP()

CDrawObjectDialogPart::CDrawObjectDialogPart()
    : m_forward(PictureText::ForwardTips, ForwardImage), m_back(PictureText::BackTips, BackImage) {
    m_forward.SetText(PictureText::MoveForward);
    m_back.SetText(PictureText::MoveBack);
    m_buttons.AddItem(m_forward, ForwardId);
    m_buttons.AddItem(m_back, BackId);
}

std::unique_ptr<Tool> CDrawObjectDialogPart::CreateCanvasTool(CDrawObject& object) {
    return m_tools.MakeHandles<CDrawObjectTool>(object, {}, object);
}

void CDrawObjectDialogPart::CreateTools(CVideoObject& object) {
    m_tools.SetObjectTool(CreateCanvasTool(dynamic_cast<CDrawObject&>(object)));
    if (CDrawSource* const title = GetTitleOf(object)) {
        m_tools.SetContextTool(std::make_unique<CNewTextObjectTool>(*title), false);
    }
}

void CDrawObjectDialogPart::PlaceControls() {
    AddToSection(Section_Top, m_buttons);
    CTitleDialogPart::PlaceControls();
}

void CDrawObjectDialogPart::UpdateControls() {
    CTitleDialogPart::UpdateControls();
    const bool inTitle = GetFirst().GetTimeObject()->GetParent();
    m_forward.EnableControls(inTitle && Restacking(m_objects, true).passed);
    m_back.EnableControls(inTitle && Restacking(m_objects, false).passed);
}

void CDrawObjectDialogPart::OnMove(UINT id) {
    EndTextEditing();
    const Restacking order(m_objects, id == ForwardId);
    if (!order.passed) {
        return;
    }
    const Kernel::CPtr insert = new InsertTimeObjectCmd(order.moved, true, order.passed->GetParent());
    if (id == ForwardId) {
        insert->SetInsertBefore(order.passed);
    } else {
        insert->SetInsertAfter(order.passed);
    }
    CCmdSession session(GetOpenDocument(),
                        LoadResourceString(id == ForwardId ? PictureText::MoveForward : PictureText::MoveBack));
    if (!session.Do(insert)) {
        return session.SetAbandon();
    }
    SelectAndNotify(insert->CreateResultSelection()); // before the old one goes: these pages shall stay open
    if (!session.Do(new DeleteTimeObjectCmd(order.moved))) {
        session.SetAbandon();
    }
}

std::unique_ptr<Tool> CTextObjectDialogPart::CreateCanvasTool(CDrawObject& object) {
    return m_tools.MakeHandles<CTextObjectTool>(object, {}, dynamic_cast<CTextObject&>(object),
                                                GetPreviewPane()->GetTitlePreview());
}

void CTextObjectDialogPart::InitControls() {
    GetOwner().HideName(); // a text is called what it says
}

// --- Crop ------------------------------------------------------------------------------------------------------------
void CCropDialogPart::PlaceControls() {
    AddToSection(Section_Crop, m_rows);
}

void CCropDialogPart::UpdateControls() {
    m_rows.SetHidden(!GetSingle());
    if (const CVideoFileSource* const clip = GetSingle()) {
        const CKeyframeEnvelope& envelope = GetCropEnvelope(*clip);
        m_rows.EnableControls(true);
        m_rows.Show(*clip, GetCaretIn(envelope), *GetCropAtCaret(*clip));
        if (!CanChangeAtCaret(envelope)) {
            m_rows.EnableControls(false);
        }
    }
}

void CCropDialogPart::OnUpdate(HintObject& hint) {
    if ((MovesCaret(hint) && !GetOwner().GetSection(Section_Crop).IsCollapsed()) ||
        hint.GetID() == Hint_FormatChanged) {
        GetOwner().Refresh();
    }
}

bool CCropDialogPart::OnCmdMsg(UINT id, int code, void*, HandlerInfo* info) {
    if (info || !GetSingle() || !m_rows.HasCtrlId(id)) {
        return false;
    }
    const Kernel::CPtr<CCropParams> before = GetCropAtCaret(GetFirst()), crop = before->Clone();
    if (!m_rows.Change(id, code, GetFirst(), *crop)) {
        return false;
    }
    if (!crop->IsEqual(*before)) {
        ChangeKey(GetCropEnvelope(GetFirst()), {}, *crop, PictureText::Crop, m_rows.IsEdge(id) ? id : 0);
    }
    GetOwner().Refresh();
    return true;
}

std::unique_ptr<PropDlg> CCropDialogPart::CreateTabDialog(PropertyPage page) {
    return page == Page_Crop && GetSingle() ? std::make_unique<CObjectCropDlg>(GetFirst()) : nullptr;
}
