#pragma once

// Frames of DV as they lie on a tape, with their sound in them.

#include "platform/media/DecodedPicture.h"

#include <span>

std::shared_ptr<const DecodedPicture> DecodeDVFrame(std::span<const BYTE> frame); // to be looked at; null: damaged
