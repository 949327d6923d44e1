#pragma once

#include "engine/parameters/Envelope.h"

namespace OrvanAV {

// The same value at every time.
template<class T>
class CConstEnvelope : public CEnvelope<T> {
public:
    explicit CConstEnvelope(T value = {}) : m_value(value) {}

    T Evaluate(const CTPos&) const override { return m_value; }
    std::unique_ptr<CEnvelope<T>> Clone() const override { return std::make_unique<CConstEnvelope>(*this); }
    void TransformTimes(const CTimeXForm&) override {}
    std::unique_ptr<CEnvelope<T>> ExtractRange(const CTimeXForm&, const CTRange&) const override { return Clone(); }
    bool IsConstantOver(const CTRange&, T& value) const override { return value = m_value, true; }
    void Simplify() override {}
    int GetKeyCount() const override { return 0; }
    CTPos GetKeyTime(int) const override { return 0; }

    void Serialize(CArchive& archive) override {
        std::int32_t schema = 10;
        OCFF::SerializeSchema(archive, schema);
        OCFF::Serialize(archive, m_value);
    }

private:
    T m_value;
};

extern template class CConstEnvelope<double>;

} // namespace OrvanAV
