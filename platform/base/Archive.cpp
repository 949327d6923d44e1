#include "platform/base/Archive.h"

#include "platform/base/File.h"

#include <algorithm>
#include <cstring>

namespace {

constexpr int MostLevels = 500;
constexpr std::size_t LongestClassName = 63;

// Tags in the first 16 bits of an object's record.
constexpr WORD NewClassTag = 0xFFFF;
constexpr WORD BigTag = 0x7FFF; // 32 bits follow
constexpr WORD ClassBit = 0x8000;
constexpr DWORD BigClassBit = 0x80000000;

// After 0xFF in place of a text's length.
constexpr WORD WideText = 0xFFFE;
constexpr WORD BigLength = 0xFFFF;

} // namespace

CArchive::CArchive(CFile* file, UINT mode, int bufferSize)
    : m_strFileName(file->GetFilePath()), m_file(file), m_mode(mode),
      m_buffer(static_cast<std::size_t>(std::max(bufferSize, 128))) {}

CArchive::~CArchive() {
    if (!m_file || (m_mode & bNoFlushOnDelete) || std::uncaught_exceptions() > m_exceptions) {
        return;
    }
    try {
        Close();
    } catch (CException* e) {
        e->Delete();
        m_file->Abort(); // a file that misses its end must not pass for a whole one
    }
}

// --- Bytes ---------------------------------------------------------------------------------------------------------
void CArchive::CheckMode(bool loading) const {
    if (loading != IsLoading()) {
        Fail(loading ? CArchiveException::writeOnly : CArchiveException::readOnly);
    }
}

void CArchive::Fail(int cause) const {
    AfxThrowArchiveException(cause, m_strFileName);
}

UINT CArchive::Read(void* buffer, UINT count) {
    CheckMode(true);
    auto* const bytes = static_cast<BYTE*>(buffer);
    UINT done = 0;
    while (done < count) {
        if (m_next == m_end) {
            const UINT missing = count - done;
            const bool direct = missing >= m_buffer.size();
            const UINT got = direct ? m_file->Read(bytes + done, missing)
                                    : m_file->Read(m_buffer.data(), static_cast<UINT>(m_buffer.size()));
            if (got == 0) {
                break;
            }
            if (direct) {
                done += got;
                continue;
            }
            m_next = 0;
            m_end = got;
        }
        const auto part = static_cast<UINT>(std::min<std::size_t>(count - done, m_end - m_next));
        std::memcpy(bytes + done, m_buffer.data() + m_next, part);
        m_next += part;
        done += part;
    }
    return done;
}

void CArchive::ReadAll(void* buffer, UINT count) {
    if (Read(buffer, count) != count) {
        Fail(CArchiveException::endOfFile);
    }
}

void CArchive::Write(const void* buffer, UINT count) {
    CheckMode(false);
    if (count > m_buffer.size() - m_next) {
        Flush();
    }
    if (count >= m_buffer.size()) {
        m_file->Write(buffer, count);
    } else if (count > 0) {
        std::memcpy(m_buffer.data() + m_next, buffer, count);
        m_next += count;
    }
}

void CArchive::Flush() {
    if (IsStoring() && m_next > 0) {
        m_file->Write(m_buffer.data(), static_cast<UINT>(m_next));
        m_next = 0;
    }
}

void CArchive::Close() {
    if (m_file) {
        Flush();
        m_file = nullptr;
    }
}

void CArchive::Abort() {
    m_file = nullptr;
}

void CArchive::CheckCount(std::uint64_t count, std::uint64_t leastBytesEach) {
    CheckMode(true);
    const std::uint64_t length = m_file->GetLength();
    const std::uint64_t read = m_file->GetPosition();
    const std::uint64_t left = (length > read ? length - read : 0) + (m_end - m_next);
    if (leastBytesEach > 0 && count > left / leastBytesEach) {
        Fail(CArchiveException::endOfFile);
    }
}

CArchive& CArchive::operator>>(bool& value) {
    BYTE byte = 0;
    *this >> byte;
    value = byte != 0;
    return *this;
}

