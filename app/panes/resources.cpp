#include "platform/base/Resources.h"
#include "app/panes/Texts.h"

namespace {

constexpr Resources::Text Texts[] = {
    {IDS_ROTATE_LEFT_TIP, u"Rotate Left"},
    {IDS_ROTATE_RIGHT_TIP, u"Rotate Right"},
    {IDS_TRIM_TIP, u"Trim"},
    {IDS_SAMPLES, u"Samples"},
    {IDS_COLUMN_NAME, u"Name"},
    {IDS_ADD_MEDIA, u"Add Media..."},
    {IDS_COLUMN_START, u"Start time"},
    {IDS_COLUMN_DURATION, u"Duration"},
    {IDS_NEEDS_CODEC, u"This file contains an audio or video stream that requires a third party codec. \nSelect the "
                      u"file, then click the \"Find Codec\" button above to find a suitable codec. "},
    {IDS_MEDIA_TITLE, u"Media"},
    {IDS_ADD_MEDIA_TIP, u"Add media to the sequence\nAdd Media..."},
    {IDS_ADD_MEDIA_TITLE, u"Add media"},
    {IDS_COLUMN_END, u"End Time"},
    {IDS_VIEW_STYLE_TIP, u"Cycle through the available view styles\nChange View Style"},
    {IDS_FIND_CODEC_TIP, u"Search your computer for a codec that can decode the selected file\nFind Codec"},
    {IDS_INSERT_MEDIA_TITLE, u"Insert media"},
    {IDS_VARIABLE_RATE, u"Variable"},
    {IDS_TAB_LIBRARY, u"Library"},
    {IDS_TAB_PROJECT, u"Project"},
    {IDS_SCENES_FOLDER, u"Scenes from %s"},
    {IDS_SCENES_TIP, u"Scenes"},
    {IDS_EMPTY_MEDIA_BIN, u"Click \"Add Media\" to get started"},
    {IDS_MEDIA_FILES, u"All Media Files"},
    {IDS_VIDEO_FILES, u"Video Files"},
    {IDS_AUDIO_FILES, u"Audio Files"},
    {IDS_IMAGE_FILES, u"Image Files"},
    {IDS_ALL_FILES, u"All Files"},
    {IDS_UNKNOWN_TYPES, u"Files of unknown types were left out: add their types in Tools > Options > File Types"},
    {IDS_NEW_FOLDER, u"New Folder"},
    {IDS_SOUNDS_LEFT_OUT, u"The sounds were left out. Add them to the timeline by themselves."},
    {IDS_UNREADABLE_LEFT_OUT, u"Some of the files cannot be read. They were left out."},
    {IDS_FILE_UNREADABLE, u"This file cannot be read."},
    {IDS_FILE_IN_PART, u"Not all of this file could be read from its drive. There may be more in it."},
    {IDS_FILE_MISSING, u"This file is not there any more. Double-click it to show where it is."},
    {IDS_FILE_SILENT, u"This file does not answer yet. Its drive may be asleep: try again in a moment."},
    {IDS_SOME_ARE_READ, u"Some of the files are still being read. They were left out: add them in a moment."},
    {IDS_FILE_IS_READ, u"This file is still being read: try again in a moment."},
    {IDS_NO_CODEC_FOUND, u"No codec for this file was found on this computer."},
    {IDS_DROP_FILES_HERE, u"or drop files and folders here"},
    {IDS_START_IMPORT, u"Import"},
    {IDS_START_DOWNLOAD, u"Download"},
    {IDS_START_CAPTURE, u"Capture"},
    {IDS_START_RIP_CD, u"Rip CD"},
    {IDS_VIDEO_FACTS, u"%d x %d, %.4g frames a second"},
    {IDS_PICTURE_FACTS, u"%d x %d"},
    {IDS_MONO_FACTS, u"%d Hz, mono"},
    {IDS_STEREO_FACTS, u"%d Hz, stereo"},
    {IDS_CHANNELS_FACTS, u"%d Hz, %d channels"},
};
const Resources::Add addTexts(Texts);

} // namespace
