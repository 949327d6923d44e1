#include "platform/base/Resources.h"
#include "app/properties/Texts.h"

namespace {

using namespace PropText;

constexpr Resources::Text Texts[] = {
    {HelpTips, u"Display help for these properties\nHelp"},
    {AddToLibraryTips, u"Add keyframe properties to the appropriate gallery\nAdd To Gallery"},
    {AddToMediaPane, u"Add to Media pane"},
    {PaneTitle, u"Properties"},
    {FormatTab, u"Format"},
    {PropertiesTab, u"Properties"},
    {EffectsTab, u"Effects"},
    {AnimationTab, u"Animation"},
    {NothingSelected, u"Select a clip, a track or a marker to see its properties"},
    {AudioGroup, u"Audio Group"},
    {VideoGroup, u"Video Group"},
    {MadeClip, u"CG Clip"},
    {TextClip, u"Text Clip"},
    {SeveralKinds, u"Selection"},
    {TextObject, u"Text Object"},
    {More, u"More"},
    {Audio, u"Audio"},
    {Playback, u"Playback"},
    {Video, u"Video"},
    {Mute, u"Mute"},
    {Solo, u"Solo"},
    {Gain, u"Gain"},
    {Pan, u"Pan"},
    {SoloTips, u"Solo this object so that none of the other objects in its group are rendered\nSolo"},
    {EnableExtending, u"Enable Clip Extending"},
    {MediaProperties, u"Media Properties..."},
    {Loop, u"Loop"},
    {Static, u"Static"},
    {PlaySpeed, u"Play speed"},
    {Advanced, u"Advanced..."},
    {Undersampling, u"Undersampling"},
    {MatchClipDuration, u"Match clip duration"},
    {Position, u"Position"},
    {MarkerHeading, u"Marker:"},
    {ChapterPoint, u"Chapter Point"},
    {ChapterEndAction, u"Chapter end action:"},
    {NextChapter, u"Progress to next chapter"},
    {TitleMenu, u"Return to title menu"},

    // Blend modes
    {491, u"Multiply"},
    {492, u"Screen"},
    {493, u"Normal"},
    {494, u"Soft Light"},
    {495, u"Hard Light"},
    {496, u"Dodge"},
    {497, u"Burn"},
    {498, u"Overlay"},
    {499, u"Lighten"},
    {500, u"Darken"},
    {501, u"Difference"},
    {502, u"Exclusion"},
    {503, u"Hue"},
    {504, u"Saturation"},
    {505, u"Colour"},
    {1359, u"Cross-Fade"},
    {1360, u"Mask"},
    {1361, u"Unmask"},
    {1362, u"Luminance Mask"},
    {1377, u"Luminance"},
};
const Resources::Add addTexts(Texts);

} // namespace
