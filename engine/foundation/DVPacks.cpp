#include "engine/foundation/DVPacks.h"

#include "engine/foundation/PictureUtilities.h"
#include "engine/foundation/StandardRenders.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <iterator>

namespace OrvanAV {
namespace {

// A frame is a row of sequences, and every second one has its packs at other places.
constexpr int SequenceSize = 12'000;

struct PackPlace {
    BYTE name; // the byte in front of the pack
    int even, odd;
};
constexpr PackPlace VideoSourcePlace{0x60, 448, 243}, VideoControlPlace{0x61, 453, 248};
constexpr PackPlace RecordingTimePlace{0x63, 463, 258};
constexpr PackPlace AudioSourcePlace{0x50, 4323, 483}, AudioControlPlace{0x51, 5603, 1763};

constexpr int OffsetOf(const PackPlace& place, int sequence) {
    return sequence * SequenceSize + (sequence % 2 == 0 ? place.even : place.odd);
}
DVPack ReadPack(const BYTE* frame, const PackPlace& place, int sequence = 0) {
    DVPack pack;
    std::memcpy(&pack, frame + OffsetOf(place, sequence) + 1, sizeof pack);
    return pack;
}
void WritePack(BYTE* frame, const PackPlace& place, int sequence, const DVPack& pack) {
    BYTE* const at = frame + OffsetOf(place, sequence);
    *at = place.name;
    std::memcpy(at + 1, &pack, sizeof pack);
}
// The head of each sequence says at these places whether its sound and its pictures count. 0: they do.
constexpr int SoundFlagPlace = 5, PictureFlagPlace = 6;
void MakeCount(BYTE* frame, int sequence, int flagPlace) {
    frame[sequence * SequenceSize + flagPlace] &= 0x7F;
}

constexpr int CountSequences(bool lines625) {
    return lines625 ? 12 : 10;
}

// Rates of sound, by their number in the packs.
struct SoundRate {
    int samplesPerSecond;
    double perFrame525, perFrame625;
    int least525, least625; // samples in a frame: what is written is how many there are more
};
constexpr SoundRate SoundRates[] = {
    {48'000, 1601.6, 1920, 1580, 1896}, {44'100, 1471.47, 1764, 1452, 1742}, {32'000, 1067.73, 1280, 1053, 1264}};

const SoundRate* GetSoundRate(const DVPack& audioSource) {
    const int number = audioSource[3] >> 3 & 7;
    return number < std::ssize(SoundRates) ? &SoundRates[number] : nullptr;
}
int FindSoundRate(int samplesPerSecond) { // the count of rates for one that DV does not have
    const auto* const found = std::ranges::find(SoundRates, samplesPerSecond, &SoundRate::samplesPerSecond);
    return static_cast<int>(found - SoundRates);
}

// Sound lies in nine blocks of each sequence.
constexpr int SoundBlocks = 9, SoundBlockSize = 72;
BYTE* GetSoundBlock(BYTE* frame, int sequence, int block) {
    constexpr int First = 488, Distance = 1'280;
    return frame + sequence * SequenceSize + First + block * Distance;
}

constexpr DVPack Nothing{0xFF, 0xFF, 0xFF, 0xFF};
constexpr DVPack AudioControl{0x3F, 0xCF, 0xA0, 0xFF};
constexpr BYTE NoSound = 0xF; // as the mode of a half's channels

} // namespace

// --- Reading ---------------------------------------------------------------------------------------------------------
bool DVHasVAUX(const BYTE* frame) {
    return frame[VideoSourcePlace.even] == VideoSourcePlace.name &&
           frame[VideoControlPlace.even] == VideoControlPlace.name;
}

// Two digits in each byte, after that of the frames.
std::optional<int> DVGetRecordingSecond(const BYTE* frame) {
    if (frame[RecordingTimePlace.even] != RecordingTimePlace.name) {
        return std::nullopt;
    }
    const DVPack time = ReadPack(frame, RecordingTimePlace);
    const auto read = [](BYTE digits, int tens) { return (digits & 15) + 10 * (digits >> 4 & tens); };
    return read(time[1], 7) + 60 * read(time[2], 7) + 3'600 * read(time[3], 3);
}

bool DVIs50Field(const DVPack& videoSource) {
    return videoSource[2] & 0x20;
}
bool DVIs50Field(const BYTE* frame) {
    return DVIs50Field(ReadPack(frame, VideoSourcePlace));
}
bool DVIs50Field(const DVINFO& info) {
    return DVIs50Field(info.videoSource);
}

double DVGetPixelAspectRatio(const DVPack& videoSource, const DVPack& videoControl) {
    const int display = videoControl[1] & 7, system = videoControl[2] & 3;
    const bool wide = (system == 0 && display == 2) || (system == 1 && display == 7);
    if (system == 1 && display == 6) { // 14:9
        return DVIs50Field(videoSource) ? 413.0 / 324 : 35.0 / 33;
    }
    return GetDVPixelAspectRatio(DVIs50Field(videoSource), wide);
}
double DVGetPixelAspectRatio(const BYTE* frame) {
    return DVGetPixelAspectRatio(ReadPack(frame, VideoSourcePlace), ReadPack(frame, VideoControlPlace));
}
double DVGetPixelAspectRatio(const DVINFO& info) {
    return DVGetPixelAspectRatio(info.videoSource, info.videoControl);
}

InterlaceType DVGetInterlace(const DVPack& videoControl) {
    return videoControl[2] & 0x10 ? Interlace_BottomFirst : Interlace_None;
}
InterlaceType DVGetInterlace(const BYTE* frame) {
    return DVGetInterlace(ReadPack(frame, VideoControlPlace));
}
bool DVGetFrameChange(const BYTE* frame) {
    return ReadPack(frame, VideoControlPlace)[2] & 0x20;
}

bool DVHasSound(const BYTE* frame, bool lines625) {
    for (int i = 0; i < CountSequences(lines625); ++i) {
        if (frame[OffsetOf(AudioSourcePlace, i)] == AudioSourcePlace.name &&
            GetSoundRate(ReadPack(frame, AudioSourcePlace, i))) {
            return true;
        }
    }
    return false;
}

bool DVGetAudioFormat(const DVPack& firstHalf, const DVPack& secondHalf, CPCMFormat& format, double& samplesPerFrame) {
    const SoundRate* const rate = GetSoundRate(firstHalf);
    const int first = firstHalf[1] & 0xF, second = secondHalf[1] & 0xF;
    const bool reserved = firstHalf[1] & 0x80, pair = firstHalf[1] & 0x10;
    const int channelsPerBlock = firstHalf[1] >> 5 & 3, quantisation = firstHalf[3] & 7;
    const bool stereo = channelsPerBlock == 0 ? !pair && first + second == 1
                                              : channelsPerBlock == 1 && pair && (first == 0 || second == 0);
    if (reserved || !rate || quantisation > 1 || !stereo) {
        return false;
    }
    format = CPCMFormat(rate->samplesPerSecond, 16, 2);
    samplesPerFrame = DVIs50Field(firstHalf) ? rate->perFrame625 : rate->perFrame525; // the same bit as for the picture
    return true;
}
bool DVGetAudioFormat(const BYTE* frame, CPCMFormat& format, double& samplesPerFrame) {
    const int secondHalf = CountSequences(DVIs50Field(frame)) / 2;
    return DVGetAudioFormat(ReadPack(frame, AudioSourcePlace), ReadPack(frame, AudioSourcePlace, secondHalf), format,
                            samplesPerFrame);
}
bool DVGetAudioFormat(const DVINFO& info, CPCMFormat& format) {
    double unused = 0;
    return DVGetAudioFormat(info.audioSource, info.audioSource2, format, unused);
}
double DVGetSamplesPerFrame(const DVINFO& info) {
    const SoundRate* const rate = GetSoundRate(info.audioSource);
    return !rate ? 0 : DVIs50Field(info) ? rate->perFrame625 : rate->perFrame525;
}

// --- Writing ---------------------------------------------------------------------------------------------------------
void DVWriteAAUX(BYTE* frame, bool lines625, const CPCMFormat& format, int samples) {
    const int rate = FindSoundRate(format.GetSampleRate()), channels = format.GetChannelCount();
    DVPack source = Nothing, control = Nothing;
    if (channels == 1 || channels == 2) {
        if (rate == std::ssize(SoundRates)) {
            return;
        }
        const int least = lines625 ? SoundRates[rate].least625 : SoundRates[rate].least525;
        source = {static_cast<BYTE>(0xC0 | ((samples - least) & 0x3F)), static_cast<BYTE>(channels == 1 ? 2 : 0),
                  static_cast<BYTE>(lines625 ? 0xE0 : 0xC0), static_cast<BYTE>(0xC0 | rate << 3)};
        control = AudioControl;
    }
    const int sequences = CountSequences(lines625);
    for (int i = 0; i < sequences; ++i) {
        if (i >= sequences / 2 && control == AudioControl) {
            source[1] = channels == 2 ? 1 : NoSound;
        }
        MakeCount(frame, i, SoundFlagPlace);
        WritePack(frame, AudioSourcePlace, i, source);
        WritePack(frame, AudioControlPlace, i, control);
    }
}

void DVCopyAAUX(BYTE* frame, bool lines625, const BYTE* from, int samples) {
    const SoundRate* const rate = GetSoundRate(ReadPack(from, AudioSourcePlace));
    const int least = !rate ? 0 : lines625 ? rate->least625 : rate->least525;
    for (int i = 0; i < CountSequences(lines625); ++i) {
        DVPack source = ReadPack(from, AudioSourcePlace, i);
        source[0] = static_cast<BYTE>((source[0] & 0xC0) | ((samples - least) & 0x3F));
        MakeCount(frame, i, SoundFlagPlace);
        WritePack(frame, AudioSourcePlace, i, source);
        WritePack(frame, AudioControlPlace, i, ReadPack(from, AudioControlPlace, i));
    }
}

// Neighbours lie far apart, so that a scratch on the tape takes single samples, which can be guessed from the others.
void DVWriteSound(BYTE* frame, bool lines625, std::span<const SHORT> pairs) {
    const int sequences = CountSequences(lines625) / 2; // of each channel
    const int places = sequences * SoundBlocks, samples = static_cast<int>(pairs.size() / 2);
    for (int i = 0; i < samples; ++i) {
        const int place = i % places;
        const int sequence = (place / 3 + 2 * (place % 3)) % sequences;
        const int block = 3 * (place % 3) + place / (places / 3);
        BYTE* at = GetSoundBlock(frame, sequence, block) + i / places * 2;
        for (int channel = 0; channel < 2; ++channel, at += sequences * SequenceSize) {
            const auto sample = static_cast<WORD>(pairs[static_cast<std::size_t>(2 * i + channel)]);
            at[0] = static_cast<BYTE>(sample >> 8);
            at[1] = static_cast<BYTE>(sample);
        }
    }
    DVWriteAAUX(frame, lines625, CPCMFormat(48'000, 16, 2), samples);
}

void DVMute(BYTE* frame, bool lines625) {
    for (int i = 0; i < CountSequences(lines625) * SoundBlocks; ++i) {
        std::fill_n(GetSoundBlock(frame, i / SoundBlocks, i % SoundBlocks), SoundBlockSize, BYTE{0});
    }
}

void DVSetVAUX(DVPack& videoSource, DVPack& videoControl, bool lines625, bool wide) {
    videoSource[2] = lines625 ? 0x20 : 0;
    videoControl[0] &= 0x33;
    videoControl[1] = static_cast<BYTE>((videoControl[1] & 0xC8) | (wide ? 7 : 0));
    videoControl[2] = lines625 ? 0xFD : 0xBD;
}
void DVWriteVAUX(BYTE* frame, bool lines625, bool wide) {
    for (int i = 0; i < CountSequences(lines625); ++i) {
        MakeCount(frame, i, PictureFlagPlace);
        DVPack source = ReadPack(frame, VideoSourcePlace, i), control = ReadPack(frame, VideoControlPlace, i);
        DVSetVAUX(source, control, lines625, wide);
        WritePack(frame, VideoSourcePlace, i, source);
        WritePack(frame, VideoControlPlace, i, control);
    }
}

void DVMakeDVInfo(DVINFO& info, const CPCMFormat& audio, const CVideoStreamInfo& video) {
    const auto equal = [](double a, double b) { return std::fabs(a - b) <= 0.000001; };
    const bool lines625 = equal(video.GetFrameRate(), 25);
    const auto* const wide =
        GetStandardVideoRender(lines625 ? VideoStandard_PAL : VideoStandard_NTSC, OutputMedia_DVWide);
    const BYTE system = lines625 ? 0xE0 : 0xC0;
    const int rate = FindSoundRate(audio.GetSampleRate());
    const int rateNumber = rate < std::ssize(SoundRates) ? rate : 7;

    info = {Nothing, AudioControl, Nothing, Nothing, Nothing, {0x3F, 0xC8, 0xFC, 0xFF}, {}};
    info.videoSource[2] = system;
    if (equal(video.GetDIBFormat().GetPixelAspectRatio(), wide->pixelAspect)) {
        info.videoControl[1] |= 2;
    }
    info.audioSource = {0xFF, 0x1F, system, static_cast<BYTE>(0xC0 | rateNumber << 3)};
    if (audio.GetChannelCount() == 1) {
        info.audioSource[1] = 0x12;
    } else if (audio.GetChannelCount() == 2) {
        info.audioSource[1] = 0;
        info.audioSource2 = info.audioSource;
        info.audioSource2[1] = 1;
        info.audioControl2 = info.audioControl;
    }
}

} // namespace OrvanAV
