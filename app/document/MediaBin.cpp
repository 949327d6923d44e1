#include "app/document/MediaBin.h"

#include "app/document/Markers.h"
#include "app/document/MediaPaths.h"
#include "platform/common/FileHunter.h"
#include "platform/common/FileName.h"
#include "platform/kernel/PtrMap.h"

using namespace OrvanAV;
using namespace Timeline;

namespace {

constexpr UINT FileNotFoundText = 674;

const Persist::Class<CMediaItem> enteredItem{"class CMediaItem", "CMediaItem"};
const Persist::Class<CProcMediaItem> enteredProcItem{"class CProcMediaItem", "CProcMediaItem"};
const Persist::Class<CDrawSourceMediaItem> enteredDrawItem{"class CDrawSourceMediaItem", "CDrawSourceMediaItem"};
const Persist::Class<CMediaFolder> enteredFolder{"class CMediaFolder", "CMediaFolder"};
const Persist::Class<CMediaBasket> enteredBasket{"class CMediaBasket", "CMediaBasket"};

// False when one of them was lost; the others are there.
template<class T>
bool SerializeList(CArchive& archive, std::vector<std::unique_ptr<T>>& list) {
    auto count = static_cast<std::int32_t>(list.size());
    OCFF::Serialize(archive, count);
    if (archive.IsStoring()) {
        for (const auto& item : list) {
            archive << item.get();
        }
        return true;
    }
    archive.CheckCount(static_cast<DWORD>(count), sizeof(WORD));
    list.clear();
    bool whole = true;
    for (; count > 0; --count) {
        if (auto item = Persist::ReadOwned<T>(archive)) {
            list.push_back(std::move(item));
        } else {
            whole = false;
        }
    }
    return whole;
}

} // namespace

// --- Items -----------------------------------------------------------------------------------------------------------
void CMediaItemBase::Serialize(CArchive& archive) {
    std::int32_t version = 10;
    OCFF::SerializeSchema(archive, version);
    OCFF::Serialize(archive, m_name);
}

void StreamOverrides::Serialize(CArchive& archive) {
    std::int32_t version = 11;
    OCFF::Serialize(archive, version);
    OCFF::Serialize(archive, frameRate);
    OCFF::Serialize(archive, pixelAspectRatio);
    OCFF::Serialize(archive, interlacing);
    OCFF::Serialize(archive, sampleRate);
    OCFF::Serialize(archive, useVideo);
    OCFF::Serialize(archive, useAudio);
    if (version >= 11) {
        OCFF::Serialize(archive, rotation);
    }
}

CMediaItem::CMediaItem(const CString& path, const CTRange& range) : m_path(OCFileName::ToUNC(path)), m_range(range) {
    SetName(OCFileName::GetTitle(path));
}

void CMediaItem::Serialize(CArchive& archive) {
    std::int32_t version = 12;
    OCFF::SerializeSchema(archive, version);
    CString path = archive.IsStoring() ? MakeRelative(m_path) : CString();
    OCFF::Serialize(archive, path);
    if (version >= 12) {
        CMediaItemBase::Serialize(archive);
    } else {
        CString name;
        archive >> name;
        SetName(name);
    }
    OCFF::Serialize(archive, m_range);
    if (version >= 11) {
        m_overrides.Serialize(archive);
    }
    if (archive.IsLoading()) {
        m_path = Resolve(path);
    }
}

bool CMediaItem::Locate(OCFileHunter& hunter) {
    CString title;
    title.LoadStringW(FileNotFoundText);
    const CString found = hunter.LocateFile(m_path, title);
    return std::exchange(m_path, found) != found;
}

void CMediaItem::ApplyStreamOverrides(CVideoStreamInfo* video, CAudioStreamInfo* audio) const {
    if (video) {
        if (!video->IsStatic() && m_overrides.frameRate >= 0) {
            video->SetFrameRate(m_overrides.frameRate);
        }
        if (!video->IsStatic() && m_overrides.interlacing >= 0) {
            video->SetInterlacingType(static_cast<InterlaceType>(m_overrides.interlacing));
        }
        if (m_overrides.pixelAspectRatio >= 0) {
            video->GetDIBFormat().SetPixelAspectRatio(m_overrides.pixelAspectRatio);
        }
        if (m_overrides.rotation >= 0) {
            video->SetRotation(m_overrides.rotation);
        }
    }
    if (audio && m_overrides.sampleRate >= 0) {
        audio->GetPCMFormat().SetSampleRate(m_overrides.sampleRate);
    }
}

