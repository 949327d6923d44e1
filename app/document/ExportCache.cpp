#include "app/document/ExportCache.h"

#include "app/document/FileSource.h"
#include "app/document/Timeline.h"
#include "engine/exporting/ExportTemplate.h"
#include "engine/foundation/TimeText.h"
#include "engine/templates/OptionIds.h"
#include "engine/templates/TemplateInterpreters.h"
#include "engine/video/HashedFilm.h"
#include "platform/base/File.h"
#include "platform/common/AppUserFile.h"
#include "platform/common/HashArchive.h"
#include "platform/common/KnownFiles.h"
#include "platform/kernel/PtrMap.h"

#include <cmath>

using namespace OrvanAV;

namespace {

template<class Write>
DWORD HashOf(Write write) {
    CArchive* const archive = OCHashArchiveOpen();
    {
        const Persist::CPtrMapsSession session(*archive);
        write(*archive);
    }
    return OCHashArchiveClose(archive);
}

void WriteMedia(Timeline::CTimeline& timeline, CArchive& archive) {
    for (const Timeline::CFileSource* const source : timeline.GetFileSources()) {
        if (const auto [state, file] = KnownFiles::Ask(source->GetFileName()); state == KnownFiles::There) {
            archive << file.m_mtime.Value() << file.m_size;
        }
    }
}

bool IsUnchanged(const ExportCacheEntry& entry) {
    const auto [state, file] = KnownFiles::Ask(entry.path);
    return state == KnownFiles::There && file.m_mtime == entry.written;
}

CString GetCachePath() {
    CString path;
    OCAppUserFile::Instance().GetUserRegFile(u"Settings", u"ExportCache", path);
    return path;
}

} // namespace

void ExportCacheKey::Serialize(CArchive& archive) {
    DWORD version = 1;
    for (DWORD* const value : {&version, &timeline, &exportTemplate, &media}) {
        OCFF::Serialize(archive, *value);
    }
}

void ExportCacheEntry::Serialize(CArchive& archive) {
    DWORD version = 2;
    OCFF::Serialize(archive, version);
    OCFF::Serialize(archive, written.dwLowDateTime);
    OCFF::Serialize(archive, written.dwHighDateTime);
    OCFF::Serialize(archive, path);
    key.Serialize(archive);
    if (version >= 2) {
        OCFF::Serialize(archive, bitRate);
    }
}

ExportCache& ExportCache::Instance() {
    static ExportCache cache(GetCachePath());
    return cache;
}

// Of a damaged file, what comes before the damage is kept.
ExportCache::ExportCache(const CString& path) : m_path(path) {
    try {
        CFile file(m_path, CFile::modeRead | CFile::shareDenyWrite);
        CArchive archive(&file, CArchive::load);
        DWORD version = 0, count = 0;
        archive >> version >> count;
        while (m_entries.size() < count) {
            ExportCacheEntry entry;
            entry.Serialize(archive);
            m_entries.push_back(entry);
        }
    } catch (CException* error) {
        error->Delete();
    }
}

// Without its file the cache still works until the program ends.
void ExportCache::Save() {
    try {
        CReplaceFile file;
        file.OpenOrThrow(m_path, CFile::modeCreate | CFile::modeWrite);
        CArchive archive(&file, CArchive::store);
        archive << DWORD{1} << static_cast<DWORD>(m_entries.size());
        for (ExportCacheEntry& entry : m_entries) {
            entry.Serialize(archive);
        }
        archive.Close();
        file.Close();
    } catch (CException* error) {
        error->Delete();
    }
}

