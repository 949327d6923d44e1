#include "app/panes/MediaPane.h"

#include "app/panes/MediaChooser.h"
#include "app/panes/Texts.h"

namespace {

constexpr UINT ChooserId = 100;

} // namespace

BEGIN_MESSAGE_MAP(MediaPane, TopLevelPane)
ON_MESSAGE(WM_CREATE, OnCreate)
ON_MESSAGE(WM_SIZE, OnSize)
ON_MESSAGE(WM_DESTROY, OnDestroy)
END_MESSAGE_MAP()

MediaPane::MediaPane(CFrameWnd* frame)
    : TopLevelPane(frame, Pane_Media, IDS_MEDIA_TITLE), m_chooser(std::make_unique<CMediaChooser>()) {}

MediaPane::~MediaPane() = default;

int MediaPane::OnCreate(CREATESTRUCTW* create) {
    if (TopLevelPane::OnCreate(create) != 0 || !m_chooser->Create(this, ChooserId)) {
        return -1;
    }
    GetLibraryGallery().LoadLibrary();
    return 0;
}

void MediaPane::OnSize(UINT type, int width, int height) {
    TopLevelPane::OnSize(type, width, height);
    m_chooser->MoveWindow(0, 0, width, height);
}

void MediaPane::OnDestroy() {
    GetLibraryGallery().SaveLibrary();
    TopLevelPane::OnDestroy();
}

void MediaPane::OnHint(HintObject& hint) {
    m_chooser->OnHint(hint);
}

CMediaBinGallery& MediaPane::GetMediaBinGallery() const {
    return m_chooser->GetBin(CMediaChooser::Tab_Project);
}
CMediaBinGallery& MediaPane::GetLibraryGallery() const {
    return m_chooser->GetBin(CMediaChooser::Tab_Library);
}
CMediaBinGallery& MediaPane::GetActiveGallery() const {
    return m_chooser->GetVisibleBin();
}

void MediaPane::ShowMediaBin() {
    m_chooser->ShowTab(CMediaChooser::Tab_Project);
}
void MediaPane::ShowLibrary() {
    m_chooser->ShowTab(CMediaChooser::Tab_Library);
}

void MediaPane::TakeFocus() {
    GetActiveGallery().SetFocus();
}
void MediaPane::ShowNextTab(int) {
    if (&GetActiveGallery() == &GetMediaBinGallery()) {
        ShowLibrary();
    } else {
        ShowMediaBin();
    }
}

void MediaPane::NotifyIndexed(const CString& path, bool success) {
    GetMediaBinGallery().NotifyIndexed(path, success);
    GetLibraryGallery().NotifyIndexed(path, success);
}
