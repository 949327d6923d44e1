#include "engine/playback/PreviewFileManager.h"

#include "engine/foundation/PictureUtilities.h"
#include "engine/playback/RenderEngine.h"
#include "platform/base/FolderList.h"
#include "platform/base/Path.h"
#include "platform/common/AppRegistry.h"
#include "platform/common/FileName.h"
#include "platform/common/KnownFiles.h"

#include <algorithm>

namespace OrvanAV {

namespace {

constexpr const char16_t* Extension = u"prv";
constexpr char16_t KeptFiles[] = u"Kept Preview Files"; // in the settings: see MarkKept
constexpr int LeastCost = 2; // of what takes long. One file, or one picture, can be played as it is

std::filesystem::path WithoutLinks(const CString& path) {
    std::error_code unknown;
    return std::filesystem::weakly_canonical(ToNative(path), unknown);
}

// A film was saved with a new file that could not be moved into the film's folder, since the drive was silent. Then it
// is no leftover, and only that film may delete it.
void MarkKept(const CString& path, bool isKept) {
    if (const OCRegistry* const settings = OCAppRegistry::Instance().GetRegistry(OCAppRegistry::User)) {
        const CString name = OCFileName::GetFile(path);
        if (isKept) {
            settings->Set(KeptFiles, name, 1);
        } else {
            settings->DeleteValue(KeptFiles, name);
        }
    }
}
bool IsKept(const CString& path) {
    const OCRegistry* const settings = OCAppRegistry::Instance().GetRegistry(OCAppRegistry::User);
    int isKept = 0;
    return settings && settings->Get(KeptFiles, OCFileName::GetFile(path), isKept);
}

} // namespace

std::vector<CTRange> MergeRanges(std::vector<CTRange> ranges) {
    std::ranges::sort(ranges, {}, [](const CTRange& range) { return range.GetLeft(); });
    std::vector<CTRange> merged;
    for (const CTRange& range : ranges) {
        if (!merged.empty() && range.GetLeft() <= merged.back().GetRight()) {
            merged.back().SetRight(std::max(merged.back().GetRight(), range.GetRight()));
        } else {
            merged.push_back(range);
        }
    }
    return merged;
}

// --- The film --------------------------------------------------------------------------------------------------------
void CPreviewFileManager::SetVideoFormat(const CVideoStreamInfo& format) {
    m_format = format;
    m_film.reset();
    m_prerendered.reset();
}

void CPreviewFileManager::SetFilm(Rec::CRecList* film, bool isComplete) {
    if (isComplete) {
        m_kept.clear();
    } else if (m_kept.empty()) {
        m_kept = GetFiles();
    }
    m_description = film;
    m_film.reset();
    m_prerendered.reset();
}

HashedFilm& CPreviewFileManager::GetFilm() {
    if (!m_film) {
        const Kernel::CPtr<Rec::CRecList> nothing(new Rec::CRecList);
        m_film.emplace(m_description ? *m_description : *nothing, m_format);
    }
    return *m_film;
}

// Without one of its files it would be rendered as if that were never to come back.
bool CPreviewFileManager::HasMedia(const FilmStretch& stretch) {
    return std::ranges::all_of(GetFilm().GetFiles(stretch), KnownFiles::IsThere);
}

std::vector<CTRange> CPreviewFileManager::GetCovered(const FilmStretch& stretch) const {
    std::vector<CTRange> covered;
    const auto [first, last] = m_files.equal_range(stretch.item.hash);
    for (auto entry = first; entry != last; ++entry) {
        if (KnownFiles::Recall(entry->second->GetPath()).state != KnownFiles::Missing) {
            entry->second->CollectCovered(stretch, covered);
        }
    }
    return MergeRanges(std::move(covered));
}

std::optional<CPreviewFileManager::Job> CPreviewFileManager::Plan(CTRange range) {
    CTPos begin = std::max(range.GetLeft(), CTPos(0)), end = range.GetRight();
    QuantizeToFrames(begin, m_format.GetFrameRate(), Quantize_Down);
    QuantizeToFrames(end, m_format.GetFrameRate(), Quantize_Up);
    range.SetRange(begin, end);
    std::vector<FilmStretch> stretches = GetFilm().GetStretches(range);
    std::erase_if(stretches, [this](const FilmStretch& stretch) { return !HasMedia(stretch); });
    const auto isNeeded = [&](const FilmStretch& stretch) {
        const CTRange part = stretch.range & range;
        return GetFilm().CountOperations(stretch) >= LeastCost &&
               std::ranges::none_of(GetCovered(stretch), [&](const CTRange& covered) {
                   return covered.GetLeft() <= part.GetLeft() && covered.GetRight() >= part.GetRight();
               });
    };
    if (std::ranges::none_of(stretches, isNeeded) || KnownFiles::IsSilent(GetRoot()) ||
        !CreatePrivateFolder(GetRoot())) {
        return std::nullopt;
    }
    Job job{new CPreviewFile(m_format.GetFrameRate(), range, stretches), range, m_description, m_format};
    const GUID id = CoCreateGuid(); // never that of a file which another film still remembers
    CString name;
    name.Format(u"Preview %08x%04x%04x.%s", id.Data1, id.Data2, id.Data3, Extension);
    job.file->SetPath(OCFileName::Join(GetRoot(), name));
    return job;
}

const std::vector<CTRange>& CPreviewFileManager::GetPrerenderedRanges() {
    if (!m_prerendered) {
        std::vector<CTRange> ranges;
        CTRange all;
        all.SetFull();
        for (const FilmStretch& stretch : HasFiles() ? GetFilm().GetStretches(all) : std::vector<FilmStretch>()) {
            std::ranges::copy(GetCovered(stretch), std::back_inserter(ranges));
        }
        m_prerendered = MergeRanges(std::move(ranges));
    }
    return *m_prerendered;
}

// --- The files -------------------------------------------------------------------------------------------------------
bool CPreviewFileManager::HasFiles() const {
    const std::lock_guard lock(m_lock);
    return !m_files.empty();
}

bool CPreviewFileManager::LookUp(const CTRange& frame, const std::vector<FilmStretch>& stretches, CString& path,
                                 std::int64_t& inFile) const {
    if (!m_isEnabled || stretches.empty()) {
        return false;
    }
    {
        const std::lock_guard lock(m_lock);
        const auto [first, last] = m_files.equal_range(stretches.front().item.hash);
        const auto found = std::find_if(
            first, last, [&](const auto& entry) { return (inFile = entry.second->FindFrame(frame, stretches)) >= 0; });
        if (found == last) {
            return false;
        }
        path = found->second->GetPath();
    }
    return KnownFiles::Recall(path).state == KnownFiles::There;
}

void CPreviewFileManager::Add(CPreviewFile* file) {
    const std::lock_guard lock(m_lock);
    for (const std::uint32_t hash : file->GetHashes()) {
        m_files.emplace(hash, file);
    }
    m_unsaved.insert(file->GetPath());
    m_prerendered.reset();
}

std::set<CPreviewFile*> CPreviewFileManager::GetFiles() const {
    std::set<CPreviewFile*> files;
    for (const auto& [hash, file] : m_files) {
        files.insert(file);
    }
    return files;
}

std::set<CPreviewFile*> CPreviewFileManager::GetUsedFiles() {
    std::set<CPreviewFile*> used = m_kept;
    CTRange all;
    all.SetFull();
    for (const FilmStretch& stretch : m_files.empty() ? std::vector<FilmStretch>() : GetFilm().GetStretches(all)) {
        const auto [first, last] = m_files.equal_range(stretch.item.hash);
        for (auto entry = first; entry != last; ++entry) {
            if (std::vector<CTRange> covered; entry->second->CollectCovered(stretch, covered)) {
                used.insert(entry->second);
            }
        }
    }
    return used;
}

void CPreviewFileManager::Forget(CPreviewFile* file) {
    const std::lock_guard lock(m_lock);
    std::erase_if(m_files, [=](const auto& entry) { return entry.second.Get() == file; });
}

std::vector<CString> CPreviewFileManager::GetRoots() const {
    std::vector<CString> roots = m_roots;
    std::erase_if(roots, [](const CString& root) { return root.IsEmpty() || KnownFiles::IsSilent(root); });
    return roots;
}

bool CPreviewFileManager::IsInRoot(const CString& path) const {
    const CString folder = OCFileName::GetPath(path);
    return std::ranges::any_of(m_roots, [&](const CString& root) { return OCFileName::IsSameFileAs(folder, root); });
}

bool CPreviewFileManager::IsOwn(const CString& path) const {
    if (OCFileName::GetExt(path).CompareNoCase(Extension) != 0 || KnownFiles::IsSilent(path)) {
        return false;
    }
    const std::filesystem::path file = WithoutLinks(path);
    return std::ranges::any_of(GetRoots(), [&](const CString& folder) {
        const std::filesystem::path root = WithoutLinks(folder);
        return std::ranges::mismatch(root, file).in1 == root.end();
    });
}

void CPreviewFileManager::Delete(const CString& path) const {
    if (!IsOwn(path)) {
        return;
    }
    if (m_engine) { // or the disk would keep it until the engine reads something else
        m_engine->StopMiningFile(path);
    }
    DeleteFileW(path);
    MarkKept(path, false);
    if (m_engine) {
        m_engine->StartMiningFile(path);
    }
}

void CPreviewFileManager::Clear() {
    for (const Kernel::CPtr<CPreviewFile> file : GetFiles()) {
        Forget(file);
        Delete(file->GetPath());
    }
    m_kept.clear();
    m_unsaved.clear();
    m_prerendered.reset();
}

// --- The film's own file ---------------------------------------------------------------------------------------------
CString CPreviewFileManager::GetFilmFolder() const {
    return OCFileName::Join(GetRoot(), m_subFolder);
}

void CPreviewFileManager::Open(const PreviewFileRecord& record) {
    SetFilm(nullptr);
    {
        const std::lock_guard lock(m_lock);
        m_files.clear();
    }
    DeleteUnlessKept(std::exchange(m_unsaved, {}));
    m_subFolder = record.subFolder;
    m_filmPath = record.filmPath;
    if (!IsOwn(OCFileName::Join(GetFilmFolder(), CString(u"any.") + Extension))) { // a film may come from anybody
        m_subFolder.Empty();
        m_filmPath.Empty();
    }
    for (CPreviewFile* const file : record.files) {
        const KnownFiles::State state = KnownFiles::Ask(file->GetPath()).state;
        const bool isDiskThere = KnownFiles::Ask(OCFileName::GetPath(file->GetPath())).IsFolder();
        if (state == KnownFiles::There ? IsOwn(file->GetPath()) : state == KnownFiles::Silent || !isDiskThere) {
            Add(file);
            if (!IsInRoot(file->GetPath())) {
                m_unsaved.erase(file->GetPath()); // else the program ended before the film was saved
            }
        }
    }
}

PreviewFileRecord CPreviewFileManager::GetRecord() {
    PreviewFileRecord record{{}, m_subFolder, m_filmPath};
    for (CPreviewFile* const file : GetUsedFiles()) {
        record.files.emplace_back(file);
    }
    return record;
}

void CPreviewFileManager::MoveTo(const CString& filmPath) {
    if (m_filmPath != filmPath) { // what is in its old folder also belongs to the old film
        m_filmPath = filmPath;
        m_subFolder.Empty();
    }
    if (m_unsaved.empty() || KnownFiles::IsSilent(GetRoot())) { // the film finds them in their present place
        return;
    }
    if (m_subFolder.IsEmpty()) {
        // Unique below all roots: by this name the film knows its files.
        const CString title = OCFileName::GetTitle(filmPath);
        m_subFolder = title;
        const auto isTaken = [&](const CString& root) {
            const CString folder = OCFileName::Join(root, m_subFolder);
            return OCFileName::ExistsAsDir(folder) || OCFileName::Exists(folder);
        };
        for (int number = 2; std::ranges::any_of(GetRoots(), isTaken); ++number) {
            m_subFolder = title + u" " + CString::FromUtf8(std::to_string(number));
        }
    }
    if (!CreatePrivateFolder(GetFilmFolder())) {
        return;
    }
    for (CPreviewFile* const file : GetFiles()) {
        const CString from = file->GetPath(), to = OCFileName::Join(GetFilmFolder(), OCFileName::GetFile(from));
        if (m_unsaved.contains(from) && MoveFileW(from, to)) { // who reads it goes on
            const std::lock_guard lock(m_lock);
            file->SetPath(to);
            m_unsaved.erase(from);
            m_unsaved.insert(to);
            MarkKept(from, false);
        }
    }
}

void CPreviewFileManager::DeleteLeftovers() {
    std::set<CString> leftovers;
    for (const CString& root : GetRoots()) {
        std::error_code unreadable;
        for (const auto& entry : ListFolder(ToNative(root), unreadable)) {
            if (const CString path = FromNative(entry.path().string()); !m_unsaved.contains(path)) {
                leftovers.insert(path);
            }
        }
    }
    DeleteUnlessKept(leftovers);
}

void CPreviewFileManager::DeleteUnlessKept(const std::set<CString>& paths) const {
    for (const CString& path : paths) {
        if (!IsKept(path)) {
            Delete(path);
        }
    }
}

// Deletes files that are not used any more, but not those of the film from which this one was made by "Save As".
void CPreviewFileManager::OnSaved() {
    const std::set<CPreviewFile*> used = GetUsedFiles();
    std::set<CString> notMoved;
    for (const Kernel::CPtr<CPreviewFile> file : GetFiles()) {
        const CString& path = file->GetPath();
        const bool isOfThisFilm =
            m_unsaved.contains(path) ||
            (!m_subFolder.IsEmpty() && OCFileName::GetFile(OCFileName::GetPath(path)) == m_subFolder);
        if (!used.contains(file) && isOfThisFilm) {
            Forget(file);
            Delete(path);
        } else if (m_unsaved.contains(path) && IsInRoot(path)) {
            MarkKept(path, true);
            notMoved.insert(path);
        }
    }
    m_unsaved = notMoved; // until the film is saved again
    m_prerendered.reset();
}

} // namespace OrvanAV
