#include "app/panes/MediaCells.h"

#include "app/document/AudioObjects.h"
#include "app/document/KestravaDoc.h"
#include "app/document/VideoObjects.h"
#include "app/panes/Texts.h"
#include "app/shell/AppAttributesMgr.h"
#include "app/shell/Ids.h"
#include "app/shell/Shell.h"
#include "engine/foundation/MediaFrame.h"
#include "engine/foundation/PictureUtilities.h"
#include "engine/foundation/TimeText.h"
#include "engine/playback/RenderEngine.h"
#include "platform/windows/DC.h"
#include "platform/windows/Picture.h"

#include <optional>

using namespace OrvanAV;
using namespace Timeline;

namespace {

constexpr UINT VideoPicture = 233;
constexpr UINT AudioPicture = 234;
constexpr UINT UnreadablePicture = 235;
constexpr UINT MadePicture = 236;
constexpr Resources::Picture pictures[] = {
    {Resources::Picture::Png, VideoPicture, "app/panes/media-video.png"},
    {Resources::Picture::Png, AudioPicture, "app/panes/media-audio.png"},
    {Resources::Picture::Png, UnreadablePicture, "app/panes/media-unreadable.png"},
    {Resources::Picture::Png, MadePicture, "app/panes/media-made.png"},
};
const Resources::Add addPictures(pictures);

constexpr int LongestWait = 1000; // for a file that is put on the timeline before it is known

void DrawPicture(CDC& dc, UINT picture, const CRect& rect) {
    dc.DrawPixels(LoadPicture(Resources::Picture::Png, picture)->GetPixels(), rect);
}

CTDur GetDurationSetting(const char16_t* name) {
    return CTDur(GetAppAttributesMgr().GetLongLong(name, TicksPerSecond));
}

CTDur ToWholeFrames(CTDur length) {
    CTPos end(length);
    if (GetAppAttributesMgr().GetBool(u"Quantize To Frames", true)) {
        GetOpenDocument()->QuantizeToFrames(end, Quantize_Down);
    }
    return CTDur(end);
}

// What a clip shows of a stream.
struct Stretch {
    CTRange media;
    CTDur shift;    // of the clip: the stream begins after the used part of its file
    CTDur duration; // from the start of the used part
};

// `used` is in the time of the file. Without it, all but the head is used that another stream does not have.
std::optional<Stretch> GetStretch(const CMediaStreamInfo& stream, const CTRange& used, CTDur head) {
    const CTDur length = stream.GetDuration();
    if (used.IsEmpty()) {
        return length > head ? std::optional(Stretch{{CTPos(head), CTPos(length)}, {}, length - head}) : std::nullopt;
    }
    const CTPos start = stream.GetStartTime();
    const CTPos first = std::max(used.GetLeft(), start);
    const CTPos last = std::min(used.GetRight(), start + length);
    if (last <= first) {
        return std::nullopt;
    }
    return Stretch{{CTPos(first - start), CTPos(last - start)}, first - used.GetLeft(), last - used.GetLeft()};
}

template<class Clip, class Info>
std::unique_ptr<Clip> CreateClip(const CMediaBinFileCell& cell, int streamIndex, const Info& stream) {
    auto clip = std::make_unique<Clip>();
    clip->SetFile(cell.GetPath(), streamIndex);
    clip->SetName(cell.GetLabel());
    clip->SetStreamInfo(stream);
    return clip;
}

// False when less than a frame is left.
template<class Clip>
bool SetStretch(Clip& clip, const Stretch& stretch) {
    const CTDur length = ToWholeFrames(stretch.media.Size());
    clip.SetMediaRange(stretch.media, true);
    clip.SetRange({CTPos(0), CTPos(length)});
    clip.SetTimeMap({1, stretch.shift.GetSamples()});
    return length > 0;
}

} // namespace

std::unique_ptr<CMediaCell> CMediaCell::Create(std::unique_ptr<CMediaItemBase> item) {
    if (auto* const file = dynamic_cast<CMediaItem*>(item.get())) {
        item.release();
        return std::make_unique<CMediaBinFileCell>(std::unique_ptr<CMediaItem>(file));
    }
    return std::make_unique<CMediaBinProcCell>(std::move(item));
}

