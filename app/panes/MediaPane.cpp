#include "app/panes/MediaPane.h"

#include "app/panes/Texts.h"
#include "app/shell/Ids.h"
#include "app/shell/ImageLists.h"
#include "app/shell/Shell.h"
#include "platform/windows/DC.h"
#include "platform/windows/Look.h"

namespace {

constexpr UINT AddMediaId = 101;
constexpr UINT ViewStyleId = 102;
constexpr UINT MediaBinId = 108;
constexpr UINT ButtonsId = 300;
constexpr UINT ViewButtonsId = 302;

enum Image { AddImage, ViewStyleImage };
constexpr UINT Images = 1005;
constexpr Resources::Picture pictures[] = {{Resources::Picture::Png, Images, "app/panes/media-buttons.png"}};
const Resources::Add addPictures(pictures);

const OrvanUiGdi::ImageList& GetButtonImages() {
    static OrvanUiGdi::ImageList images;
    if (images.IsEmpty()) {
        images.Create(2, Images);
    }
    return images;
}

} // namespace

BEGIN_MESSAGE_MAP(MediaPane, TopLevelPane)
ON_MESSAGE(WM_CREATE, OnCreate)
ON_MESSAGE(WM_SIZE, OnSize)
ON_MESSAGE(WM_PAINT, OnPaint)
ON_COMMAND(AddMediaId, OnAddMedia)
ON_COMMAND(ViewStyleId, OnViewStyle)
END_MESSAGE_MAP()

MediaPane::MediaPane(CMainFrame* frame) : TopLevelPane(frame, Pane_Media, IDS_MEDIA_TITLE) {}

int MediaPane::OnCreate(CREATESTRUCTW* create) {
    if (TopLevelPane::OnCreate(create) != 0 || !m_buttons.Create(this, ButtonsId) ||
        !m_viewButtons.Create(this, ViewButtonsId) || !m_mediaBin.Create(this, MediaBinId)) {
        return -1;
    }
    m_addMedia.Create(IDS_ADD_MEDIA_TIP, AddMediaId, GetButtonImages(), AddImage, &m_buttons);
    m_addMedia.SetText(LoadResourceString(IDS_ADD_MEDIA));
    m_buttons.AddButton(&m_addMedia);
    m_buttons.ResizeToContent();
    m_viewStyle.Create(IDS_VIEW_STYLE_TIP, ViewStyleId, GetButtonImages(), ViewStyleImage, &m_viewButtons);
    m_viewButtons.AddButton(&m_viewStyle);
    m_viewButtons.ResizeToContent();
    return 0;
}

void MediaPane::OnSize(UINT type, int width, int height) {
    TopLevelPane::OnSize(type, width, height);
    if (width > 0 && height > 0) {
        const CSize style = m_viewButtons.GetContentSize();
        m_viewButtons.MoveWindow(CRect(CPoint(width - style.cx, 0), style));
        m_mediaBin.MoveWindow(0, m_buttons.GetContentSize().cy, width,
                              std::max(0, height - m_buttons.GetContentSize().cy));
    }
}

void MediaPane::OnPaint() {
    CPaintDC dc(this);
    dc.FillSolidRect(&dc.m_ps.rcPaint, GetSysColor(COLOR_3DFACE));
}
