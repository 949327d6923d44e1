#include "app/panes/MediaFileDialog.h"

#include "app/document/KestravaDoc.h"
#include "app/panes/MediaBinItems.h"
#include "engine/foundation/MediaFileStreams.h"
#include "engine/foundation/TimeText.h"
#include "engine/playback/RenderEngine.h"
#include "engine/servers/PosterRequest.h"
#include "platform/drawing/LtBitmap.h"
#include "platform/windows/Wnd.h"
#include "ui/controls/UiHelpers.h"
#include "ui/program/Ids.h"

using namespace OrvanAV;

CString DescribeStreams(const CVideoStreamInfo* video, const CAudioStreamInfo* audio) {
    CString text;
    const auto addLine = [&](const char16_t* name, const CString& value) {
        text += CString(name) + u": " + value + u"\n";
    };
    const CTDur duration =
        std::max(video && !video->IsStatic() ? video->GetDuration() : CTDur(), audio ? audio->GetDuration() : CTDur());
    if (duration > 0) {
        addLine(u"Duration", UI::FormatTime(CTPos(duration)));
        text += u"\n";
    }
    if (video) {
        const CDIBFormat& frame = video->GetDIBFormat();
        addLine(u"Frame Size", FormatText(u"%d x %d", frame.GetWidth(), frame.GetHeight()));
        if (!video->IsStatic()) {
            addLine(u"Frame rate",
                    video->IsVariableRate() ? CString(u"Variable") : FormatText(u"%.4f", video->GetFrameRate()));
        }
        addLine(u"Pixel aspect ratio", FormatText(u"%.4f", frame.GetPixelAspectRatio()));
        constexpr const char16_t* orders[] = {u"Progressive", u"Top first", u"Bottom first"};
        if (const int order = video->GetInterlacingType(); !video->IsStatic() && order < std::ssize(orders)) {
            addLine(u"Interlace", orders[order]);
        }
    }
    if (video && audio) {
        text += u"\n";
    }
    if (audio) {
        const CPCMFormat& sound = audio->GetPCMFormat();
        addLine(u"Audio Channels", FormatText(u"%d", sound.GetChannelCount()));
        addLine(u"Audio sample rate", FormatText(u"%d", sound.GetSampleRate()));
        addLine(u"Bits per sample", FormatText(u"%d", sound.GetBitsPerSample()));
    }
    return text;
}

// --- Listener --------------------------------------------------------------------------------------------------------
class CMediaFileDialog::Listener : public CWnd {
public:
    explicit Listener(CMediaFileDialog& dialog) : m_dialog(dialog) {
        CreateEx(0, nullptr, u"", WS_POPUP, {}, nullptr, 0);
    }
    ~Listener() override {
        Forget();
        DestroyWindow();
    }

    void Ask(const CString& path) {
        Forget();
        m_path = path;
        if (GetRenderEngine() && !path.IsEmpty()) {
            m_request = GetRenderEngine()->RequestFileFormats(path, this, WM_FILE_DESCRIBED);
        }
    }

private:
    void Forget() {
        if (m_request && GetRenderEngine()) {
            GetRenderEngine()->RevokeFormatRequest(m_request);
        }
        m_request = 0;
        m_poster.reset();
        m_text.Empty();
        m_dialog.SetPreview({}, {});
    }

    LRESULT OnDescribed(WPARAM request, LPARAM) {
        Kernel::CPtr<CMediaFileStreamsInfo> streams;
        if (static_cast<int>(request) != m_request || !GetRenderEngine()->FetchFileFormats(streams, m_request)) {
            return 0;
        }
        m_request = 0;
        const CVideoStreamInfo* const video = streams->GetPrimaryVideo();
        m_text = DescribeStreams(video, streams->GetPrimaryAudio());
        if (video) {
            m_poster = std::make_unique<CFilePosterRequest>(GetRenderEngine()->GetPosterServer(0), m_path, 0, video);
        }
        ShowPreview();
        return 0;
    }
    LRESULT OnPoster(WPARAM, LPARAM) {
        ReplyMessage(0);
        if (m_poster) {
            m_poster->OnReceived();
            ShowPreview();
        }
        return 0;
    }
    void ShowPreview() {
        constexpr CSize size(200, 150);
        OrvanGDI::CLtBitmap picture;
        const Kernel::CPtr<CVideoFrame> frame = m_poster ? m_poster->Order(size, 0, this) : nullptr;
        if (frame && frame->GetBitmap()) {
            const CRect part = frame->GetValidRect();
            picture = OrvanGDI::CLtBitmap(part.Width(), part.Height(), 32);
            picture.BitBlt(0, 0, part.Width(), part.Height(), *frame->GetBitmap(), part.left, part.top);
        }
        m_dialog.SetPreview(picture.GetPixels(), m_text);
    }
    DECLARE_MESSAGE_MAP()

    CMediaFileDialog& m_dialog;
    CString m_path;
    int m_request = 0;
    CString m_text;
    std::unique_ptr<CFilePosterRequest> m_poster;
};

BEGIN_MESSAGE_MAP(CMediaFileDialog::Listener, CWnd)
ON_MESSAGE(WM_FILE_DESCRIBED, OnDescribed)
ON_MESSAGE(FilePosterReady, OnPoster)
END_MESSAGE_MAP()

// --- CMediaFileDialog ------------------------------------------------------------------------------------------------
CMediaFileDialog::CMediaFileDialog(CWnd* parent, const CString& replaced, DWORD flags, const CString& filter)
    : CFileDialog(true, {}, replaced, OFN_HIDEREADONLY | OFN_FILEMUSTEXIST | flags, filter, parent),
      m_listener(std::make_unique<Listener>(*this)) {
    hasPreview = true;
}
CMediaFileDialog::CMediaFileDialog(CWnd* parent, const CString& replaced)
    : CMediaFileDialog(parent, replaced, replaced.IsEmpty() ? OFN_ALLOWMULTISELECT : 0,
                       MediaBinItems::GetFileFilter()) {}
CMediaFileDialog::CMediaFileDialog(CWnd* parent, bool withImages, bool withAudio)
    : CMediaFileDialog(parent, {}, 0, MediaBinItems::GetFileFilter(withImages, withAudio)) {}
CMediaFileDialog::~CMediaFileDialog() = default;

void CMediaFileDialog::OnFileNameChange() {
    m_listener->Ask(GetPathName());
}
