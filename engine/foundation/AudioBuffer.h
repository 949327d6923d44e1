#pragma once

// Samples of sound in counted memory.

#include "engine/foundation/MemBlock.h"
#include "platform/base/Types.h"
#include "platform/kernel/RefCount.h"

#include <vector>

namespace OrvanAV {

enum AudioSampleDataType : std::int32_t { // the low byte is the number of bits
    AudioSample_8u = 8,
    AudioSample_16i = 16,
    AudioSample_24i = 24,
    AudioSample_32i = 32,
    AudioSample_Float = 0x8020
};

enum AudioChannelLayout : std::int32_t {
    AudioLayout_Separate = 0, // a block for each channel, of floats only
    AudioLayout_Interleaved = 1
};

class CAudioBuffer : public Kernel::CRefCount {
public:
    explicit CAudioBuffer(CMemAllocator* allocator = nullptr); // null: the one of the whole process
    CAudioBuffer(const CAudioBuffer&) = default;               // shares the samples

    // "zero" is silence. False when there is no such buffer, or no memory.
    bool Create(std::uint32_t samples, int channels, AudioSampleDataType type, AudioChannelLayout layout, bool zero);
    void Destroy();
    CAudioBuffer* Clone() const;
    CAudioBuffer* Fresh(std::uint32_t samples) const; // of the same kind, with memory of its own

    int GetChannelCount() const { return m_channels; }
    std::uint32_t GetSampleCount() const { return m_samples; } // of each channel
    AudioSampleDataType GetSampleType() const { return m_type; }
    AudioChannelLayout GetLayout() const { return m_layout; }
    int GetBitsPerSample() const { return m_type; } // AudioSample_Float for floats
    int GetSampleStride() const;                    // from a sample to the next one of its channel, in samples
    bool IsData() const { return m_channels > 0 && m_samples != 0; }
    int GetDataSize() const; // bytes

    // Null where the buffer has no such samples.
    const BYTE* GetInterleavedData(std::uint32_t sample = 0) const;
    std::size_t GetInterleavedByteCount(std::uint32_t sample = 0) const; // from this sample on
    const BYTE* GetChannelData(int channel) const;
    const BYTE* GetData(int channel, std::uint32_t sample) const;
    const SHORT* GetData16i(int channel, std::uint32_t sample) const;
    const float* GetDataFloat(int channel, std::uint32_t sample) const;

    BYTE* GetInterleavedData(std::uint32_t sample = 0) { return Writable(&CAudioBuffer::GetInterleavedData, sample); }
    BYTE* GetChannelData(int channel) { return Writable(&CAudioBuffer::GetChannelData, channel); }
    BYTE* GetData(int channel, std::uint32_t sample) { return Writable(&CAudioBuffer::GetData, channel, sample); }
    SHORT* GetData16i(int channel, std::uint32_t sample) {
        return Writable(&CAudioBuffer::GetData16i, channel, sample);
    }
    float* GetDataFloat(int channel, std::uint32_t sample) {
        return Writable(&CAudioBuffer::GetDataFloat, channel, sample);
    }

private:
    template<class Element, class... A>
    Element* Writable(const Element* (CAudioBuffer::*read)(A...) const, A... arguments) {
        return const_cast<Element*>((this->*read)(arguments...));
    }
    std::size_t GetSampleBytes() const { return (m_type & 0xFF) / 8; }
    std::size_t GetFrameBytes() const { return GetSampleBytes() * static_cast<std::size_t>(m_channels); }

    CMemAllocator* m_allocator;
    int m_channels = 0;
    AudioSampleDataType m_type = AudioSample_Float;
    AudioChannelLayout m_layout = AudioLayout_Separate;
    std::vector<Kernel::CPtr<CMemBlock>> m_blocks; // one when interleaved, else one for each channel
    std::uint32_t m_samples = 0;
};

} // namespace OrvanAV
