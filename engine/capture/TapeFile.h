#pragma once

// A file that gets what is on a tape, byte for byte: frames of DV become an AVI file, HDV stays the transport stream
// that it is. What was written stays, however it ends.

#include "platform/devices/Camcorder.h"
#include "platform/media/FilterGraph.h"

namespace OrvanAV {

class TapeFile {
public:
    // Null, and why, on failure. The first frame of DV says what is in the file.
    static std::unique_ptr<TapeFile> Open(TapeKind kind, const CString& path, std::span<const BYTE> first,
                                          CString& reason);
    ~TapeFile();

    bool Write(std::span<const BYTE> data); // a frame, or packets. False: see GetReason
    bool Finish();                          // likewise
    CString GetReason() const { return m_graph.GetReason(); }

    std::int64_t GetFrameCount() const { return m_frames; }
    std::int64_t GetSize() const { return m_bytes; } // without what the file says of itself

private:
    TapeFile() = default;

    class Source;
    FilterGraph m_graph;
    Kernel::CPtr<Source> m_source;
    Kernel::CPtr<GraphFilter> m_writer;
    TapeKind m_kind = TapeKind::Dv;
    std::int64_t m_frames = 0, m_bytes = 0;
};

} // namespace OrvanAV
