#pragma once

// What every window can ask of the program around it: its texts, its status bar, its commands and its help.
// User-interface thread only.

#include "platform/base/String.h"

class OUIBitmapManager;

CString LoadResourceString(UINT id); // empty when there is no such text

// In the status bar, for so many milliseconds; 0: until something else is shown there. An empty text brings back what
// it says when nothing happens, unless a timed one is still to be read.
void ShowStatusMessage(const CString& text, int milliseconds);
void ShowStatusMessage(UINT textId, int milliseconds);

void SendCommand(UINT id); // to the main window, as from its menu

bool HasHelp();
void ShowHelp(int topic); // its number; nothing happens where no help is installed

// The main window, as far as these windows know it.
class ProgramWindow {
public:
    virtual void SetStatusText(const CString& text, int milliseconds) = 0; // see ShowStatusMessage
    virtual const OUIBitmapManager& GetBitmapManager() const = 0;          // the pictures of its commands
    virtual bool HasHelp() const = 0;

protected:
    ~ProgramWindow() = default;
};
// Null while there is none. It is found by a cast, so the frame's class must derive from it publicly.
ProgramWindow* GetProgramWindow();