CProcMediaItem::CProcMediaItem(const CKeyframeEnvelope& params)
    : m_params(std::make_unique<CKeyframeEnvelope>(params)) {
    m_params->ClearOwner();
}
CProcMediaItem::CProcMediaItem(const CProcMediaItem& other)
    : CMediaItemBase(other), m_params(other.m_params ? std::make_unique<CKeyframeEnvelope>(*other.m_params) : nullptr) {
}

void CProcMediaItem::Serialize(CArchive& archive) {
    std::int32_t version = 10;
    OCFF::SerializeSchema(archive, version);
    CMediaItemBase::Serialize(archive);
    if (archive.IsStoring()) {
        archive.WriteObject(m_params.get());
    } else {
        m_params = archive.ReadOwned<CKeyframeEnvelope>();
    }
}

CDrawSourceMediaItem::CDrawSourceMediaItem(const CDrawSource& source) : m_source(CloneAs<CDrawSource>(source)) {
    m_source->SetTimeMap({});
    m_source->SetLinkID(CSource::NotLinked);
    m_source->ClearAppStateIndices();
    for (const CMarker* marker : std::exchange(m_source->GetMarkers(), {})) {
        delete marker; // the copies belong to no film
    }
}
CDrawSourceMediaItem::CDrawSourceMediaItem(const CDrawSourceMediaItem& other)
    : CMediaItemBase(other), m_source(other.m_source ? CloneAs<CDrawSource>(*other.m_source) : nullptr) {}

void CDrawSourceMediaItem::Serialize(CArchive& archive) {
    std::int32_t version = 10;
    OCFF::SerializeSchema(archive, version);
    CMediaItemBase::Serialize(archive);
    if (archive.IsStoring()) {
        archive.WriteObject(m_source.get());
    } else if ((m_source = archive.ReadOwned<CDrawSource>())) {
        m_source->ClearAppStateIndices();
    }
}

// --- Folders ---------------------------------------------------------------------------------------------------------
void CMediaFolder::Serialize(CArchive& archive) {
    std::int32_t version = 10;
    OCFF::SerializeSchema(archive, version);
    OCFF::Serialize(archive, m_name);
    OCFF::Serialize(archive, m_collapsed);
    m_hasLostItems = !SerializeList(archive, items);
    SerializeList(archive, folders);
}

bool CMediaFolder::HasLostItems() const {
    return m_hasLostItems ||
           std::any_of(folders.begin(), folders.end(), [](const auto& folder) { return folder->HasLostItems(); });
}

bool CMediaFolder::Locate(OCFileHunter& hunter) {
    bool changed = false;
    for (const auto& item : items) {
        changed |= item->Locate(hunter);
    }
    for (const auto& folder : folders) {
        changed |= folder->Locate(hunter);
    }
    return changed;
}

void CMediaFolder::AddFiles(std::set<CString>& paths) const {
    for (const auto& item : items) {
        if (const auto* const file = dynamic_cast<const CMediaItem*>(item.get())) {
            paths.insert(file->GetPath());
        }
    }
    for (const auto& folder : folders) {
        folder->AddFiles(paths);
    }
}

void CMediaFolder::DeleteContents() {
    items.clear();
    folders.clear();
}

void CMediaBasket::Serialize(CArchive& archive) {
    std::int32_t version = 3;
    OCFF::SerializeSchema(archive, version);
    CString folder = m_library ? CString() : GetProjectFolder(archive);
    const PathScope paths(folder);
    if (version >= 2) {
        OCFF::Serialize(archive, folder);
        SetStoredProjectFolder(folder);
    }
    if (version >= 3) {
        CMediaFolder::Serialize(archive);
    } else {
        DeleteContents();
        SerializeList(archive, items);
    }
}
