#include "app/docking/PaneManager.h"
#include "app/document/FilmPicture.h"
#include "app/document/KestravaDoc.h"
#include "app/document/VideoObjects.h"
#include "app/panes/MediaBinGallery.h"
#include "app/panes/MediaPane.h"
#include "app/program/MainWindow.h"
#include "app/shell/SaveFrameDlg.h"
#include "platform/windows/Clipboard.h"
#include "ui/controls/KVFilterManager.h"
#include "ui/program/BaseCmdTarget.h"
#include "ui/program/Ids.h"
#include "ui/program/Program.h"

#include <cstring>

// Takes the picture at the caret out of the film, in its full size.

using namespace OrvanAV;

namespace {

constexpr UINT SaveFailed = 88;
constexpr Resources::Text Texts[] = {{SaveFailed, u"Error: Could not save frame"}};
const Resources::Add addTexts(Texts);

// Empty when it cannot be made.
OrvanGDI::CLtBitmap GrabPicture(bool withAlpha, bool squarePixels) {
    const CWaitCursor wait;
    return GrabTimelinePicture(GetOpenDocument()->GetCaret(), withAlpha, squarePixels);
}

HGLOBAL ToDib(const OrvanGDI::CLtBitmap& picture) {
    const PixelView pixels = picture.GetPixels();
    const std::size_t rowSize = static_cast<std::size_t>(pixels.width * picture.GetBitsPerPixel() / 8);
    const std::size_t stride = (rowSize + 3) / 4 * 4;
    BITMAPINFOHEADER header;
    header.biWidth = pixels.width;
    header.biHeight = pixels.height;
    header.biBitCount = static_cast<WORD>(picture.GetBitsPerPixel());
    header.biSizeImage = static_cast<DWORD>(stride * static_cast<std::size_t>(pixels.height));
    const HGLOBAL memory = GlobalAlloc(sizeof header + header.biSizeImage);
    auto* bytes = static_cast<BYTE*>(GlobalLock(memory));
    std::memcpy(bytes, &header, sizeof header);
    bytes += sizeof header;
    for (int y = pixels.height - 1; y >= 0; --y, bytes += stride) { // from the lowest row up
        std::memcpy(bytes, pixels.At(0, y), rowSize);
    }
    return memory;
}

// Both pictures are made at once: the clipboard outlives the film and its engine.
class CBitmapDataSource : public COleDataSource {
public:
    CBitmapDataSource() {
        Offer(CF_DIB, false);
        Offer(RegisterClipboardFormatW(u"Orvan Transparent DIB"), true);
    }

private:
    void Offer(UINT format, bool withAlpha) {
        if (const OrvanGDI::CLtBitmap picture = GrabPicture(withAlpha, true); picture.GetDataSize() != 0) {
            CacheGlobalData(format, ToDib(picture));
        }
    }
};

class FrameCmdTarget : public BaseCmdTarget {
    void OnSaveFrame();
    void OnCopyFrame() { COleDataSource::SetClipboard(std::make_unique<CBitmapDataSource>()); }
    DECLARE_MESSAGE_MAP()
};

BEGIN_MESSAGE_MAP(FrameCmdTarget, BaseCmdTarget)
ON_COMMAND(ID_SAVE_FRAME, OnSaveFrame)
ON_COMMAND(ID_COPY_FRAME, OnCopyFrame)
END_MESSAGE_MAP()

const BaseCmdTarget::Add<FrameCmdTarget> add(BaseCmdTarget::Preview);

void FrameCmdTarget::OnSaveFrame() {
    CSaveFrameDlg dialog;
    if (dialog.DoModal() != IDOK) {
        return;
    }
    const OrvanGDI::CLtBitmap picture = GrabPicture(dialog.isTransparent, dialog.stretchesPixels);
    if (picture.GetDataSize() == 0 || !GetKVFilterManager().Save(picture, dialog.path, dialog.GetFormat(), -1)) {
        AfxMessageBox(LoadResourceString(SaveFailed) + u"\n" + dialog.path, MB_ICONERROR);
    } else if (dialog.addsToMedia) {
        MediaPane& pane = *GetMediaPane();
        const double pixelAspect =
            dialog.stretchesPixels ? 1 : GetDocumentVideoStreamInfo()->GetDIBFormat().GetPixelAspectRatio();
        pane.GetMediaBinGallery().AddFile(dialog.path, pixelAspect);
        pane.ShowMediaBin();
        GetPaneManager().ShowPane(Pane_Media);
    }
}

} // namespace
