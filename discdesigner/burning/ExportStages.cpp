#include "discdesigner/burning/ExportStages.h"

#include <numeric>

using namespace OrvanAV;

static constexpr int MostChapters = 99; // of a film on a disc

static std::vector<ExportStage> CutFilm(const BurnDoc& document, const BurnInfo& info, const std::vector<int>& places) {
    const int chapters = document.GetNumChapters();
    if (!info.useMenus) {
        return {{.range = {CTPos(0), info.endTime}, .chapterCount = chapters}};
    }
    std::vector<ExportStage> stages;
    if (info.HasIntro()) {
        stages.push_back({.range = {document.GetChapterPoint(-1)->position, info.endTime},
                          .firstChapter = -1,
                          .chapterCount = 1,
                          .returnMenu = 0});
    }
    const int shown = std::min(chapters, std::accumulate(places.begin(), places.end(), 0));
    std::size_t page = 0;
    int firstOfNextPage = 0;
    bool isOpen = false; // the last stage goes on
    for (int chapter = 0; chapter < shown; ++chapter) {
        while (chapter >= firstOfNextPage) {
            firstOfNextPage += places[page++];
        }
        const ChapterPoint& point = *document.GetChapterPoint(chapter);
        if (!isOpen) {
            if (!stages.empty()) {
                stages.back().range.SetRight(point.position);
            }
            stages.push_back({.range = {point.position, info.endTime}, .firstChapter = chapter});
        }
        ++stages.back().chapterCount;
        stages.back().returnMenu = static_cast<int>(page) - 1;
        isOpen = point.progress == ChapterPoint::NextChapter;
    }
    return stages;
}

static void SplitLongStages(std::vector<ExportStage>& stages, const BurnDoc& document) {
    for (std::size_t i = 0; i < stages.size(); ++i) {
        if (stages[i].chapterCount > MostChapters) {
            ExportStage rest = stages[i];
            rest.firstChapter += MostChapters;
            rest.chapterCount -= MostChapters;
            rest.range.SetLeft(document.GetChapterPoint(rest.firstChapter)->position);
            stages[i].range.SetRight(rest.range.GetLeft());
            stages[i].chapterCount = MostChapters;
            stages[i].goesOn = true;
            stages.insert(stages.begin() + static_cast<std::ptrdiff_t>(i) + 1, rest);
        }
    }
}

std::vector<ExportStage> MakeExportStages(const BurnDoc& document, const BurnInfo& info,
                                          const std::vector<int>& places) {
    std::vector<ExportStage> stages = CutFilm(document, info, places);
    SplitLongStages(stages, document);
    for (ExportStage& stage : stages) {
        for (int chapter = 0; chapter < stage.chapterCount; ++chapter) {
            const CTPos position = document.GetChapterPoint(stage.firstChapter + chapter)->position;
            // The film itself is the first: one that begins a moment later would count twice.
            if ((position - stage.range.GetLeft()).GetMilliseconds() >= info.prefs.minChapterLength) {
                stage.chapters.push_back(position);
            }
        }
    }
    // What comes before the first chapter, and is too short for one of its own, is not to be missed.
    if (!stages.empty() && stages[0].range.GetLeft().GetMilliseconds() < info.prefs.minChapterLength) {
        stages[0].range.SetLeft(CTPos(0));
    }
    return stages;
}
