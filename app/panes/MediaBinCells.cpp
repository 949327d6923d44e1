#include "app/panes/MediaBinCells.h"

#include "app/document/FilmPicture.h"
#include "app/document/VideoObjects.h"
#include "ui/program/AppAttributesMgr.h"

using namespace OrvanAV;
using namespace Timeline;

std::unique_ptr<CMediaCell> CMediaBinCell::Create(const CMediaItemBase& item) {
    if (const auto* const file = dynamic_cast<const CMediaItem*>(&item)) {
        return std::make_unique<CMediaBinFileCell>(*file);
    }
    if (const auto* const made = dynamic_cast<const CProcMediaItem*>(&item)) {
        return std::make_unique<CMediaBinProcCell>(*made);
    }
    return std::make_unique<CMediaBinDrawSourceCell>(dynamic_cast<const CDrawSourceMediaItem&>(item));
}

CMediaBinFolder::CMediaBinFolder(const CString& label, bool readOnly, bool collapsed)
    : Folder(collapsed), m_readOnly(readOnly) {
    Folder::SetLabel(label);
}

// --- Files -----------------------------------------------------------------------------------------------------------
std::unique_ptr<CVideoStreamInfo> CMediaBinFileCell::GetVideoStreamInfo(int* stream) const {
    auto info = m_item.GetOverrides().useVideo ? CFileCell::GetVideoStreamInfo(stream) : nullptr;
    m_item.ApplyStreamOverrides(info.get(), nullptr);
    return info;
}

std::unique_ptr<CAudioStreamInfo> CMediaBinFileCell::GetAudioStreamInfo(int* stream) const {
    auto info = m_item.GetOverrides().useAudio ? CFileCell::GetAudioStreamInfo(stream) : nullptr;
    m_item.ApplyStreamOverrides(nullptr, info.get());
    return info;
}

void CMediaBinFileCell::SetItem(const CMediaItem& item) {
    const bool isOtherFile = item.GetPath() != m_item.GetPath();
    m_item = item;
    if (isOtherFile) {
        Restart();
    } else {
        RefreshPoster();
    }
}

// --- Made pictures and titles ----------------------------------------------------------------------------------------
std::optional<Preview> CMadeCell::BuildPreview(const PreviewTarget& target) {
    const std::unique_ptr<CSource> clip = CreateClip();
    if (!clip) {
        return {};
    }
    clip->SetClipRange({CTPos(Seconds(0)), CTPos(Seconds(3))});
    return PreviewClips(target, {clip.get()});
}

MediaClips CMadeCell::CreateSources(bool) {
    MediaClips clips;
    if ((clips.video = CreateClip())) {
        clips.duration = CTDur(GetAppAttributesMgr().GetLongLong(u"Proc Source Duration"));
        ScaleSpatial(*clips.video);
        clips.video->SetName(GetLabel());
        clips.video->SetClipRange({CTPos(0), CTPos(clips.duration)});
    }
    return clips;
}

std::unique_ptr<CSource> CMediaBinProcCell::CreateClip() const {
    const CKeyframeEnvelope* const params = m_item.GetParamsEnvelope();
    return params ? std::make_unique<CVideoProcSource>(*params) : nullptr;
}

std::unique_ptr<CSource> CMediaBinDrawSourceCell::CreateClip() const {
    return m_item.GetSource() ? CloneAs<CSource>(*m_item.GetSource()) : nullptr;
}
