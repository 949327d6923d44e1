#pragma once

// Lets a decoder write its pictures into memory of the caller's. A decoder's own memory serves only that decoder, and
// is cleared first; fresh memory costs more than decoding into it.

#include <atomic>
#include <cstddef>
#include <memory>

struct AVCodecContext;

// At least so many bytes at a multiple of 64, with anything in them; null when there is no memory. Any thread calls it,
// and the last picture may be let go long after its reader.
using PictureMemory = std::shared_ptr<std::byte> (*)(std::size_t bytes);

struct PictureSource {
    const PictureMemory memory;    // null: the decoder's own
    const bool isForPhoto = false; // of a damaged one only a part may be filled in: the rest is grey, black or clear
    // There was none for a picture. Most decoders go on without it, and answer as if all were well.
    std::atomic<bool> isExhausted = false;
};

void UsePictureMemory(AVCodecContext& decoder, PictureSource& source); // before it is opened; the source stays longer
