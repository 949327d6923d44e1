#pragma once

// A film of five seconds in three chapters, and a program that runs the disc library on it.

#include "discdesigner/burning/BurnUI.h"
#include "engine/exporting/ShippedTemplates.h"
#include "engine/playback/tests/NumberedFilm.h"
#include "engine/templates/TemplateChoice.h"

namespace OrvanAV {

// Exports as such discs need it.
class DiscHost : public BurnUI {
public:
    explicit DiscHost(CRenderEngine* engine, DocSize::Type type = DocSize::PAL_DVD) : m_engine(engine) {
        const DocSize disc(type);
        const std::unique_ptr<CMediaTemplates> shipped = CreateShippedTemplates(*CExportFileTypeInfo::Find(u"MPG"));
        const CMediaTemplate* const suitable = CMatchBurningMediaTemplate().MatchTemplate(
            shipped.get(), disc.IsDVD() ? Mpeg_DVD : Mpeg_VCD, disc.IsPAL() ? VideoStandard_PAL : VideoStandard_NTSC,
            disc.IsWideScreen(), nullptr, false);
        m_template = std::make_unique<CExportTemplate>(*suitable, CExportOptions::Mpeg, u"mpg");
    }
    using BurnUI::Begin;
    using BurnUI::End;
    using BurnUI::OpenMenus;

    void ShowHelpTopic(int) override {}
    CExportTemplate* GetVideoExportTemplate(DocSize::Type, double) override { return m_template.get(); }
    std::shared_ptr<CExportFile> CreateMovieExportFile(const CExportTemplate& how, const CString& path,
                                                       const FilmPart& part) override {
        if (!waitsForMedia) {
            return nullptr;
        }
        ++exports;
        std::shared_ptr<CExportFile> file = how.CreateExportFile(path);
        file->Init(m_engine, part.range, part.quality, false);
        file->SetChapters(part.chapters);
        file->SetNeededFiles(needed);
        return file;
    }
    std::set<CString> GetPresentMedia() override { return present; }
    bool FindCachedExport(const CExportTemplate&, const FilmPart& part, CString& path, double& bitRate) override {
        const auto found = m_cache.find(part.range.GetLeft().GetSamples());
        path = found == m_cache.end() ? CString() : found->second;
        bitRate = cachedBitRate;
        return found != m_cache.end();
    }
    void CacheExportRange(const CExportTemplate&, const CString& path, const FilmPart& part) override {
        m_cache[part.range.GetLeft().GetSamples()] = path;
    }
    double EstimateVideoBitRate(DocSize::Type, ULONGLONG, CTDur) override { return 5'000'000; }

    bool waitsForMedia = true;
    int exports = 0;
    double cachedBitRate = 1e9;
    NeededFiles needed;
    std::set<CString> present;

private:
    CRenderEngine* const m_engine;
    std::unique_ptr<CExportTemplate> m_template;
    std::map<std::int64_t, CString> m_cache;
};

class DiscOfAFilm : public NumberedFilm {
protected:
    DiscOfAFilm() {
        info.burnDocSize = DocSize(DocSize::PAL_DVD);
        info.endTime = CTPos(Seconds(5));
        info.prefs.minChapterLength = 1000;
        info.prefs.SetBurnLabel(u"Numbers");
        std::vector<ChapterPoint> points(3);
        points[1].position = CTPos(Seconds(2));
        points[2].position = CTPos(Seconds(3));
        points[0].progress = points[1].progress = ChapterPoint::ReturnToTitle;
        info.SetChapterPoints(points);
    }
    ~DiscOfAFilm() override { host.End(); }

    BurnInfo info;
    DiscHost host{m_engine};
};

} // namespace OrvanAV
