#include "app/panes/MediaFileDialog.h"

#include "app/document/KestravaDoc.h"
#include "app/panes/MediaBinCells.h"
#include "app/panes/MediaBinItems.h"
#include "app/program/MainWindow.h"
#include "app/program/MediaPreviewPlayer.h"
#include "engine/foundation/MediaFileStreams.h"
#include "engine/foundation/TimeText.h"
#include "engine/playback/RenderEngine.h"
#include "engine/playback/VideoDevice.h"
#include "engine/playback/VideoPreviewRect.h"
#include "engine/servers/PosterRequest.h"
#include "platform/base/Translation.h"
#include "platform/drawing/LtBitmap.h"
#include "platform/windows/DC.h"
#include "platform/windows/Wnd.h"
#include "ui/controls/UiHelpers.h"
#include "ui/program/Ids.h"

using namespace OrvanAV;

CString DescribeStreams(const CVideoStreamInfo* video, const CAudioStreamInfo* audio) {
    CString text;
    const auto addLine = [&](const char16_t* name, const CString& value) {
        text += Translated(name) + u": " + value + u"\n";
    };
    const CTDur duration =
        std::max(video && !video->IsStatic() ? video->GetDuration() : CTDur(), audio ? audio->GetDuration() : CTDur());
    if (duration > 0) {
        addLine(ListText(u"Duration"), UI::FormatTime(CTPos(duration)));
        text += u"\n";
    }
    if (video) {
        const CDIBFormat& frame = video->GetDIBFormat();
        addLine(ListText(u"Frame Size"), FormatText(u"%d x %d", frame.GetWidth(), frame.GetHeight()));
        if (!video->IsStatic()) {
            addLine(ListText(u"Frame rate"),
                    video->IsVariableRate() ? Translated(u"Variable") : FormatText(u"%.4f", video->GetFrameRate()));
        }
        addLine(ListText(u"Pixel aspect ratio"), FormatText(u"%.4f", frame.GetPixelAspectRatio()));
        constexpr const char16_t* Orders[] = {ListText(u"Progressive"), ListText(u"Top first"),
                                              ListText(u"Bottom first")};
        if (const int order = video->GetInterlacingType(); !video->IsStatic() && order < std::ssize(Orders)) {
            addLine(ListText(u"Interlace"), Translated(Orders[order]));
        }
    }
    if (video && audio) {
        text += u"\n";
    }
    if (audio) {
        const CPCMFormat& sound = audio->GetPCMFormat();
        addLine(ListText(u"Audio Channels"), FormatText(u"%d", sound.GetChannelCount()));
        addLine(ListText(u"Audio sample rate"), FormatText(u"%d", sound.GetSampleRate()));
        addLine(ListText(u"Bits per sample"), FormatText(u"%d", sound.GetBitsPerSample()));
    }
    return text;
}

// --- Player ----------------------------------------------------------------------------------------------------------
// Hears what the engine has found out about the marked file, and plays it. Its window is never seen: the frames go on
// into the dialog.
class CMediaFileDialog::Player : public CWnd {
public:
    explicit Player(CMediaFileDialog& dialog) : m_dialog(dialog) {
        CreateEx(0, nullptr, u"", WS_POPUP, Place, nullptr, 0);
        m_picture.OnParentCreate(this, 0);
    }
    ~Player() override {
        Forget();
        DestroyWindow();
    }

    void Show(const CString& path) {
        Forget();
        if (GetRenderEngine() && !path.IsEmpty()) {
            m_file = std::make_unique<CMediaBinFileCell>(CMediaItem(path));
            m_file->StartProbing(*this);
        }
    }
    void PlayOrPause() {
        if (m_playing) {
            if (GetMediaPreviewPlayer()->IsPlaying()) {
                GetMediaPreviewPlayer()->Pause();
            } else {
                GetMediaPreviewPlayer()->Play();
            }
        }
    }
    void Seek(double position) {
        if (m_playing) {
            const auto length = static_cast<double>(m_playing->range.Size().GetSamples());
            GetMediaPreviewPlayer()->GetEngine()->Seek(m_playing->range.GetLeft() +
                                                       CTDur(static_cast<std::int64_t>(position * length)));
        }
    }

private:
    static constexpr CRect Place{0, 0, 200, 150};
    static constexpr UINT_PTR StartTimer = 1, PositionTimer = 2;
    static constexpr UINT StartDelay = 300; // who goes through the list by keys has passed the file by then
    static constexpr UINT PositionPeriod = 100;

    void Forget() {
        KillTimer(StartTimer);
        if (std::exchange(m_playing, std::nullopt)) {
            KillTimer(PositionTimer);
            GetMediaPreviewPlayer()->GetEngine()->GetVideoWindowHandler()->LeavePaintingTo(nullptr);
            GetMediaPreviewPlayer()->DetachPreviewRect(&m_picture);
        }
        m_file.reset();
        m_poster.reset();
        m_text.Empty();
        m_dialog.SetPreview({}, {});
        m_dialog.HidePlayer();
    }

