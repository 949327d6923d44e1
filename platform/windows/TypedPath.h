#pragma once

// Paths that people type: "~/Videos" lies in their home, as file dialogs have it too.

#include "platform/windows/Dialog.h"

CString ExpandHome(const CString& typed); // other paths stay as they are
void DDX_Path(CDataExchange* exchange, int id, CString& path);
