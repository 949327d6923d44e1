#pragma once

// What the administrator has set for all users: "Orvan/Settings" below /etc/xdg, or the folders in XDG_CONFIG_DIRS, in
// the form of a user's settings. These values go over those for the machine that the program has entered. Once, at the
// start.
void LoadMachineSettings();
