#pragma once

// What the whole program can reach: its object, its main window, its texts. User-interface thread only.

#include "platform/base/String.h"

class CKestravaApp;
class CMainFrame;
namespace OrvanAV {
class CRenderEngine;
}

CKestravaApp* GetKestravaApp();
CMainFrame* GetMainFrame();                // null while there is none
OrvanAV::CRenderEngine* GetRenderEngine(); // of the open film; null while there is none

CString LoadResourceString(UINT id); // empty when there is no such text

// In the status bar, for so many milliseconds; 0: until something else is shown there. An empty text brings back what
// it says when nothing happens, unless a timed one is still to be read.
void ShowStatusMessage(const CString& text, int milliseconds);
void ShowStatusMessage(UINT textId, int milliseconds);
