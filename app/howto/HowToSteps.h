#pragma once

// What the tables of steps share; Interpreter.h is for everybody else.

#include "platform/base/String.h"

#include <span>

struct HowToStep {
    const char16_t* argument;
    void (*run)();
};

// Where something is: HowToShow.cpp.
extern const std::span<const HowToStep> HowToShowButton;
extern const std::span<const HowToStep> HowToShowToolbar;
extern const std::span<const HowToStep> HowToShowPane;

void HowToError(const CString& format, const CString& text); // a page has a mistake: "%s" becomes the text
void HowToHint(UINT objectText);                             // the user has to select such an object first

// Does the bar for what is selected offer this command now?
bool CanRunContextCommand(UINT command);
