#pragma once

// Memory for pictures and sound. Blocks are reference counted, may be released on any thread, and go back to an
// allocator that hands them out again for requests of nearly the same size: playing allocates nothing for each frame.

#include <atomic>
#include <cstddef>
#include <cstdint>
#include <list>
#include <map>
#include <mutex>

namespace OrvanAV {

class CMemAllocator;

// The header stands in front of its data, in the same allocation. The data begins at a multiple of 64 bytes.
class alignas(64) CMemBlock {
public:
    std::byte* GetData() { return reinterpret_cast<std::byte*>(this + 1); }
    const std::byte* GetData() const { return reinterpret_cast<const std::byte*>(this + 1); }
    std::size_t GetSize() const { return m_size; } // as asked for

    void AddRef() const { m_references.fetch_add(1, std::memory_order_relaxed); }
    void Release() const;

private:
    friend class CMemAllocator;
    CMemBlock(CMemAllocator& allocator, std::size_t size, std::size_t allocated)
        : m_allocator(&allocator), m_size(size), m_allocated(allocated) {}

    CMemAllocator* m_allocator;
    std::size_t m_size;
    std::size_t m_allocated; // header included; more than asked for when the block was used before
    mutable std::atomic<std::int32_t> m_references = 0;
};

class CMemAllocator {
public:
    virtual ~CMemAllocator() = default;

    // A block without references yet, to be put into a CPtr at once; null when there is no memory.
    CMemBlock* Allocate(std::size_t size, bool zero = false);

protected:
    friend class CMemBlock;
    virtual void* Alloc(std::size_t& size, bool zero) = 0; // sets the size to what was granted
    virtual void Free(void* memory, std::size_t asked, std::size_t granted) = 0;
};

// Keeps blocks that were freed, up to a limit, the longest unused going first.
class CHistoryAllocator : public CMemAllocator {
public:
    explicit CHistoryAllocator(std::size_t limit) : m_limit(limit) {}
    ~CHistoryAllocator() override;

    void Trim(); // gives what it keeps back to the system

    std::size_t GetOutstanding() const { return m_outstanding; } // bytes handed out and not freed yet
    std::size_t GetCached() const;

protected:
    void* Alloc(std::size_t& size, bool zero) override;
    void Free(void* memory, std::size_t asked, std::size_t granted) override;

private:
    struct Entry {
        void* memory;
        std::multimap<std::size_t, std::list<Entry>::iterator>::iterator bySize;
    };
    using Recent = std::list<Entry>;
    void* Take(Recent::iterator entry); // out of the cache

    mutable std::mutex m_lock; // guards what follows up to the limit
    Recent m_recent;           // the one freed last comes first
    std::multimap<std::size_t, Recent::iterator> m_bySize;
    std::size_t m_cached = 0;
    const std::size_t m_limit;
    std::atomic<std::size_t> m_outstanding = 0;
};

// The one that all frames and buffers come from when none is named.
CHistoryAllocator* GetMemAllocator();

} // namespace OrvanAV
