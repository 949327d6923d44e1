#include "platform/base/Resources.h"

namespace {

constexpr Resources::Text Texts[] = {
    {187, u"Fade"},
    {188, u"Opacity"},
    {189, u"Pan"},
    {190, u"Volume"},
    {221, u"Cross-Fade"},
    {231, u"Audio Track"},
    {232, u"Video Track"},
    {264, u"Crop"},
    {274, u"Transform"},
    {432, u"Audio Clip"},
    {433, u"Video Clip"},
    {476, u"Video Master"},
    {477, u"Audio Master"},
    {480, u"Kestrava has attempted to convert your old Kestrava 1 document. Some objects may need to be adjusted "
          u"manually."},
    {673, u"Timeline - File not found"},
    {674, u"Media Pane - File not found"},
    {678, u"Mix"},
    {722, u"Mute"},
    {724, u"Selection Start"},
    {725, u"Selection End"},
    {758, u"Zoom And Fade"},
    {781, u"Some media pane items could not be loaded."},
    {1382, u"Failed to load project. \nThis project was saved by a newer version of Kestrava."},
    {41984, u"%s has become longer. Lengthen its clip to show the rest."},
    {41980, u"%s is not there any more. Its clips are empty until it comes back."},
    {1388, u"Failed to load project. \nThis file is not a valid Kestrava project."},
};
const Resources::Add addTexts(Texts);

constexpr Resources::Picture Pictures[] = {
    {Resources::Picture::Png, 279, "app/document/key-marks.png"}, // of envelopes: normal, selected
};
const Resources::Add addPictures(Pictures);

} // namespace