// --- Texts ---------------------------------------------------------------------------------------------------------
void AfxWriteStringLength(CArchive& archive, UINT length, bool wide) {
    if (wide) {
        archive << BYTE{0xFF} << WideText;
    }
    if (length < 0xFF) {
        archive << static_cast<BYTE>(length);
    } else if (length < WideText) {
        archive << BYTE{0xFF} << static_cast<WORD>(length);
    } else {
        archive << BYTE{0xFF} << BigLength << length;
    }
}

std::uint64_t CArchive::ReadStringLength(bool& wide) {
    wide = false;
    for (;;) {
        BYTE small = 0;
        *this >> small;
        if (small < 0xFF) {
            return small;
        }
        WORD medium = 0;
        *this >> medium;
        if (medium == WideText && !wide) {
            wide = true;
            continue;
        }
        if (medium != BigLength) {
            return medium;
        }
        DWORD big = 0;
        *this >> big;
        return big;
    }
}

// In pieces: a length that lies costs no more memory than the file has bytes.
template<class Character>
std::basic_string<Character> CArchive::ReadCharacters(std::uint64_t length) {
    constexpr std::uint64_t Piece = 0x10000;
    std::basic_string<Character> text;
    while (text.size() < length) {
        const std::size_t have = text.size();
        const std::size_t more = std::min(length - have, Piece);
        text.resize(have + more);
        ReadAll(text.data() + have, static_cast<UINT>(more * sizeof(Character)));
    }
    return text;
}

CArchive& CArchive::operator<<(const CString& text) {
    const auto length = static_cast<UINT>(text.GetLength());
    AfxWriteStringLength(*this, length, true);
    Write(text.GetString(), length * sizeof(char16_t));
    return *this;
}

CArchive& CArchive::operator<<(std::string_view text) {
    const auto length = static_cast<UINT>(text.size());
    AfxWriteStringLength(*this, length, false);
    Write(text.data(), length);
    return *this;
}

CArchive& CArchive::operator>>(CString& text) {
    bool wide = false;
    const std::uint64_t length = ReadStringLength(wide);
    text = wide ? CString(ReadCharacters<char16_t>(length)) : CString::FromAnsi(ReadCharacters<char>(length));
    return *this;
}

CArchive& CArchive::operator>>(std::string& text) {
    bool wide = false;
    const std::uint64_t length = ReadStringLength(wide);
    text = wide ? CString(ReadCharacters<char16_t>(length)).ToUtf8() : ReadCharacters<char>(length);
    return *this;
}

// --- Objects -------------------------------------------------------------------------------------------------------
ArchiveLevel::ArchiveLevel(CArchive& archive, UINT schema) : m_archive(archive), m_outerSchema(archive.m_schema) {
    if (archive.m_level == MostLevels) {
        archive.Fail(CArchiveException::genericException);
    }
    ++archive.m_level;
    archive.m_schema = schema;
}
ArchiveLevel::~ArchiveLevel() {
    --m_archive.m_level;
    m_archive.m_schema = m_outerSchema;
}

void CArchive::WriteObjectTag(DWORD index, bool isClass) {
    if (index < BigTag) {
        *this << static_cast<WORD>(index | (isClass ? ClassBit : 0));
    } else {
        *this << BigTag << (index | (isClass ? BigClassBit : 0));
    }
}

void CArchive::WriteClass(const CRuntimeClass* record) {
    const auto [known, isNew] = m_stored.try_emplace(record, static_cast<DWORD>(m_stored.size() + 1));
    if (!isNew) {
        return WriteObjectTag(known->second, true);
    }
    const std::string_view name = record->m_lpszClassName;
    *this << NewClassTag << static_cast<WORD>(record->m_wSchema) << static_cast<WORD>(name.size());
    Write(name.data(), static_cast<UINT>(name.size()));
}

