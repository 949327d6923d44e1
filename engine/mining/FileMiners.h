#pragma once

// The miners of pictures and sound.

#include "engine/foundation/BitmapAllocator.h"
#include "engine/foundation/MediaFrame.h"
#include "engine/mining/Miner.h"
#include "engine/mining/ReaderPool.h"

namespace OrvanAV {

// Works with a reader from the pool.
class StreamMiner : public CMiner {
protected:
    using CMiner::CMiner;
    bool IsOnlyPlayed(const CBaseRequest& request) const;

    // Holds a reader of a target's stream. Without one: why not.
    class Reader {
    public:
        Reader(StreamMiner& miner, const CMineRequestTarget& target, int priority = 1);
        ~Reader();
        Reader(const Reader&) = delete;
        Reader& operator=(const Reader&) = delete;

        OpenStream* operator->() const { return m_stream.get(); }
        OpenStream& operator*() const { return *m_stream; }
        explicit operator bool() const { return m_stream != nullptr; }
        HRESULT GetError() const { return m_error; }

    private:
        void Open(int priority);

        const ReaderPool::Turn m_turn;
        StreamMiner& m_miner;
        const CMineRequestTarget& m_target;
        std::unique_ptr<OpenStream> m_stream;
        HRESULT m_error = S_OK;
    };
};

class VideoMiner : public StreamMiner {
public:
    VideoMiner(std::shared_ptr<MineProvider> provider, const CBaseRequest& first, const CBitmapAllocator& allocator)
        : StreamMiner(std::move(provider), first), m_allocator(allocator) {}

protected:
    void Mine(const MineRequestPtr& request) override;
    bool ReadAhead() override;

private:
    bool ReadByTime(OpenStream& stream, const CBaseRequest& request,
                    std::shared_ptr<const DecodedPicture>& picture) const;

    const CBitmapAllocator m_allocator;
    std::unique_ptr<CMineRequestTarget> m_last; // what was read last
    int m_lastPriority = 0;
};

// Keeps the pixels: they are shown for many frames.
class StillMiner : public CMiner {
public:
    StillMiner(std::shared_ptr<MineProvider> provider, const CBaseRequest& first, const CBitmapAllocator& allocator)
        : CMiner(std::move(provider), first), m_allocator(allocator) {}

protected:
    void Mine(const MineRequestPtr& request) override;

private:
    const CBitmapAllocator m_allocator;
};

class AudioMiner : public StreamMiner {
public:
    using StreamMiner::StreamMiner;

protected:
    void Mine(const MineRequestPtr& request) override;
};

} // namespace OrvanAV
