#include "app/discs/ChapterDlg.h"

#include "app/document/AudioObjects.h"
#include "app/document/KestravaDoc.h"
#include "app/document/VideoObjects.h"

using namespace OrvanAV;

namespace {

enum Control : int {
    ChapterDlgId = 15014,
    NextChapterId = 15023, // and the next one
    ReturnToTitleId = 15024,
    SliderId = 15027,
    NameId = 15140,
    NameLabelId = 15141
};

constexpr DWORD visible = WS_VISIBLE, tab = WS_VISIBLE | WS_TABSTOP;
constexpr Resources::DialogControl controls[] = {
    // the dialog puts them in their places
    {u"msctls_trackbar32", SliderId, u"", tab | TBS_NOTICKS, 0, 0, 100, 14},
    {u"BUTTON", NextChapterId, u"&Progress to next chapter", tab | WS_GROUP | BS_AUTORADIOBUTTON, 0, 0, 110, 12},
    {u"BUTTON", ReturnToTitleId, u"&Return to title page", visible | BS_AUTORADIOBUTTON, 0, 0, 110, 12},
    {u"STATIC", NameLabelId, u"&Name:", visible | WS_GROUP, 0, 0, 26, 9},
    {u"EDIT", NameId, u"", tab | WS_BORDER | ES_AUTOHSCROLL, 0, 0, 140, 14},
    {u"BUTTON", IDOK, u"OK", tab | BS_DEFPUSHBUTTON, 0, 0, 50, 14},
    {u"BUTTON", IDCANCEL, u"Cancel", tab, 0, 0, 50, 14},
};
constexpr DWORD resizable = WS_POPUP | WS_CAPTION | WS_SYSMENU | WS_THICKFRAME | WS_CLIPCHILDREN;
constexpr Resources::Dialog dialogs[] = {{ChapterDlgId, u"Chapter Properties", resizable, 330, 290, controls}};
const Resources::Add addDialogs(dialogs);

constexpr CSize leastSize(400, 300);
constexpr UINT_PTR followTimer = 1;
constexpr UINT followEvery = 40; // milliseconds
constexpr int gap = 8;

} // namespace

BEGIN_MESSAGE_MAP(ChapterDlg, CPreviewDlg)
ON_MESSAGE(WM_HSCROLL, OnHScroll)
ON_MESSAGE(WM_TIMER, OnTimer)
END_MESSAGE_MAP()

ChapterDlg::ChapterDlg(CKestravaDoc& document, ChapterPoint& chapter, const CTRange& range, CWnd* parent)
    : CPreviewDlg(ChapterDlgId, parent), m_document(document), m_chapter(chapter), m_isAdded(false), m_range(range),
      m_caret(chapter.GetPosterFramePosition()) {
    SetLeastSize(leastSize);
}

ChapterDlg::ChapterDlg(CKestravaDoc& document, ChapterPoint& added, CWnd* parent)
    : CPreviewDlg(ChapterDlgId, parent), m_document(document), m_chapter(added), m_isAdded(true),
      m_range(0, document.GetExtent().GetRight()), m_caret(added.position) {
    SetLeastSize(leastSize);
}

bool ChapterDlg::OnInitDialog() {
    const Timeline::CVideoMaster& pictures = *m_document.GetTimeline()->GetVideoMaster();
    const Timeline::CAudioMaster& sound = *m_document.GetTimeline()->GetAudioMaster();
    GetRenderEngine()->SetFormats(sound.GetStreamInfo(), pictures.GetStreamInfo());
    ShowPicture(pictures.GetStreamInfo()->GetDIBFormat());
    CPreviewDlg::OnInitDialog();
    m_slider.SetRange(0, static_cast<int>(m_range.Size().GetSamples() / GetFrameDuration().GetSamples()));
    if (m_isAdded) {
        SetWindowText(u"Add Chapter");
        SetDlgItemText(IDOK, u"Add");
    } else if (!m_chapter.text.IsEmpty()) {
        CString name = m_chapter.text;
        name.Replace(u"\r\n", u" ");
        SetWindowText(GetWindowText() + u" - \"" + name + u"\"");
    }

    CVideoRenderUser* const shown = GetRenderEngine()->OpenVideoRender();
    CAudioRenderUser* const heard = GetRenderEngine()->OpenAudioRender();
    pictures.RenderVideo(shown);
    sound.RenderAudio(heard);
    GetRenderEngine()->CloseAndSeek(heard, shown, m_caret, &m_range);
    Seek(m_caret);
    UpdateLayout();
    return true;
}

