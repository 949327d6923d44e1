#pragma once

// Frames of DV as they lie on a tape, with their sound in them.

#include "platform/base/String.h"
#include "platform/media/DecodedPicture.h"

#include <atomic>
#include <span>
#include <vector>

// To be looked at. One thread at a time. Null for damaged ones.
std::shared_ptr<const DecodedPicture> DecodeDVFrame(std::span<const BYTE> frame);

// Reads them out of an AVI file whose only stream they are, one after the other.
class DVFileReader {
public:
    static std::unique_ptr<DVFileReader> Open(const CString& path, CString& reason); // null, and why, on failure
    ~DVFileReader();

    bool Read(std::vector<BYTE>& frame); // false at the end

private:
    DVFileReader() = default;
    struct Input;
    std::unique_ptr<Input> m_input;
};
