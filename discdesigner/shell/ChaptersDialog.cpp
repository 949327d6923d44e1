#include "discdesigner/shell/ChaptersDialog.h"

#include "discdesigner/burning/BurnUI.h"
#include "discdesigner/design/DesignCmds.h"
#include "discdesigner/rendering/BitmapTools.h"
#include "engine/foundation/TimeText.h"
#include "platform/base/Translation.h"
#include "platform/drawing/LtBitmap.h"
#include "platform/windows/DC.h"
#include "platform/windows/Input.h"
#include "platform/windows/Look.h"
#include "platform/windows/MessageBox.h"
#include "ui/controls/UiHelpers.h"

#include <cmath>

using namespace OrvanAV;

namespace {

enum Control : int {
    ChaptersId = 15041,
    ListId = 15035,
    EditId = 15037,
    PictureId = 15040,
    EndActionId = 15043,
    DurationId = 15042,
    AddId = 15206,
    DeleteId = 15207
};

constexpr DWORD Visible = WS_VISIBLE, Tab = WS_VISIBLE | WS_TABSTOP;
constexpr Resources::DialogControl Controls[] = {
    {u"LISTBOX", ListId, u"", Tab | WS_BORDER | WS_VSCROLL, 8, 8, 150, 118},
    {u"BUTTON", AddId, u"&Add...", Tab, 8, 132, 50, 14},
    {u"BUTTON", DeleteId, u"&Delete", Tab, 62, 132, 50, 14},
    {u"STATIC", PictureId, u"", Visible, 168, 8, 128, 84},
    {u"STATIC", DurationId, u"", Visible | SS_NOPREFIX, 168, 96, 128, 10},
    {u"STATIC", EndActionId, u"", Visible, 168, 108, 128, 20},
    {u"BUTTON", EditId, u"&Edit Properties...", Tab, 168, 132, 80, 14},
    {u"BUTTON", IDOK, u"OK", Tab | BS_DEFPUSHBUTTON, 192, 158, 50, 14},
    {u"BUTTON", IDCANCEL, u"Cancel", Tab, 246, 158, 50, 14},
};
constexpr DWORD Window = WS_POPUP | WS_CAPTION | WS_SYSMENU;
constexpr Resources::Dialog Dialogs[] = {{ChaptersId, u"Chapters", Window, 304, 180, Controls}};
const Resources::Add addDialogs(Dialogs);

constexpr const char16_t* TooShort =
    ListText(u"The chapter position is invalid as it is less than 2 seconds from either its preceding "
             u"chapter or the end of the timeline, reposition?");
constexpr const char16_t* GoesOn = ListText(u"When chapter has finished: start next chapter");
constexpr const char16_t* Returns = ListText(u"When chapter has finished: return to title page");

// "1hr 2mins 5s", without what is 0.
CString FormatDuration(const CTDur& duration) {
    const auto seconds = static_cast<int>(std::lround(duration.GetSeconds()));
    CString text;
    const auto add = [&](int count, const CString& pattern) {
        if (count > 0) {
            text += (text.IsEmpty() ? u"" : u" ") + FormatText(pattern, count);
        }
    };
    const int hours = seconds / 3600, minutes = seconds / 60 % 60;
    add(hours, Translated(u"%dhr", u"%dhrs", static_cast<unsigned long>(hours)));
    add(minutes, Translated(u"%dmin", u"%dmins", static_cast<unsigned long>(minutes)));
    add(seconds % 60, Translated(u"%ds"));
    return text;
}

constexpr UINT_PTR PictureTimer = 1;
constexpr UINT LookEvery = 200; // milliseconds

} // namespace

// --- The picture -----------------------------------------------------------------------------------------------------
BEGIN_MESSAGE_MAP(ChaptersDialog::Picture, CStatic)
ON_MESSAGE(WM_PAINT, OnPaint)
END_MESSAGE_MAP()

void ChaptersDialog::Picture::Show(CTPos time) {
    m_time = time;
    Invalidate(false);
}

void ChaptersDialog::Picture::OnPaint() {
    CPaintDC dc(this);
    CRect client;
    GetClientRect(&client);
    dc.FillSolidRect(&client, GetSysColor(COLOR_BTNFACE));
    const CSize shape = m_isWide ? CSize(16, 9) : CSize(4, 3);
    const int width = std::min(client.Width(), client.Height() * shape.cx / shape.cy);
    const CRect place(client.TopLeft(), CSize(width, width * shape.cy / shape.cx));
    bool pending = false;
    const CSize wanted(2 * place.Width(), 2 * place.Height()); // larger pictures come nearer to the shape
    if (const auto poster = m_posters ? m_posters->GetPosterFrame(m_time, wanted, pending) : nullptr) {
        const CRect cover = CoverPreservingAspect(poster->Size(), place);
        OrvanGDI::CLtBitmap fitting(*poster);
        fitting.Resize(static_cast<int>(std::lround(cover.Width() * dc.GetScale())),
                       static_cast<int>(std::lround(cover.Height() * dc.GetScale())));
        dc.IntersectClipRect(place);
        dc.DrawPixels(fitting.GetPixels(), cover);
    }
}

