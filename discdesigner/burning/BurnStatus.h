#pragma once

// What the dialogs say of a job that writes a disc.

#include "discdesigner/burning/BurnProject.h"

CString DescribeAction(const BurnProject& job); // and why it failed
CString DescribeTimeLeft(const BurnProject& job);
// What can be done with the disc in the drive, when a DVD is wanted, or a CD, or either.
CString DescribeDisc(const OrvanBurnAS::CMediaInfo& disc, std::optional<bool> wantsDVD);