// What a template is called makes no difference to the file. Nor does the bit rate of MPEG to the key: a disc can do
// with a file that is smaller than it asks for.
std::optional<ExportCache::Wanted> ExportCache::ComputeKey(Timeline::CTimeline& timeline,
                                                           const CExportTemplate& exportTemplate, const CTRange& range,
                                                           int quality, const Chapters& chapters) {
    Wanted wanted{};
    const std::unique_ptr<CMediaTemplate> plain = exportTemplate.GetMediaTemplate().Clone();
    if (exportTemplate.GetFileType() == CExportOptions::Mpeg) {
        const Kernel::CPtr<CExportOptions> options = ReadTemplate(*plain, CExportOptions::Mpeg);
        wanted.bitRate = options->GetOr(GUID_OptionVideoBitrate, 0.0);
        options->Set(GUID_OptionVideoBitrate, 0.0);
        CMediaTemplateVisitorMpg(*options).Write(*plain);
    }
    CClearMediaTemplateReadOnlyFlags().Traverse(plain.get());
    plain->SetName({});
    plain->SetGenericTemplate({});
    plain->SetCategory({});
    plain->SetCustomTemplate(false);
    CString xml;
    if (!plain->SaveAsXmlString(xml)) {
        return std::nullopt;
    }
    wanted.key.timeline = HashOf([&](CArchive& archive) { timeline.Serialize(archive); });
    wanted.key.exportTemplate = HashOf([&](CArchive& archive) {
        archive << DWORD{HashedFilm::MadeLike} << xml << UI::TPosToString(range.GetLeft(), -1)
                << UI::TPosToString(range.GetRight(), -1) << static_cast<WORD>(quality);
        for (const CTPos chapter : chapters) {
            archive << UI::TPosToString(chapter, -1);
        }
    });
    wanted.key.media = HashOf([&](CArchive& archive) { WriteMedia(timeline, archive); });
    return wanted;
}

bool ExportCache::Find(Timeline::CTimeline& timeline, const CExportTemplate& exportTemplate, const CTRange& range,
                       int quality, CString& path) const {
    const std::optional<Wanted> wanted = ComputeKey(timeline, exportTemplate, range, quality, {});
    const auto found = std::ranges::find_if(m_entries, [&](const ExportCacheEntry& entry) {
        return wanted && entry.key == wanted->key && std::fabs(entry.bitRate - wanted->bitRate) <= 1e-6 &&
               IsUnchanged(entry);
    });
    path = found != m_entries.end() ? found->path : CString();
    return found != m_entries.end();
}

bool ExportCache::FindBest(Timeline::CTimeline& timeline, const CExportTemplate& exportTemplate, const CTRange& range,
                           int quality, const Chapters& chapters, CString& path, double& bitRate) const {
    const std::optional<Wanted> wanted = ComputeKey(timeline, exportTemplate, range, quality, chapters);
    path.Empty();
    bitRate = 0;
    for (const ExportCacheEntry& entry : m_entries) {
        if (wanted && entry.key == wanted->key && entry.bitRate <= wanted->bitRate && entry.bitRate > bitRate &&
            IsUnchanged(entry)) {
            path = entry.path;
            bitRate = entry.bitRate;
        }
    }
    return bitRate > 0;
}

bool ExportCache::Add(const CString& path, Timeline::CTimeline& timeline, const CExportTemplate& exportTemplate,
                      const CTRange& range, int quality, const Chapters& chapters) {
    const auto [state, file] = KnownFiles::Ask(path);
    if (state != KnownFiles::There) {
        return false;
    }
    if (const std::optional<Wanted> made = ComputeKey(timeline, exportTemplate, range, quality, chapters)) {
        m_entries.push_back({path, made->key, file.m_mtime, made->bitRate});
        Save();
    }
    return true;
}

void ExportCache::AddCopy(const CString& path, const CString& copy) {
    const auto entry = std::ranges::find_if(
        m_entries, [&](const ExportCacheEntry& each) { return each.path == path && IsUnchanged(each); });
    const auto [state, file] = KnownFiles::Ask(copy);
    if (entry != m_entries.end() && state == KnownFiles::There) {
        m_entries.push_back({copy, entry->key, file.m_mtime, entry->bitRate});
        Save();
    }
}
