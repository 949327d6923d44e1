// What films keep of this folder, and hashes are made of: these bytes never change.

#include "platform/base/Archive.h"
#include "platform/base/File.h"
#include "platform/geometry/QuickShape.h"

#include <gtest/gtest.h>

#include <functional>

namespace {

template<class T>
std::string Stored(const std::vector<T>& values) {
    return {reinterpret_cast<const char*>(values.data()), values.size() * sizeof(T)};
}

std::string Store(const std::function<void(CArchive&)>& write) {
    CSharedFile file;
    CArchive archive(&file, CArchive::store);
    write(archive);
    archive.Close();
    std::string bytes(file.GetLength(), 0);
    file.SeekToBegin();
    file.Read(bytes.data(), static_cast<UINT>(bytes.size()));
    return bytes;
}

void Load(const std::string& bytes, const std::function<void(CArchive&)>& read) {
    CSharedFile file;
    file.Write(bytes.data(), static_cast<UINT>(bytes.size()));
    file.SeekToBegin();
    CArchive archive(&file, CArchive::load);
    read(archive);
}

// Each value is stored as these numbers, and is the same when it was read from them.
template<class T>
void ExpectRecord(T value, const std::vector<double>& numbers) {
    EXPECT_EQ(Store([&](CArchive& archive) { value.Serialize(archive); }), Stored(numbers));
    T again;
    Load(Stored(numbers), [&](CArchive& archive) { again.Serialize(archive); });
    EXPECT_EQ(Store([&](CArchive& archive) { again.Serialize(archive); }), Stored(numbers));
}

TEST(Records, AreTheirNumbers) {
    ExpectRecord(O2DDblPoint(-0.0, 2), {0.0, 2});
    ExpectRecord(O2DDblRect(1, 2, 3, 4), {1, 3, 2, 4});
    ExpectRecord(O2DLtTranslate(1, 2), {1, 2});
    ExpectRecord(O2DLtScale(1, 2), {1, 2});
    ExpectRecord(O2DLtRotate(20, OCAngle::Radians), {20});
    ExpectRecord(O2DLtGeneral(1, 2, 3, 4, 5, 6), {1, 2, 3, 4, 5, 6});
    ExpectRecord(O2DLtPlanar(Kernel::CMatrix{1, 2, 3, 4, 5, 6, 7, 8, 9}), {1, 2, 3, 4, 5, 6, 7, 8, 9});
}

TEST(Records, ShapesKeepTheirHandles) {
    O2DQuickShape star(15);
    O2DQuickShapeParam points = star.GetParameter(0);
    points.SetValue(7);
    star.SetParameter(0, points);
    EXPECT_EQ(Store([&](CArchive& archive) { star.Serialize(archive); }), Stored<std::int32_t>({15, 2, 7, 382}));

    O2DQuickShape* read = nullptr;
    Load(Store([&](CArchive& archive) { archive.WriteObject(&star); }), [&](CArchive& archive) { archive >> read; });
    ASSERT_NE(read, nullptr);
    EXPECT_EQ(read->GetType(), 15);
    EXPECT_EQ(read->GetParameter(0), points);
    delete read;

    // Handles out of their limits, and more than this version knows.
    Load(Stored<std::int32_t>({15, 3, -9, 200, 1, 1234}), [&](CArchive& archive) {
        star.Serialize(archive);
        std::int32_t next = 0;
        archive >> next;
        EXPECT_EQ(next, 1234);
    });
    EXPECT_EQ(star.GetParameter(0).GetValue(), 3);
    for (const std::vector<std::int32_t>& damaged : {std::vector{34, 0}, {-1, 0}, {15, -1}, {15, 1 << 30, 1}}) {
        try {
            Load(Stored(damaged), [&](CArchive& archive) { star.Serialize(archive); });
            ADD_FAILURE() << damaged[0];
        } catch (CArchiveException* exception) {
            exception->Delete();
        }
    }
}

} // namespace
