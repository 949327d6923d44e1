#pragma once

// What an installation gives to everybody: values below the program's own place for the whole machine, which other code
// reads like settings. They are entered anew at every start.

void EnterInstalledValues();
