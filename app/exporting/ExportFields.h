#pragma once

// The options that a person can change in a template, as texts; and what a change of one option means for the others.

#include "engine/templates/CodecTables.h"
#include "engine/templates/ExportOptions.h"

struct ExportField {
    using Options = OrvanAV::CExportOptions;
    using Value = Options::Value;
    enum Group { Video, Audio, File };

    Group group;
    const char16_t* label;
    GUID option;
    std::vector<CString> names = {}; // of the values from `first` on, if they have some
    std::int32_t first = 0;
    double unit = 1;               // what the number shown is counted in
    double min = 0, max = 0;       // of what may be typed; 0, 0: it is only chosen from a list
    std::vector<Value> usual = {}; // offered where the options have no list

    bool IsTyped() const { return max > 0; }
    std::vector<Value> GetChoices(const Options& options) const;
    bool IsEnabled(const Options& options) const; // false: it would have no effect
    CString ToText(const Value& value) const;
    bool FromText(const CString& text, Value& value) const; // into a value of the option's type; false: it is none
};

// The fields that a type of file has, in the order in which they are shown.
std::vector<const ExportField*> GetExportFields(const OrvanAV::CExportOptions& options, bool hasVideo);

// Windows Media keeps its formats in a profile. The first gives them options of their own, to be changed.
void UnpackProfile(OrvanAV::CExportOptions& options);
// Brings all within what the type of disc or the encoder allows, and into the profile.
void MakeConsistent(OrvanAV::CExportOptions& options);
