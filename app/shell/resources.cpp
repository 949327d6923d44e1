#include "platform/base/Resources.h"
#include "ui/program/Ids.h"

namespace {

constexpr Resources::Text Texts[] = {
    // Of the window and of the files it opens; see CDocTemplate::DocStringIndex
    {IDR_MAINFRAME, u"Kestrava\nUntitled\n\nKestrava Projects (*.ksf)\n.ksf\nKestrava.Document\nKestrava Document"},
    {IDS_DIALOG_BLOCKS_END,
     u"The session is about to end, but Kestrava cannot be closed because a dialog is open. Please "
     u"close the dialog and try again."},
    {IDS_UNDO_LIST, u"Undo"},
    {IDS_REDO_LIST, u"Redo"},
    {IDS_AUTOSAVING, u"Autosaving document..."},
    {IDS_WEBSITE_FAILED, u"Could not load website"},
    {IDS_PREVIEW_TITLE, u"Video Preview"},
    {IDS_UNDO, u"&Undo "},
    {IDS_REDO, u"&Redo "},
    {IDS_CANNOT_UNDO, u"Can't &Undo"},
    {IDS_CANNOT_REDO, u"Can't &Redo"},
    {IDS_NOT_POSSIBLE, u"That operation cannot be performed."},
    {IDS_NTSC_TEMPLATE, u"NTSC DVD"},
    {IDS_PAL_TEMPLATE, u"PAL DVD"},
    {IDS_PRODUCT_FOLDER, u"Kestrava"},
    {IDS_NO_FILE_TYPES, u"Could not load supported file type list. Reverting to default."},
    {IDS_PROXY_FOLDER, u"Proxy Files"},
    {IDS_EXTRACT_AUDIO, u"Extract Audio"},
    {IDS_PREVIEW_FOLDER, u"Preview Files"},
    {IDS_NTSC_WIDE_TEMPLATE, u"NTSC DVD Widescreen"},
    {IDS_PAL_WIDE_TEMPLATE, u"PAL DVD Widescreen"},
};
const Resources::Add addTexts(Texts);

using Resources::Picture;
constexpr Picture Pictures[] = {
    {Picture::Icon, IDR_MAINFRAME, "app/shell/kestrava.png"},
};
const Resources::Add addPictures(Pictures);

} // namespace
