#include "engine/foundation/MemBlock.h"

#include <cstdlib>
#include <cstring>
#include <new>
#include <sys/mman.h>
#include <utility>
#include <vector>

namespace OrvanAV {
namespace {

constexpr std::size_t OwnPages = 1 << 20; // from this size on; they go back to the system, whatever the heap keeps

// Large pictures come in pages of two megabytes, where the system has such: each small one costs a visit to the system
// when it is first written to.
void* TakePages(std::size_t size) {
    constexpr std::size_t LargePage = 2 << 20;
    const std::size_t spare = size >= 2 * LargePage ? LargePage : 0; // to begin at a multiple of them
    void* const pages = size + spare > size || spare == 0
                            ? mmap(nullptr, size + spare, PROT_READ | PROT_WRITE, MAP_PRIVATE | MAP_ANONYMOUS, -1, 0)
                            : MAP_FAILED;
    if (pages == MAP_FAILED) {
        return nullptr;
    }
    auto* const start = static_cast<std::byte*>(pages);
    if (spare == 0) {
        return start;
    }
    const std::size_t before = -reinterpret_cast<std::uintptr_t>(start) % LargePage;
    if (before > 0) {
        munmap(start, before);
    }
    munmap(start + before + size, spare - before);
    madvise(start + before, size, MADV_HUGEPAGE);
    return start + before;
}

std::size_t RoundUp(std::size_t size, std::size_t unit) {
    return (size + unit - 1) / unit * unit;
}
std::size_t ToPages(std::size_t size) {
    return RoundUp(size, 4 << 10);
}

void* TakeFromSystem(std::size_t size) {
    return size < OwnPages ? std::aligned_alloc(alignof(CMemBlock), RoundUp(size, alignof(CMemBlock)))
                           : TakePages(ToPages(size));
}

void ReturnToSystem(void* memory, std::size_t size) {
    if (size < OwnPages) {
        std::free(memory);
    } else {
        munmap(memory, ToPages(size));
    }
}

} // namespace

void CMemBlock::Release() const {
    if (m_references.fetch_sub(1, std::memory_order_acq_rel) == 1) {
        auto* const self = const_cast<CMemBlock*>(this);
        m_allocator->Free(self, m_size + sizeof(CMemBlock), m_allocated);
    }
}

CMemBlock* CMemAllocator::Allocate(std::size_t size, bool zero) {
    std::size_t granted = size + sizeof(CMemBlock);
    void* const memory = size < granted ? Alloc(granted, zero) : nullptr;
    return memory ? new (memory) CMemBlock(*this, size, granted) : nullptr;
}

CHistoryAllocator::~CHistoryAllocator() {
    Trim();
}

void CHistoryAllocator::Trim() {
    Recent recent;
    decltype(m_bySize) bySize;
    {
        const std::lock_guard lock(m_lock);
        recent.swap(m_recent);
        bySize.swap(m_bySize);
        m_cached = 0;
    }
    for (const auto& [size, entry] : bySize) {
        ReturnToSystem(entry->memory, size);
    }
}

std::size_t CHistoryAllocator::GetCached() const {
    const std::lock_guard lock(m_lock);
    return m_cached;
}

void* CHistoryAllocator::Take(Recent::iterator entry) {
    void* const memory = entry->memory;
    m_cached -= entry->bySize->first;
    m_bySize.erase(entry->bySize);
    m_recent.erase(entry);
    return memory;
}

void* CHistoryAllocator::Alloc(std::size_t& size, bool zero) {
    const std::size_t asked = size;
    void* memory = nullptr;
    {
        const std::lock_guard lock(m_lock);
        const auto fitting = m_bySize.lower_bound(asked);
        if (fitting != m_bySize.end() && fitting->first <= asked + asked / 2) {
            size = fitting->first;
            memory = Take(fitting->second);
        }
    }
    if (!memory) {
        memory = TakeFromSystem(asked);
    }
    if (memory) {
        m_outstanding += asked;
        if (zero) {
            std::memset(memory, 0, asked);
        }
    }
    return memory;
}

void CHistoryAllocator::Free(void* memory, std::size_t asked, std::size_t granted) {
    std::vector<std::pair<void*, std::size_t>> evicted; // returning large blocks takes long: after unlocking
    {
        const std::lock_guard lock(m_lock);
        while (m_cached + granted > m_limit && !m_recent.empty()) {
            const auto oldest = std::prev(m_recent.end());
            const std::size_t size = oldest->bySize->first;
            evicted.emplace_back(Take(oldest), size);
        }
        if (m_cached + granted <= m_limit) {
            m_recent.push_front({memory, {}});
            m_recent.front().bySize = m_bySize.emplace(granted, m_recent.begin());
            m_cached += granted;
        } else {
            evicted.emplace_back(memory, granted);
        }
    }
    for (const auto& [block, size] : evicted) {
        ReturnToSystem(block, size);
    }
    m_outstanding -= asked;
}

CHistoryAllocator* GetMemAllocator() { // never destroyed: frames die late
    // Playing takes and gives back frames in bursts: this holds sixteen of 1920 x 1080.
    static auto* const allocator = new CHistoryAllocator(128 << 20);
    return allocator;
}

} // namespace OrvanAV
