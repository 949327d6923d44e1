#pragma once

#include "platform/base/Types.h"

enum DiscText : UINT {
    Text_SpaceUsed = 54,
    Text_VideoBitrate = 98,
    Text_CreateFolder = 218,
    Text_EditDiscMenu = 626,
    Text_DetectedSize = 733,
    Text_NoExportFolder = 741,
    Text_NoMenuYet = 742,
    Text_OverwriteExports = 743,
    Text_FolderNotCreated = 744,
    Text_ISOFiles = 745,
    Text_DVDSize = 776, // and the dual layer's
    Text_CDSize = 779,  // and the larger one's
    Text_OfferMenuDesigner = 805,
    Text_MayNotFit = 878,
    Text_JumpToCaret = 15044,
    Text_OfferImage = 41950,
    Text_DragPicture,
    Text_DragChapter,
    Text_HowMuchFits
};

enum DiscDialog : UINT { Dialog_DetectMedia = 113, Dialog_DiscMenu = 1422, Dialog_SimpleDisc = 1423 };

enum DiscControl : int {
    Disc_Media = 1009,
    Disc_Browse = 1051,
    Disc_Detect = 1052,
    Disc_EditMenu = 1064,
    Disc_Menu = 1069,
    Disc_KeepFiles = 1071,
    Disc_FitToDisc = 1101,
    Disc_Folder = 1102,
    Disc_Size = 1105,
    Disc_TargetDisc = 1106,
    Disc_TargetImage = 1107,
    Disc_TargetFolder = 1108,
    Disc_SpaceGauge = 1119,
    Disc_QualityGauge = 1120,
    Disc_Loop = 1146,
    Disc_QualityLabel = 1147,
    Disc_MenuPreview = 1420,
    Disc_PAL = 5000,
    Disc_NTSC = 5001,
    Disc_Wide = 5004
};
