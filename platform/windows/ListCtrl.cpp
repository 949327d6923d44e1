#include "platform/windows/ListCtrl.h"

IMPLEMENT_DYNCREATE(CListCtrl, CWnd)
