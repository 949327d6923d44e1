#pragma once

// Runs the disc library on the open film: hands it the chapters, and exports what it asks for.

#include "app/document/KestravaDoc.h"
#include "app/exporting/ExportWizardData.h"
#include "discdesigner/burning/BurnUI.h"
#include "ui/program/Developers.h"

#include <array>

bool HasMinimumDiscDuration(); // of the open film: nothing shorter can be put on a disc
// That the user has chosen for the menu of this film; null: it follows from the film.
std::optional<DocSize> GetChosenDiscFormat(CKestravaDoc& document);
DocSize GetNearestDiscFormat(const OrvanAV::CVideoStreamInfo& film); // on which the film keeps its shape

// What the open designer has not given to the film yet.
bool HasOpenDesign();
void TakeOpenDesign(CCmdSession& session);

class CKVBurnUI : public BurnUI {
public:
    CKVBurnUI(); // to design the menu
    // To write what was chosen in the wizard. The template says how the film is exported; its options are set.
    CKVBurnUI(const ExportWizardData& data, OrvanAV::CExportTemplate& exportTemplate);

    // See DoModal. The film keeps what comes of it; that is one step to undo. The designer can offer to go on and write
    // the disc, and makes a menu for this format, or else for the one nearest to the film.
    unsigned RunDiscExport(CWnd* parent, bool offersWriting = false, const DocSize* format = nullptr);

    // What the menu looks like now, 4:3 and 16:9: the film may have changed since it was designed. Null: it was not.
    std::array<Kernel::CPtr<OrvanGDI::CBitmap>, 2> DrawMenu(const DocSize& format);

    bool IsDesigner() const { return !m_record; } // else it writes a disc
    void TakeOpenDesign(CCmdSession& session);

    void OnDesigned() override { m_document.UpdateModified(); }
    bool IsDevMode() const override { return IsForDevelopers(); }
    void ShowHelpTopic(int topic) override;
    OrvanAV::CExportTemplate* GetVideoExportTemplate(DocSize::Type type, double bitRate) override;
    bool IsFilmComplete() override;
    std::set<CString> GetPresentMedia() override;
    std::shared_ptr<OrvanAV::CExportFile> CreateMovieExportFile(const OrvanAV::CExportTemplate& how,
                                                                const CString& path, const FilmPart& part) override;
    bool FindCachedExport(const OrvanAV::CExportTemplate& how, const FilmPart& part, CString& path,
                          double& bitRate) override;
    void CacheExportRange(const OrvanAV::CExportTemplate& how, const CString& path, const FilmPart& part) override;
    void CacheCopy(const CString& path, const CString& copy) override;
    bool UsesFilesOf(const CString& place) const override;
    double EstimateVideoBitRate(DocSize::Type type, ULONGLONG size, OrvanAV::CTDur duration) override;
    std::unique_ptr<ChapterPointServer> CreateChapterPictures() override;
    bool EditChapter(ChapterPoint& chapter, const OrvanAV::CTRange& range, CWnd* parent) override;
    bool AddChapter(ChapterPoint& chapter, const std::vector<ChapterPoint>& others, CWnd* parent) override;
    CString DoImportMediaDialog(CWnd* parent, bool withPictures, bool withSound) override;
    std::unique_ptr<PlayingFilm> PlayFilm(CWnd& window, const CRect& place, const OrvanAV::CTRange& range) override;
    std::unique_ptr<PlayingFilm> PlaySound(CWnd& window, const CString& path, double seconds) override;

private:
    BurnInfo CreateBurnInfo() const;
    void SetChosenExport(BurnInfo& info) const;
    void TakeOver(CCmdSession& session, const BurnInfo& info, unsigned result);

    CKestravaDoc& m_document;
    const ExportRecord* const m_record = nullptr; // null in the designer, like the next one
    OrvanAV::CExportTemplate* const m_exportTemplate = nullptr;
    const std::unique_ptr<CKVExportFileTypeFactory> m_fileTypes;
    std::set<CString> m_acceptedMissing;
};
