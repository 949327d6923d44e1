#pragma once

// Inside this folder: the index of an MP4 file is complete only at the end, and is written there. A player that loads
// the film from the web needs it first.

#include "platform/base/File.h"

#include <optional>
#include <string_view>
#include <vector>

struct LateIndex {
    ULONGLONG place;        // where the file may end without it
    ULONGLONG room;         // by which all before must move away from the start
    std::vector<BYTE> head; // what then belongs there
};
// Nothing for other files, and for those that have it at the start.
std::optional<LateIndex> FindLateIndex(CFile& file, bool isToBeCompressed);

// So many packets the tables of a whole file name. A damaged one may claim any number.
double CountPacketsInTables(std::string_view file);
