#pragma once

// A cell of one of the program's galleries. Under the pointer it plays: an effect, a clip, a transition.

#include "engine/foundation/Bitmap.h"
#include "engine/foundation/StreamInfo.h"
#include "engine/foundation/TimeRange.h"
#include "platform/uikit/TreeListItems.h"

#include <memory>
#include <optional>

class GalleryWnd;
class MediaPreviewPlayer;
namespace OrvanAV {
class CAudioRenderUser;
class CRenderEngine;
class CVideoRenderUser;
} // namespace OrvanAV
namespace Timeline {
class CSource;
}

// Where a cell describes itself.
struct PreviewTarget {
    OrvanAV::CRenderEngine& engine;
    OrvanAV::CVideoRenderUser& video;
    OrvanAV::CAudioRenderUser* audio = nullptr; // null: only a thumbnail is wanted

    // Makes the engine play streams like these, each of which may be null; false when it cannot.
    bool SetFormats(const OrvanAV::CAudioStreamInfo* sound, const OrvanAV::CVideoStreamInfo* pictures) const;
};

struct Preview {
    OrvanAV::CTRange range;
    CSize frameSize; // 0: only sound
};

class GalleryCell : public OrvanUiGdi::TreeList::Cell {
public:
    static constexpr CSize ThumbnailSize{80, 60};
    static constexpr UINT AudioPicture = 234; // in the place of a thumbnail

    virtual std::optional<Preview> BuildPreview(const PreviewTarget& target) = 0; // none: there is nothing to play
    std::optional<Preview> Play(MediaPreviewPlayer& player); // where that shows; none: there is nothing to play
    CString GetTooltipText() override { return GetText(0); }
    void OnMouseHover() override;
    void OnMouseLeave() override;
    void ShowAs(const GalleryCell& other); // with the picture and preview of the other cell
    std::optional<Preview> BuildShownPreview(const PreviewTarget& target) {
        return (m_shownAs ? *m_shownAs : *this).BuildPreview(target);
    }
    void DropThumbnail() { m_thumbnail = nullptr; } // it is made anew when it is drawn

protected:
    GalleryWnd& GetGallery() const;
    // The picture at this fraction of its preview; made when it is first drawn.
    void DrawThumbnail(CDC& dc, const CRect& rect, double position);
    virtual COLORREF GetBackdrop() const { return RGB(0, 0, 0); } // as in a film, where nothing lies below
    static void DrawPicture(CDC& dc, UINT picture, const CRect& rect);
    static OrvanAV::CVideoStreamInfo GetPreviewFormat(CSize size);
    // Describes clips that begin at 0, the first one lowest, in the size of a thumbnail.
    static std::optional<Preview> PreviewClips(const PreviewTarget& target,
                                               const std::vector<Timeline::CSource*>& clips);

private:
    Kernel::CPtr<OrvanAV::CBitmap> m_thumbnail;
    std::shared_ptr<GalleryCell> m_shownAs; // null: as itself
};
