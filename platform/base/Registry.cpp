#include "platform/base/Registry.h"

#include "platform/base/File.h"
#include "platform/base/MachineSettings.h"
#include "platform/base/Path.h"

#include <algorithm>
#include <charconv>
#include <chrono>
#include <cstdlib>
#include <functional>
#include <map>
#include <mutex>
#include <optional>
#include <thread>
#include <utility>
#include <variant>

namespace {

// In any case, and "2" before "10".
struct ByName {
    static bool IsNumber(const CString& name) {
        return !name.IsEmpty() && name.SpanIncluding(u"0123456789").GetLength() == name.GetLength();
    }
    bool operator()(const CString& a, const CString& b) const {
        const bool numbers = IsNumber(a) && IsNumber(b);
        return numbers && a.GetLength() != b.GetLength() ? a.GetLength() < b.GetLength() : a.CompareNoCase(b) < 0;
    }
};

using Value = std::variant<CString, std::int64_t, std::vector<BYTE>>;

struct Key {
    std::map<CString, Value, ByName> values;
    std::map<CString, Key, ByName> keys;

    const Key* Find(const CString& path) const {
        const Key* key = this;
        for (int start = 0; key;) {
            const CString name = path.Tokenize(u"\\", start);
            if (start < 0) {
                break;
            }
            const auto found = key->keys.find(name);
            key = found == key->keys.end() ? nullptr : &found->second;
        }
        return key;
    }
    Key* Find(const CString& path) { return const_cast<Key*>(std::as_const(*this).Find(path)); }
    Key& Make(const CString& path) {
        Key* key = this;
        for (int start = 0;;) {
            const CString name = path.Tokenize(u"\\", start);
            if (start < 0) {
                return *key;
            }
            key = &key->keys[name];
        }
    }
};

// --- The stored form -----------------------------------------------------------------------------------------------
//
//   Settings 1
//   [Software\\Orvan\\Common]
//   "Name" = "text, with \" and \u000A"
//   "Count" = -5
//   "Placement" = hex 2c0000000000

constexpr char16_t FirstLine[] = u"Settings 1";
constexpr char16_t FileName[] = u"/Settings";

CString Escaped(const CString& text) {
    CString out;
    for (const char16_t c : text.View()) {
        if (c < 0x20 || (c >= 0xD800 && c < 0xE000)) { // the path of an odd file can hold half a pair
            out.AppendFormat(u"\\u%04X", c);
        } else {
            out += c == u'"' || c == u']' || c == u'\\' ? CString(u'\\') + c : CString(c);
        }
    }
    return out;
}

std::uint32_t HexNumber(std::u16string_view digits) {
    std::uint32_t value = 0;
    const std::string text = CString(digits).ToUtf8();
    std::from_chars(text.data(), text.data() + text.size(), value, 16);
    return value;
}

// What stands in the text before `close`, and cuts both off.
std::optional<CString> TakeEscaped(std::u16string_view& text, char16_t close) {
    std::u16string out;
    while (!text.empty()) {
        char16_t c = text.front();
        text.remove_prefix(1);
        if (c == close) {
            return CString(std::move(out));
        }
        if (c == u'\\' && !text.empty()) {
            const bool number = text.front() == u'u';
            c = number ? static_cast<char16_t>(HexNumber(text.substr(1, 4))) : text.front();
            text.remove_prefix(std::min<std::size_t>(number ? 5 : 1, text.size()));
        }
        out += c;
    }
    return std::nullopt;
}

CString Written(const Value& value) {
    CString out;
    if (const CString* text = std::get_if<CString>(&value)) {
        out = u"\"" + Escaped(*text) + u"\"";
    } else if (const std::int64_t* number = std::get_if<std::int64_t>(&value)) {
        out.Format(u"%d", *number);
    } else {
        out = u"hex ";
        for (const BYTE byte : std::get<std::vector<BYTE>>(value)) {
            out.AppendFormat(u"%02x", byte);
        }
    }
    return out;
}

std::optional<Value> ReadValue(std::u16string_view text) {
    if (text.starts_with(u'"')) {
        text.remove_prefix(1);
        return TakeEscaped(text, u'"');
    }
    if (text.starts_with(u"hex ")) {
        std::vector<BYTE> bytes;
        for (text.remove_prefix(4); text.size() >= 2; text.remove_prefix(2)) {
            bytes.push_back(static_cast<BYTE>(HexNumber(text.substr(0, 2))));
        }
        return bytes;
    }
    if (text.empty()) {
        return std::nullopt;
    }
    return _wtoi64(CString(text));
}

void AppendKey(CString& out, const Key& key, const CString& path) {
    if (!path.IsEmpty() && (!key.values.empty() || key.keys.empty())) {
        out += u"[" + Escaped(path) + u"]\n";
    }
    for (const auto& [name, value] : key.values) {
        out += u"\"" + Escaped(name) + u"\" = " + Written(value) + u"\n";
    }
    for (const auto& [name, below] : key.keys) {
        AppendKey(out, below, path.IsEmpty() ? name : path + u"\\" + name);
    }
}

// Enters one line; false when it makes no sense.
bool ReadLine(std::u16string_view line, Key& root, Key*& current) {
    const bool isKey = line.starts_with(u'[');
    if (!isKey && !line.starts_with(u'"')) {
        return line.empty();
    }
    line.remove_prefix(1);
    const std::optional<CString> name = TakeEscaped(line, isKey ? u']' : u'"');
    if (!name) {
        return false;
    }
    if (isKey) {
        current = &root.Make(*name);
        return true;
    }
    if (!line.starts_with(u" = ")) {
        return false;
    }
    std::optional<Value> value = ReadValue(line.substr(3));
    return value && (current->values[*name] = std::move(*value), true);
}

// --- Storing -------------------------------------------------------------------------------------------------------

// The settings of one area. A change is kept as the function that makes it until it is written, since other programs
// write to the same file.
class Store {
public:
    using Change = std::function<void(Key& root)>;

