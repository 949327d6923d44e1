#pragma once

// The words of the windows that Qt brings, for choosing files and colours, and of the menu in text fields: in the
// language of the desktop, where the program itself is translated. Called once, when Qt has started.
void TranslateQt();
