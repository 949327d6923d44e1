#pragma once

// The steps that the How-To pages offer as links. A script is one or several of them with ";" between: "SHOW PANE
// MEDIA", "EFFECT Greyscale 50", "PLAYBACK GOTOSTART;PLAYBACK PLAY". Each does something for the user, or shows where
// it is done; where something has to be selected first, it says so.

#include "platform/base/String.h"

void RunHowToScript(const CString& script);

// Would the step be understood? For the test of the pages.
bool IsHowToStep(const CString& step);
