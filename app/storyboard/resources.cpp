#include "platform/base/Resources.h"
#include "app/storyboard/Texts.h"
#include "platform/base/WindowMessages.h"
#include "ui/program/Ids.h"

namespace Storyboard {
namespace {

constexpr Resources::Text Texts[] = {
    {Text_TooManyTracks, u"Can't paste video clips from more than two tracks in Storyboard mode. "},
    {Text_ToStoryboard, u"Switch to Storyboard mode"},
    {Text_ToTimeline, u"Switch to Timeline mode"},
    {Text_Storyboard, u"Storyboard"},
    {Text_ClipsAreLinked, u"This track cannot be storyboarded because\ntwo or more clips on this track are linked. "},
    {Text_AddCaption, u"Add Caption"},
    {Text_SelectCaption, u"Select Caption"},
    {Text_Gap, u"Gap"},
    {Text_NoTransition, u"No Transition"},
    {Text_DropClipsHere, u"Drop clips here"},
    {Text_NoRoomForSounds, u"The film has no room for all of these sounds: add pictures, or shorten other sounds."},
    {Text_SoundsNeedPictures, u"Add a clip or a photo first: on the storyboard, sounds play to pictures."},
    {Text_SoundsGoOnBars,
     u"Drop sounds on a grey bar below the pictures. The bars are shown while these stand in one row."},
    {Text_OnlyTrack, u"Only this track: %s"},
    {Text_BackToFilm, u"Only this track: %s. Click here for the film below"},
    {Text_SoundsWithoutPictures,
     u"Your narration and music are shown here when there are clips, and on the timeline now."},
    {ID_ADD_CAPTION, u"Write a text over the selected clip\nAdd Caption"},
};
const Resources::Add addTexts(Texts);

using Resources::Picture;
constexpr Picture Pictures[] = {
    {Picture::Png, Picture_Chapter, "app/storyboard/chapter.png"},
    {Picture::Png, Picture_Caret, "app/storyboard/caret.png"},
    {Picture::Png, Picture_Music, "app/storyboard/music.png"},
    {Picture::Png, Picture_Narration, "app/storyboard/narration.png"},
};
const Resources::Add addPictures(Pictures);

using Resources::Accelerator;
constexpr Accelerator Keys[] = {{Accelerator::None, 'W', ID_STORYBOARD_WRAP},
                                {Accelerator::None, 'C', ID_ADD_CAPTION},
                                {Accelerator::None, VK_TAB, ID_GO_TO_NEXT_CLIP},
                                {Accelerator::Shift, VK_TAB, ID_GO_TO_PREVIOUS_CLIP}};
constexpr Resources::Accelerators Tables[] = {{IDR_STORYBOARD_KEYS, Keys}};
const Resources::Add addKeys(Tables);

} // namespace
} // namespace Storyboard
