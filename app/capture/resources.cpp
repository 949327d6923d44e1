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
    {Text_NoMicrophone, u"There is no microphone. Connect one: it will appear here at once."},
    {Text_WaitingForFilm, u"Recording begins together with the film..."},
    {Text_Recording, u"Recording %s"},
    {Text_NoFolder, u"Recordings cannot be saved in %s. Does the folder still exist?"},
    {Text_CutShort, u"The recording has ended early: %s\nWhat was recorded until then is in %s."},
};
const Resources::Add addTexts(texts);

} // namespace
