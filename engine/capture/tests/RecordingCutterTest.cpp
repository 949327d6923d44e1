#include "engine/capture/RecordingCutter.h"

#include "platform/base/File.h"

#include <cstring>
#include <gtest/gtest.h>

namespace OrvanAV {
namespace {

constexpr REFERENCE_TIME Second = 10'000'000, Frame = Second / 25, Buffer = Second / 100;
constexpr int Rate = 48'000;

// Devices whose pictures and samples carry their numbers since time 0.
class RecordingCutterTest : public testing::Test {
protected:
    void AddPictures(int from, int to, std::optional<int> colour = {}) {
        for (int i = from; i < to; ++i) {
            const std::vector<BYTE> plane(64 * 64, static_cast<BYTE>(colour.value_or(i)));
            const YuvPlanes planes{{plane.data(), plane.data(), plane.data()}, {64, 32, 32}, {64, 64}};
            m_cutter.Add(RecordingCutter::Pictures,
                         {.picture = DecodedPicture::FromYuv(planes), .start = i * Frame, .stop = (i + 1) * Frame},
                         {.majortype = CMediaType::Video});
        }
    }
    void AddSound(int from, int to) { // in hundredths of a second
        for (int i = from; i < to; ++i) {
            std::vector<std::int32_t> samples(Rate / 100); // both channels as one number
            for (std::size_t s = 0; s < samples.size(); ++s) {
                samples[s] = i * Rate / 100 + static_cast<int>(s);
            }
            CMediaSample sample{.start = i * Buffer, .stop = (i + 1) * Buffer};
            sample.bytes.resize(samples.size() * 4);
            std::memcpy(sample.bytes.data(), samples.data(), sample.bytes.size());
            m_cutter.Add(RecordingCutter::Sound, sample,
                         {.majortype = CMediaType::Audio, .sampleRate = Rate, .channelCount = 2});
        }
    }

    // Up to the end marker.
    static std::vector<CMediaSample> TakeAll(CWarehouse& warehouse) {
        std::vector<CMediaSample> samples;
        CContextPtr<CMediaFrame> taken;
        while (warehouse.TakeFrame(taken, nullptr) && taken) {
            warehouse.ReturnFrame(taken);
            samples.push_back(dynamic_cast<const CDXMediaFrame&>(*taken.Get()).GetSample());
        }
        EXPECT_FALSE(warehouse.HasStock());
        return samples;
    }
    static std::vector<int> TakePictures(const RecordingCutter::Warehouses& file) {
        std::vector<int> numbers;
        for (const CMediaSample& sample : TakeAll(*file[RecordingCutter::Pictures])) {
            EXPECT_EQ(sample.start, static_cast<REFERENCE_TIME>(numbers.size()) * Frame);
            BYTE pixel[4]{};
            sample.picture->Write(pixel, 4, 4, {1, 1});
            numbers.push_back(pixel[1]);
        }
        return numbers;
    }
    static std::vector<std::int32_t> TakeSound(const RecordingCutter::Warehouses& file) {
        std::vector<std::int32_t> numbers;
        for (const CMediaSample& sample : TakeAll(*file[RecordingCutter::Sound])) {
            const std::size_t before = numbers.size();
            numbers.resize(before + sample.bytes.size() / 4);
            std::memcpy(&numbers[before], sample.bytes.data(), sample.bytes.size());
        }
        return numbers;
    }

