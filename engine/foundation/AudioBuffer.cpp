#include "engine/foundation/AudioBuffer.h"

#include <algorithm>

namespace OrvanAV {

CAudioBuffer::CAudioBuffer(CMemAllocator* allocator) : m_allocator(allocator ? allocator : GetMemAllocator()) {}

bool CAudioBuffer::Create(std::uint32_t samples, int channels, AudioSampleDataType type, AudioChannelLayout layout,
                          bool zero) {
    Destroy();
    m_type = type;
    m_layout = layout;
    const bool interleaved = layout == AudioLayout_Interleaved;
    if (channels < 0 || (!interleaved && (layout != AudioLayout_Separate || type != AudioSample_Float))) {
        return false;
    }
    m_channels = channels;
    const std::size_t size = samples * (interleaved ? GetFrameBytes() : sizeof(float));
    for (int i = interleaved ? 1 : channels; i > 0; --i) {
        CMemBlock* const block = m_allocator->Allocate(size, zero);
        if (!block) {
            Destroy();
            return false;
        }
        m_blocks.push_back(block);
        if (zero && type == AudioSample_8u) {
            std::fill_n(block->GetData(), size, std::byte{128});
        }
    }
    m_samples = samples;
    return true;
}

void CAudioBuffer::Destroy() {
    m_blocks.clear();
    m_channels = 0;
    m_samples = 0;
}

CAudioBuffer* CAudioBuffer::Fresh(std::uint32_t samples) const {
    auto* const fresh = new CAudioBuffer(m_allocator);
    fresh->m_type = m_type;
    fresh->m_layout = m_layout;
    if (IsData()) {
        fresh->Create(samples, m_channels, m_type, m_layout, false);
    }
    return fresh;
}
CAudioBuffer* CAudioBuffer::Clone() const {
    CAudioBuffer* const clone = Fresh(m_samples);
    for (std::size_t i = 0; i < clone->m_blocks.size(); ++i) {
        std::copy_n(m_blocks[i]->GetData(), m_blocks[i]->GetSize(), clone->m_blocks[i]->GetData());
    }
    return clone;
}

int CAudioBuffer::GetSampleStride() const {
    return m_layout == AudioLayout_Interleaved ? m_channels : m_layout == AudioLayout_Separate ? 1 : 0;
}
int CAudioBuffer::GetDataSize() const {
    std::size_t size = 0;
    for (const auto& block : m_blocks) {
        size += block->GetSize();
    }
    return static_cast<int>(size);
}

const BYTE* CAudioBuffer::GetInterleavedData(std::uint32_t sample) const {
    return m_layout == AudioLayout_Interleaved && !m_blocks.empty()
               ? reinterpret_cast<const BYTE*>(m_blocks[0]->GetData()) + sample * GetFrameBytes()
               : nullptr;
}
std::size_t CAudioBuffer::GetInterleavedByteCount(std::uint32_t sample) const {
    return GetInterleavedData() ? m_blocks[0]->GetSize() - sample * GetFrameBytes() : 0;
}
const BYTE* CAudioBuffer::GetChannelData(int channel) const {
    return m_layout == AudioLayout_Separate && channel >= 0 && channel < m_channels
               ? reinterpret_cast<const BYTE*>(m_blocks[static_cast<std::size_t>(channel)]->GetData())
               : nullptr;
}
const BYTE* CAudioBuffer::GetData(int channel, std::uint32_t sample) const {
    if (const BYTE* const data = GetInterleavedData(sample)) {
        return data + static_cast<std::size_t>(channel) * GetSampleBytes();
    }
    const BYTE* const data = GetChannelData(channel);
    return data ? data + sample * GetSampleBytes() : nullptr;
}
const SHORT* CAudioBuffer::GetData16i(int channel, std::uint32_t sample) const {
    return m_type == AudioSample_16i ? reinterpret_cast<const SHORT*>(GetData(channel, sample)) : nullptr;
}
const float* CAudioBuffer::GetDataFloat(int channel, std::uint32_t sample) const {
    return m_layout == AudioLayout_Separate ? reinterpret_cast<const float*>(GetData(channel, sample)) : nullptr;
}

} // namespace OrvanAV
