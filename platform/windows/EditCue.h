#pragma once

class CEdit;
class CString;

// The grey text in a field of one line while it is empty: what belongs there.
void SetEditCue(const CEdit& edit, const CString& text);
