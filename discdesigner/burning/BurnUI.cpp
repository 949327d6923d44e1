#include "discdesigner/burning/BurnUI.h"

#include "discdesigner/burning/Texts.h"
#include "discdesigner/burning/WriteCommands.h"
#include "discdesigner/design/BurnDoc.h"
#include "platform/uikit/MessageBox.h"
#include "platform/windows/MessageBox.h"
#include "ui/controls/UiHelpers.h"

using namespace OrvanAV;

namespace {

constexpr DWORD StartsWriting = BurnInfo::StartWriteDisc | BurnInfo::StartWriteFolder | BurnInfo::StartWriteDiscImage;

// "Beach", "Town" and 3. Those without a name have their number in the list.
CString FormatChapterPointNames(const std::vector<ChapterPoint>& points, const std::vector<bool>& isListed) {
    std::vector<CString> names;
    for (std::size_t i = 0; i < points.size(); ++i) {
        if (isListed[i]) {
            const CString& text = points[i].text;
            names.push_back(text.IsEmpty() ? FormatText(u"%d", i + 1) : u"\"" + text + u"\"");
        }
    }
    CString list = names.front();
    for (std::size_t i = 1; i < names.size(); ++i) {
        list += i + 1 < names.size() ? CString(u", ") : u" " + LoadResourceString(Text_And) + u" ";
        list += names[i];
    }
    return list;
}

} // namespace

BurnUI::BurnUI() = default;
BurnUI::~BurnUI() = default;

void BurnUI::Begin(CWnd* parent, const BurnInfo& info) {
    m_running = this;
    m_parent = parent;
    m_info = info;
    m_info.StreamXml(BurnInfoStreamInfo(info.xmlBurnInfoStream));
    if (info.burnDocSize.ValidBurnType()) {
        m_info.burnDocSize = info.burnDocSize; // the program knows better what it exports now
    }
    ValidatePosterFrames();
    m_doc = std::make_unique<BurnDoc>(m_info);
}

void BurnUI::End() {
    m_doc = nullptr;
    m_parent = nullptr;
    m_running = nullptr;
}

unsigned BurnUI::DoModal(CWnd* parent, const BurnInfo& info) {
    const DWORD wanted = info.availableFunctionality;
    if (m_running || !(wanted & BurnInfo::WriteDisc) || !(wanted & StartsWriting) || wanted & BurnInfo::MenuDesign ||
        info.endTime.GetMilliseconds() < info.prefs.minChapterLength) {
        return ResultNotRun;
    }
    Begin(parent, info);
    unsigned result = ResultNotRun;
    if (m_info.burnDocSize.ValidateBurnType() && ValidateChapterPoints() && ValidateIntroChapterPoint()) {
        AddMissingChapter();
        const bool isWritten = wanted & BurnInfo::StartWriteDisc     ? WriteDisc(parent)
                               : wanted & BurnInfo::StartWriteFolder ? WriteDiscFolder(parent)
                                                                     : WriteDiscImage(parent);
        m_info.prefs.WriteCU();
        m_info.SaveXmlStream();
        const bool isChanged =
            BurnInfoStreamInfo(m_info.xmlBurnInfoStream) != BurnInfoStreamInfo(info.xmlBurnInfoStream);
        result = ResultRan | (isWritten ? ResultDiscWritten : 0u) | (isChanged ? ResultBurnInfoChanged : 0u);
    }
    End();
    return result;
}

// --- What a disc can't have ------------------------------------------------------------------------------------------
// Says which chapters are too short for a disc.
bool BurnUI::ValidateChapterPoints() {
    const std::vector<ChapterPoint>& points = m_info.GetChapterPoints();
    std::vector<bool> isLeftOut = ChapterPoint::ValidDuration(points, m_info.endTime, m_info.prefs.minChapterLength);
    isLeftOut.flip();
    if (std::ranges::count(isLeftOut, true) > 0 && m_info.prefs.invalidChapterLengthWarning) {
        OUIMessageBox box(LoadResourceString(Text_ChaptersSkipped) + u"\n" +
                              FormatChapterPointNames(points, isLeftOut) + u". " + LoadResourceString(Text_Continue) +
                              u"?",
                          {LoadResourceString(Text_OK), LoadResourceString(Text_CancelButton)}, MB_ICONWARNING);
        box.AddCheckBox(LoadResourceString(Text_DontAskAgain));
        const int answer = box.DoModal();
        m_info.prefs.invalidChapterLengthWarning = !box.IsChecked();
        if (answer != 0) {
            return false;
        }
    }
    return true;
}

// A film that plays before the menu needs another one behind it. False: the user would rather not write the disc.
bool BurnUI::ValidateIntroChapterPoint() {
    const bool isDVD = m_info.burnDocSize.IsDVD();
    if (!m_info.HasIntro() || (isDVD && m_doc->GetNumChapters() > 0)) {
        return true;
    }
    const CString question = LoadResourceString(isDVD ? Text_NoIntroWithoutChapters : Text_NoIntroOnVCD);
    m_info.introChapter = AfxMessageBox(question, MB_YESNO | MB_ICONQUESTION) != IDYES;
    return !m_info.introChapter;
}

// Without a chapter the whole film becomes one.
void BurnUI::AddMissingChapter() {
    if (m_doc->GetNumChapters() == 0) {
        std::vector<ChapterPoint> points = m_info.GetChapterPoints();
        points.emplace_back().text = LoadResourceString(Text_MyMovie);
        m_info.SetChapterPoints(std::move(points));
        m_doc->SetChapterPoints(m_info.GetChapterPoints());
    }
}

// The picture of a chapter is one of its own, or else its first.
void BurnUI::ValidatePosterFrames() {
    std::vector<ChapterPoint> points = m_info.GetChapterPoints();
    const std::vector<bool> valid = ChapterPoint::ValidDuration(points, m_info.endTime, m_info.prefs.minChapterLength);
    CTPos end = m_info.endTime;
    for (std::size_t i = points.size(); i-- > 0;) {
        if (valid[i]) {
            const CTPos poster = points[i].GetPosterFramePosition();
            if (poster < points[i].position || poster > end) {
                points[i].posterFrameOffset = {};
            }
            end = points[i].position;
        }
    }
    m_info.SetChapterPoints(std::move(points));
}
