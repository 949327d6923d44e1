#include "platform/base/Exceptions.h"

#include <cerrno>

IMPLEMENT_DYNAMIC(CException, CObject)
IMPLEMENT_DYNAMIC(CMemoryException, CException)
IMPLEMENT_DYNAMIC(CUserException, CException)
IMPLEMENT_DYNAMIC(CInvalidArgException, CException)
IMPLEMENT_DYNAMIC(CNotSupportedException, CException)
IMPLEMENT_DYNAMIC(CFileException, CException)
IMPLEMENT_DYNAMIC(CArchiveException, CException)

namespace {

CString NameOr(const CString& fileName, const char16_t* none) {
    return fileName.IsEmpty() ? CString(none) : fileName;
}

} // namespace

bool CException::GetErrorMessage(CString& message) const {
    message.Empty();
    return false;
}
bool CMemoryException::GetErrorMessage(CString& message) const {
    message = u"There is not enough memory.";
    return true;
}
bool CInvalidArgException::GetErrorMessage(CString& message) const {
    message = u"A value is not valid.";
    return true;
}
bool CNotSupportedException::GetErrorMessage(CString& message) const {
    message = u"This is not supported.";
    return true;
}

bool CFileException::GetErrorMessage(CString& message) const {
    const CString name = NameOr(m_strFileName, u"The file");
    switch (m_cause) {
    case none:
        return CException::GetErrorMessage(message);
    case fileNotFound:
        message = name + u" was not found.";
        break;
    case badPath:
        message = name + u" is not a valid path.";
        break;
    case tooManyOpenFiles:
        message = name + u" could not be opened: too many files are open.";
        break;
    case accessDenied:
        message = u"You have no permission for " + NameOr(m_strFileName, u"the file") + u".";
        break;
    case sharingViolation:
    case lockViolation:
        message = name + u" is in use by another program.";
        break;
    case diskFull:
        message = u"The disk is full: " + NameOr(m_strFileName, u"the file") + u" could not be written.";
        break;
    case endOfFile:
        message = name + u" ends too early.";
        break;
    case invalidFile:
        message = name + u" is damaged.";
        break;
    default:
        message = name + u" could not be read or written.";
    }
    return true;
}

int CFileException::CauseOf(int osError) {
    switch (osError) {
    case 0:
        return none;
    case ENOENT:
        return fileNotFound;
    case ENOTDIR:
    case ENAMETOOLONG:
    case ELOOP:
        return badPath;
    case EMFILE:
    case ENFILE:
        return tooManyOpenFiles;
    case EACCES:
    case EPERM:
    case EROFS:
    case EISDIR:
        return accessDenied;
    case ENOSPC:
    case EDQUOT:
    case EFBIG:
        return diskFull;
    case EIO:
        return hardIO;
    case EBUSY:
    case ETXTBSY:
        return sharingViolation;
    default:
        return genericException;
    }
}

bool CArchiveException::GetErrorMessage(CString& message) const {
    const CString name = NameOr(m_strFileName, u"The file");
    switch (m_cause) {
    case none:
        return CException::GetErrorMessage(message);
    case endOfFile:
        message = name + u" ends too early; it is damaged or was not written completely.";
        break;
    case badSchema:
        message = name + u" was made by a newer version of the program.";
        break;
    case badIndex:
    case badClass:
        message = name + u" is damaged or is not a file of this program.";
        break;
    default:
        message = name + u" could not be read or written.";
    }
    return true;
}

void AfxThrowMemoryException() {
    throw new CMemoryException;
}
void AfxThrowUserException() {
    throw new CUserException;
}
void AfxThrowInvalidArgException() {
    throw new CInvalidArgException;
}
void AfxThrowNotSupportedException() {
    throw new CNotSupportedException;
}
void AfxThrowFileException(int cause, int osError, const CString& fileName) {
    throw new CFileException(cause, fileName, osError);
}
void AfxThrowArchiveException(int cause, const CString& fileName) {
    throw new CArchiveException(cause, fileName);
}
