#pragma once

// Cuts what comes from a tape into files. A new one begins
//
//   - where the recording on the tape is of another kind: its size, its shape or its sound;
//   - before a file gets larger than the disk takes;
//   - if wanted with each scene: where the camera was stopped, its clock jumps. Copies and old cassettes have no clock,
//     so their colours tell.
//
// Nothing between two files is lost. One thread.

#include "engine/capture/TapeFile.h"
#include "engine/capture/TransportTables.h"
#include "engine/servers/ShotDetect.h"
#include "engine/servers/ShotFile.h"

#include <functional>

namespace OrvanAV {

class CTapeCutter {
public:
    // A path for the next file; empty: there is no place.
    using NewPath = std::function<CString(const CString& extension)>;
    using Listener = std::function<void(const CString& path)>; // of a file that is complete

    // No file gets more bytes than `largestFile`; 0: as many as the disk takes.
    CTapeCutter(TapeKind kind, NewPath newPath, Listener onFile, std::int64_t largestFile);
    ~CTapeCutter() { Finish(); }

    // A frame, or packets. Who is late has no time to look at colours. False: see GetReason.
    bool Write(std::span<const BYTE> data, bool isSplitByShot, bool isLate);
    bool Finish(); // likewise
    const CString& GetReason() const { return m_reason; }

private:
    struct Kind { // of a recording
        std::size_t frameSize = 0;
        double pixelAspect = 0;
        int sampleRate = 0; // 0: without sound
    };

    bool WriteFrame(std::span<const BYTE> frame, bool isSplitByShot, bool isLate);
    bool WriteEarly(int sampleRate);
    bool WritePackets(std::span<const BYTE> packets);
    bool Append(std::span<const BYTE> data);
    bool IsOfAnotherKind(std::span<const BYTE> frame);
    double Compare(std::span<const BYTE> frame, bool isLate);
    bool HasRoomFor(std::size_t size, std::int64_t kept) const;

    const TapeKind m_tapeKind;
    const NewPath m_newPath;
    const Listener m_onFile;
    const std::int64_t m_largestFile;
    CString m_reason;

    std::unique_ptr<TapeFile> m_file;
    CString m_path;           // of it
    std::int64_t m_limit = 0; // of its size; 0: none
    std::vector<ShotChange> m_scenes;
    bool m_knowsScenes = true; // all of them

    std::vector<std::vector<BYTE>> m_early; // frames that came before the first with sound: they wait for its rate
    std::vector<BYTE> m_heard;              // the last frame with a description of its sound
    Kind m_kind;
    RecordingClock m_clock;
    std::optional<int> m_second; // that it told last
    int m_secondLength = 0;      // frames that have told the same
    int m_unreadable = 0;        // frames since then that have told nothing
    CShotDetect m_colours;
    TransportTables m_tables;
};

} // namespace OrvanAV
