#pragma once

// Inside this folder: desktops mount each disc that holds something as soon as it comes, also one that is to be written
// anew. Then nobody else may have the drive. Drives are given by their address, "/dev/sr0".

#include "platform/discs/DiscTask.h"

bool IsMounted(const std::string& drive);
OrvanBurnAS::CMediaInfo DescribeMounted(const std::string& drive); // as the system knows it

// Lets the disc be erased. Throws a DiscFailure while its files are in use.
void Unmount(const std::string& drive, const DiscTask& task);
void MountAgain(const std::string& drive);
