#pragma once

// Photos of telephones: HEIC, and its kin AVIF.

#include "platform/media/DecodedPicture.h"

#include <optional>

class CString;

struct HeifFacts {
    CSize size; // upright
    bool hasAlpha = false;
};

bool IsHeifImage(const CString& path); // by its first bytes
// None, or null, and a reason fit to show, when it cannot be read.
std::optional<HeifFacts> DescribeHeifImage(const CString& path, CString& reason);
// Most come out upright; what is left to be done says the orientation, as in Orientation.h.
std::shared_ptr<const DecodedPicture> ReadHeifImage(const CString& path, int& orientation, CString& reason);
