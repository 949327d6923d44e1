#include "platform/windows/TreeCtrl.h"

IMPLEMENT_DYNCREATE(CTreeCtrl, CWnd)
