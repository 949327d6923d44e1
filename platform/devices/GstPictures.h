#pragma once

// Inside this folder: pictures of the library that speaks to devices become those of ours.

#include "platform/devices/GstPointers.h"
#include "platform/media/DecodedPicture.h"

#include <gst/video/video.h>

// Of a buffer with planes of YUV. It is a copy: devices have little memory, and want theirs back.
std::shared_ptr<const DecodedPicture> CopyPicture(GstBuffer* buffer, const GstVideoInfo& info);
