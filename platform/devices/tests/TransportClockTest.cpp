#include "platform/devices/TransportClock.h"

#include <algorithm>
#include <gtest/gtest.h>

namespace {

using Packet = std::vector<BYTE>;

std::int64_t ReadClock(const Packet& packet) {
    const std::int64_t coarse =
        std::int64_t{packet[6]} << 25 | packet[7] << 17 | packet[8] << 9 | packet[9] << 1 | packet[10] >> 7;
    return coarse * 300 + ((packet[10] & 1) << 8 | packet[11]);
}

// Nothing, two recordings with clocks of their own, and nothing.
std::vector<Packet> MakeFilm(int empty, int each, int betweenClocks, std::int64_t clockStep) {
    std::vector<Packet> film;
    for (int i = 0; i < 2 * empty + 2 * each; ++i) {
        Packet packet(188, 0xAA);
        const bool isEmpty = i < empty || i >= empty + 2 * each;
        const int place = (i - empty) % each;
        std::ranges::copy(isEmpty ? std::array<BYTE, 4>{0x47, 0x1F, 0xFF, 0x10} : std::array<BYTE, 4>{0x47, 1, 0, 0x30},
                          packet.begin());
        packet[4] = isEmpty || place % betweenClocks ? 0 : 7;
        if (packet[4]) {
            const std::int64_t time = (i < empty + each ? 90'000 * 1'000 : 0) + place / betweenClocks * clockStep;
            packet[5] = 0x10;
            for (int byte = 0; byte < 4; ++byte) {
                packet[static_cast<std::size_t>(6 + byte)] = static_cast<BYTE>(time >> (25 - 8 * byte));
            }
            packet[10] = static_cast<BYTE>((time & 1) << 7);
            packet[11] = 0;
        }
        film.push_back(std::move(packet));
    }
    return film;
}

TEST(TransportClock, RunsEvenlyWhateverTheFilmSays) {
    constexpr int Empty = 16'000, Each = 32'000, BetweenClocks = 640; // at 16,000 packets a second
    const std::vector<Packet> film = MakeFilm(Empty, Each, BetweenClocks, 90'000 / 25);
    std::size_t next = 0;
    const auto feed = [&](std::span<BYTE> packet) {
        if (next == film.size()) {
            return false;
        }
        std::ranges::copy(film[next++], packet.begin());
        return true;
    };
    TransportClock clock;
    std::vector<Packet> sent;
    std::vector<std::int64_t> times;
    for (Packet packet(188); clock.Next(packet, feed);) {
        if ((packet[1] & 0x1F) << 8 == (TransportClock::Pid & 0xFF00) && packet[2] == (TransportClock::Pid & 0xFF)) {
            times.push_back(ReadClock(packet));
        } else {
            if (sent.empty()) {
                EXPECT_EQ(times.size(), 1u); // what comes before the clock is not sent
            }
            sent.push_back(packet);
        }
    }
    EXPECT_EQ(sent, film);
    constexpr std::int64_t Second = 27'000'000;
    for (std::size_t i = 1; i < times.size(); ++i) {
        EXPECT_GT(times[i], times[i - 1]);
        EXPECT_LT(times[i], times[i - 1] + Second / 5);
    }
    EXPECT_NEAR(static_cast<double>(times.back() - times.front()) / Second, 6, 0.3);
}

} // namespace
