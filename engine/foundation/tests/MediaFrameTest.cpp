#include "engine/foundation/MediaFrame.h"
#include "engine/foundation/BitmapAllocator.h"
#include "platform/base/File.h"
#include "platform/media/VideoReader.h"
#include "platform/media/tests/TestMedia.h"

#include <future>

using namespace OrvanAV;

namespace {

using BitmapPtr = Kernel::CPtr<CBitmap>;

BitmapPtr MakeBitmap(int width, int height, PixelFormat format, bool topDown = true) {
    BitmapPtr bitmap = new CBitmap;
    return bitmap->CreateEx(width, height, format, true, topDown) ? bitmap : nullptr;
}

TEST(Bitmap, LaysOutItsRows) {
    const BitmapPtr down = MakeBitmap(3, 2, PixelFormat::Bgr24), up = MakeBitmap(3, 2, PixelFormat::Bgr24, false);
    EXPECT_EQ(down->GetScanlinePadding(), 3);
    EXPECT_EQ(down->GetByteCount(), 24u);
    EXPECT_EQ(down->GetRowByteInc(), 12);
    EXPECT_EQ(up->GetRowByteInc(), -12);
    EXPECT_EQ(up->GetBits(CPoint(0, 0)), up->GetBits() + 12);

    EXPECT_EQ(MakeBitmap(720, 576, PixelFormat::Dv)->GetByteCount(), 144'000u);
    EXPECT_FALSE(MakeBitmap(720, 500, PixelFormat::Dv) || MakeBitmap(-1, 5, PixelFormat::Bgr24) ||
                 MakeBitmap(5, 5, PixelFormat{9}));
    CBitmap other;
    EXPECT_FALSE(other.Create(5, 5, 16));
    EXPECT_TRUE(other.Create(5, 5, 32) && other.HasAlphaChannel());
}

TEST(Bitmap, IsReadBackAndRefusesTooLittleData) {
    const BitmapPtr bitmap = MakeBitmap(5, 4, PixelFormat::Bgra32, false);
    bitmap->Clear(0x12345678, CRect(1, 1, 4, 3));
    CSharedFile file;
    CArchive writer(&file, CArchive::store);
    writer << bitmap;
    writer.Close();
    const auto load = [&file] {
        file.SeekToBegin();
        CArchive reader(&file, CArchive::load);
        BitmapPtr read;
        reader >> read;
        return read;
    };
    const BitmapPtr read = load();
    ASSERT_TRUE(read && read->Size() == CSize(5, 4) && read->IsBottomUp());
    EXPECT_TRUE(std::equal(read->GetBits(), read->GetBits() + 80, bitmap->GetBits()));

    file.Seek(-(4 + 16 + 4 * 5 + 4 + 80), CFile::end); // the width
    const std::int32_t wide = 50'000;
    file.Write(&wide, 4);
    EXPECT_THROW(load(), CArchiveException*);
}

TEST(Bitmap, MakesThePixelsOfAPictureOnceAndWhenAsked) {
    const CString path = MakeMedia("two-colours.avi", "-f lavfi -i color=red:s=64x48:r=5:d=1,drawbox=y=24:h=24:c=blue:"
                                                      "t=fill -c:v mpeg4 -q:v 1");
    const std::atomic<bool> stop = false;
    CString reason;
    const auto reader = VideoReader::Open(path, 0, stop, reason);
    ASSERT_TRUE(reader);
    std::shared_ptr<const DecodedPicture> picture;
    ASSERT_EQ(reader->Read(0, picture), MediaResult::Done);
    for (const PixelFormat format : {PixelFormat::Bgr24, PixelFormat::Bgr32}) {
        for (const bool topDown : {true, false}) {
            const BitmapPtr bitmap = MakeBitmap(64, 48, format, topDown);
            bitmap->SetPicture(picture);
            const BitmapPtr clone = bitmap->Clone();
            const CBitmap& shared = *clone;
            std::vector<std::future<const BYTE*>> readers;
            for (int i = 0; i < 4; ++i) {
                readers.push_back(std::async(std::launch::async, [&] { return shared.GetBits(CPoint(30, 10)); }));
            }
            for (auto& found : readers) {
                EXPECT_EQ(found.get(), shared.GetBits(CPoint(30, 10)));
            }
            EXPECT_GT(shared.GetBits(CPoint(30, 10))[2], 200); // red above
            EXPECT_GT(shared.GetBits(CPoint(30, 40))[0], 200); // blue below
            EXPECT_EQ(clone->GetPicture(), picture);
            clone->GetBits()[0] = 7;
            EXPECT_EQ(clone->GetPicture(), nullptr);
        }
    }
}

TEST(BitmapAllocator, MakesAllBitmapsOfOneKind) {
    CBitmapAllocator allocator;
    allocator.SetConstraints(720, CBitmapAllocator::Any, 1, PixelFormat::Bgr32);
    BitmapPtr bitmap;
    EXPECT_TRUE(allocator.CreateBitmapConstrained(bitmap, 640, 480, PixelFormat::Bgra32, true, 1));
    EXPECT_EQ(bitmap->Size(), CSize(720, 480));
    EXPECT_FALSE(allocator.CreateBitmapConstrained(bitmap, 800, 480, PixelFormat::Bgra32, true, 1));
    EXPECT_FALSE(allocator.CreateBitmapConstrained(bitmap, 640, 480, PixelFormat::Bgr24, true, 1));
    EXPECT_FALSE(allocator.CreateBitmapConstrained(bitmap, 640, 480, PixelFormat::Bgra32, true, 0));
    EXPECT_TRUE(allocator.CreateBitmap(bitmap, 800, 480, PixelFormat::Bgr24, true, 0));
}

TEST(AudioBuffer, FindsItsSamples) {
    CAudioBuffer buffer;
    ASSERT_TRUE(buffer.Create(100, 2, AudioSample_16i, AudioLayout_Interleaved, true));
    EXPECT_EQ(buffer.GetDataSize(), 400);
    EXPECT_EQ(buffer.GetData(1, 10) - buffer.GetInterleavedData(), 42);
    EXPECT_EQ(buffer.GetInterleavedByteCount(90), 40u);
    EXPECT_EQ(buffer.GetDataFloat(0, 0), nullptr);
    ASSERT_TRUE(buffer.Create(10, 1, AudioSample_8u, AudioLayout_Interleaved, true));
    EXPECT_EQ(*buffer.GetData(0, 9), 128); // silence
    EXPECT_FALSE(buffer.Create(10, 2, AudioSample_16i, AudioLayout_Separate, true));
    EXPECT_FALSE(buffer.IsData());
    ASSERT_TRUE(buffer.Create(10, 2, AudioSample_Float, AudioLayout_Separate, true));
    *buffer.GetDataFloat(1, 3) = 0.5f;
    const Kernel::CPtr<CAudioBuffer> clone = buffer.Clone();
    *buffer.GetDataFloat(1, 3) = 1;
    EXPECT_EQ(*clone->GetDataFloat(1, 3), 0.5f);
}

struct Number : CMediaFrame::Tag {
    std::unique_ptr<Tag> Clone() const override { return std::make_unique<Number>(*this); }
};

TEST(MediaFrame, IsSharedClonedAndMadeAfresh) {
    const Kernel::CPtr<CVideoFrame> frame = new CVideoFrame;
    frame->SetBitmap(MakeBitmap(40, 30, PixelFormat::Bgra32));
    frame->SetValidRect({0, 0, 40, 30});
    frame->AttachTag(std::make_unique<Number>());
    const CContextPtr<CVideoFrame> use = frame.Get();
    const Kernel::CPtr<CVideoFrame> shared = frame->Share(), clone = frame->Clone(),
                                    fresh = frame->Fresh({10, 10, 30, 20}, true);
    EXPECT_EQ(shared->GetBitmap(), frame->GetBitmap());
    EXPECT_NE(clone->GetBitmap(), frame->GetBitmap());
    EXPECT_EQ(fresh->GetBitmap()->Size(), CSize(20, 10));
    EXPECT_EQ(fresh->GetValidRect(), CRect(0, 0, 20, 10));
    EXPECT_TRUE(fresh->GetTagCount() == 1 && fresh->GetTag(0) != frame->GetTag(0));
    EXPECT_TRUE(frame->GetUseCount() == 1 && shared->GetUseCount() == 0);

    const Kernel::CPtr<CAudioFrame> sound = new CAudioFrame;
    sound->SetBuffer(new CAudioBuffer);
    sound->GetBuffer()->Create(100, 2, AudioSample_Float, AudioLayout_Separate, true);
    sound->SetValidRange({60, 100});
    const Kernel::CPtr<CAudioFrame> part = sound->Fresh();
    EXPECT_EQ(part->GetBuffer()->GetSampleCount(), 40u);
    EXPECT_EQ(part->GetValidRange(), CAudioFrame::Range(0, 40));
}

} // namespace
