#include "platform/base/Resources.h"
#include "discdesigner/design/Texts.h"

namespace {

constexpr Resources::Text BurnTexts[] = {
    {Text_ProjectTooBig, u"The estimated project size is greater than the free space available on the disc. Continue?"},
    {Text_MenusMissing, u"The galleries of the Menu Designer are not complete. Please install the program again."},
    {Text_Chapter, u"Chapter"},
    {Text_ErasingFailed, u"Erasing disc"},
    {Text_ErasingDisc, u"Erasing disc"},
    {Text_MyMovie, u"My Movie"},
    {Text_LowerBitrateExports,
     u"Lower bitrate exports of chapter(s) have been found. Would you like to use these for your disc? If you choose "
     u"no a higher bitrate render of your movie will be created."},
    {Text_NoSpaceAtAll, u"Estimated hard disc space needed for the burn is %.2fMB and free hard disc space available "
                        u"is %.2fMB. Continue?"},
    {Text_And, u"and"},
    {Text_DocSizeInvalid, u"The disc settings are not valid for writing, please choose valid ones in the following "
                          u"dialog."},
    {Text_DontTellAgain, u"&Don't tell me again?"},
    {Text_ChaptersSkipped, u"The following chapter(s) have been skipped as they are less than 2 seconds from either "
                           u"their preceding chapter or the end of the timeline:"},
    {Text_Write, u"&Write"},
    {Text_Erase, u"&Erase"},
    {Text_Close, u"&Close"},
    {Text_Idle, u"Idle"},
    {Text_ExportingChapter, u"Exporting \"%s\" ( %d of %d )"},
    {Text_RenderingPage, u"Rendering Page %d of %d"},
    {Text_Cancel, u"&Cancel"},
    {Text_Failed, u"Failed"},
    {Text_Cancelling, u"Cancelling"},
    {Text_Unknown, u"Unknown"},
    {Text_DiscReady, u"Disc ready"},
    {Text_NoCD, u"No disc, please insert a blank/re-writable CD"},
    {Text_CDFull, u"CD full, please insert a blank/re-writable CD"},
    {Text_CDNotEmpty, u"Non empty CD, press erase to prepare for write"},
    {Text_DVDFull, u"DVD full, please insert a blank/re-writable DVD"},
    {Text_Writing, u"Writing"},
    {Text_Exporting, u"Exporting"},
    {Text_ExportingFailed, u"Movie exporting"},
    {Text_RenderingFailed, u"Page rendering"},
    {Text_WritingFailed, u"Disc writing"},
    {Text_SelectFolder, u"Select disc project folder:"},
    {Text_Rendering, u"Rendering"},
    {Text_NoIntroOnVCD, u"The menu for this project specifies that the first chapter is an introduction chapter.\nVCDs "
                        u"do not support this feature. Do you want to treat the first chapter as a normal chapter?"},
    {Text_NoIntroWithoutChapters,
     u"The menu for this project specifies that the first chapter is an introduction chapter.\nThere are not enough "
     u"chapters to support this feature. Do you want to treat the first chapter as a normal chapter?"},
    {Text_Pause, u"&Pause"},
    {Text_Resume, u"&Resume"},
    {Text_NoDrive, u"No DVD/VCD writing device present"},
    {Text_ReplaceFolder, u"\"%s\" folder already exists, replace existing folder?"},
    {Text_NotAnImage, u"Please choose an .iso or .qdi file, created using \"Write Disc Image\""},
    {Text_Continue, u"Continue"},
    {Text_ImageFilter, u"Disc Image Files (*.iso;*.qdi)|*.iso;*.qdi|ISO Files (*.iso)|*.iso|QDI Files(*.qdi)|*.qdi|"
                       u"All Files (*.*)|*.*||"},
    {Text_NoBurnFolder, u"Could not locate/create the burn folder:\n%s"},
    {Text_DiscNotEmpty, u"Non empty disc, press erase to prepare for write"},
    {Text_DVDNotEmpty, u"Non empty DVD, press erase to prepare for write"},
    {Text_WantsCD, u"Wrong disc, please insert a blank/re-writable CD"},
    {Text_WantsDVD, u"Wrong disc, please insert a blank/re-writable DVD"},
    {Text_NoDVD, u"No disc, please insert a blank/re-writable DVD"},
    {Text_CancelWrite, u"Are you sure you want to cancel the write?"},
    {Text_NoSpaceForExports, u"Estimated hard disc space needed for temporary files is %.2fMB and free hard disc space "
                             u"available is %.2fMB. Continue?"},
    {Text_NoSpaceForImage, u"Estimated hard disc space needed for the disc image is %.2fMB and free hard disc space "
                           u"available is %.2fMB. Continue?"},
    {Text_ButtonsOverlap,
     u"Buttons must not overlap and must be completely on the page. Please move the buttons marked in red so no "
     u"buttons overlap and no buttons are partially on the page."},
    {Text_DiscFull, u"Disc full, please insert a blank/re-writable disc"},
    {Text_LowBitrate, u"Because the calculated bit rate for this project is below %d Kbps, \nthe estimated export size "
                      u"may be inaccurate.\nConsequently this project may be too big to fit on the disc.\nContinue "
                      u"anyway?"},
    {Text_ExportingIntro, u"Exporting Intro \"%s\""},
    {Text_NoDisc, u"No disc, please insert a blank/re-writable disc"},
    {Text_ISOFilter, u"ISO Files (*.iso)|*.iso|All Files (*.*)|*.*||"},
    {Text_ISO, u"ISO"},
    {Text_DiscImageName, u"discimage.iso"},

    {Text_TooManyStages, u"A disc can hold %d films at most. Please let more chapters go on to the next one."},
    {Text_BadFolderName, u"\"%s\" can't be the name of a folder. Please give the disc another label."},
    {Text_FolderNotOurs,
     u"There is something else already:\n%s\n\nPlease give the disc another label, or choose another "
     u"folder."},
    {Text_FolderInUse,
     u"The film uses files of the disc that is there already:\n%s\n\nPlease give the new disc another label, or choose "
     u"another folder."},
    {Text_FatVolume, u"This disk can't hold files of more than 4 GB, and the disc image will be larger:\n%s"},
    {Text_TooManyButtons,
     u"Page %d of the menu has more than %d buttons, which a disc of this shape can't have. Please "
     u"give it a layout with fewer chapters."},
    {Text_PageNotDrawn, u"Page %d of the menu could not be drawn."},
    {Text_NoChapterPictures, u"The pictures of the chapters could not be made."},
    {Text_OK, u"OK"},
    {Text_CancelButton, u"Cancel"},
    {Text_DontAskAgain, u"&Don't ask this question again?"},
    {Text_Beginning, u"Beginning"},
    {Text_NoMusic, u"The music of page %d of the menu can't be read:\n%s"},
    {Text_Cancelled, u"Cancelled"},
    {Text_Finished, u"Finished"},
    {Text_EraseWhatIsThere, u"Everything on this disc will be lost. Erase it?"},
    {Text_NoBackground, u"The background of page %d of the menu can't be read:\n%s\n\nPlease put it back, or choose "
                        u"another one in the Menu Designer."},
    {Text_ChooseFilm, u"Choose file to burn"},
    {Text_ForeignCueSheet, u"The cue sheet of another disc image is there already:\n%s\n\nPlease give the new image "
                           u"another name, or choose another folder."},
    {Text_ImageInUse, u"The film uses this file:\n%s\n\nPlease give the new image another name."},
    {Text_ReplaceImage, u"There is such a file already:\n%s\n\nReplace it?"},
    {Text_VideoCdFinished, u"Finished. With another program, open \"%s\" to write it on a disc."},
    {Text_MediaGone,
     u"This file of the film can't be read any more, and would be missing in the menu:\n%s\n\nPlease put "
     u"it back, and write the disc again."},
};
const Resources::Add addBurnTexts(BurnTexts);

} // namespace
