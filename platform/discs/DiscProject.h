#pragma once

// What shall be on a disc: menus, films, and where buttons and the ends of films lead. Plain data; the engine writes
// it.

#include "platform/base/Rect.h"
#include "platform/base/String.h"

#include <array>
#include <functional>
#include <optional>
#include <vector>

namespace OrvanBurnAS {

enum class ProjectType { DVD, VCD };
enum class TVFormat { PAL, NTSC };

// Where a button or the end of a film leads.
struct CDiscLink {
    enum Kind { None, Menu, Movie };

    Kind kind = None;
    int index = 0;   // in the project's list
    int chapter = 0; // of a film

    friend bool operator==(const CDiscLink&, const CDiscLink&) = default;
};

struct CDiscMovie {
    CString path;                      // MPEG, as discs of this type need it
    std::vector<double> chapters = {}; // where they begin, in seconds; without the first, which begins with the film
    CDiscLink next = {};               // when it ends; none: the disc stops
    CString copy = {};                 // where another one is made of the file first; empty: nowhere
};

struct CDiscButton {
    CRect area; // in the pixels of the disc's frame
    CDiscLink link;
    // That the keys up, down, left and right choose next, in the menu's list; -1: one that lies there.
    std::array<int, 4> neighbours = {-1, -1, -1, -1};
};

struct CDiscMenu {
    CString background = {}; // a picture
    CString mask = {};       // a picture of the frame's size, blue where a chosen button lights up
    CString audio = {};      // a file with sound, which begins again when it ends; empty: silent
    // Instead of the background, when the menu moves: fills a frame of the disc (blue, green, red, alpha; from the top)
    // as it is at that time. False when a part of it cannot be read. A thread of the engine calls it.
    std::function<bool(double seconds, BYTE* pixels)> draw = {};
    double loopSeconds = 0; // after which all begins again; 0: when the sound ends
    COLORREF highlight = 0; // of the chosen button
    int highlightPercent = 0;
    std::vector<CDiscButton> buttons;
};

struct CDiscProject {
    ProjectType type = ProjectType::DVD;
    TVFormat format = TVFormat::PAL;
    bool isWidescreen = false;
    CString label;
    CString scratchFolder; // for what is made on the way; it exists

    int menuBitRate = 7'000'000; // of moving pictures; on Video CDs it is fixed

    std::vector<CDiscMenu> menus; // the first is the one of the title
    std::vector<CDiscMovie> movies;
    CDiscLink first; // what a player begins with

    CString readyFolder; // of a disc that was built before: nothing above but type and label counts
};

// Is this the image of a Video CD? Others may be of anything.
bool IsVideoCdImage(const CString& path);
// The cue sheet that lies where this image would need its own, and belongs to another one. Empty: there is none.
CString FindForeignCueSheet(const CString& imagePath);

// A disc that was built into a folder, to be written later. A small file beside it says what it is.
struct CQDIInfo {
    static std::optional<CQDIInfo> Read(const CString& path);            // "Holiday.qdi"; none when it is no such file
    static void Write(const CDiscProject& project, const CString& path); // throws a CFileException

    CDiscProject CreateProject(const CString& scratchFolder) const;

    CString name;
    ProjectType type = ProjectType::DVD;
    TVFormat format = TVFormat::PAL;
    bool isWidescreen = false;
    CString folder; // with the disc's files
};

} // namespace OrvanBurnAS
