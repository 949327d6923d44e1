#pragma once

// What was chosen for the last export. The film keeps it, so that the next export begins with it.

#include "platform/base/String.h"

class CArchive;

struct DiscExportSettings {
    enum Target : DWORD { Disc, DiscImage, Folder }; // stored

    DWORD target = Disc;
    bool temporaryFiles = true; // the files made for the disc are not kept
    CString exportFolder;       // for them, if they are
    CString outputFolder;       // for target Folder
    CString imagePath;          // for target DiscImage
    bool fitToDisc = false;     // choose the bit rate that fills the disc
    bool discMenu = true;
    DWORD dvdSizeIndex = 0; // 4.7 GB, 8.5 GB, the one in the drive
    DWORD vcdSizeIndex = 1; // 650 MB, 700 MB, the one in the drive

    // Only while the program runs
    bool loopPlayback = true;
    double videoBitRate = 0;
    CString exportName;
    ULONGLONG dvdDetectedCapacity = 0;
    ULONGLONG vcdDetectedCapacity = 0;
};

class ExportRecord {
public:
    static constexpr std::int32_t BestQuality = 4;

    DiscExportSettings disc;
    CString fileType; // "MP4"
    std::int32_t quality = BestQuality;
    CString mediaTemplate; // as XML; empty for none
    bool autoTransfer = true;

    void Serialize(CArchive& archive);
};
