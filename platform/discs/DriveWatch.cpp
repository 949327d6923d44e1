#include "platform/discs/DriveWatch.h"

class CDriveWatch::Watcher {}; // drives are not watched yet

CDriveWatch::CDriveWatch(HWND) {}
CDriveWatch::~CDriveWatch() = default;
