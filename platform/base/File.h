#pragma once

// Files: plain ones, text, memory, and those that people keep, which are replaced as a whole or not at all.

#include "platform/base/Exceptions.h"
#include "platform/base/Time.h"

#include <atomic>

struct CFileStatus {
    enum Attribute : BYTE { normal = 0x00, readOnly = 0x01, directory = 0x10 };

    CString m_szFullName;
    ULONGLONG m_size = 0;
    BYTE m_attribute = normal;
    FILETIME m_ctime; // last change of content, name or rights
    FILETIME m_mtime; // last write
    FILETIME m_atime; // last access
};

// Open answers false and fills the error record; everything else throws a CFileException.
class CFile : public CObject {
    DECLARE_DYNAMIC(CFile)
public:
    enum OpenFlags : UINT {
        modeRead = 0x0000,
        modeWrite = 0x0001,
        modeReadWrite = 0x0002,
        // What others may do meanwhile. Binding for the files that this program opens, advice for other programs.
        shareExclusive = 0x0010,
        shareDenyWrite = 0x0020,
        shareDenyRead = 0x0030,
        shareDenyNone = 0x0040,
        modeCreate = 0x1000,     // empties an existing file
        modeNoTruncate = 0x2000, // with modeCreate: keeps its content
        typeBinary = 0x8000      // of a CStdioFile: line ends as they are
    };
    enum SeekPosition : UINT { begin, current, end };

    CFile() = default;
    CFile(const CString& path, UINT flags) { OpenOrThrow(path, flags); }
    ~CFile() override;
    CFile(const CFile&) = delete;
    CFile& operator=(const CFile&) = delete;

    virtual bool Open(const CString& path, UINT flags, CFileException* error = nullptr);
    void OpenOrThrow(const CString& path, UINT flags);
    virtual UINT Read(void* buffer, UINT count); // fewer bytes only at the end
    virtual void Write(const void* buffer, UINT count);
    virtual ULONGLONG Seek(LONGLONG offset, UINT from); // the new position
    virtual ULONGLONG GetPosition() const;
    virtual ULONGLONG GetLength() const;
    virtual void SetLength(ULONGLONG length);
    virtual void Flush();
    virtual void Close();
    virtual void Abort(); // closes without a word about errors

    virtual CString GetFilePath() const { return m_path; }
    virtual void SetFilePath(const CString& path) { m_path = path; }
    CString GetFileName() const;  // without folder
    CString GetFileTitle() const; // nor extension

    void SeekToBegin() { Seek(0, begin); }
    ULONGLONG SeekToEnd() { return Seek(0, end); }
    bool IsOpen() const { return m_file >= 0; }

    static bool GetStatus(const CString& path, CFileStatus& status); // false when there is nothing at the path

protected:
    bool Refuse(int osError, CFileException* error) const; // fills the record; false
    [[noreturn]] void Throw(int osError) const;

    int m_file = -1; // the system's number of the open file

private:
    CString m_path; // from the root
};

// A file that people keep. What is written goes beside the old file; Close() puts it in the old one's place. Whatever
// goes wrong before that - an error, a full disk, the end of the process - leaves the old file as it was, and so do
// Abort(), the destructor, and a Close() before the first Write(). Links are followed; mode and group are kept. A
// folder that is renamed or moved meanwhile gets it, too: afterwards, GetFilePath() tells where it is. Opened without
// modeCreate it is a plain file.
class CReplaceFile : public CFile {
    DECLARE_DYNAMIC(CReplaceFile)
public:
    ~CReplaceFile() override;
    bool Open(const CString& path, UINT flags, CFileException* error = nullptr) override;
    void Write(const void* buffer, UINT count) override;
    void Close() override;
    void Abort() override;
    // Close() for who may give up while the disk takes what was written: then the old file stays, and this is false.
    bool CloseUnless(const std::atomic<bool>& isGivenUp);

private:
    std::string m_target;   // empty for a plain file
    int m_folder = -1;      // where it was when the file was opened
    std::string m_beside;   // the name of the new content until it is exchanged
    bool m_named = false;   // it has that name already; without one it vanishes with the process
    bool m_written = false; // there is a new content
};

// Text by the line. Without typeBinary, "\n" is stored as CR LF.
class CStdioFile : public CFile {
    DECLARE_DYNAMIC(CStdioFile)
public:
    bool Open(const CString& path, UINT flags, CFileException* error = nullptr) override;
    void Write(const void* buffer, UINT count) override;
    void WriteString(const CString& text); // as UTF-8
    bool ReadString(CString& line);        // the next line without its end; false after the last

private:
    bool m_binary = false;
};

// Memory that is passed on whole, above all through the clipboard.
HGLOBAL GlobalAlloc(std::size_t size); // zeros
void* GlobalLock(HGLOBAL memory);      // its address, until the size changes
std::size_t GlobalSize(HGLOBAL memory);
void GlobalFree(HGLOBAL memory);

// A file in global memory. It frees the memory, unless that has been detached.
class CSharedFile : public CFile {
    DECLARE_DYNAMIC(CSharedFile)
public:
    ~CSharedFile() override;
    void SetHandle(HGLOBAL memory); // from now on the file's own; position 0
    HGLOBAL Detach();               // closes; the caller frees it. Null when nothing was written or attached

    UINT Read(void* buffer, UINT count) override;
    void Write(const void* buffer, UINT count) override;
    ULONGLONG Seek(LONGLONG offset, UINT from) override;
    ULONGLONG GetPosition() const override { return m_position; }
    ULONGLONG GetLength() const override;
    void SetLength(ULONGLONG length) override;
    void Flush() override {}
    void Close() override;
    void Abort() override { Close(); }

private:
    HGLOBAL m_memory = nullptr;
    std::size_t m_position = 0;
};
