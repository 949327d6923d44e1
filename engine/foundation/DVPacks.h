#pragma once

// What a compressed DV frame says of itself: its system, the shape of its pixels and its sound. These notes, "packs" of
// four bytes, stand at many places of the frame, and also in the record that goes with its format.
// A frame has 120,000 bytes, in the 625-line system 144,000. Whoever passes one has checked that.

#include "engine/foundation/StreamInfo.h"
#include "platform/media/MediaTypes.h"

#include <optional>
#include <span>

namespace OrvanAV {

constexpr std::size_t GetDVFrameSize(bool lines625) {
    return lines625 ? 144'000 : 120'000;
}

// --- Reading ---------------------------------------------------------------------------------------------------------
bool DVHasVAUX(const BYTE* frame); // is anything said of the picture?

bool DVIs50Field(const DVPack& videoSource); // 625 lines, 25 frames a second
bool DVIs50Field(const BYTE* frame);
bool DVIs50Field(const DVINFO& info);

double DVGetPixelAspectRatio(const DVPack& videoSource, const DVPack& videoControl);
double DVGetPixelAspectRatio(const BYTE* frame);
double DVGetPixelAspectRatio(const DVINFO& info);

InterlaceType DVGetInterlace(const DVPack& videoControl);
InterlaceType DVGetInterlace(const BYTE* frame);
bool DVGetFrameChange(const BYTE* frame);                   // is the picture another one than before?
std::optional<int> DVGetRecordingSecond(const BYTE* frame); // of the day on which it was taken; none: it is not noted

bool DVHasSound(const BYTE* frame, bool lines625); // of any kind

// False when there is no sound, or none in two channels of 16 bits. Each half of a frame says it for its own channels.
bool DVGetAudioFormat(const DVPack& firstHalf, const DVPack& secondHalf, CPCMFormat& format, double& samplesPerFrame);
bool DVGetAudioFormat(const BYTE* frame, CPCMFormat& format, double& samplesPerFrame);
bool DVGetAudioFormat(const DVINFO& info, CPCMFormat& format);
double DVGetSamplesPerFrame(const DVINFO& info); // 0 for a rate that DV does not have

// --- Writing ---------------------------------------------------------------------------------------------------------
// Nothing is written for a rate that DV does not have. The samples are those of this frame: their number varies.
void DVWriteAAUX(BYTE* frame, bool lines625, const CPCMFormat& format, int samples);
void DVCopyAAUX(BYTE* frame, bool lines625, const BYTE* from, int samples); // as in another frame, which has sound
// The first with the sound itself: pairs of samples, 48,000 a second.
void DVWriteSound(BYTE* frame, bool lines625, std::span<const SHORT> pairs);
void DVMute(BYTE* frame, bool lines625); // what it says of its sound stays
void DVWriteVAUX(BYTE* frame, bool lines625, bool wide);
void DVSetVAUX(DVPack& videoSource, DVPack& videoControl, bool lines625, bool wide);
void DVMakeDVInfo(DVINFO& info, const CPCMFormat& audio, const CVideoStreamInfo& video);

} // namespace OrvanAV
