#include "app/timeline/tools/tests/MouseOnTimeline.h"

#include "app/document/SelectionCreators.h"
#include "app/document/SourceRangeMap.h"
#include "app/edits/Selected.h"
#include "app/shell/KestravaView.h"
#include "app/shell/MainFrame.h"
#include "app/timeline/ObjectController.h"
#include "app/timeline/TrackMediaStrip.h"
#include "platform/base/File.h"
#include "platform/kernel/PtrMap.h"
#include "platform/media/tests/TestMedia.h"

#include <sstream>

using namespace OrvanAV;
using namespace Timeline;

namespace {

// The screen of the tests is small: the rows get back what their tool bar and their headers take. Drags to 14 seconds,
// and 30 pixels on, must stay clear of the edge: a slow machine would scroll there, and the next click miss its clip.
void MakeRoomForRows() {
    constexpr int ToolBarHeight = 30, ForHeaders = 105;
    CWnd& view = *GetKestravaView();
    static const CRect place = [&] {
        CRect rect;
        view.GetWindowRect(&rect);
        view.GetParent()->ScreenToClient(&rect);
        rect.top -= ToolBarHeight;
        rect.left -= ForHeaders;
        return rect;
    }();
    view.MoveWindow(place);
}

} // namespace

MouseOnTimeline::MouseOnTimeline()
    : upper(static_cast<CTrack*>(&VideoTrack())), lower(new CVideoTrack),
      sound(static_cast<CTrack*>(Document().GetTimeline()->GetAudioMaster()->GetChild())), a(NewClip(true, 1)),
      b(NewClip(true, 8)), s(NewClip(false, 8)) {
    for (CTrack* first : {upper, sound}) {
        while (CTimeObject* const other = first->GetRightSibling()) {
            delete other;
        }
    }
    upper->GetParent()->AddChild(lower);
    upper->AddChild(a);
    upper->AddChild(b);
    sound->AddChild(s);
    b->SetLinkID(Document().GetTimeline()->GetLinkIDs().Allocate());
    s->SetLinkID(b->GetLinkID());
    Changed();
    GetMainFrame()->ActivateFrame();
    ShowStatusMessage(u"Over", 1); // what the last edit of another test did
    MakeRoomForRows();
    control.ZoomToRange({CTPos(0), CTPos(Seconds(control.GetToolLayout().GetRect().Width() / 25.0))});
    EXPECT_GT(control.GetVisibleRange().GetRight(), CTPos(Seconds(16)));
}

MouseOnTimeline::~MouseOnTimeline() {
    for (const int key : {VK_SHIFT, VK_CONTROL, VK_MENU}) {
        TestInput::Hold(key, false);
    }
    for (const auto& [name, on] : m_settings) {
        GetAppAttributesMgr().Set(name, on);
    }
}

CSource* MouseOnTimeline::NewClip(bool video, double start) {
    static const CString path =
        MakeMedia("twelve.mkv", "-f lavfi -i color=red:s=64x48:r=25:d=12 -f lavfi -i sine=d=12 -c:a pcm_s16le");
    CSource* const clip = video ? static_cast<CSource*>(new CVideoFileSource) : new CAudioFileSource;
    auto& file = dynamic_cast<CFileSource&>(*clip);
    file.SetFileName(path);
    file.RefreshFromFile(Document().GetRenderEngine());
    file.SetMediaRange({CTPos(Seconds(2)), CTPos(Seconds(6))}, true);
    clip->SetRange({CTPos(0), CTPos(Seconds(4))});
    clip->SetTimeMap({1, CTPos(Seconds(start)).GetSamples()});
    clip->SetName(u"clip");
    return clip;
}

void MouseOnTimeline::SetSetting(const char16_t* name, bool on) {
    m_settings.emplace(m_settings.begin(), name, GetAppAttributesMgr().GetBool(name));
    GetAppAttributesMgr().Set(name, on);
}

void MouseOnTimeline::Changed() {
    Document().SendHint(Hint_AfterChange);
    Document().SendHint(Hint_RowsChanged);
    TestInput::HandleMessages();
}

void MouseOnTimeline::OpenRows(const CTimeObject& object, TimelineUI::AttributeType type) {
    control.FindObjectController(&object)->ShowAttribute(type, true);
    Changed();
}

// --- The mouse -------------------------------------------------------------------------------------------------------
CPoint MouseOnTimeline::At(const CTimeObject* track, double seconds, double height) const {
    return At(*control.GetToolLayout().FindTrackStrip(track), seconds, height);
}

CPoint MouseOnTimeline::At(const TimelineUI::Strip& strip, double seconds, double height) const {
    return strip.LocalToScreen(
        {control.TimeToX(Seconds(seconds)), static_cast<int>(strip.GetRowRect().Height() * height)});
}

void MouseOnTimeline::Grab(CPoint from, CPoint to) {
    TestInput::Move(from);
    TestInput::Press();
    TestInput::Move(from + CSize(30, 0)); // what was shown on the way leaves no trace
    TestInput::Move(to);
}

void MouseOnTimeline::Drag(CPoint from, CPoint to) {
    Grab(from, to);
    TestInput::Release();
}

// --- The film --------------------------------------------------------------------------------------------------------
std::string MouseOnTimeline::Show() {
    TrackEnum all;
    all.Traverse(Document().GetTimeline());
    std::ostringstream text;
    text.precision(4);
    for (const bool video : {true, false}) {
        for (const CTrack* track : all.Of(video)) {
            for (const auto& [range, clip] : SourceRangeMap(*track)) {
                text << range.GetLeft().GetSeconds() << '-' << range.GetRight().GetSeconds();
                if (const auto* const file = dynamic_cast<const CFileSource*>(clip)) {
                    text << ':' << file->GetMediaRange(false).GetLeft().GetSeconds();
                }
                if (clip->GetTimeMap().HasScale()) {
                    text << 'x' << 1 / clip->GetTimeMap().GetScale();
                }
                text << ' ';
            }
            text << "| ";
        }
    }
    return text.str().substr(0, text.str().size() - 3);
}

std::string MouseOnTimeline::Store() {
    CSharedFile file;
    {
        CArchive archive(&file, CArchive::store);
        const Persist::CPtrMapsSession session(archive);
        archive.WriteObject(Document().GetTimeline());
    }
    std::string bytes(file.GetLength(), 0);
    file.SeekToBegin();
    file.Read(bytes.data(), static_cast<UINT>(bytes.size()));
    return bytes;
}

std::string MouseOnTimeline::Status() {
    const auto& bar = dynamic_cast<OUIStatusBar&>(*GetMainFrame()->GetDlgItem(AFX_IDW_STATUS_BAR));
    return bar.GetPaneText(bar.CommandToIndex(0)).ToUtf8();
}

std::vector<std::string> MouseOnTimeline::UndoSteps() {
    std::vector<std::string> steps;
    for (int step = 0; step < Document().GetCmdStack().UndoSize(); ++step) {
        steps.push_back(Document().GetCmdStack().GetUndoDescription(step, 100).ToUtf8());
    }
    return steps;
}

std::vector<CSource*> MouseOnTimeline::Selected() {
    const SourceSelection* const clips = GetSelectedClips(false);
    return clips ? clips->GetAll() : std::vector<CSource*>();
}
