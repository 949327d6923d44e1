#include "engine/mining/DecoderManager.h"

#include "platform/common/AppRegistry.h"
#include "platform/media/MediaFile.h"

#include <algorithm>

namespace OrvanAV {

namespace {

constexpr const char16_t *MapKey = u"FilterMap\\", *BlacklistKey = u"FilterMap\\Blacklist",
                         *TriedKey = u"FilterMap\\CurrentSpy";

const OCRegistry& Settings() {
    return *OCAppRegistry::Instance().GetRegistry(OCAppRegistry::User);
}

CString GetCodecKey(const DecoderRequest& stream) {
    return (stream.isVideo ? u"video\\" : u"audio\\") + stream.codec;
}

// Stands in the settings while a decoder is tried. If it ends the program, the next start finds the note.
class TrialNote {
public:
    explicit TrialNote(const CString& name) {
        Settings().Set(TriedKey, u"Name", name);
        RegistryKey::WriteNow();
    }
    ~TrialNote() { Settings().DeleteKey(TriedKey); }
    TrialNote(const TrialNote&) = delete;
};

} // namespace

CDecoderManager& CDecoderManager::Instance() {
    static auto* const manager = new CDecoderManager; // readers may ask it to the end
    return *manager;
}

// --- Settings --------------------------------------------------------------------------------------------------------
void CDecoderManager::Load() {
    const std::lock_guard lock(m_lock);
    m_choices.clear();
    for (const CString kind : {u"video\\", u"audio\\"}) {
        for (const CString& codec : Settings().LocalGetKeyList(MapKey + kind)) {
            for (const CString& number : Settings().LocalGetKeyList(MapKey + kind + codec)) {
                const CString place = MapKey + kind + codec + u"\\" + number;
                Choice choice;
                Settings().Get(place, u"Name", choice.decoder.name);
                Settings().Get(place, u"Title", choice.decoder.title);
                Settings().Get(place, u"MediaFile", choice.mediaFile);
                m_choices[kind + codec].push_back(choice);
            }
        }
    }
    m_blacklist = Settings().GetValueList(BlacklistKey);
    if (Settings().Get(TriedKey, u"Name", m_crashed)) {
        m_blacklist.push_back(m_crashed);
        Settings().Set(BlacklistKey, m_crashed, CString());
        Settings().DeleteKey(TriedKey);
    }
}

void CDecoderManager::Save() const {
    Settings().DeleteKey(MapKey + CString(u"video"));
    Settings().DeleteKey(MapKey + CString(u"audio"));
    for (const auto& [codec, list] : m_choices) {
        for (std::size_t i = 0; i < list.size(); ++i) {
            CString place;
            place.Format(u"%s%s\\%d", MapKey, codec, i + 1);
            Settings().Set(place, u"Name", list[i].decoder.name);
            Settings().Set(place, u"Title", list[i].decoder.title);
            Settings().Set(place, u"MediaFile", list[i].mediaFile);
        }
    }
}

CString CDecoderManager::GetCrashedDecoder() const {
    const std::lock_guard lock(m_lock);
    return m_crashed;
}

CDecoderManager::Choices CDecoderManager::GetChoices() const {
    const std::lock_guard lock(m_lock);
    return m_choices;
}

void CDecoderManager::SetChoices(const Choices& choices) {
    const std::lock_guard lock(m_lock);
    m_choices = choices;
    Save();
}

std::vector<CString> CDecoderManager::GetBlacklist() const {
    const std::lock_guard lock(m_lock);
    return m_blacklist;
}

void CDecoderManager::SetBlacklist(const std::vector<CString>& names) {
    const std::lock_guard lock(m_lock);
    m_blacklist = names;
    Settings().DeleteKey(BlacklistKey);
    for (const CString& name : names) {
        Settings().Set(BlacklistKey, name, CString());
    }
}

CDecoderManager::Choices CDecoderManager::FindChoices(const CString& mediaFile) {
    Choices choices;
    for (const DecoderRequest& stream : GetDecoderRequests(mediaFile)) {
        for (const InstalledDecoder& decoder : FindInstalledDecoders(stream)) {
            choices[GetCodecKey(stream)].push_back({decoder, mediaFile});
        }
    }
    return choices;
}

bool CDecoderManager::HasChoicesFor(const CString& mediaFile) {
    return std::ranges::any_of(GetDecoderRequests(mediaFile), [](const DecoderRequest& stream) {
        return !stream.isReadable && !FindInstalledDecoders(stream).empty();
    });
}

// --- Finding one -----------------------------------------------------------------------------------------------------
void CDecoderManager::Enable(bool isEnabled) {
    const bool hasSettings = OCAppRegistry::Instance().GetRegistry(OCAppRegistry::User) != nullptr;
    SetDecoderFinder(isEnabled && hasSettings ? [this](const DecoderRequest& stream) { return FindDecoder(stream); }
                                              : DecoderFinder());
}

std::unique_ptr<PacketDecoder> CDecoderManager::FindDecoder(const DecoderRequest& stream) {
    const std::lock_guard lock(m_lock); // one trial at a time
    const CString key = GetCodecKey(stream);
    const auto chosen = m_choices.find(key);
    if (stream.isReadable && chosen == m_choices.end()) {
        return nullptr;
    }
    if (chosen != m_choices.end()) {
        for (const Choice& choice : chosen->second) {
            if (Works(choice.decoder, stream)) {
                return OpenInstalledDecoder(choice.decoder.name, stream);
            }
        }
    }
    if (stream.isReadable) {
        return nullptr;
    }
    std::vector<InstalledDecoder> found = FindInstalledDecoders(stream);
    const auto best = std::ranges::find_if(found, [&](const auto& decoder) { return Works(decoder, stream); });
    if (best == found.end()) {
        return nullptr;
    }
    std::rotate(found.begin(), best, best + 1);
    std::vector<Choice>& list = m_choices[key];
    list.clear();
    for (const InstalledDecoder& decoder : found) { // all of them: the user may prefer another one
        list.push_back({decoder, stream.path});
    }
    Save();
    return OpenInstalledDecoder(found.front().name, stream);
}

bool CDecoderManager::Works(const InstalledDecoder& decoder, const DecoderRequest& stream) {
    if (std::ranges::find(m_blacklist, decoder.name) != m_blacklist.end()) {
        return false;
    }
    const CString key = GetCodecKey(stream) + u"\\" + decoder.name;
    const auto tried = m_tried.find(key);
    if (tried != m_tried.end()) {
        return tried->second;
    }
    const TrialNote note(decoder.name);
    return m_tried[key] = TryInstalledDecoder(decoder.name, stream);
}

} // namespace OrvanAV
