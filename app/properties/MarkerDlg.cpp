#include "app/properties/MarkerDlg.h"

#include "app/edits/MarkerCmds.h"
#include "app/edits/ValueCmds.h"
#include "app/program/MainWindow.h"
#include "app/properties/Texts.h"
#include "app/storyboard/Storyboard.h"
#include "ui/program/Program.h"

using Timeline::CMarker;

namespace {

enum Control : int { PositionId = 100, ChapterId = 102, NextChapterId, TitleMenuId };
constexpr int HelpTopic = 106;

} // namespace

IMPLEMENT_DYNAMIC(MarkerDlg, PropDlg)

BEGIN_MESSAGE_MAP(MarkerDlg, PropDlg)
ON_CONTROL(CN_VALUE_CHANGED, IDC_PROP_NAME, OnName)
ON_CONTROL(CN_VALUE_CHANGED, PositionId, OnPosition)
ON_COMMAND_RANGE(ChapterId, TitleMenuId, OnChapter)
END_MESSAGE_MAP()

MarkerDlg::MarkerDlg()
    : m_position(PropText::Position), m_chapter(PropText::ChapterPoint),
      m_endAction(PropText::ChapterEndAction, false, SizeLimits::Unlimited), m_nextChapter(PropText::NextChapter, true),
      m_titleMenu(PropText::TitleMenu) {
    SetHeading(LoadResourceString(PropText::MarkerHeading));
    SetHelpId(HelpTopic);
    m_chapterOptions.SetIndent(20);
    m_chapterOptions.AddItem(m_endAction);
    m_chapterOptions.AddItem(m_nextChapter, NextChapterId);
    m_chapterOptions.AddItem(m_titleMenu, TitleMenuId);
    AddItem(m_position, PositionId);
    AddItem(m_chapter, ChapterId);
    AddItem(m_chapterOptions);
}

void MarkerDlg::UpdateControls() {
    const bool isChapter = m_marker->GetKind() == CMarker::KindChapter;
    ShowName(m_marker->GetName(), !m_marker->IsFixedKind());
    m_position.SetValue(m_marker->GetPos());
    m_chapter.SetHidden(m_marker->IsFixedKind());
    m_chapter.EnableControls(!IsStoryboardMode());
    m_chapter.SetCheck(isChapter);
    m_chapterOptions.SetHidden(!isChapter);
    CheckRadioButton(NextChapterId, TitleMenuId, m_marker->GetChapterOption() == 0 ? NextChapterId : TitleMenuId);
}

void MarkerDlg::OnName() {
    ExecuteCmd(new RenameCmd(*m_marker, GetTypedName()));
}

void MarkerDlg::OnPosition() {
    const Kernel::CPtr<MoveMarkerCmd> move = new MoveMarkerCmd(MarkerSelection(*m_marker));
    move->SetPosition(m_position.GetValue());
    ExecuteCmd(move);
}

void MarkerDlg::OnChapter() {
    ExecuteCmd(new MarkerPropertiesCmd(MarkerSelection(*m_marker), m_chapter.IsChecked(), m_titleMenu.IsChecked()));
}
