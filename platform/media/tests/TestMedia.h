#pragma once

// Small media files, made when a test first needs them.

#include "platform/base/String.h"

#include <cstdlib>
#include <filesystem>
#include <gtest/gtest.h>

// Runs ffmpeg with these arguments and the file's name behind them, once. The file lies in the test's own folder.
inline CString MakeMedia(const std::string& name, const std::string& arguments) {
    const std::filesystem::path file = std::filesystem::current_path() / name;
    if (!std::filesystem::exists(file)) {
        const std::string beside = "new-" + name;
        EXPECT_EQ(std::system(("ffmpeg -nostdin -v error -y " + arguments + " " + beside).c_str()), 0) << name;
        std::filesystem::rename(beside, file);
    }
    return CString::FromUtf8(file.string());
}

// Pictures that show their number: eight bars, the left one for the lowest bit, white for 1.
inline std::string NumberedPictures(int count, const std::string& rate) {
    return "-f lavfi -i \"color=black:s=256x64:r=" + rate +
           ",format=yuv420p,geq=lum='if(mod(floor(N/pow(2,floor(X/32))),2),235,16)'" + ":cb=128:cr=128\" -frames:v " +
           std::to_string(count) + " ";
}
