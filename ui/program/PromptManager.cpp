#include "ui/program/PromptManager.h"

#include "platform/base/Resources.h"
#include "platform/common/AppRegistry.h"
#include "platform/common/VersionString.h"
#include "platform/uikit/MessageBox.h"
#include "platform/windows/MessageBox.h"
#include "ui/program/Program.h"

namespace {

enum : UINT {
    UnlinkText = 53,
    Continue = 56,
    PanAndZoomText = 147,
    IndexText = 148,
    Index = 149,
    DontIndex = 150,
    QuickTimeText = 155,
    Cancel = 343,
    Ok = 518,
    DontAskAgain = 706,
    DontShowAgain = 707,
    CantInsertText = 798,
    FilmLikeClipsText = 41511,
    MatchClip,
    KeepFormat,
    FilmOfPhotosText,
    SharperFilm,
    DeleteTracksText = 43801,
    DeleteTracks,
};
constexpr Resources::Text Texts[] = {
    {UnlinkText, u"This action will unlink the following linked clips to stop them\n"
                 u"extending beyond the start of the timeline:\n%s\nDo you want to continue?"},
    {Continue, u"&Continue"},
    {PanAndZoomText, u"Some of the selected clips have Pan and Zoom applied.\n"
                     u"This action will remove the Pan and Zoom. "},
    {IndexText, u"Some or all of the files you have imported are MPEG files.\n"
                u"They may need to be indexed to allow for accurate seeking and length detection.\n"
                u"Do you want to index them now? This may take a while.\n"
                u"Alternatively you can index them later by right clicking on the files in the Media pane, and "
                u"selecting \"Create Index\". "},
    {Index, u"Index"},
    {DontIndex, u"Don't Index"},
    {QuickTimeText, u"%=ProductName% has detected a problem with your QuickTime installation.\n"
                    u"Please <a href=\"%s\">click here</a> for more information."},
    {Cancel, u"Cancel"},
    {Ok, u"OK"},
    {DontAskAgain, u"&Don't ask me again"},
    {DontShowAgain, u"&Don't show this message again"},
    {CantInsertText, u"The following clips could not be pasted because they \n"
                     u"were copied from more than one track:\n%s "},
    {FilmLikeClipsText, u"This clip is much sharper than your film: %s.\n"
                        u"Do you want to make the film as sharp as the clip?\n\n"
                        u"File > Project Settings changes it at any time."},
    {MatchClip, u"&Match the Clip"},
    {KeepFormat, u"&Keep the Film as It Is"},
    {FilmOfPhotosText, u"Your photos are much sharper than your film: %s.\n"
                       u"Do you want to make the film sharper?\n\n"
                       u"File > Project Settings changes it at any time."},
    {SharperFilm, u"&Make It Sharper"},
    {DeleteTracksText, u"This deletes whole tracks, with all that lies on them:\n%s\n\nDo you want to continue?"},
    {DeleteTracks, u"&Delete"},
};
const Resources::Add addTexts(Texts);

constexpr char16_t AnswersKey[] = u"Prompts";
constexpr int Ask = -1;

const OCRegistry& Settings(OCAppRegistry::Area area = OCAppRegistry::User) {
    return *OCAppRegistry::Instance().GetRegistry(area);
}

CString GetQuickTimeText() {
    CString link, text;
    Settings(OCAppRegistry::Machine).Get(u"Misc", u"Old QT KB URL", link);
    text.Format(OCVersionString::Expand(LoadResourceString(QuickTimeText)), link);
    return text;
}

} // namespace

PromptManager& PromptManager::Instance() {
    static auto* const manager = new PromptManager;
    return *manager;
}

PromptManager::PromptManager() {
    const std::vector<Button> continueOrNot = {{Continue, true}, {Cancel, false}};
    m_prompts = {
        {Prompt_UnlinkSources,
         {u"Storyboard Unlink Source", LoadResourceString(UnlinkText), MB_ICONINFORMATION, DontAskAgain,
          continueOrNot}},
        {Prompt_CantInsertAll,
         {u"Cant Insert All Sources",
          LoadResourceString(CantInsertText),
          MB_ICONINFORMATION,
          DontShowAgain,
          {{Ok, true}}}},
        {Prompt_ResetPanAndZoom,
         {u"Reset Crop Envelope", LoadResourceString(PanAndZoomText), MB_ICONINFORMATION, DontAskAgain, continueOrNot}},
        {Prompt_IndexMpegs,
         {u"Prompt::Import MPEGs",
          LoadResourceString(IndexText),
          MB_ICONINFORMATION,
          DontAskAgain,
          {{Index, true}, {DontIndex, true}}}},
        {Prompt_OldQuickTime,
         {u"OldQuickTimeDectected", GetQuickTimeText(), MB_ICONWARNING, DontShowAgain, {{Ok, true}}}},
        {Prompt_FilmLikeClips,
         {u"Film Like Clips",
          LoadResourceString(FilmLikeClipsText),
          MB_ICONQUESTION,
          DontAskAgain,
          {{MatchClip, true}, {KeepFormat, true}}}},
        {Prompt_FilmOfPhotos,
         {u"Film Of Photos",
          LoadResourceString(FilmOfPhotosText),
          MB_ICONQUESTION,
          DontAskAgain,
          {{SharperFilm, true}, {KeepFormat, true}}}},
        {Prompt_DeleteTracks,
         {u"Delete Tracks",
          LoadResourceString(DeleteTracksText),
          MB_ICONQUESTION,
          DontAskAgain,
          {{DeleteTracks, true}, {Cancel, false}}}},
    };
}

bool PromptManager::Prompt::CanRemember(int answer) const {
    return answer >= 0 && answer < std::ssize(buttons) && buttons[static_cast<std::size_t>(answer)].remembered;
}

int PromptManager::ShowPrompt(int number, const CString& argument) {
    const auto found = m_prompts.find(number);
    if (found == m_prompts.end()) {
        return -1;
    }
    const Prompt& prompt = found->second;
    int answer = Ask;
    if (Settings().Get(AnswersKey, prompt.name, answer) && prompt.CanRemember(answer)) {
        return answer;
    }

    CString text = prompt.text;
    if (!argument.IsEmpty()) {
        text.Replace(u"%s", argument);
    }
    std::vector<CString> labels;
    for (const Button& button : prompt.buttons) {
        labels.push_back(LoadResourceString(button.textId));
    }
    OUIMessageBox box(text, std::move(labels), prompt.icon);
    box.AddCheckBox(LoadResourceString(prompt.checkBoxId));
    if (argument.IsEmpty()) { // the name of a clip is never a link
        box.EnableLinks();
    }
    answer = box.DoModal();
    if (box.IsChecked() && prompt.CanRemember(answer)) {
        Settings().Set(AnswersKey, prompt.name, answer);
    }
    return answer;
}

void PromptManager::ResetAnswers() {
    for (const auto& [number, prompt] : m_prompts) {
        Settings().Set(AnswersKey, prompt.name, Ask);
    }
}
