#include "platform/base/Exceptions.h"

#include "platform/base/LaterFlush.h"
#include "platform/base/Translation.h"

#include <cerrno>

IMPLEMENT_DYNAMIC(CException, CObject)
IMPLEMENT_DYNAMIC(CMemoryException, CException)
IMPLEMENT_DYNAMIC(CUserException, CException)
IMPLEMENT_DYNAMIC(CInvalidArgException, CException)
IMPLEMENT_DYNAMIC(CNotSupportedException, CException)
IMPLEMENT_DYNAMIC(CFileException, CException)
IMPLEMENT_DYNAMIC(CArchiveException, CException)

namespace {

CString NameOr(const CString& fileName, const CString& none) {
    return fileName.IsEmpty() ? none : fileName;
}

} // namespace

bool CException::GetErrorMessage(CString& message) const {
    message.Empty();
    return false;
}
bool CMemoryException::GetErrorMessage(CString& message) const {
    message = Translated(u"There is not enough memory.");
    return true;
}
bool CInvalidArgException::GetErrorMessage(CString& message) const {
    message = Translated(u"A value is not valid.");
    return true;
}
bool CNotSupportedException::GetErrorMessage(CString& message) const {
    message = Translated(u"This is not supported.");
    return true;
}

bool CFileException::GetErrorMessage(CString& message) const {
    const CString name = NameOr(m_strFileName, Translated(u"The file"));
    if (m_lOsError == KeptBeside) {
        message = FormatTranslated(u"The old file could not be replaced: it is in use, or protected. The new one is "
                                   u"complete, and was kept as\n%s",
                                   name);
        return true;
    }
    switch (m_cause) {
    case none:
        return CException::GetErrorMessage(message);
    case fileNotFound:
        message = FormatTranslated(u"%s was not found.", name);
        break;
    case badPath:
        message = m_lOsError == ENAMETOOLONG ? FormatTranslated(u"This name is too long: %s", name)
                  : m_lOsError == EINVAL
                      ? FormatTranslated(
                            u"Its drive does not take the name of %s: it refuses : ? * \" < > | and the like.", name)
                      : FormatTranslated(u"%s is not a valid path.", name);
        break;
    case tooManyOpenFiles:
        message = FormatTranslated(u"%s could not be opened: too many files are open.", name);
        break;
    case accessDenied:
        message = FormatTranslated(u"You have no permission for %s.", NameOr(m_strFileName, Translated(u"the file")));
        break;
    case sharingViolation:
    case lockViolation:
        message = FormatTranslated(u"%s is in use by another program.", name);
        break;
    case diskFull:
        message = m_lOsError == EFBIG ? FormatTranslated(u"%s has become larger than a file can be on this disk.", name)
                                      : FormatTranslated(u"The disk is full: %s could not be written.",
                                                         NameOr(m_strFileName, Translated(u"the file")));
        break;
    case endOfFile:
        message = FormatTranslated(u"%s ends too early.", name);
        break;
    case invalidFile:
        message = FormatTranslated(u"%s is damaged.", name);
        break;
    default:
        message = m_lOsError == RefusedName
                      ? FormatTranslated(u"%s was written, but its drive reports an error: it may be lost there.", name)
                      : FormatTranslated(u"%s could not be read or written.", name);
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
    case EINVAL: // many drives know no names with colons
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
    case RefusedName:
    case EIO: // and what comes of a drive that was unplugged, or of a network that has gone
    case ENXIO:
    case ENODEV:
    case ENOMEDIUM:
    case ESTALE:
    case ENOTCONN:
    case ETIMEDOUT:
    case EHOSTDOWN:
    case EHOSTUNREACH:
        return hardIO;
    case EBUSY:
    case ETXTBSY:
        return sharingViolation;
    default:
        return genericException;
    }
}

bool CArchiveException::GetErrorMessage(CString& message) const {
    const CString name = NameOr(m_strFileName, Translated(u"The file"));
    switch (m_cause) {
    case none:
        return CException::GetErrorMessage(message);
    case endOfFile:
        message = FormatTranslated(u"%s ends too early; it is damaged or was not written completely.", name);
        break;
    case badSchema:
        message = FormatTranslated(u"%s was made by a newer version of the program.", name);
        break;
    case badIndex:
    case badClass:
        message = FormatTranslated(u"%s is damaged or is not a file of this program.", name);
        break;
    default:
        message = FormatTranslated(u"%s could not be read or written.", name);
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
