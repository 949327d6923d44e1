#include "ui/fills/PictureDlg.h"

#include "platform/base/CmdTarget.h"
#include "platform/base/FileFind.h"
#include "platform/base/Path.h"
#include "platform/uikit/DlgUtils.h"
#include "ui/controls/KVFilterManager.h"
#include "ui/fills/PictureThumbnail.h"

#include <algorithm>

using namespace OrvanGDI;

namespace {

constexpr int CellSize = 52;

constexpr DWORD Tab = WS_VISIBLE | WS_TABSTOP;
constexpr Resources::DialogControl Controls[] = {
    {u"STATIC", 0, u"Category:", WS_VISIBLE, 7, 9, 40, 8},
    {u"COMBOBOX", PictureDlg::CategoryId, u"", Tab | CBS_DROPDOWNLIST | WS_VSCROLL, 50, 7, 147, 100},
    {u"STATIC", PictureDlg::SwatchesId, u"", WS_VISIBLE, 7, 26, 190, 110},
    {u"BUTTON", IDOK, u"OK", Tab | BS_DEFPUSHBUTTON, 93, 143, 50, 14},
    {u"BUTTON", IDCANCEL, u"Cancel", Tab, 147, 143, 50, 14},
};
constexpr Resources::Dialog Dialogs[] = {
    {PictureDlg::TemplateId, u"Choose Bitmap", WS_POPUP | WS_CAPTION | WS_SYSMENU, 204, 164, Controls}};
const Resources::Add addDialogs(Dialogs);

std::vector<CString> GetRoots() {
    const CString below = u"/Fills/ReflectionMaps/Originals";
    return {GetProgramFolder() + below, GetSpecialFolder(CSIDL_APPDATA) + u"/Orvan" + below};
}

class PictureCell : public OUISwatchCell {
public:
    PictureCell(const CString& path, const CString& title, CLtBitmap& picture)
        : path(path), m_title(title), m_sample(&picture) {
        m_sample->Resize(CellSize, CellSize);
    }
    void Paint(CDC& dc, const CRect& content) const override {
        m_sample->PaintToDevice(dc, content, CRect(CPoint(), m_sample->Size()));
    }
    CString ToolTip() const override { return m_title; }

    const CString path;

private:
    const CString m_title;
    const Kernel::CPtr<CLtBitmap> m_sample;
};

} // namespace

BEGIN_MESSAGE_MAP(PictureDlg, CDialog)
ON_CONTROL(CBN_SELCHANGE, CategoryId, ShowCategory)
END_MESSAGE_MAP()

bool PictureDlg::OnInitDialog() {
    for (const CString& root : GetRoots()) {
        CFileFind find;
        for (bool more = find.FindFile(root + u"/*"); more;) {
            more = find.FindNextFile();
            if (find.IsDirectory() && std::ranges::find(m_categories, find.GetFileName()) == m_categories.end()) {
                m_categories.push_back(find.GetFileName());
            }
        }
    }
    std::ranges::sort(m_categories);
    m_category.SubclassDlgItem(CategoryId, this);
    for (const CString& category : m_categories) {
        m_category.AddString(category);
    }
    m_category.SetCurSel(m_categories.empty() ? -1 : 0);
    m_swatches.Create(this, SwatchesId, {CellSize, CellSize});
    PutInPlaceOf(m_swatches, SwatchesId);
    ShowCategory();
    return CDialog::OnInitDialog();
}

void PictureDlg::ShowCategory() {
    const CWaitCursor wait;
    m_swatches.DeleteAllCells();
    if (m_category.GetCurSel() < 0) {
        return;
    }
    const CString& category = m_categories[static_cast<std::size_t>(m_category.GetCurSel())];
    for (const CString& root : GetRoots()) {
        CFileFind find;
        for (bool more = find.FindFile(root + u"/" + category + u"/*.jpg"); more;) {
            more = find.FindNextFile();
            const CString name = find.GetFileName();
            if (const auto picture = GetPictureThumbnail(root, u"/" + category + u"/" + name)) {
                m_swatches.AddCell(
                    std::make_unique<PictureCell>(find.GetFilePath(), name.Left(name.GetLength() - 4), *picture));
            }
        }
    }
}

void PictureDlg::OnOK() {
    if (const auto* const cell = static_cast<PictureCell*>(m_swatches.GetCell(m_swatches.GetSelection()))) {
        m_bitmap = GetKVFilterManager().Load(cell->path, 32);
        if (m_bitmap) {
            m_bitmap->SetAlphaToValue(255);
        }
    }
    CDialog::OnOK();
}
