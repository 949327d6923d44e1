#pragma once

// Small media files, made when a test first needs them.

#include "platform/base/String.h"

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>
#include <string_view>

// Runs ffmpeg with these arguments and the file's name behind them; again only when the arguments have changed. Without
// any, the file is there already. It lies in the test's own folder.
inline CString MakeMedia(const std::string& name, const std::string& arguments) {
    const std::filesystem::path file = std::filesystem::current_path() / name;
    const std::filesystem::path recipe = std::filesystem::current_path() / "recipes" / name;
    const auto isFromOtherArguments = [&] {
        std::ifstream kept(recipe);
        return kept && std::string(std::istreambuf_iterator(kept), {}) != arguments;
    };
    if (arguments.empty()) {
        return CString::FromUtf8(file.string());
    }
    if (!std::filesystem::exists(file) || isFromOtherArguments()) {
        const std::string beside = "new-" + name;
        EXPECT_EQ(std::system(("ffmpeg -nostdin -v error -y " + arguments + " " + beside).c_str()), 0) << name;
        std::filesystem::rename(beside, file);
    }
    std::filesystem::create_directories(recipe.parent_path());
    std::ofstream(recipe) << arguments;
    return CString::FromUtf8(file.string());
}

// Marks the pictures of an MP4 as a telephone does that was held upright: their right side is the upper one. Versions
// of ffmpeg differ in how they are told to.
inline void MarkAsUpright(const CString& film) {
    std::fstream file(film.ToUtf8(), std::ios::in | std::ios::out | std::ios::binary);
    const std::string bytes(std::istreambuf_iterator<char>(file), {});
    const std::size_t track = bytes.find("tkhd");
    ASSERT_NE(track, std::string::npos);
    constexpr std::string_view QuarterTurn("\0\0\0\0\xFF\xFF\0\0\0\0\0\0\0\1\0\0\0\0\0\0", 20);
    file.seekp(static_cast<std::streamoff>(track) + 44);
    file << QuarterTurn;
}

// Pictures that show their number: eight bars, the left one for the lowest bit, white for 1.
inline std::string NumberedPictures(int count, const std::string& rate) {
    const std::string name = "numbered-" + std::to_string(count) + ".yuv";
    if (!std::filesystem::exists(name)) {
        std::ofstream file(name, std::ios::binary);
        for (int number = 0; number < count; ++number) {
            std::string row;
            for (int bit = 0; bit < 8; ++bit) {
                row.append(32, number >> bit & 1 ? '\xEB' : '\x10');
            }
            for (int y = 0; y < 64; ++y) {
                file << row;
            }
            file << std::string(256 * 64 / 2, '\x80');
        }
    }
    return "-f rawvideo -pix_fmt yuv420p -s 256x64 -r " + rate + " -i " + name + " ";
}
