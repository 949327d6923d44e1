#pragma once

// Named sets of shortcuts for all commands. The user's are files that can be changed; a machine may bring others, of
// which each user gets a copy. The built-in one always has the default keys of the program.

#include "platform/base/String.h"

#include <vector>

namespace OrvanACC {

const CString& GetCurrentProfile();
void SetCurrentProfile(const CString& name); // remembered for the next start
std::vector<CString> GetProfiles();          // the user's, in the order of their names

// All commands get the keys of the profile. False: it could not be read, and they have the built-in keys.
bool ActivateProfile(const CString& name);
// These are false when the file cannot be written, or the name cannot be that of a file.
bool SaveProfile(const CString& name);                            // with the keys that the commands have now
bool CreateProfile(const CString& name, const CString& baseName); // without a base it has none
bool ResetProfileToDefaults(const CString& name);
void DeleteProfile(const CString& name);

bool ProfileExists(const CString& name);
bool HasDefaults(const CString& name); // to which it can be reset
bool CanModify(const CString& name);   // all but the built-in one

// --- At the start ---
void LoadCurrentProfileName();
void RestoreMissingToDefaults(); // the profiles that came with the program

} // namespace OrvanACC
