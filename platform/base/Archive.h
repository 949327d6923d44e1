#pragma once

// Reads or writes numbers, texts and objects over any file, little-endian. A short read and damaged data end in a
// CArchiveException. One thread at a time.

#include "platform/base/Exceptions.h"

#include <bit>
#include <concepts>
#include <exception>
#include <memory>
#include <unordered_map>
#include <vector>

class CFile;

static_assert(std::endian::native == std::endian::little);

// What an archive stores as it stands in memory. Enumerations are not among it: read an integer and check it.
template<class T>
concept ArchivePlain = (std::is_arithmetic_v<T> && sizeof(T) <= 8 && !std::same_as<T, bool> &&
                        !std::same_as<T, wchar_t>) ||
                       std::same_as<T, GUID> || std::same_as<T, FILETIME> || std::derived_from<T, POINT> ||
                       std::derived_from<T, SIZE> || std::derived_from<T, RECT>;

class CArchive {
public:
    enum Mode : UINT { store = 0, load = 1, bNoFlushOnDelete = 2 };

    CArchive(CFile* file, UINT mode, int bufferSize = 4096);
    // Writes out what is left, except while an exception passes. Only Close() tells when that fails.
    ~CArchive();
    CArchive(const CArchive&) = delete;
    CArchive& operator=(const CArchive&) = delete;

    bool IsLoading() const { return (m_mode & load) != 0; }
    bool IsStoring() const { return !IsLoading(); }
    CFile* GetFile() const { return m_file; }

    UINT Read(void* buffer, UINT count); // how many bytes there were; fewer only at the end
    void Write(const void* buffer, UINT count);
    void ReadAll(void* buffer, UINT count); // or an exception
    void Flush();
    void Close(); // writes out what is left and leaves the file, which stays open
    void Abort(); // leaves the file without that

    template<ArchivePlain T>
    CArchive& operator<<(const T& value) {
        return Write(&value, sizeof value), *this;
    }
    template<ArchivePlain T>
    CArchive& operator>>(T& value) {
        return ReadAll(&value, sizeof value), *this;
    }
    template<std::same_as<bool> T>
    CArchive& operator<<(T value) {
        return *this << static_cast<BYTE>(value ? 1 : 0);
    }
    CArchive& operator>>(bool& value);

    // Texts. Each reader takes both stored forms; the narrow one holds UTF-8.
    CArchive& operator<<(const CString& text);
    CArchive& operator<<(std::string_view text);
    CArchive& operator>>(CString& text);
    CArchive& operator>>(std::string& text);

    // An object with its class, or null. What was written before is written, and read, as the same object.
    void WriteObject(const CObject* object);
    CObject* ReadObject(const CRuntimeClass* wanted); // of this class or one derived from it; null takes all
    // An object that is the reader's own from now on, or null. One that was read before is refused, since somebody owns
    // it already; so is one that is no T. What an exception interrupts is deleted.
    template<class T>
    std::unique_ptr<T> ReadOwned() {
        std::unique_ptr<CObject> object = ReadNewObject();
        T* const wanted = dynamic_cast<T*>(object.get());
        if (object && !wanted) {
            Fail(CArchiveException::badClass);
        }
        object.release();
        return std::unique_ptr<T>(wanted);
    }
    // The class's schema in the file, for the object that is being read.
    UINT GetObjectSchema() const { return m_schema; }

    // Refuses a count of things that cannot all fit into the rest of the file, before memory is taken for them.
    void CheckCount(std::uint64_t count, std::uint64_t leastBytesEach);

    [[noreturn]] void Fail(int cause) const; // throws a CArchiveException that names the file

    // The first words of an object's record, for others who read the same form.
    struct ObjectTag {
        enum Kind { NewClass, KnownClass, KnownObject } kind;
        DWORD index; // of what is known; object 0 is null
    };
    ObjectTag ReadObjectTag(WORD first);
    std::string ReadClassName(UINT& schema); // follows NewClass

    CString m_strFileName;              // may be empty
    std::shared_ptr<void> m_pointerMap; // of the object references in platform/kernel

private:
    friend class ArchiveLevel;

    struct Loaded { // a class and the schema it was stored with, or an object
        const CRuntimeClass* storedClass = nullptr;
        UINT schema = CRuntimeClass::NoSchema;
        CObject* object = nullptr;
    };

    void CheckMode(bool loading) const;
    std::uint64_t ReadStringLength(bool& wide);
    template<class Character>
    std::basic_string<Character> ReadCharacters(std::uint64_t length);
    void WriteObjectTag(DWORD index, bool isClass);
    void WriteClass(const CRuntimeClass* record);
    Loaded ReadClass();
    std::unique_ptr<CObject> ReadNewObject();
    CObject* ReadBody(const ObjectTag& tag, const CRuntimeClass* wanted, std::unique_ptr<CObject>* owner = nullptr);
    const Loaded& GetLoaded(DWORD index) const;

    CFile* m_file;
    const UINT m_mode;
    const int m_exceptions = std::uncaught_exceptions();
    std::vector<BYTE> m_buffer;
    std::size_t m_next = 0; // in the buffer: the next byte to read or write
    std::size_t m_end = 0;  // in the buffer: behind the last byte read from the file

    int m_level = 0;
    UINT m_schema = CRuntimeClass::NoSchema;
    std::unordered_map<const void*, DWORD> m_stored; // classes and objects written so far, by address
    std::vector<Loaded> m_loaded;                    // and read so far; both count from 1
};

// Held while an object within others is read or written. Damaged data could nest without end, and so could a cycle that
// the program made by mistake: this ends in an exception before the stack does.
class ArchiveLevel {
public:
    explicit ArchiveLevel(CArchive& archive, UINT schema = CRuntimeClass::NoSchema);
    ~ArchiveLevel();
    ArchiveLevel(const ArchiveLevel&) = delete;
    ArchiveLevel& operator=(const ArchiveLevel&) = delete;

private:
    CArchive& m_archive;
    const UINT m_outerSchema;
};

// The prefix of a stored text.
void AfxWriteStringLength(CArchive& archive, UINT length, bool wide);
