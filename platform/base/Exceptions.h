#pragma once

// Exceptions are thrown as pointers; whoever catches one and does not throw it on calls its Delete().

#include "platform/base/Object.h"
#include "platform/base/String.h"

class CException : public CObject {
    DECLARE_DYNAMIC(CException)
public:
    // What went wrong, fit to show. False when there is nothing to say.
    virtual bool GetErrorMessage(CString& message) const;
    void Delete() { delete this; }
};

class CMemoryException : public CException {
    DECLARE_DYNAMIC(CMemoryException)
public:
    bool GetErrorMessage(CString& message) const override;
};

// The user has been told already; nobody shows a second message.
class CUserException : public CException {
    DECLARE_DYNAMIC(CUserException)
};

class CInvalidArgException : public CException {
    DECLARE_DYNAMIC(CInvalidArgException)
public:
    bool GetErrorMessage(CString& message) const override;
};

class CNotSupportedException : public CException {
    DECLARE_DYNAMIC(CNotSupportedException)
public:
    bool GetErrorMessage(CString& message) const override;
};

class CFileException : public CException {
    DECLARE_DYNAMIC(CFileException)
public:
    enum Cause {
        none,
        genericException,
        fileNotFound,
        badPath,
        tooManyOpenFiles,
        accessDenied,
        invalidFile,
        removeCurrentDir,
        directoryFull,
        badSeek,
        hardIO,
        sharingViolation,
        lockViolation,
        diskFull,
        endOfFile
    };
    explicit CFileException(int cause = none, const CString& fileName = {}, int osError = 0)
        : m_cause(cause), m_lOsError(osError), m_strFileName(fileName) {}
    bool GetErrorMessage(CString& message) const override;

    static int CauseOf(int osError); // an errno as a cause

    int m_cause;
    int m_lOsError; // errno
    CString m_strFileName;
};

class CArchiveException : public CException {
    DECLARE_DYNAMIC(CArchiveException)
public:
    enum Cause {
        none,
        genericException,
        readOnly,  // writing into an archive that loads
        endOfFile, // less than was asked for
        writeOnly, // reading from one that stores
        badIndex,
        badClass,
        badSchema
    };
    explicit CArchiveException(int cause = none, const CString& fileName = {})
        : m_cause(cause), m_strFileName(fileName) {}
    bool GetErrorMessage(CString& message) const override;

    int m_cause;
    CString m_strFileName; // may be empty
};

[[noreturn]] void AfxThrowMemoryException();
[[noreturn]] void AfxThrowUserException();
[[noreturn]] void AfxThrowInvalidArgException();
[[noreturn]] void AfxThrowNotSupportedException();
[[noreturn]] void AfxThrowFileException(int cause, int osError = 0, const CString& fileName = {});
[[noreturn]] void AfxThrowArchiveException(int cause, const CString& fileName = {});
