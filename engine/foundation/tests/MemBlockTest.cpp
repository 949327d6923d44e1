#include "engine/foundation/MemBlock.h"

#include <algorithm>
#include <gtest/gtest.h>

using namespace OrvanAV;

namespace {

constexpr std::size_t Header = sizeof(CMemBlock);

void* MakeAndFree(CHistoryAllocator& allocator, std::size_t whole, bool zero = false) {
    CMemBlock* const block = allocator.Allocate(whole - Header, zero);
    block->AddRef();
    EXPECT_EQ(reinterpret_cast<std::uintptr_t>(block->GetData()) % 64, 0u);
    EXPECT_TRUE(!zero || std::all_of(block->GetData(), block->GetData() + block->GetSize(),
                                     [](std::byte b) { return b == std::byte{0}; }));
    std::fill_n(block->GetData(), block->GetSize(), std::byte{0xAB});
    block->Release();
    return block;
}

TEST(HistoryAllocator, GivesABlockAgainToRequestsOfNearlyItsSize) {
    CHistoryAllocator allocator(10'000);
    void* const first = MakeAndFree(allocator, 1'000);
    EXPECT_EQ(MakeAndFree(allocator, 700, true), first);
    EXPECT_EQ(allocator.GetCached(), 1'000u);
    MakeAndFree(allocator, 600); // a third of the old block would be wasted
    EXPECT_EQ(allocator.GetCached(), 1'600u);
    EXPECT_EQ(allocator.GetOutstanding(), 0u);
}

TEST(HistoryAllocator, GivesBackWhatItKeepsWhenTold) {
    CHistoryAllocator allocator(10'000'000);
    for (const std::size_t size : {1'000, 3'000'000}) { // from the heap, and in pages of its own
        MakeAndFree(allocator, size);
    }
    allocator.Trim();
    EXPECT_EQ(allocator.GetCached(), 0u);
    MakeAndFree(allocator, 1'000);
    EXPECT_EQ(allocator.GetCached(), 1'000u);
}

TEST(HistoryAllocator, KeepsItsLimit) {
    CHistoryAllocator allocator(3'000);
    for (const std::size_t size : {1'000, 2'000, 300}) {
        MakeAndFree(allocator, size);
    }
    EXPECT_EQ(allocator.GetCached(), 2'300u); // the first had to go
    MakeAndFree(allocator, 4'000);
    EXPECT_EQ(allocator.GetCached(), 0u);
}

} // namespace