    RecordingCutter m_cutter{true, true};
};

TEST_F(RecordingCutterTest, CutsPicturesAndSoundAtTheSameMoment) {
    const RecordingCutter::Warehouses file = m_cutter.OpenFile(u"", 0);
    AddPictures(0, 10);
    AddSound(0, 42);
    m_cutter.Begin(10 * Frame + 1); // in the middle of a picture
    AddSound(42, 80);
    AddPictures(10, 12);
    m_cutter.End(20 * Frame);
    AddPictures(12, 30);
    AddSound(80, 120);
    m_cutter.WaitForEnd();
    const std::vector<std::int32_t> sound = TakeSound(file);
    ASSERT_EQ(sound.size(), std::size_t{9 * Rate / 25});
    EXPECT_EQ(sound.front(), 11 * Rate / 25);
    EXPECT_EQ(sound.back(), 20 * Rate / 25 - 1);
    EXPECT_EQ(TakePictures(file).size(), 9u);
    EXPECT_FALSE(m_cutter.HasNextFile());
}

TEST_F(RecordingCutterTest, GoesOnInAnotherFileWithoutALoss) {
    CFile written;
    written.Open(u"full.avi", CFile::modeCreate | CFile::modeWrite);
    written.SetLength(100 << 20);
    written.Close();
    const RecordingCutter::Warehouses first = m_cutter.OpenFile(u"full.avi", 150 << 20);
    m_cutter.Begin(0);
    for (int i = 0; i < 50; ++i) {
        AddPictures(i, i + 1);
        AddSound(i * 4, i * 4 + 4);
    }
    ASSERT_TRUE(m_cutter.HasNextFile());
    const RecordingCutter::Warehouses second = m_cutter.OpenFile(u"", 0);
    m_cutter.End(60 * Frame);
    AddPictures(50, 61);
    AddSound(200, 241);
    m_cutter.WaitForEnd();
    const std::size_t pictures = TakePictures(first).size(), samples = TakeSound(first).size();
    EXPECT_EQ(samples, pictures * Rate / 25);
    EXPECT_EQ(pictures + TakePictures(second).size(), 60u);
    const std::vector<std::int32_t> sound = TakeSound(second);
    EXPECT_EQ(sound.front(), static_cast<int>(samples));
    EXPECT_EQ(samples + sound.size(), std::size_t{60 * Rate / 25});
}

// The sound of a picture often comes before it.
TEST_F(RecordingCutterTest, BeginsAFileWithEachShot) {
    m_cutter.SetSplitByShot(true);
    const RecordingCutter::Warehouses first = m_cutter.OpenFile(u"", 0);
    m_cutter.Begin(0);
    for (int i = 0; i < 62; ++i) {
        if (i == 60) {
            m_cutter.End(60 * Frame);
        }
        AddSound(i * 4, i * 4 + 4);
        const bool isDark = i < 30 || (i >= 33 && i < 50); // from 33 on, it is too early for another file
        AddPictures(i, i + 1, isDark ? 0 : 200);
    }
    const RecordingCutter::Warehouses second = m_cutter.OpenFile(u"", 0), third = m_cutter.OpenFile(u"", 0);
    EXPECT_FALSE(m_cutter.HasNextFile());
    m_cutter.WaitForEnd();
    int begin = 0;
    for (const auto& [file, end] : {std::pair(&first, 30), {&second, 50}, {&third, 60}}) {
        EXPECT_EQ(TakePictures(*file).size(), std::size_t(end - begin));
        const std::vector<std::int32_t> sound = TakeSound(*file);
        ASSERT_EQ(sound.size(), std::size_t((end - begin) * Rate / 25));
        EXPECT_EQ(sound.front(), begin * Rate / 25);
        begin = end;
    }
}

TEST_F(RecordingCutterTest, FewFilesWaitForASlowDisk) {
    m_cutter.SetSplitByShot(true);
    const auto record = [&](int from, int to) {
        std::vector<std::size_t> pictures;
        RecordingCutter::Warehouses file = m_cutter.OpenFile(u"", 0);
        m_cutter.Begin(from * Frame);
        for (int i = from; i <= to; ++i) {
            if (i == to) {
                m_cutter.End(to * Frame);
            }
            AddSound(i * 4, i * 4 + 4);
            AddPictures(i, i + 1, i / 15 % 2 * 200);
        }
        m_cutter.WaitForEnd();
        pictures.push_back(TakePictures(file).size());
        while (from == 0 && m_cutter.HasNextFile()) {
            pictures.push_back(TakePictures(m_cutter.OpenFile(u"", 0)).size());
        }
        return pictures;
    };
    EXPECT_EQ(record(0, 100), (std::vector<std::size_t>{15, 15, 15, 55}));
    record(105, 165); // the disk is full: nobody opens the others
    m_cutter.DropNextFiles();
    EXPECT_EQ(record(170, 180), std::vector<std::size_t>{10}) << "nothing is left of the last recording";
    EXPECT_FALSE(m_cutter.HasNextFile());
}

TEST_F(RecordingCutterTest, KeepsTimeWhenADeviceFailsToDeliver) {
    const RecordingCutter::Warehouses file = m_cutter.OpenFile(u"", 0);
    m_cutter.Begin(0);
    AddPictures(0, 120); // nobody takes them: there is room for 100
    AddSound(1, 10);     // it begins late
    AddSound(20, 30);    // with a hole
    m_cutter.End(120 * Frame);
    m_cutter.WaitForEnd();
    EXPECT_EQ(m_cutter.GetLostCount(), 20);
    EXPECT_EQ(TakePictures(file).size(), 120u);
    const std::vector<std::int32_t> sound = TakeSound(file);
    ASSERT_EQ(sound.size(), std::size_t{30 * Rate / 100});
    for (const int hundredth : {0, 15}) {
        EXPECT_EQ(sound[std::size_t(hundredth * Rate / 100)], 0);
    }
    for (const int hundredth : {1, 9, 20, 29}) {
        EXPECT_EQ(sound[std::size_t(hundredth * Rate / 100)], hundredth * Rate / 100);
    }
}

} // namespace
} // namespace OrvanAV
