#pragma once

// A disc plays the film in stages: what follows each other without going back to a menu. Each is exported to a file of
// its own.

#include "discdesigner/design/BurnDoc.h"
#include "engine/foundation/TimeRange.h"

struct ExportStage {
    OrvanAV::CTRange range;
    int firstChapter = 0; // numbered as in the document
    int chapterCount = 0;
    int returnMenu = -1;                       // the page to return to at its end; -1: there are no menus
    bool goesOn = false;                       // instead, the next stage follows at once
    std::vector<OrvanAV::CTPos> chapters = {}; // that begin after it does, on the timeline
    CString path = {};                         // of the exported file; empty until there is one
    CString copy = {};                         // that the user wants of it as well
    double bitRate = 0;                        // of the pictures, when it is from an earlier export
};

// A chapter that plays before the menu is the first stage. Without menus there is one, with the whole film. What has
// more chapters than players can count becomes several, which follow each other. `places` says how many chapters each
// page of the menu shows; those that have no place there are not on the disc.
std::vector<ExportStage> MakeExportStages(const BurnDoc& document, const BurnInfo& info,
                                          const std::vector<int>& places);