    explicit Store(const CString& folder = {}) : m_folder(folder) {
        if (!folder.IsEmpty()) {
            Add(folder);
        }
    }

    // Values stored in the folder replace those read so far.
    void Add(const CString& folder) {
        const std::lock_guard lock(m_lock);
        try {
            Load(folder, m_root);
        } catch (CFileException* const error) { // a bad disk; nothing is written over it then either
            error->Delete();
        }
    }

    template<class Question>
    auto Ask(const Question& question) const {
        const std::lock_guard lock(m_lock);
        return question(m_root);
    }
    void Apply(Change change) {
        const std::lock_guard lock(m_lock);
        change(m_root);
        if (!m_folder.IsEmpty()) {
            m_changes.push_back(std::move(change));
            WriteSoon();
        }
    }
    bool Write() {
        const std::lock_guard oneWriter(m_writing);
        std::vector<Change> changes;
        {
            const std::lock_guard lock(m_lock);
            changes.swap(m_changes);
            m_writeSoon = false;
        }
        Key root;
        const bool written = changes.empty() || Save(changes, root);
        const std::lock_guard lock(m_lock);
        if (!written) { // kept for the next time
            m_changes.insert(m_changes.begin(), changes.begin(), changes.end());
        } else if (!changes.empty()) {
            for (const Change& change : m_changes) {
                change(root);
            }
            m_root = std::move(root);
        }
        return written;
    }

private:
    void WriteSoon() {
        static const int atEnd = std::atexit([] { RegistryKey::WriteNow(); });
        if (!std::exchange(m_writeSoon, atEnd == 0)) {
            std::thread([this] {
                std::this_thread::sleep_for(std::chrono::milliseconds(500));
                Write();
            }).detach();
        }
    }

    CString FilePath() const { return m_folder + FileName; }

    // False when there is something in the file that this program does not understand.
    static bool Load(const CString& folder, Key& root) {
        CStdioFile file;
        CString line;
        if (CFileException error; !file.Open(folder + FileName, CFile::modeRead | CFile::typeBinary, &error)) {
            if (error.m_cause != CFileException::fileNotFound) { // nothing may be written over what can't be read now
                throw new CFileException(error);
            }
            return true;
        }
        Key* current = &root;
        bool understood = file.ReadString(line) && line == FirstLine;
        while (file.ReadString(line)) {
            understood &= ReadLine(line.View(), root, current);
        }
        return understood;
    }

    // Makes these changes in the file as it is now: other programs may have changed it meanwhile.
    bool Save(const std::vector<Change>& changes, Key& root) const {
        try {
            CreateFolder(m_folder);
            CFile turn; // one program at a time; after a second one that hangs is not waited for
            for (int tries = 0; !turn.Open(FilePath() + u".lock", CFile::modeCreate | CFile::shareExclusive); ++tries) {
                if (tries == 100) {
                    break;
                }
                std::this_thread::sleep_for(std::chrono::milliseconds(10));
            }
            if (!Load(m_folder, root)) {
                CopyFileEx(FilePath(), FilePath() + u".damaged");
            }
            for (const Change& change : changes) {
                change(root);
            }
            CString text = CString(FirstLine) + u"\n";
            AppendKey(text, root, {});
            const std::string bytes = text.ToUtf8();
            CReplaceFile file;
            file.OpenOrThrow(FilePath(), CFile::modeCreate | CFile::modeWrite);
            file.Write(bytes.data(), static_cast<UINT>(bytes.size()));
            file.Close();
            return true;
        } catch (CFileException* error) {
            error->Delete();
            return false;
        }
    }

