#include "platform/base/Resources.h"
#include "app/capture/Texts.h"

using namespace Capture;

namespace {

constexpr Resources::Text texts[] = {
    {Text_Record, u"&Record"},
    {Text_Stop, u"&Stop"},
    {Text_Ready, u"Ready to record."},
    {Text_Searching, u"Looking for microphones..."},
    {Text_Starting, u"Starting..."},
    {Text_BeginsSoon, u"Recording begins as soon as the devices are ready..."},
    {Text_NoMicrophone, u"There is no microphone. Connect one: it will appear here at once."},
    {Text_WaitingForFilm, u"Recording begins together with the film..."},
    {Text_Recording, u"Recording %s"},
    {Text_NoFolder, u"Recordings cannot be saved in %s. Does the folder still exist?"},
    {Text_Capture, u"Capture"},
    {Text_NoDevices, u"There is no camera and no microphone. Connect one: it will appear here at once."},
    {Text_ChooseDevice, u"Choose a camera or a microphone."},
    {Text_NoPictures, u"None: sound alone"},
    {Text_NoSound, u"None: pictures alone"},
    {Text_PictureFormat, u"%d x %d, %.4g pictures a second"},
    {Text_LostPictures, u"The camera has left out %d pictures."},
    {Text_WindowsMedia, u"Windows Media (*.wmv)"},
    {Text_Avi, u"AVI (*.avi)"},
    {Text_Wav, u"Sound (*.wav)"},
    {Text_ChooseFolder, u"Folder for Recordings"},
    {Text_AskDelete, u"Delete the recording %s?"},
    {Text_TrackNumber, u"Track"},
    {Text_TrackTitle, u"Title"},
    {Text_TrackLength, u"Length"},
    {Text_WindowsMediaAudio, u"Windows Media sound (*.wma)"},
    {Text_Play, u"&Play"},
    {Text_Rip, u"&Rip"},
    {Text_SearchingDrives, u"Looking for drives..."},
    {Text_NoDrive, u"This computer has no drive for CDs. Connect one: it will appear here at once."},
    {Text_ReadingDisc, u"Reading the disc..."},
    {Text_NoDisc, u"There is no audio CD in the drive. Put one in: its tracks will appear here."},
    {Text_ChooseTracks, u"Check the tracks that you want in your film, and choose Rip."},
    {Text_Ripping, u"Saving track %s..."},
    {Text_Ripped, u"%d tracks have been saved. They will be in the media pane."},
    {Text_Codec, u"Codec"},
    {Text_Decoder, u"Decoder"},
    {Text_FoundWith, u"Found for"},
    {Text_NoDecoders, u"All media are read by Kestrava itself. Decoders of others appear here once a clip needs one."},
    {Text_CutShort, u"The recording has ended early: %s\nWhat was recorded until then is in %s."},
};
const Resources::Add addTexts(texts);

} // namespace