void ChapterDlg::DoDataExchange(CDataExchange* exchange) {
    DDX_Control(exchange, SliderId, m_slider);
    int choice = m_chapter.progress == ChapterPoint::NextChapter ? 0 : 1;
    DDX_Radio(exchange, NextChapterId, choice);
    m_chapter.progress = choice == 0 ? ChapterPoint::NextChapter : ChapterPoint::ReturnToTitle;
    DDX_Text(exchange, NameId, m_chapter.text);
}

void ChapterDlg::OnOK() {
    UpdateData();
    const CTPos shown = std::min(GetCurrentPosition(), m_range.GetRight() - GetFrameDuration());
    if (m_isAdded) {
        m_chapter.position = shown;
    }
    m_chapter.posterFrameOffset = shown - m_chapter.position;
    CPreviewDlg::OnOK();
}

// The keys that play the film are letters of a name too.
bool ChapterDlg::PreTranslateMessage(MSG* message) {
    const bool isTyping = GetDlgItem(NameId) && message->hwnd == GetDlgItem(NameId)->m_hWnd;
    return isTyping ? CDialog::PreTranslateMessage(message) : CPreviewDlg::PreTranslateMessage(message);
}

void ChapterDlg::LayoutSourceControls(CRect& free) {
    const auto place = [&](int id, int x, int bottom, int width = 0) { // answers its right end
        CRect rect;
        GetDlgItem(id)->GetWindowRect(&rect);
        rect = CRect(CPoint(x, bottom - rect.Height()), CSize(width ? width : rect.Width(), rect.Height()));
        GetDlgItem(id)->MoveWindow(rect);
        return rect.right;
    };
    CRect button, edit, label;
    GetDlgItem(IDOK)->GetWindowRect(&button);
    ScreenToClient(&button);
    GetDlgItem(NameId)->GetWindowRect(&edit);
    GetDlgItem(NameLabelId)->GetWindowRect(&label);
    const int afterLabel = place(NameLabelId, free.left, free.bottom - (edit.Height() - label.Height()) / 2);
    place(NameId, afterLabel, free.bottom, button.left - 2 * gap - afterLabel);
    free.bottom -= std::max(edit.Height(), button.Height()) + gap;
    place(ReturnToTitleId, place(NextChapterId, free.left, free.bottom) + gap, free.bottom);
    free.bottom -= edit.Height() + gap;
    place(SliderId, free.left, free.bottom, free.Width());
    free.bottom -= edit.Height();
}

// --- The picture -----------------------------------------------------------------------------------------------------
CTDur ChapterDlg::GetFrameDuration() const {
    return CTDur(Seconds(1 / m_document.GetTimeline()->GetVideoMaster()->GetStreamInfo()->GetFrameRate()));
}

void ChapterDlg::ShowPosition(CTPos position) {
    m_slider.SetPos(static_cast<int>((position - m_range.GetLeft()).GetSamples() / GetFrameDuration().GetSamples()));
}

void ChapterDlg::MoveCaret(CTPos position) {
    m_caret = position;
    ShowPosition(position);
}

void ChapterDlg::OnHScroll(UINT, UINT, CScrollBar*) {
    Seek(m_range.GetLeft() + CTDur(m_slider.GetPos() * GetFrameDuration().GetSamples()));
}

void ChapterDlg::OnPlayingChanged(bool playing) {
    playing ? void(SetTimer(followTimer, followEvery)) : void(KillTimer(followTimer));
}

void ChapterDlg::OnTimer(UINT_PTR) {
    ShowPosition(GetCurrentPosition());
}
