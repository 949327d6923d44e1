#pragma once

// A CD with two songs, of three seconds and one, and something for computers behind them.

#include <cstdint>
#include <filesystem>
#include <fstream>
#include <vector>

// The sample of a song is its number, in both channels.
inline std::vector<std::int16_t> MakeSong(int seconds) {
    std::vector<std::int16_t> samples(static_cast<std::size_t>(seconds) * 44'100 * 2);
    for (std::size_t i = 0; i < samples.size(); ++i) {
        samples[i] = static_cast<std::int16_t>(i / 2);
    }
    return samples;
}

inline std::filesystem::path MakeDiscImage(const std::filesystem::path& folder) {
    std::ofstream sound(folder / "songs.bin", std::ios::binary);
    for (const int seconds : {3, 1, 1}) {
        const std::vector<std::int16_t> song = MakeSong(seconds);
        sound.write(reinterpret_cast<const char*>(song.data()), static_cast<std::streamsize>(song.size() * 2));
    }
    std::ofstream(folder / "songs.cue") << "TITLE \"Songs\"\n"
                                           "FILE \"songs.bin\" BINARY\n"
                                           "  TRACK 01 AUDIO\n    TITLE \"First/Song\"\n    PERFORMER \"Somebody\"\n"
                                           "    INDEX 01 00:00:00\n"
                                           "  TRACK 02 AUDIO\n    INDEX 01 00:03:00\n"
                                           "  TRACK 03 MODE1/2352\n    INDEX 01 00:04:00\n";
    return folder / "songs.cue";
}
