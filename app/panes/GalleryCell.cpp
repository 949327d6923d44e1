#include "app/panes/GalleryCell.h"

#include "app/document/FilmPicture.h"
#include "app/document/Media.h"
#include "app/panes/GalleryWnd.h"
#include "app/program/MediaPreviewPlayer.h"
#include "engine/playback/RenderEngine.h"
#include "platform/windows/DC.h"
#include "platform/windows/Picture.h"

using namespace OrvanAV;

namespace {

constexpr double PreviewRate = 25;

} // namespace

bool PreviewTarget::SetFormats(const CAudioStreamInfo* sound, const CVideoStreamInfo* pictures) const {
    if (!audio) {
        return true;
    }
    const auto heard = sound ? sound->Clone() : nullptr;
    if (heard) {
        heard->SetPCMFormat(CPCMFormat(sound->GetPCMFormat().GetSampleRate(), 16, 2));
    }
    const auto shown = pictures ? pictures->Clone() : nullptr;
    if (shown && (shown->IsVariableRate() || shown->IsStatic())) {
        shown->SetFrameRate(PreviewRate);
    }
    return engine.SetFormats(heard.get(), shown.get());
}

CVideoStreamInfo GalleryCell::GetPreviewFormat(CSize size) {
    CVideoStreamInfo stream;
    stream.GetDIBFormat().SetFrameSize(size);
    stream.GetDIBFormat().SetPixelFormat(PixelFormat::Bgra32);
    stream.SetFrameRate(PreviewRate);
    return stream;
}

std::optional<Preview> GalleryCell::PreviewClips(const PreviewTarget& target,
                                                 const std::vector<Timeline::CSource*>& clips) {
    const CVideoStreamInfo format = GetPreviewFormat(ThumbnailSize);
    if (!target.SetFormats(nullptr, &format)) {
        return {};
    }
    for (Timeline::CSource* clip : clips) {
        ScaleSpatial(*clip, &format.GetDIBFormat());
        dynamic_cast<const Timeline::CVideoObject&>(*clip).RenderVideo(&target.video);
    }
    return Preview{clips.front()->GetRange(), ThumbnailSize};
}

GalleryWnd& GalleryCell::GetGallery() const {
    return static_cast<GalleryWnd&>(GetCtrl());
}

void GalleryCell::ShowAs(const GalleryCell& other) {
    m_shownAs.reset(static_cast<GalleryCell*>(other.Clone().release()));
    DropThumbnail();
}

void GalleryCell::OnMouseHover() {
    GetGallery().StartPreview(*this);
}

void GalleryCell::OnMouseLeave() {
    GetGallery().StopPreview();
}

std::optional<Preview> GalleryCell::Play(MediaPreviewPlayer& player) {
    if (!player.OpenDescription()) {
        return {};
    }
    const std::optional<Preview> preview =
        BuildShownPreview({*player.GetEngine(), *player.GetVideoRenderUser(), player.GetAudioRenderUser()});
    player.CloseDescription(preview ? preview->range : CTRange(), preview ? preview->frameSize : CSize());
    if (preview) {
        player.Play();
    }
    return preview;
}

void GalleryCell::DrawThumbnail(CDC& dc, const CRect& rect, double position) {
    if (MediaPreviewPlayer* const player = GetMediaPreviewPlayer(); player && !m_thumbnail) {
        const auto describe = [&](CVideoRenderUser& pictures, CTRange& span) {
            const std::optional<Preview> preview = BuildShownPreview({*player->GetEngine(), pictures});
            span = preview ? preview->range : CTRange();
            return preview.has_value();
        };
        m_thumbnail = player->RenderPoster(describe, position);
    }
    dc.FillSolidRect(&rect, GetBackdrop());
    if (m_thumbnail) {
        dc.DrawPixels(m_thumbnail->GetPixels(), rect);
    }
}

void GalleryCell::DrawPicture(CDC& dc, UINT picture, const CRect& rect) {
    dc.DrawPixels(LoadPicture(Resources::Picture::Png, picture)->GetPixels(), rect);
}
