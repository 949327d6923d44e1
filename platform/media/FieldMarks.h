#pragma once

// Inside this folder. Discs hold streams of fields. A whole picture has its place among them, but the library's MPEG-2
// encoder, as other programs do, writes such pictures only into streams that say they have nothing else.

#include <cstdint>
#include <span>

// Changes what is said before the first slice of a picture. The height is in pixels.
void PutAmongFields(std::span<std::uint8_t> packet, int height, bool isTopFirst);
