#include "platform/windows/TypedPath.h"

#include <QDir>

CString ExpandHome(const CString& typed) {
    const bool isInHome = typed == u"~" || typed.Left(2) == u"~/";
    return isInHome ? CString(QDir::homePath().toStdU16String()) + typed.Mid(1) : typed;
}

void DDX_Path(CDataExchange* exchange, int id, CString& path) {
    DDX_Text(exchange, id, path);
    path = ExpandHome(path);
}
