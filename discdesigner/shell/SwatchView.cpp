#include "discdesigner/shell/SwatchView.h"

#include "discdesigner/design/DesignCmds.h"
#include "discdesigner/design/PageCmds.h"
#include "discdesigner/shell/Ids.h"
#include "discdesigner/shell/OptionDialogs.h"
#include "discdesigner/templates/XmlValues.h"
#include "platform/base/Translation.h"
#include "platform/uikit/Fonts.h"

namespace {

constexpr UINT GalleryId = 15003, TextBarId = 15019;
constexpr int Gap = 6, ButtonHeight = 26;

} // namespace

BEGIN_MESSAGE_MAP(SwatchView, CView)
ON_MESSAGE(WM_CREATE, OnCreate)
ON_MESSAGE(WM_SIZE, OnSize)
ON_CONTROL(OUISwatchWnd::Chosen, GalleryId, OnChosen)
ON_COMMAND(ID_ADD_USER_BACKGROUND, OnAddPicture)
ON_COMMAND(ID_DELETE_USER_BACKGROUND, OnDeletePicture)
END_MESSAGE_MAP()

BurnDoc& SwatchView::GetDoc() const {
    return static_cast<BurnDoc&>(*GetDocument());
}

int SwatchView::OnCreate(CREATESTRUCTW* create) {
    if (CView::OnCreate(create) == -1) {
        return -1;
    }
    m_gallery = std::make_unique<XmlObjectSwatch>(GetDoc());
    const DWORD hidden = WS_CHILD | WS_TABSTOP;
    m_textBar.Create(this, TextBarId);
    m_add.Create(Translated(u"&Add..."), hidden, CRect(), this, ID_ADD_USER_BACKGROUND);
    m_delete.Create(Translated(u"&Delete"), hidden, CRect(), this, ID_DELETE_USER_BACKGROUND);
    for (CButton* const button : {&m_add, &m_delete}) {
        button->SetFont(&OCGuiFont::Instance());
    }
    return m_gallery->Create(this, GalleryId) ? 0 : -1;
}

void SwatchView::ShowFolder(PagePart part, const GalleryFolder& folder) {
    m_part = part;
    m_showsUserPictures = folder.isOfUser;
    m_gallery->SetWindowText(folder.isOfUser ? Translated(u"Add your own pictures") : Translated(u"Nothing here"));
    m_textBar.ShowWindow(part == PagePart::Title || part == PagePart::Labels ? SW_SHOWNA : SW_HIDE);
    m_textBar.Show(GetDoc(), part);
    for (CButton* const button : {&m_add, &m_delete}) {
        button->ShowWindow(folder.isOfUser ? SW_SHOWNA : SW_HIDE);
    }
    Arrange(); // before it scrolls to what the page has
    m_gallery->ShowObjects(part, folder.isOfUser ? GetUserPictures() : folder.objects);
    m_delete.EnableWindow(m_gallery->GetSelectedObject() != nullptr);
}

void SwatchView::Arrange() {
    if (!m_gallery || !m_gallery->m_hWnd) {
        return;
    }
    CRect free;
    GetClientRect(&free);
    const int width = free.Width();
    if (m_textBar.GetStyle() & WS_VISIBLE) {
        m_textBar.MoveWindow({0, 0, width, TextAttributeBar::Height});
        free.top += TextAttributeBar::Height;
    }
    if (m_showsUserPictures) {
        const int middle = width / 2;
        m_add.MoveWindow({Gap, Gap, middle - Gap / 2, Gap + ButtonHeight});
        m_delete.MoveWindow({middle + Gap / 2, Gap, width - Gap, Gap + ButtonHeight});
        free.top += ButtonHeight + 2 * Gap;
    }
    m_gallery->MoveWindow(free);
}

void SwatchView::OnUpdate(CView*, LPARAM number, CObject* object) {
    const auto* const hint = number == Hint::Number ? static_cast<const Hint*>(object) : nullptr;
    if (!hint || !m_gallery || !m_gallery->m_hWnd) {
        return;
    }
    if (hint->type == Hint::UserBackgrounds && m_showsUserPictures) {
        m_gallery->ShowObjects(m_part, GetUserPictures());
    } else if (hint->type == Hint::Selection) {
        return;
    } else {
        m_gallery->Refresh();
    }
    m_delete.EnableWindow(m_gallery->GetSelectedObject() != nullptr);
    m_textBar.Show(GetDoc(), m_part);
}

void SwatchView::OnChosen() {
    if (const Kernel::CPtr<const XmlObject> object = m_gallery->GetSelectedObject()) {
        const CWaitCursor wait;
        CmdPageApplyXml(GetDoc(), m_part, *object);
    }
}

// --- The user's own pictures -----------------------------------------------------------------------------------------
std::vector<Kernel::CPtr<XmlObject>> SwatchView::GetUserPictures() const {
    std::vector<Kernel::CPtr<XmlObject>> pictures;
    for (const CString& path : GetDoc().GetUserBackgrounds()) {
        const Kernel::CPtr<XmlUserResourceBackground> picture = new XmlUserResourceBackground;
        picture->SetLiteralPath(path);
        pictures.emplace_back(picture);
    }
    return pictures;
}

void SwatchView::OnAddPicture() {
    const CString path = ChooseBackground(*this);
    std::vector<CString> paths = GetDoc().GetUserBackgrounds();
    if (!path.IsEmpty() && std::ranges::find(paths, path) == paths.end()) {
        paths.push_back(path);
        CmdSetUserBackgrounds(GetDoc(), paths);
    }
}

void SwatchView::OnDeletePicture() {
    if (const auto* const picture = dynamic_cast<const XmlUserResource*>(m_gallery->GetSelectedObject())) {
        std::vector<CString> paths = GetDoc().GetUserBackgrounds();
        std::erase(paths, CString(picture->GetLiteralPath()));
        CmdSetUserBackgrounds(GetDoc(), paths);
    }
}
