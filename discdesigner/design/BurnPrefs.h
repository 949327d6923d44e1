#pragma once

// How the user likes discs to be designed and written. A new object has what was chosen last.

#include "platform/base/String.h"

namespace OrvanAV {
class CExportTemplate;
}

struct BurnPrefs {
    enum TranscodeQuality : std::int32_t { Fast, Good, Best };

    BurnPrefs();
    void WriteCU() const; // for the next time

    void SetBurnLabel(const CString& label) { burnLabel = label.Left(MostLabelLetters); }
    // Ignored when there is no such folder.
    void SetExportWorkspaceFolder(const CString& folder);
    void SetTempExportWorkspaceFolder(const CString& folder);

    static constexpr int MostLabelLetters = 20;

    // --- Kept from one run to the next ---
    bool invalidBurnDocSizeWarning = true;
    bool invalidChapterLengthWarning = true;
    bool globalXmlPageApply = true; // what a gallery gives goes to every page
    bool globalAnimMusicPageApply = true;
    CString burnDevice; // its name
    int burnSpeed = 0;
    int minBurnBorderDim = 5;              // pixels around what lights up on a menu
    CString userImportPath, userMusicPath; // where pictures and music were found
    bool logging = false;
    CString qdiBurnFolder; // where discs are built into folders
    CString isoBurnPath;
    TranscodeQuality transcodeQuality = Good;
    struct { // of the cells in the designer's galleries, in pixels; 0: the user has left them as they are
        int pages = 0, texts = 0, pictures = 0, buttons = 0, colours = 0;
    } cellWidths;

    // --- For one run ---
    CString burnLabel;
    std::int64_t minChapterLength = 2000;                    // milliseconds
    OrvanAV::CExportTemplate* preDeterminedExport = nullptr; // how the film is exported, if that was chosen before
    int preDeterminedQuality = 4;
    CString exportPathBaseName;        // of exported films that are kept,
    CString exportWorkspaceFolder;     // and where; empty: they aren't
    CString tempExportWorkspaceFolder; // for everything else; empty: the system's

private:
    template<class Self, class Visitor>
    static void VisitKept(Self& self, Visitor visit); // each value with its name in the settings
};
