#pragma once

// Inside this folder: the tasks themselves, from a project or an image to a disc, a folder or an image.

#include "platform/discs/DiscTask.h"

void BuildFolder(const OrvanBurnAS::CDiscProject& project, const CString& parent, DiscTask& task);
void BuildImage(const OrvanBurnAS::CDiscProject& project, const CString& path, DiscTask& task);
void BuildDisc(const OrvanBurnAS::CDiscProject& project, const CString& drive, int speed, DiscTask& task);
void WriteImageToDisc(const CString& path, const CString& drive, int speed, DiscTask& task);
void EraseDisc(const CString& drive, DiscTask& task); // can't be stopped once it has begun