    const CString m_folder;    // empty: nothing is stored
    mutable std::mutex m_lock; // guards the rest
    Key m_root;
    std::vector<Change> m_changes; // not yet written
    bool m_writeSoon = false;      // a thread is waiting to do it
    std::mutex m_writing;
};

// Made at first use and never destroyed: settings are read before main() and written after it.
Store& StoreOf(RegistryArea area) {
    static auto* const user = new Store(GetSpecialFolder(CSIDL_APPDATA) + u"/Orvan");
    static auto* const machine = new Store;
    return area == RegistryArea::User ? *user : *machine;
}

template<class Entries>
std::vector<CString> Names(const Entries& entries) {
    std::vector<CString> names;
    for (const auto& entry : entries) {
        names.push_back(entry.first);
    }
    return names;
}

} // namespace

RegistryKey RegistryKey::operator[](const CString& path) const {
    return {m_area, m_path + u"\\" + path};
}

template<class T>
bool RegistryKey::Read(const CString& name, T& value) const {
    return StoreOf(m_area).Ask([&](const Key& root) {
        const Key* const key = root.Find(m_path);
        if (!key || !key->values.contains(name)) {
            return false;
        }
        const T* const found = std::get_if<T>(&key->values.at(name));
        return found && (value = *found, true);
    });
}
bool RegistryKey::Get(const CString& name, CString& value) const {
    return Read(name, value);
}
bool RegistryKey::Get(const CString& name, std::int64_t& value) const {
    return Read(name, value);
}
bool RegistryKey::Get(const CString& name, std::vector<BYTE>& value) const {
    return Read(name, value);
}

template<class T>
void RegistryKey::Write(const CString& name, const T& value) const {
    StoreOf(m_area).Apply([path = m_path, name, value](Key& root) { root.Make(path).values[name] = value; });
}
void RegistryKey::Set(const CString& name, const CString& value) const {
    Write(name, value);
}
void RegistryKey::Set(const CString& name, std::int64_t value) const {
    Write(name, value);
}
void RegistryKey::Set(const CString& name, const std::vector<BYTE>& value) const {
    Write(name, value);
}

bool RegistryKey::Exists() const {
    return StoreOf(m_area).Ask([&](const Key& root) { return root.Find(m_path) != nullptr; });
}
void RegistryKey::Create() const {
    StoreOf(m_area).Apply([path = m_path](Key& root) { root.Make(path); });
}
bool RegistryKey::DeleteValue(const CString& name) const {
    const bool found = StoreOf(m_area).Ask([&](const Key& root) {
        const Key* const key = root.Find(m_path);
        return key && key->values.contains(name);
    });
    if (found) {
        StoreOf(m_area).Apply([path = m_path, name](Key& root) {
            if (Key* const key = root.Find(path)) {
                key->values.erase(name);
            }
        });
    }
    return found;
}
bool RegistryKey::Delete(bool withKeysBelow) const {
    const bool allowed = StoreOf(m_area).Ask([&](const Key& root) {
        const Key* const key = root.Find(m_path);
        return key && (withKeysBelow || key->keys.empty());
    });
    if (allowed) {
        const int cut = m_path.ReverseFind(u'\\');
        StoreOf(m_area).Apply([above = m_path.Left(std::max(cut, 0)), name = m_path.Mid(cut + 1)](Key& root) {
            if (Key* const key = root.Find(above)) {
                key->keys.erase(name);
            }
        });
    }
    return allowed;
}

std::vector<CString> RegistryKey::KeyNames() const {
    return StoreOf(m_area).Ask([&](const Key& root) {
        const Key* const key = root.Find(m_path);
        return key ? Names(key->keys) : std::vector<CString>();
    });
}
std::vector<CString> RegistryKey::ValueNames() const {
    return StoreOf(m_area).Ask([&](const Key& root) {
        const Key* const key = root.Find(m_path);
        return key ? Names(key->values) : std::vector<CString>();
    });
}

void LoadMachineSettings() {
    const char* const named = std::getenv("XDG_CONFIG_DIRS");
    CString folders = FromNative(named && *named ? named : "/etc/xdg");
    while (!folders.IsEmpty()) { // the first one counts most
        const int cut = folders.ReverseFind(u':');
        StoreOf(RegistryArea::Machine).Add(folders.Mid(cut + 1) + u"/Orvan");
        folders = folders.Left(std::max(cut, 0));
    }
}

bool RegistryKey::WriteNow() {
    return StoreOf(RegistryArea::User).Write();
}
