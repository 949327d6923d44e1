#pragma once

// What kinds of export do besides writing a file. Discs, tapes and uploads stand on the wizard, so they tell it here.

#include "app/exporting/ExportWizardData.h"

class ExportWizard;
class ExportWizardPage;

struct ExportKindSteps {
    ExportKind kind;
    bool (*isPossible)(); // with the open film
    std::vector<std::unique_ptr<ExportWizardPage>> (*createPages)(ExportWizard&);
    void (*begin)(ExportWizard&) = nullptr; // asks what the pages have to know; not every kind has something to ask
    void (*selectTemplate)(ExportWizard&) = nullptr; // with which the pages begin; null: the last one, or the nearest
    // What this kind needs whichever template is chosen. Before that, no earlier export can be compared with it.
    void (*complete)(OrvanAV::CExportTemplate&) = nullptr;
    // The dialog templates of two of the pages, if there are such: one that asks for little and stands in the place of
    // all others, and the one behind the templates.
    UINT basicPage = 0;
    UINT lastPage = 0;
    bool (*needsLastPage)(const ExportWizardData&) = nullptr; // with the template that is chosen; null: with all
    const char16_t* advancedSetting = nullptr;                // has the user seen enough of the basic page?
    bool isFileFirst = false; // it is exported before the last page comes, which does something with it
    // In place of writing a file. False: the wizard stays open.
    bool (*finish)(ExportWizard&) = nullptr;

    struct Add {
        explicit Add(const ExportKindSteps& steps);
    };
};

const ExportKindSteps* FindExportKind(ExportKind kind); // null: it only writes a file
bool IsExportOffered(ExportKind kind);
bool IsExportPossible(ExportKind kind); // with the open film
