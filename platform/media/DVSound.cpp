#include "platform/media/DVSound.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace {

// A frame is 10 or 12 sequences of 150 blocks. From block 6 on, every sixteenth is sound: of the left channel in the
// first half of the frame, of the right one in the second.
constexpr std::size_t BlockSize = 80, SequenceSize = 150 * BlockSize, SoundBlocks = 9, SamplesInBlock = 36;

constexpr std::size_t BlockAt(std::size_t sequence, std::size_t block) {
    return sequence * SequenceSize + (6 + 16 * block) * BlockSize;
}

// Neighbours lie far apart on the tape, so that a scratch leaves every second one.
std::vector<std::array<std::size_t, SoundBlocks>> GetFirstSamples(std::size_t sequences) {
    std::vector<std::array<std::size_t, SoundBlocks>> first(sequences);
    for (std::size_t n = 0; n < SoundBlocks * sequences; ++n) {
        first[(n / 3 + 2 * (n % 3)) % sequences][3 * (n % 3) + n / (3 * sequences)] = n;
    }
    return first;
}

} // namespace

void MarkLostSamples(std::span<const BYTE> frame, std::span<BYTE> sound) {
    const std::size_t half = frame.size() / SequenceSize / 2;
    const bool has16Bits = frame.size() >= 10 * SequenceSize && (frame[BlockAt(0, 3) + 7] & 7) == 0;
    if (!has16Bits) {
        return;
    }
    const auto first = GetFirstSamples(half);
    for (std::size_t sequence = 0; sequence < 2 * half; ++sequence) {
        for (std::size_t block = 0; block < SoundBlocks; ++block) {
            const BYTE* const data = &frame[BlockAt(sequence, block) + 8];
            for (std::size_t k = 0; k < SamplesInBlock; ++k) {
                const std::size_t sample = first[sequence % half][block] + SoundBlocks * half * k;
                const std::size_t place = 4 * sample + 2 * (sequence / half);
                if (data[2 * k] == 0x80 && data[2 * k + 1] == 0 && place + 1 < sound.size()) {
                    sound[place + 1] = 0x80;
                }
            }
        }
    }
}

bool LostSamples::EndWith(std::span<const std::int16_t> samples, int channels) {
    return std::find(samples.end() - std::min<std::ptrdiff_t>(channels, std::ssize(samples)), samples.end(),
                     lostSample) != samples.end();
}

void LostSamples::Conceal(std::span<std::int16_t> samples, int channels, std::span<const std::int16_t> after) {
    const std::int64_t count = std::ssize(samples) / channels, countAfter = std::ssize(after) / channels;
    for (int channel = 0; channel < channels; ++channel) {
        const auto at = [&](std::int64_t i) -> std::int16_t& {
            return samples[static_cast<std::size_t>(i * channels + channel)];
        };
        Good last = m_last[static_cast<std::size_t>(channel)];
        for (std::int64_t i = 0; i < count; ++i) {
            if (at(i) != lostSample) {
                last = {at(i), i};
                continue;
            }
            Good next{0, i};
            while (next.place < count && at(next.place) == lostSample) {
                ++next.place;
            }
            if (next.place < count) {
                next.value = at(next.place);
            } else {
                std::int64_t further = 0;
                const auto there = [&] { return after[static_cast<std::size_t>(further * channels + channel)]; };
                while (further < countAfter && there() == lostSample) {
                    ++further;
                }
                next = further < countAfter ? Good{there(), count + further} : Good{0, count};
            }
            for (; i < std::min(next.place, count); ++i) {
                const double part = static_cast<double>(i - last.place) / static_cast<double>(next.place - last.place);
                at(i) = static_cast<std::int16_t>(std::floor((1 - part) * last.value + part * next.value + 0.5));
            }
            --i;
        }
        const bool isAllLost = last.place < 0; // a line across it would buzz
        m_last[static_cast<std::size_t>(channel)] = isAllLost ? Good() : Good{last.value, last.place - count};
    }
}