// --- What is in the file ---------------------------------------------------------------------------------------------
CMediaBinFileCell::~CMediaBinFileCell() {
    Restart();
}

void CMediaBinFileCell::Restart() {
    if (m_state == Probing && GetRenderEngine()) {
        GetRenderEngine()->RevokeFormatRequest(m_request);
    }
    m_state = Waiting;
    m_streams = nullptr;
    m_poster.reset();
}

void CMediaBinFileCell::StartProbing(CWnd& gallery) {
    m_request = GetRenderEngine()->RequestFileFormats(GetPath(), &gallery, WM_FILE_DESCRIBED);
    m_state = Probing;
}

bool CMediaBinFileCell::OnFileDescribed(int request, bool succeeded) {
    if (m_state != Probing || request != m_request) {
        return false;
    }
    succeeded = succeeded && GetRenderEngine()->FetchFileFormats(m_streams, request) && m_streams;
    m_state = succeeded ? Ready : Failed;
    Invalidate();
    return true;
}

void CMediaBinFileCell::WaitForDescription() {
    if (m_state == Waiting || m_state == Probing) {
        Restart();
        if (GetRenderEngine()->GetFileFormats(m_streams, GetPath(), LongestWait)) {
            m_state = Ready;
        }
    }
}

std::unique_ptr<CVideoStreamInfo> CMediaBinFileCell::GetVideoStreamInfo(int* stream) const {
    const CVideoStreamInfo* const found = m_streams ? m_streams->GetPrimaryVideo(stream) : nullptr;
    if (!found || !GetMediaItem().GetOverrides().useVideo) {
        return nullptr;
    }
    auto info = found->Clone();
    GetMediaItem().ApplyStreamOverrides(info.get(), nullptr);
    return info;
}

std::unique_ptr<CAudioStreamInfo> CMediaBinFileCell::GetAudioStreamInfo(int* stream) const {
    const CAudioStreamInfo* const found = m_streams ? m_streams->GetPrimaryAudio(stream) : nullptr;
    if (!found || !GetMediaItem().GetOverrides().useAudio) {
        return nullptr;
    }
    auto info = found->Clone();
    GetMediaItem().ApplyStreamOverrides(nullptr, info.get());
    return info;
}

CTDur CMediaBinFileCell::GetDuration() const {
    const auto video = GetVideoStreamInfo();
    const auto audio = GetAudioStreamInfo();
    return std::max(video && !video->IsStatic() ? video->GetDuration() : CTDur(),
                    audio ? audio->GetDuration() : CTDur());
}

// --- What is shown ---------------------------------------------------------------------------------------------------
CString CMediaBinFileCell::GetText(int column) const {
    const CTRange& used = GetMediaItem().GetRange();
    if (column == 0) {
        return GetLabel();
    }
    if (used.IsEmpty()) {
        const CTDur duration = GetDuration();
        return column == 1 && duration > 0 ? UI::FormatTime(CTPos(duration)) : CString();
    }
    return UI::FormatTime(column == 1 ? CTPos(used.Size()) : column == 2 ? used.GetLeft() : used.GetRight());
}

CString CMediaBinFileCell::GetTooltipText() {
    CString text = GetLabel() + u"\n" + GetPath();
    if (m_state == Failed) {
        return text + u"\n" + LoadResourceString(IDS_FILE_UNREADABLE);
    }
    if (const auto video = GetVideoStreamInfo()) {
        const CSize size = video->GetDIBFormat().GetFrameSize();
        CString line;
        line.Format(u"\n%d x %d", size.cx, size.cy);
        text += line;
        if (!video->IsStatic() && !video->IsVariableRate()) {
            line.Format(u", %.4g fps", video->GetFrameRate());
            text += line;
        }
    }
    if (const auto audio = GetAudioStreamInfo()) {
        CString line;
        line.Format(u"\n%d Hz", audio->GetPCMFormat().GetSampleRate());
        text += line;
    }
    const CString duration = GetText(1);
    return duration.IsEmpty() ? text : text + u"\n" + duration;
}

