#include "app/document/LastExport.h"

#include "app/document/ExportRecord.h"
#include "platform/common/ArchiveHelpers.h"
#include "platform/common/KnownFiles.h"
#include "platform/kernel/Persist.h"
#include "ui/program/AppAttributesMgr.h"

#include <algorithm>
#include <vector>

namespace {

struct LastExport {
    CString film;
    FILETIME saved; // when the film was, before the export
    ExportRecord record;

    void Serialize(CArchive& archive) {
        OCFF::Serialize(archive, film);
        OCFF::Serialize(archive, saved.dwLowDateTime);
        OCFF::Serialize(archive, saved.dwHighDateTime);
        record.Serialize(archive);
    }
};

struct LastExports : CPersist {
    static constexpr const char16_t* File = u"LastExports";

    std::vector<LastExport> films; // the latest first

    void Serialize(CArchive& archive) override {
        std::int32_t version = 1;
        auto count = static_cast<DWORD>(films.size());
        OCFF::SerializeSchema(archive, version);
        OCFF::Serialize(archive, count);
        if (!archive.IsStoring()) {
            constexpr std::uint32_t LeastBytesEach = 50;
            archive.CheckCount(count, LeastBytesEach);
            films.resize(count);
        }
        for (LastExport& film : films) {
            film.Serialize(archive);
        }
    }
};

} // namespace

void RememberLastExport(const CString& film, const ExportRecord& record) {
    constexpr std::size_t Most = 50;
    const KnownFiles::Answer file = KnownFiles::Ask(film);
    if (film.IsEmpty() || file.state != KnownFiles::There) {
        return;
    }
    LastExports all;
    LoadSettingsObject(LastExports::File, all);
    std::erase_if(all.films, [&](const LastExport& last) { return last.film == film; });
    all.films.insert(all.films.begin(), {film, file.status.m_mtime, record});
    all.films.resize(std::min(all.films.size(), Most));
    SaveSettingsObject(LastExports::File, all);
}

void RecallLastExport(const CString& film, ExportRecord& record) {
    const KnownFiles::Answer file = KnownFiles::Ask(film);
    LastExports all;
    if (file.state == KnownFiles::There && LoadSettingsObject(LastExports::File, all)) {
        const auto last = std::ranges::find(all.films, film, &LastExport::film);
        record = last != all.films.end() && last->saved == file.status.m_mtime ? last->record : record;
    }
}
