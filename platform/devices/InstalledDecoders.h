#pragma once

// Decoders that people have installed beside the media library's.

#include "platform/media/PacketDecoder.h"

struct InstalledDecoder {
    CString name;  // by which it is opened
    CString title; // to be shown
};

// For a stream of a file, the best first. Looks into the file, which can take half a second.
std::vector<InstalledDecoder> FindInstalledDecoders(const DecoderRequest& stream);

// Whether it can: until something has come out of it. One that is broken may end the program.
bool TryInstalledDecoder(const CString& name, const DecoderRequest& stream);

// Null when there is no such decoder, or it refuses the stream.
std::unique_ptr<PacketDecoder> OpenInstalledDecoder(const CString& name, const DecoderRequest& stream);