// The first frame of the part that is used.
bool CMediaBinFileCell::DrawPoster(CDC& dc, const CRect& rect) {
    const auto video = GetVideoStreamInfo();
    if (!video) {
        return false;
    }
    if (!m_poster) {
        const CTPos start = GetMediaItem().GetRange().GetLeft();
        m_poster = std::make_unique<CFilePosterRequest>(
            GetRenderEngine()->GetPosterServer(0), GetPath(),
            video->GetScaleMedia2Std().GetInverse().ApplyTo(start, Round_Down), video.get());
    }
    const Kernel::CPtr<CVideoFrame> frame = m_poster->Order(rect.Size(), reinterpret_cast<LPARAM>(this), &GetCtrl());
    if (frame) {
        dc.FillSolidRect(&rect, RGB(0, 0, 0));
        frame->PaintFitted(dc, rect, true, true);
    }
    return frame != nullptr;
}

void CMediaBinFileCell::OnPoster() {
    if (m_poster) {
        m_poster->OnReceived();
        Invalidate();
    }
}

void CMediaBinFileCell::ReleasePoster() {
    if (m_poster && m_poster->IsWaiting()) {
        m_poster->Revoke();
    }
}

void CMediaBinFileCell::DrawIcon(CDC& dc, const CRect& rect) {
    if (DrawPoster(dc, rect)) {
        return;
    }
    const bool hasSound = m_state == Ready && !HasVideo() && GetAudioStreamInfo();
    const bool unreadable = m_state == Failed || (m_state == Ready && !HasVideo() && !hasSound);
    DrawPicture(dc, unreadable ? UnreadablePicture : hasSound ? AudioPicture : VideoPicture, rect);
}

// --- Clips -----------------------------------------------------------------------------------------------------------
MediaClips CMediaBinFileCell::CreateSources(bool onlyVideo) {
    WaitForDescription();
    int videoStream = -1, audioStream = -1;
    const auto video = GetVideoStreamInfo(&videoStream);
    const auto audio = GetAudioStreamInfo(&audioStream);
    MediaClips clips;
    if (onlyVideo && !video) {
        return clips;
    }
    const CTRange& used = GetMediaItem().GetRange();
    // Both begin at the same moment of the recording: the stream that begins earlier loses its head.
    const CTDur late = video && audio ? audio->GetStartTime() - video->GetStartTime() : CTDur();
    if (video) {
        auto clip = CreateClip<CVideoFileSource>(*this, videoStream, *video);
        if (video->IsStatic()) {
            clips.duration = GetDurationSetting(u"Image Duration");
            clip->SetRange({CTPos(0), CTPos(ToWholeFrames(clips.duration))});
            clips.video = std::move(clip);
        } else if (const auto stretch = GetStretch(*video, used, std::max(late, CTDur()));
                   stretch && SetStretch(*clip, *stretch)) {
            clips.duration = stretch->duration;
            clips.video = std::move(clip);
        }
    }
    if (audio) {
        auto clip = CreateClip<CAudioFileSource>(*this, audioStream, *audio);
        const auto stretch = GetStretch(*audio, used, std::max(-late, CTDur()));
        if (stretch && SetStretch(*clip, *stretch)) {
            clips.duration = std::max(clips.duration, stretch->duration);
            if (clips.video && !GetAppAttributesMgr().GetBool(u"Auto Extract Audio", true)) {
                static_cast<CVideoFileSource&>(*clips.video).SetEmbeddedAudio(std::move(clip));
            } else {
                clips.audio = std::move(clip);
            }
        }
    }
    return clips;
}

// --- Made pictures and titles ----------------------------------------------------------------------------------------
void CMediaBinProcCell::DrawIcon(CDC& dc, const CRect& rect) {
    DrawPicture(dc, MadePicture, rect);
}

MediaClips CMediaBinProcCell::CreateSources(bool) {
    MediaClips clips;
    if (const auto* const made = dynamic_cast<const CProcMediaItem*>(&GetItem()); made && made->GetParamsEnvelope()) {
        clips.video = std::make_unique<CVideoProcSource>(*made->GetParamsEnvelope());
    } else if (const auto* const title = dynamic_cast<const CDrawSourceMediaItem*>(&GetItem());
               title && title->GetSource()) {
        clips.video = CloneAs<CSource>(*title->GetSource());
    }
    if (clips.video) {
        clips.duration = GetDurationSetting(u"Proc Source Duration");
        clips.video->SetName(GetLabel());
        clips.video->SetRange({CTPos(0), CTPos(clips.duration)});
    }
    return clips;
}
