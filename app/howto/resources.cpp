#include "platform/base/Resources.h"
#include "app/howto/Texts.h"

namespace {

constexpr Resources::Text Texts[] = {
    {IDS_HOWTO_CLIP, u"Clip"},
    {IDS_HOWTO_TITLE, u"How To"},
    {IDS_HOWTO_BACK, u"Back"},
    {IDS_HOWTO_FORWARD, u"Forward"},
    {IDS_HOWTO_HOME, u"Home"},
    {IDS_SWITCH_TO_STORYBOARD, u"Switch back to Storyboard mode, and then click the button or text in the How To pane"},
    {IDS_SELECT_FIRST, u"Select a %s on the storyboard, and then click the button or text in the How To pane"},
    {IDS_SELECT_ONLY_ONE,
     u"Several clips are selected. Select only one %s, and then click the button or text in the How "
     u"To pane"},
    {IDS_HOWTO_TRANSITION, u"Transition"},
    {IDS_HOWTO_TEXT_CLIP, u"Text Clip"},
    {IDS_HOWTO_TASKS, u"Tasks"},
    {IDS_ADD_CLIPS_FIRST,
     u"Add some clips to the storyboard or timeline, and then click the button or text in the How To pane"},
    {IDS_HELP_TITLE, u"Kestrava Help"},
};
const Resources::Add addTexts(Texts);

} // namespace
