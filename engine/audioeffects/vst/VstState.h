#pragma once

// All settings of a plug-in at one moment, in the form in which it gives them away. A state never changes: parameter
// sets and instances share it.

#include "platform/kernel/Persist.h"
#include "platform/kernel/RefCount.h"

#include <vector>

namespace OrvanAV {

using VstValues = std::vector<float>; // of all parameters, from 0 to 1

class CVstState : public CPersist, public Kernel::CRefCount {
public:
    void Serialize(CArchive& archive) override;

    virtual const VstValues& GetValues() const = 0;
    // This state with values between its own (0) and those of another (1); null when they are not of one kind.
    Kernel::CPtr<const CVstState> Tween(double part, const CVstState& other) const;

private:
    virtual Kernel::CPtr<const CVstState> WithValues(VstValues values) const = 0;
};

// Of a plug-in that describes itself by a block of bytes. The values stand beside it: some forget in the block what was
// changed last, and only values can lie between two others.
class CVstStateChunk : public CVstState {
public:
    CVstStateChunk() = default;
    CVstStateChunk(std::vector<BYTE> chunk, VstValues values)
        : m_chunk(std::move(chunk)), m_values(std::move(values)) {}
    void Serialize(CArchive& archive) override;

    const std::vector<BYTE>& GetChunk() const { return m_chunk; }
    const VstValues& GetValues() const override { return m_values; }

private:
    Kernel::CPtr<const CVstState> WithValues(VstValues values) const override;

    std::vector<BYTE> m_chunk;
    VstValues m_values;
};

class CVstStateSimple : public CVstState {
public:
    explicit CVstStateSimple(VstValues values = {}) : m_values(std::move(values)) {}
    void Serialize(CArchive& archive) override;
    const VstValues& GetValues() const override { return m_values; }

private:
    Kernel::CPtr<const CVstState> WithValues(VstValues values) const override;

    VstValues m_values;
};

// Of a plug-in with several programs, of which one is heard. Programs that were never chosen have no values here.
class CVstStateArray : public CVstState {
public:
    CVstStateArray() = default;
    CVstStateArray(int programCount, int current, VstValues values); // those of the current program
    void Serialize(CArchive& archive) override;

    int GetCurrentProgram() const { return m_current; } // -1: none
    const VstValues& GetValues() const override;

private:
    Kernel::CPtr<const CVstState> WithValues(VstValues values) const override;

    std::vector<VstValues> m_programs;
    std::int32_t m_current = -1;
};

} // namespace OrvanAV
