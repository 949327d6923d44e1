#pragma once

// Inside this folder: what lights up on a menu, and where its keys lead, goes into its stream.

#include "platform/discs/DiscTask.h"

// The buttons that can be pressed: with a place and somewhere to lead.
std::vector<OrvanBurnAS::CDiscButton> GetRealButtons(const OrvanBurnAS::CDiscMenu& menu);

enum class Key { Up, Down, Left, Right };
// The button that the key leads to, as people expect it; from every button all others can be reached.
int FindNeighbour(const std::vector<OrvanBurnAS::CDiscButton>& buttons, int button, Key key);

// Files are named in the work folder. dvdauthor knows the buttons as b0, b1, ...
void AddButtons(const OrvanBurnAS::CDiscMenu& menu, const OrvanBurnAS::CDiscProject& project,
                const TemporaryFolder& work, const CString& stream, DiscTask& task);
