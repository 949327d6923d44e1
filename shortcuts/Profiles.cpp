#include "shortcuts/Profiles.h"

#include "platform/base/File.h"
#include "platform/base/FolderList.h"
#include "platform/base/Path.h"
#include "platform/common/AppRegistry.h"
#include "platform/common/AppUserFile.h"
#include "platform/common/FileName.h"
#include "shortcuts/Tables.h"

#include <pugixml.hpp>

#include <algorithm>
#include <sstream>

namespace OrvanACC {

namespace {

constexpr char16_t BuiltIn[] = u"Default";
constexpr char16_t Extension[] = u".KBD Profile";

CString currentProfile = BuiltIn;

bool IsBuiltIn(const CString& name) {
    return name.CompareNoCase(BuiltIn) == 0;
}

CString GetUserFolder() {
    return OCAppUserFile::Instance().GetUserRegFolder(u"Accelerators");
}
CString GetMachineFolder() {
    CString folder;
    if (const OCRegistry* const machine = OCAppRegistry::Instance().GetRegistry(OCAppRegistry::Machine)) {
        machine->Get(u"Directories", u"Accelerators", folder);
    }
    return folder;
}

// Empty for a name that would lead out of the folder.
CString GetFile(const CString& folder, const CString& name) {
    const bool isPlain = !name.IsEmpty() && name[0] != u'.' && name.FindOneOf(u"/\\") < 0;
    const CString file = (IsBuiltIn(name) ? CString(BuiltIn) : name) + Extension;
    return isPlain && !folder.IsEmpty() ? OCFileName::Join(folder, file) : CString();
}
CString GetUserFile(const CString& name) {
    return GetFile(GetUserFolder(), name);
}
bool IsReadable(const CString& path) {
    CFile file;
    return !path.IsEmpty() && file.Open(path, CFile::modeRead | CFile::shareDenyNone);
}

std::vector<CString> ListProfiles(const CString& folder) {
    std::vector<CString> names;
    std::error_code missing;
    for (const auto& entry : ListFolder(ToNative(folder), missing)) {
        const CString file = FromNative(entry.path().filename().string());
        if (file.Right(CString(Extension).GetLength()) == Extension) {
            names.push_back(file.Left(file.GetLength() - CString(Extension).GetLength()));
        }
    }
    std::sort(names.begin(), names.end());
    return names;
}

Shortcut MakeShortcut(int key, int modifiers) {
    const auto [k, m] = std::pair(static_cast<WORD>(key), static_cast<WORD>(modifiers));
    return {m, k, GetKeyName(k, m)};
}

void UseDefaultKeys() {
    for (const auto& record : GetContexts()) {
        for (AcceleratorEntry& entry : record->entries) {
            entry.shortcuts.clear();
            for (const auto& [key, modifiers] : entry.accelerator->defaultKeys) {
                if (const Shortcut shortcut = MakeShortcut(key, modifiers); !shortcut.text.IsEmpty()) {
                    entry.Add(shortcut);
                }
            }
        }
    }
    UpdateKeyTable();
}

// --- The file --------------------------------------------------------------------------------------------------------
// "2,90;8,46": modifiers and key of each.
std::string Write(const AcceleratorEntry& entry) {
    std::ostringstream keys;
    for (const Shortcut& shortcut : entry.shortcuts) {
        keys << (keys.tellp() > 0 ? ";" : "") << shortcut.modifiers << ',' << shortcut.key;
    }
    return keys.str();
}
void Read(const std::string& text, AcceleratorEntry& entry) {
    std::istringstream pieces(text);
    for (std::string piece; std::getline(pieces, piece, ';');) {
        int modifiers = 0, key = 0;
        char comma = 0;
        if (std::istringstream(piece) >> modifiers >> comma >> key && comma == ',' && key > 0 && key < 256) {
            entry.Add(MakeShortcut(key, modifiers & 0xF));
        }
    }
}

pugi::xml_node FindNamed(const pugi::xml_node& parent, const char* element, const CString& name) {
    return parent.find_child_by_attribute(element, "name", name.ToUtf8().c_str());
}

} // namespace

// --- Which there are -------------------------------------------------------------------------------------------------
const CString& GetCurrentProfile() {
    return currentProfile;
}
void SetCurrentProfile(const CString& name) {
    currentProfile = name;
    if (const OCRegistry* const user = OCAppRegistry::Instance().GetRegistry(OCAppRegistry::User)) {
        user->Set(u"Settings", u"Default Accelerator Profile", name);
    }
    ActivateProfile(name);
}
void LoadCurrentProfileName() {
    currentProfile = BuiltIn;
    if (const OCRegistry* const user = OCAppRegistry::Instance().GetRegistry(OCAppRegistry::User)) {
        user->Get(u"Settings", u"Default Accelerator Profile", currentProfile);
    }
}

std::vector<CString> GetProfiles() {
    return ListProfiles(GetUserFolder());
}
bool ProfileExists(const CString& name) {
    return IsReadable(GetUserFile(name));
}
bool HasDefaults(const CString& name) {
    return IsBuiltIn(name) || IsReadable(GetFile(GetMachineFolder(), name));
}
bool CanModify(const CString& name) {
    return !IsBuiltIn(name);
}

// --- What is in them -------------------------------------------------------------------------------------------------
bool ActivateProfile(const CString& name) {
    pugi::xml_document document;
    const CString path = GetUserFile(name);
    const pugi::xml_node root =
        !path.IsEmpty() && document.load_file(ToNative(path).c_str()) ? document.child("Document") : pugi::xml_node();
    if (!root) {
        UseDefaultKeys(); // else not even saving would have a key
        return false;
    }
    for (const auto& record : GetContexts()) {
        const pugi::xml_node context = FindNamed(root, "Context", record->context->GetID());
        for (AcceleratorEntry& entry : record->entries) {
            entry.shortcuts.clear();
            Read(FindNamed(context, "Accelerator", entry.accelerator->keyName).attribute("keys").value(), entry);
        }
    }
    UpdateKeyTable();
    return true;
}

bool SaveProfile(const CString& name) {
    pugi::xml_document document;
    pugi::xml_node root = document.append_child("Document");
    for (const auto& record : GetContexts()) {
        pugi::xml_node context = root.append_child("Context");
        context.append_attribute("name") = record->context->GetID().ToUtf8().c_str();
        for (const AcceleratorEntry& entry : record->entries) {
            if (!entry.shortcuts.empty()) {
                pugi::xml_node accelerator = context.append_child("Accelerator");
                accelerator.append_attribute("name") = entry.accelerator->keyName.ToUtf8().c_str();
                accelerator.append_attribute("keys") = Write(entry).c_str();
            }
        }
    }
    std::ostringstream text;
    document.save(text, "  ");
    const std::string bytes = text.str();

    const CString path = GetUserFile(name);
    CReplaceFile file;
    if (path.IsEmpty() || !file.Open(path, CFile::modeCreate | CFile::modeWrite)) {
        return false;
    }
    try {
        file.Write(bytes.data(), static_cast<UINT>(bytes.size()));
        file.Close();
        return true;
    } catch (CException* exception) {
        file.Abort();
        exception->Delete();
        return false;
    }
}

bool CreateProfile(const CString& name, const CString& baseName) {
    if (!baseName.IsEmpty()) {
        ActivateProfile(baseName);
    } else {
        for (const auto& record : GetContexts()) {
            std::ranges::for_each(record->entries, [](AcceleratorEntry& entry) { entry.shortcuts.clear(); });
        }
        UpdateKeyTable();
    }
    return SaveProfile(name);
}

void DeleteProfile(const CString& name) {
    if (const CString path = GetUserFile(name); !path.IsEmpty()) {
        DeleteFileW(path);
    }
}

bool ResetProfileToDefaults(const CString& name) {
    if (IsBuiltIn(name)) {
        UseDefaultKeys();
        return SaveProfile(BuiltIn);
    }
    return HasDefaults(name) && CopyFileEx(GetFile(GetMachineFolder(), name), GetUserFile(name));
}

void RestoreMissingToDefaults() {
    for (const CString& name : ListProfiles(GetMachineFolder())) {
        if (!ProfileExists(name)) {
            ResetProfileToDefaults(name);
        }
    }
    ResetProfileToDefaults(BuiltIn);
}

} // namespace OrvanACC