// --- ChaptersDialog --------------------------------------------------------------------------------------------------
BEGIN_MESSAGE_MAP(ChaptersDialog, CDialog)
ON_CONTROL(LBN_SELCHANGE, ListId, OnSelect)
ON_CONTROL(LBN_DBLCLK, ListId, OnEdit)
ON_COMMAND(AddId, OnAdd)
ON_COMMAND(DeleteId, OnDelete)
ON_COMMAND(EditId, OnEdit)
ON_MESSAGE(WM_TIMER, OnTimer)
END_MESSAGE_MAP()

ChaptersDialog::ChaptersDialog(BurnDoc& document, CWnd* parent)
    : CDialog(ChaptersId, parent), m_document(document), m_chapters(document.GetChapterPoints()),
      m_picture(document.GetPosterFrames(), document.GetInfo().burnDocSize.IsWideScreen()) {}

void ChaptersDialog::DoDataExchange(CDataExchange* exchange) {
    DDX_Control(exchange, ListId, m_list);
    DDX_Control(exchange, PictureId, m_picture);
}

bool ChaptersDialog::OnInitDialog() {
    const bool focus = CDialog::OnInitDialog();
    FillList({});
    SetTimer(PictureTimer, LookEvery);
    return focus;
}

void ChaptersDialog::FillList(CTPos chosen) {
    m_listed = m_document.FindValidChapters(m_chapters);
    m_list.ResetContent();
    int index = 0;
    for (const std::size_t place : m_listed) {
        const ChapterPoint& chapter = m_chapters[place];
        m_list.AddString(FormatText(u"%s   %s", UI::FormatTime(chapter.position), chapter.text));
        index += chapter.position < chosen;
    }
    m_list.SetCurSel(std::min(index, static_cast<int>(m_listed.size()) - 1));
    OnSelect();
}

ChapterPoint* ChaptersDialog::GetChosen() {
    const int chosen = m_list.GetCurSel();
    return chosen < 0 ? nullptr : &m_chapters[m_listed[static_cast<std::size_t>(chosen)]];
}

CTRange ChaptersDialog::GetChosenRange() const {
    const auto chosen = static_cast<std::size_t>(m_list.GetCurSel());
    const bool isLast = chosen + 1 == m_listed.size();
    return {m_chapters[m_listed[chosen]].position,
            isLast ? m_document.GetInfo().endTime : m_chapters[m_listed[chosen + 1]].position};
}

std::vector<ChapterPoint> ChaptersDialog::GetOthers(const ChapterPoint& chapter) const {
    std::vector<ChapterPoint> others = m_chapters;
    others.erase(others.begin() + (&chapter - m_chapters.data()));
    return m_document.AddMissingChapter(std::move(others));
}

void ChaptersDialog::OnSelect() {
    const ChapterPoint* const chosen = GetChosen();
    const std::size_t least = m_document.GetInfo().HasIntro() ? 2 : 1; // a menu needs one besides the intro
    GetDlgItem(EditId)->EnableWindow(chosen != nullptr);
    GetDlgItem(DeleteId)->EnableWindow(chosen && m_listed.size() > least && GetOthers(*chosen) != m_chapters);
    if (chosen) {
        m_picture.Show(chosen->GetPosterFramePosition());
        SetDlgItemText(DurationId, FormatTranslated(u"Chapter duration: %s", FormatDuration(GetChosenRange().Size())));
        SetDlgItemText(EndActionId, Translated(chosen->progress == ChapterPoint::NextChapter ? GoesOn : Returns));
    }
}

// --- What can be done ------------------------------------------------------------------------------------------------
void ChaptersDialog::OnAdd() {
    ChapterPoint added;
    if (GetChosen()) {
        const CTRange range = GetChosenRange();
        added.position = range.GetLeft() + CTDur(range.Size().GetSamples() / 2);
    }
    BurnUI* const program = BurnUI::Instance();
    while (program && program->AddChapter(added, m_chapters, this)) {
        const auto after = std::ranges::upper_bound(m_chapters, added.position, {}, &ChapterPoint::position);
        const auto place = m_chapters.insert(after, added);
        const bool isTooShort = m_document.FindValidChapters(m_chapters).size() <= m_listed.size();
        if (!isTooShort || AfxMessageBox(Translated(TooShort), MB_YESNO | MB_ICONWARNING) == IDNO) {
            return FillList(added.position);
        }
        m_chapters.erase(place);
    }
}

void ChaptersDialog::OnDelete() {
    if (const ChapterPoint* const chosen = GetChosen()) {
        const CTPos place = chosen->position;
        m_chapters = GetOthers(*chosen);
        FillList(place);
    }
}

bool ChaptersDialog::PreTranslateMessage(MSG* message) {
    if (message->message == WM_KEYDOWN && message->wParam == VK_DELETE && GetDlgItem(DeleteId)->IsWindowEnabled()) {
        OnDelete();
        return true;
    }
    return CDialog::PreTranslateMessage(message);
}

void ChaptersDialog::OnEdit() {
    ChapterPoint* const chosen = GetChosen();
    if (chosen && BurnUI::Instance() && BurnUI::Instance()->EditChapter(*chosen, GetChosenRange(), this)) {
        chosen->isOnlyForDisc = false;
        FillList(chosen->position);
    }
}

void ChaptersDialog::OnOK() {
    if (m_chapters != m_document.GetChapterPoints()) {
        CmdSetChapterPoints(m_document, m_chapters);
    }
    CDialog::OnOK();
}
