#pragma once

// How strongly each channel that comes in is heard in each one that goes out, over time: volumes, pans, inversions, one
// after the other.

#include "engine/foundation/Gain.h"
#include "engine/foundation/MediaFrame.h"
#include "engine/parameters/Envelope.h"

#include <optional>
#include <vector>

namespace OrvanAV {

// Gains from the left and right input (columns) to the left and right output (rows).
struct ChannelMatrix {
    double leftFromLeft = 1, leftFromRight = 0;
    double rightFromLeft = 0, rightFromRight = 1;

    friend ChannelMatrix operator*(const ChannelMatrix& a, const ChannelMatrix& b); // first b, then a
    friend ChannelMatrix operator*(double gain, const ChannelMatrix& a);
    friend bool operator==(const ChannelMatrix&, const ChannelMatrix&) = default;
};

double FaderGain(double position); // of a fader from -1 to 1; held to +60 dB, since 1 has no limit
ChannelMatrix PanMatrix(double position, std::int32_t mode); // -1: left, 1: right
constexpr bool MovesChannels(std::int32_t panMode) {         // also without any pan
    return panMode > 4;
}

class CMaskEffect : public Kernel::CRefCount {
public:
    CMaskEffect() = default;
    CMaskEffect(const CMaskEffect& other);

    // Each is heard after those that were added before. Envelopes are copied; their times are samples of the render.
    void AddGain(const CGain& gain);
    void AddInversion();
    void AddVolume(const CEnvelope<double>* envelope);                 // null, or without keys: unchanged
    void AddPan(const CEnvelope<double>* envelope, std::int32_t mode); // null: the centre
    void AddChannelVolumes(const CEnvelope<double>& left, const CEnvelope<double>& right);
    void Add(const CMaskEffect& other);

    // The film was changed while it plays: the sound goes on from the level it had, in a moment.
    void GoOnFrom(const ChannelMatrix& before) { m_before = before; }

    bool IsIdentity() const { return m_items.empty() && !m_before; }
    ChannelMatrix GetMatrix(CTPos sample) const; // once it has gone on
    void Apply(CAudioBuffer& buffer, CTPos firstSample) const;
    void Serialize(CArchive& archive) const; // for hashes

private:
    struct Item {
        enum Kind : std::int32_t { Constant, Volume, LinearVolume, Pan, LeftVolume, RightVolume } kind;
        double gain = 1;
        std::unique_ptr<CEnvelope<double>> envelope;
        std::int32_t panMode = 0;

        ChannelMatrix At(CTPos sample) const;
    };
    std::vector<Item> m_items;
    std::optional<ChannelMatrix> m_before;
};

} // namespace OrvanAV
