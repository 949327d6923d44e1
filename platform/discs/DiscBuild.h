#pragma once

// Inside this folder: the tasks themselves, from a project to a disc or an image of one.

#include "platform/discs/DiscTask.h"

void BuildFolder(const OrvanBurnAS::CDiscProject& project, const CString& parent, DiscTask& task);
void BuildImage(const OrvanBurnAS::CDiscProject& project, const CString& path, DiscTask& task);