    LRESULT OnDescribed(WPARAM request, LPARAM result) {
        if (!m_file || !m_file->OnFileDescribed(static_cast<int>(request), SUCCEEDED(static_cast<HRESULT>(result))) ||
            m_file->GetState() != CFileCell::Ready) {
            return 0;
        }
        const auto video = m_file->GetVideoStreamInfo();
        m_text = DescribeStreams(video.get(), m_file->GetAudioStreamInfo().get());
        if (video) {
            m_poster = std::make_unique<CFilePosterRequest>(GetRenderEngine()->GetPosterServer(0), m_file->GetPath(), 0,
                                                            video.get());
        }
        ShowPoster();
        SetTimer(StartTimer, StartDelay);
        return 0;
    }
    LRESULT OnPoster(WPARAM, LPARAM) {
        ReplyMessage(0);
        if (m_poster) {
            m_poster->OnReceived();
            ShowPoster();
        }
        return 0;
    }
    void ShowPoster() { // until the first frame is there
        OrvanGDI::CLtBitmap picture;
        const Kernel::CPtr<CVideoFrame> frame = m_poster ? m_poster->Order(Place.Size(), 0, this) : nullptr;
        if (frame && frame->GetBitmap()) {
            const CRect part = frame->GetValidRect();
            picture = OrvanGDI::CLtBitmap(part.Width(), part.Height(), 32);
            picture.BitBlt(0, 0, part.Width(), part.Height(), *frame->GetBitmap(), part.left, part.top);
        }
        m_dialog.SetPreview(picture.GetPixels(), m_text);
    }

    void Play() {
        MediaPreviewPlayer* const player = GetMediaPreviewPlayer();
        if (!player) {
            return;
        }
        player->AttachPreviewRect(&m_picture, this);
        m_picture.MoveRect(Place, false);
        player->GetEngine()->GetVideoWindowHandler()->LeavePaintingTo(m_hWnd);
        m_playing = m_file->Play(*player);
        if (m_playing) {
            PlayFilm(0); // nobody can listen to both
            SetTimer(PositionTimer, PositionPeriod);
        } else {
            player->DetachPreviewRect(&m_picture);
        }
    }
    LRESULT OnNewFrame(WPARAM, LPARAM) {
        const CRect place =
            m_playing ? GetMediaPreviewPlayer()->GetEngine()->GetVideoWindowHandler()->GetDrawRect() & Place : CRect();
        if (place.IsRectEmpty()) {
            return 0;
        }
        m_poster.reset();
        ::CBitmap picture;
        CDC dc;
        picture.CreateCompatibleBitmap(nullptr, place.Width(), place.Height());
        dc.CreateCompatibleDC(nullptr);
        dc.SelectObject(&picture);
        dc.SetViewportOrg(-place.left, -place.top);
        m_picture.OnParentPaint(&dc, place);
        m_dialog.SetPreview(picture.GetPixels(), m_text);
        return 0;
    }
    LRESULT OnEnded(WPARAM wParam, LPARAM lParam) {
        if (m_playing) {
            GetMediaPreviewPlayer()->OnEndReached(wParam, lParam);
        }
        return 0;
    }
    void OnTimer(UINT_PTR timer) {
        if (timer == StartTimer) {
            KillTimer(StartTimer);
            return Play();
        }
        MediaPreviewPlayer& player = *GetMediaPreviewPlayer();
        m_dialog.ShowPlayer(player.IsPlaying(), m_playing->range.GetParam(player.GetEngine()->GetTimelineTime()));
    }
    DECLARE_MESSAGE_MAP()

    CMediaFileDialog& m_dialog;
    CVideoPreviewRect m_picture;
    std::unique_ptr<CMediaBinFileCell> m_file;
    std::optional<::Preview> m_playing;
    CString m_text;
    std::unique_ptr<CFilePosterRequest> m_poster;
};

BEGIN_MESSAGE_MAP(CMediaFileDialog::Player, CWnd)
ON_MESSAGE(WM_FILE_DESCRIBED, OnDescribed)
ON_MESSAGE(FilePosterReady, OnPoster)
ON_MESSAGE(CVideoWindowHandler::NewFrame, OnNewFrame)
ON_MESSAGE(WM_PREVIEW_ENDED, OnEnded)
ON_MESSAGE(WM_TIMER, OnTimer)
END_MESSAGE_MAP()

// --- CMediaFileDialog ------------------------------------------------------------------------------------------------
CMediaFileDialog::CMediaFileDialog(CWnd* parent, const CString& replaced, DWORD flags, const CString& filter)
    : CFileDialog(true, {}, replaced, OFN_HIDEREADONLY | OFN_FILEMUSTEXIST | flags, filter, parent),
      m_player(std::make_unique<Player>(*this)) {
    hasPreview = true;
}
CMediaFileDialog::CMediaFileDialog(CWnd* parent, const CString& replaced)
    : CMediaFileDialog(parent, replaced, replaced.IsEmpty() ? OFN_ALLOWMULTISELECT : 0,
                       MediaBinItems::GetFileFilter()) {}
CMediaFileDialog::CMediaFileDialog(CWnd* parent, bool withImages, bool withAudio)
    : CMediaFileDialog(parent, {}, 0, MediaBinItems::GetFileFilter(withImages, withAudio)) {}
CMediaFileDialog::~CMediaFileDialog() = default;

void CMediaFileDialog::OnFileNameChange() {
    m_player->Show(GetPathName());
}
void CMediaFileDialog::OnPlayOrPause() {
    m_player->PlayOrPause();
}
void CMediaFileDialog::OnPlayPosition(double position) {
    m_player->Seek(position);
}
