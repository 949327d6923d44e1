#pragma once

// Which dialogs show what is selected. They come without windows.

#include "app/editors/PropertyTabWnd.h"

class Selection;

PropertyPages CreateMainPages(const Selection& selection);     // from Page_Format to Page_Effects
std::unique_ptr<PropDlg> CreateKeyPage(const Selection& keys); // or null