void CArchive::WriteObject(const CObject* object) {
    CheckMode(false);
    if (!object) {
        return WriteObjectTag(0, false);
    }
    // The whole object's address: the one that its CObject part has may depend on how the object was reached.
    const void* const address = dynamic_cast<const void*>(object);
    if (const auto known = m_stored.find(address); known != m_stored.end()) {
        return WriteObjectTag(known->second, false);
    }
    const CRuntimeClass* const record = object->GetRuntimeClass();
    if (record->m_wSchema == CRuntimeClass::NoSchema) {
        AfxThrowNotSupportedException(); // nobody could read it back
    }
    const ArchiveLevel level(*this);
    WriteClass(record);
    m_stored.emplace(address, static_cast<DWORD>(m_stored.size() + 1));
    const_cast<CObject*>(object)->Serialize(*this);
}

CArchive::ObjectTag CArchive::ReadObjectTag(WORD first) {
    if (first == NewClassTag) {
        return {ObjectTag::NewClass, 0};
    }
    DWORD big = static_cast<DWORD>(first & ClassBit) << 16 | (first & ~ClassBit);
    if (first == BigTag) {
        *this >> big;
    }
    return {big & BigClassBit ? ObjectTag::KnownClass : ObjectTag::KnownObject, big & ~BigClassBit};
}

std::string CArchive::ReadClassName(UINT& schema) {
    WORD storedSchema = 0, length = 0;
    *this >> storedSchema >> length;
    if (length > LongestClassName) {
        Fail(CArchiveException::badClass);
    }
    schema = storedSchema;
    return ReadCharacters<char>(length);
}

CArchive::Loaded CArchive::ReadClass() {
    Loaded loaded;
    loaded.storedClass = CRuntimeClass::FromName(ReadClassName(loaded.schema).c_str());
    if (!loaded.storedClass) {
        Fail(CArchiveException::badClass);
    }
    const UINT current = loaded.storedClass->m_wSchema;
    if (!(current & CRuntimeClass::Versionable) && current != loaded.schema) {
        Fail(CArchiveException::badSchema);
    }
    m_loaded.push_back(loaded);
    return loaded;
}

const CArchive::Loaded& CArchive::GetLoaded(DWORD index) const {
    if (index == 0 || index > m_loaded.size()) {
        Fail(CArchiveException::badIndex);
    }
    return m_loaded[index - 1];
}

CObject* CArchive::ReadObject(const CRuntimeClass* wanted) {
    WORD first = 0;
    *this >> first;
    const ObjectTag tag = ReadObjectTag(first);
    if (tag.kind != ObjectTag::KnownObject) {
        return ReadBody(tag, wanted);
    }
    CObject* const object = tag.index == 0 ? nullptr : GetLoaded(tag.index).object;
    if (tag.index != 0 && (!object || (wanted && !object->IsKindOf(wanted)))) {
        Fail(CArchiveException::badClass);
    }
    return object;
}

std::unique_ptr<CObject> CArchive::ReadNewObject() {
    WORD first = 0;
    *this >> first;
    const ObjectTag tag = ReadObjectTag(first);
    std::unique_ptr<CObject> object;
    if (tag.kind != ObjectTag::KnownObject) {
        ReadBody(tag, nullptr, &object);
    } else if (tag.index != 0) {
        Fail(CArchiveException::badIndex);
    }
    return object;
}

CObject* CArchive::ReadBody(const ObjectTag& tag, const CRuntimeClass* wanted, std::unique_ptr<CObject>* owner) {
    const Loaded stored = tag.kind == ObjectTag::NewClass ? ReadClass() : GetLoaded(tag.index);
    if (!stored.storedClass || (wanted && !stored.storedClass->IsDerivedFrom(wanted))) {
        Fail(CArchiveException::badClass);
    }
    const ArchiveLevel level(*this, stored.schema);
    CObject* const object = stored.storedClass->CreateObject();
    if (!object) {
        Fail(CArchiveException::badClass);
    }
    if (owner) {
        owner->reset(object);
    }
    m_loaded.push_back({.object = object}); // before its contents are read, which may point back to it
    object->Serialize(*this);
    return object;
}
