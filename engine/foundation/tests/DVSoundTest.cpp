#include "engine/foundation/DVPacks.h"

#include "platform/media/DVFrame.h"
#include "platform/media/SoundReader.h"

#include <fstream>
#include <gtest/gtest.h>

using namespace OrvanAV;

TEST(DVPacks, SoundIsReadAsItWasWritten) {
    for (const bool isPal : {true, false}) {
        const PictureFormat format = GetDVPictureFormat(isPal);
        const std::vector<BYTE> pixels(static_cast<std::size_t>(format.size.cx * format.size.cy * 4));
        const std::vector<BYTE> silent =
            EncodeDVFrame(*DecodedPicture::FromPixels(pixels.data(), format.size.cx * 4, 4, format.size, format));
        ASSERT_EQ(silent.size(), GetDVFrameSize(isPal));
        std::vector<SHORT> written;
        std::ofstream file("sound.dv", std::ios::binary);
        for (int i = 0; i < 25; ++i) {
            std::vector<SHORT> sound(static_cast<std::size_t>(isPal ? 1'920 : i % 5 == 0 ? 1'600 : 1'602) * 2);
            for (SHORT& sample : sound) {
                written.push_back(sample = static_cast<SHORT>(written.size() * 7 % 60'000 - 30'000));
            }
            std::vector<BYTE> frame = silent;
            DVWriteSound(frame.data(), isPal, sound);
            file.write(reinterpret_cast<const char*>(frame.data()), static_cast<std::streamsize>(frame.size()));
        }
        file.close();
        CString reason;
        const std::atomic<bool> goOn = false;
        const std::unique_ptr<SoundReader> reader = SoundReader::Open(u"sound.dv", 1, goOn, reason);
        ASSERT_TRUE(reader) << reason.ToUtf8();
        std::vector<SHORT> read(written.size());
        reader->Read(0, static_cast<int>(read.size() / 2), read.data());
        EXPECT_EQ(read, written) << isPal;
    }
}
