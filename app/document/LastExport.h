#pragma once

// An export changes nothing in the film, so nobody is asked to save it afterwards. Until it is saved for another
// reason, what was chosen stands among the user's settings.

class CString;
class ExportRecord;

void RememberLastExport(const CString& film, const ExportRecord& record);
void RecallLastExport(const CString& film, ExportRecord& record); // leaves it as it is when the film was saved since
