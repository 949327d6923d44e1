#pragma once

// Frames of DV as they lie on a tape, with their sound in them.

#include "platform/media/DecodedPicture.h"

#include <span>
#include <vector>

std::shared_ptr<const DecodedPicture> DecodeDVFrame(std::span<const BYTE> frame); // to be looked at; null: damaged

PictureFormat GetDVPictureFormat(bool isPal);                   // what the other one takes
void RemoveDVSound(std::span<BYTE> frame);                      // and what is said of it, as if there were none
std::vector<BYTE> EncodeDVFrame(const DecodedPicture& picture); // without sound; empty: there is no memory
