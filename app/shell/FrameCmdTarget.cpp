#include "app/document/KestravaDoc.h"
#include "app/preview/FilmPicture.h"
#include "app/shell/AppAttributesMgr.h"
#include "app/shell/BaseCmdTarget.h"
#include "app/shell/Ids.h"
#include "app/shell/MainFrame.h"
#include "app/shell/Shell.h"
#include "platform/base/Resources.h"
#include "platform/drawing/FilterManager.h"
#include "platform/windows/Clipboard.h"
#include "platform/windows/FileDialog.h"

#include <cstring>

// Takes the picture at the caret out of the film, in its full size.

using namespace OrvanAV;

namespace {

constexpr UINT SaveFailed = 88;
constexpr UINT SaveTitle = 715;
constexpr Resources::Text texts[] = {{SaveFailed, u"Error: Could not save frame"}, {SaveTitle, u"Save Frame"}};
const Resources::Add addTexts(texts);

// With square pixels, or the picture would look squeezed elsewhere. Empty when it cannot be made.
OrvanGDI::CLtBitmap GrabFrame() {
    const CWaitCursor wait;
    const Kernel::CPtr<CVideoFrame> frame = GrabTimelineFrame(GetOpenDocument()->GetCaret(), false, true);
    if (!frame || !frame->GetBitmap()) {
        return {};
    }
    const CRect part = frame->GetValidRect();
    OrvanGDI::CLtBitmap picture(part.Width(), part.Height(), 24);
    picture.BitBlt(0, 0, part.Width(), part.Height(), *frame->GetBitmap(), part.left, part.top);
    return picture;
}

class CFrameCmdTarget : public BaseCmdTarget {
    void OnSaveFrame();
    void OnCopyFrame();
    DECLARE_MESSAGE_MAP()
};

BEGIN_MESSAGE_MAP(CFrameCmdTarget, BaseCmdTarget)
ON_COMMAND(ID_SAVE_FRAME, OnSaveFrame)
ON_COMMAND(ID_COPY_FRAME, OnCopyFrame)
END_MESSAGE_MAP()

const BaseCmdTarget::Add<CFrameCmdTarget> add(BaseCmdTarget::Preview);

void CFrameCmdTarget::OnSaveFrame() {
    CFileDialog dialog(false, u"png", u"Frame", OFN_OVERWRITEPROMPT, u"PNG|*.png|JPEG|*.jpg|Bitmap|*.bmp||",
                       GetMainFrame());
    dialog.title = LoadResourceString(SaveTitle);
    dialog.initialFolder = GetAppAttributesMgr().GetString(u"Save Frame Path", {});
    if (dialog.DoModal() != IDOK) {
        return;
    }
    GetAppAttributesMgr().Set(u"Save Frame Path", dialog.GetFolderPath());
    const OrvanGDI::CLtBitmap picture = GrabFrame();
    if (picture.GetDataSize() == 0 || !OrvanGDI::FilterManager::GetInstance()->Save(picture, dialog.GetPathName())) {
        AfxMessageBox(SaveFailed, MB_ICONWARNING);
    }
}

void CFrameCmdTarget::OnCopyFrame() {
    const OrvanGDI::CLtBitmap picture = GrabFrame();
    if (picture.GetDataSize() == 0) {
        return;
    }
    const PixelView pixels = picture.GetPixels();
    BITMAPINFOHEADER header;
    header.biWidth = pixels.width;
    header.biHeight = pixels.height;
    header.biBitCount = 24;
    const std::size_t rowSize = static_cast<std::size_t>(pixels.width) * 3;
    const std::size_t stride = (rowSize + 3) / 4 * 4;
    const HGLOBAL memory = GlobalAlloc(sizeof header + stride * static_cast<std::size_t>(pixels.height));
    auto* bytes = static_cast<BYTE*>(GlobalLock(memory));
    std::memcpy(bytes, &header, sizeof header);
    bytes += sizeof header;
    for (int y = pixels.height - 1; y >= 0; --y, bytes += stride) { // from the lowest row up
        std::memcpy(bytes, pixels.At(0, y), rowSize);
    }
    auto source = std::make_unique<COleDataSource>();
    source->CacheGlobalData(CF_DIB, memory);
    COleDataSource::SetClipboard(std::move(source));
}

} // namespace
