#include "engine/audioeffects/vst/VstState.h"

#include "platform/common/ArchiveHelpers.h"

namespace OrvanAV {

namespace {

const Persist::Class<CVstStateChunk> enteredChunk{"class OrvanAV::CVstStateChunk", "CVstStateChunk"};
const Persist::Class<CVstStateSimple> enteredSimple{"class OrvanAV::CVstStateSimple", "CVstStateSimple"};
const Persist::Class<CVstStateArray> enteredArray{"class OrvanAV::CVstStateArray", "CVstStateArray"};

void SerializeVersion(CArchive& archive) {
    std::int32_t schema = 10;
    OCFF::SerializeSchema(archive, schema);
}

// A count, which is checked against the rest of the file before memory is taken for it.
template<class Count, class Item>
void SerializeCount(CArchive& archive, std::vector<Item>& items, std::size_t leastBytesEach) {
    auto count = static_cast<Count>(items.size());
    OCFF::Serialize(archive, count);
    if (archive.IsLoading()) {
        archive.CheckCount(static_cast<std::uint32_t>(count), leastBytesEach);
        items.resize(static_cast<std::uint32_t>(count));
    }
}

void SerializeValues(CArchive& archive, VstValues& values) {
    SerializeCount<std::int32_t>(archive, values, sizeof(float));
    for (float& value : values) {
        OCFF::Serialize(archive, value);
    }
}

} // namespace

void CVstState::Serialize(CArchive& archive) {
    SerializeVersion(archive);
}

Kernel::CPtr<const CVstState> CVstState::Tween(double part, const CVstState& other) const {
    if (typeid(*this) != typeid(other)) {
        return nullptr;
    }
    VstValues values = GetValues();
    const VstValues& others = other.GetValues();
    values.resize(std::min(values.size(), others.size()));
    for (std::size_t i = 0; i < values.size(); ++i) {
        values[i] = static_cast<float>(part * others[i] + (1 - part) * values[i]);
    }
    return WithValues(std::move(values));
}

// --- A block of bytes ------------------------------------------------------------------------------------------------
void CVstStateChunk::Serialize(CArchive& archive) {
    CVstState::Serialize(archive);
    SerializeVersion(archive);
    SerializeCount<std::uint32_t>(archive, m_chunk, 1);
    if (archive.IsStoring()) {
        archive.Write(m_chunk.data(), static_cast<UINT>(m_chunk.size()));
    } else {
        archive.ReadAll(m_chunk.data(), static_cast<UINT>(m_chunk.size()));
    }
    SerializeValues(archive, m_values);
}

Kernel::CPtr<const CVstState> CVstStateChunk::WithValues(VstValues values) const {
    return new CVstStateChunk(m_chunk, std::move(values));
}

// --- Values ----------------------------------------------------------------------------------------------------------
void CVstStateSimple::Serialize(CArchive& archive) {
    CVstState::Serialize(archive);
    SerializeVersion(archive);
    SerializeValues(archive, m_values);
}

Kernel::CPtr<const CVstState> CVstStateSimple::WithValues(VstValues values) const {
    return new CVstStateSimple(std::move(values));
}

// --- Programs --------------------------------------------------------------------------------------------------------
CVstStateArray::CVstStateArray(int programCount, int current, VstValues values)
    : m_programs(static_cast<std::size_t>(std::max(programCount, 0))), m_current(current) {
    if (current >= 0 && current < programCount) {
        m_programs[static_cast<std::size_t>(current)] = std::move(values);
    }
}

void CVstStateArray::Serialize(CArchive& archive) {
    CVstState::Serialize(archive);
    SerializeVersion(archive);
    SerializeCount<std::int32_t>(archive, m_programs, sizeof(std::int32_t));
    for (VstValues& program : m_programs) {
        SerializeValues(archive, program);
    }
    OCFF::Serialize(archive, m_current);
}

const VstValues& CVstStateArray::GetValues() const {
    static const VstValues none;
    return m_current >= 0 && m_current < std::ssize(m_programs) ? m_programs[static_cast<std::size_t>(m_current)]
                                                                : none;
}

Kernel::CPtr<const CVstState> CVstStateArray::WithValues(VstValues values) const {
    auto* const state = new CVstStateArray(*this);
    if (m_current >= 0 && m_current < std::ssize(m_programs)) {
        state->m_programs[static_cast<std::size_t>(m_current)] = std::move(values);
    }
    return state;
}

} // namespace OrvanAV
