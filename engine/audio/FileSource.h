#pragma once

#include "engine/audio/AudioCommands.h"
#include "engine/foundation/AudioUtils.h"

namespace OrvanAV::Cmd::Audio {

// A stretch of a file's sound: at any speed, backwards too, and repeated as often as the range needs. What the file
// lacks, and what cannot be read, is silent.
class CFileSource : public CAudioCmd {
    DECLARE_DYNCREATE(CFileSource)
public:
    CFileSource() : CAudioCmd(0) {}
    ~CFileSource() override { CancelPrefetch(); }
    void Serialize(CArchive& archive) override;

    void Prefetch(const PrefetchDescriptor& descriptor, std::atomic<int>& pending, CHintsMap* hints) override;
    void CancelPrefetch() override;
    bool OnRequestFailed(int requestId) override;

    CString m_fileName;
    int m_stream = 0;
    CAudioStreamInfo m_info; // its rate may be another than the file's
    std::uint32_t m_tag = 0;
    CTRange m_audible;     // in samples of the render: nothing is heard outside
    CTimeXForm m_toSource; // from samples of the render to samples after the start of the source
    CTRange m_source;      // in samples of the file
    bool m_repeat = false;

protected:
    CmdResult Execute() override; // once all of it has been read
    Kernel::CPtr<CAudioFrame> Produce() override;

private:
    // Samples of the render that come from one pass through the source.
    struct Piece {
        CTRange output;
        CDouble128 place;  // in the file, of the first of them
        CTRange requested; // samples of the file
        int request = 0;   // until it has been fetched
        std::vector<CContextPtr<CAudioFrame>> blocks;
    };
    void FindPieces();

    std::vector<Piece> m_pieces;
};

} // namespace OrvanAV::Cmd::Audio
