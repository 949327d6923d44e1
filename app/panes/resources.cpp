#include "platform/base/Resources.h"
#include "app/panes/Texts.h"

namespace {

constexpr Resources::Text texts[] = {
    {IDS_COLUMN_NAME, u"Name"},
    {IDS_ADD_MEDIA, u"Add Media..."},
    {IDS_COLUMN_START, u"Start time"},
    {IDS_COLUMN_DURATION, u"Duration"},
    {IDS_MEDIA_TITLE, u"Media"},
    {IDS_ADD_MEDIA_TIP, u"Add media to the sequence\nAdd Media..."},
    {IDS_ADD_MEDIA_TITLE, u"Add media"},
    {IDS_COLUMN_END, u"End Time"},
    {IDS_VIEW_STYLE_TIP, u"Cycle through the available view styles\nChange View Style"},
    {IDS_EMPTY_MEDIA_BIN, u"Click \"Add Media\" to get started"},
    {IDS_MEDIA_FILES, u"Media Files"},
    {IDS_VIDEO_FILES, u"Video Files"},
    {IDS_AUDIO_FILES, u"Audio Files"},
    {IDS_IMAGE_FILES, u"Image Files"},
    {IDS_NEW_FOLDER, u"New Folder"},
    {IDS_FILE_UNREADABLE, u"This file cannot be read."},
};
const Resources::Add addTexts(texts);

} // namespace
