#pragma once

class CString;

// How a reader answers. The end of a file and a drive that gives errors are two answers: behind an error the file goes
// on, and another time it may be read. Stopped: the reader's stop flag was set meanwhile.
enum class MediaResult { Done, NothingThere, Failed, Unreadable, NoMemory, Stopped };

// The reason that readers give when it is for its drive that a file cannot be opened.
CString GetReasonOfDrive();
bool IsOfDrive(const CString& reason);
// The same where there was not enough memory.
CString GetReasonOfMemory();
bool IsOfMemory(const CString& reason);
