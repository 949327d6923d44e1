#include "engine/playback/Warehouse.h"

#include <gtest/gtest.h>

using namespace OrvanAV;

namespace {

class WarehouseTest : public testing::Test {
protected:
    WarehouseTest() {
        m_warehouse->SetCapacity(2);
        m_warehouse->Pause();
    }

    static bool IsSignalled(HANDLE event) { return WaitForSingleObject(event, 0) == WAIT_OBJECT_0; }
    static CTRange At(int start) { return {CTPos(start), CTPos(start + 1)}; }
    bool Take() { return m_warehouse->TakeFrame(m_taken, &m_range); }

    const Kernel::CPtr<CWarehouse> m_warehouse{new CWarehouse};
    const Kernel::CPtr<CVideoFrame> m_first{new CVideoFrame};
    const Kernel::CPtr<CVideoFrame> m_second{new CVideoFrame};
    CContextPtr<CMediaFrame> m_taken;
    CTRange m_range;
};

} // namespace

TEST_F(WarehouseTest, GivesFramesInOrderAndRoomWhenTheyReturn) {
    EXPECT_TRUE(m_warehouse->TryStoreFrame(m_first, At(0)));
    EXPECT_TRUE(m_warehouse->TryStoreFrame(nullptr, At(1)));
    EXPECT_FALSE(m_warehouse->TryStoreFrame(m_second, At(2)));
    EXPECT_FALSE(IsSignalled(m_warehouse->GetSpaceEvent()));
    ASSERT_TRUE(Take());
    EXPECT_EQ(m_taken, m_first.Get());
    EXPECT_EQ(m_range, At(0));
    EXPECT_FALSE(IsSignalled(m_warehouse->GetSpaceEvent()));
    m_warehouse->ReturnFrame(m_first);
    m_warehouse->ReturnFrame(m_first);
    EXPECT_TRUE(IsSignalled(m_warehouse->GetSpaceEvent()));
    ASSERT_TRUE(Take());
    EXPECT_EQ(m_taken, nullptr);
    EXPECT_FALSE(IsSignalled(m_warehouse->GetFrameEvent()));
    EXPECT_FALSE(Take());
}

TEST_F(WarehouseTest, LengthensTheLastEntryForTheSameFrame) {
    for (const auto& [limit, entries] : {std::pair{-1, 1}, std::pair{0, 4}, std::pair{2, 2}}) {
        m_warehouse->SetMergeLimit(limit);
        m_warehouse->SetCapacity(4);
        for (int i = 0; i < 4; ++i) {
            EXPECT_TRUE(m_warehouse->TryStoreFrame(m_first, At(i)));
        }
        EXPECT_EQ(m_warehouse->GetCount(), entries);
        m_warehouse->StartFlush();
        m_warehouse->EndFlush();
    }
}

TEST_F(WarehouseTest, FlushesAndStopsEmptyIt) {
    m_warehouse->TryStoreFrame(m_first, At(0));
    m_warehouse->TryStoreFrame(m_second, At(1));
    EXPECT_TRUE(Take());
    m_warehouse->StartFlush();
    EXPECT_FALSE(m_warehouse->TryStoreFrame(m_first, At(0)));
    EXPECT_FALSE(Take());
    m_warehouse->EndFlush();
    EXPECT_EQ(m_warehouse->GetCount(), 0);

    m_warehouse->TryStoreFrame(m_first, At(0));
    m_warehouse->ReturnFrame(m_first); // the one from before the flush
    EXPECT_TRUE(m_warehouse->HasStock());
    m_warehouse->Stop();
    EXPECT_EQ(m_warehouse->GetCount(), 0);
    EXPECT_FALSE(m_warehouse->TryStoreFrame(m_first, At(0)));
}

TEST_F(WarehouseTest, StoresAfterTheWaitEvenWithoutRoom) {
    m_warehouse->SetCapacity(1);
    EXPECT_TRUE(m_warehouse->StoreFrame(m_first, At(0), 0));
    EXPECT_TRUE(m_warehouse->StoreFrame(m_second, At(1), 1));
    EXPECT_EQ(m_warehouse->GetCount(), 2);
}
