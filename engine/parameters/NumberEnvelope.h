#pragma once

// Envelopes of numbers: opacity, volume, pan and the like.

#include "engine/parameters/Envelope.h"

namespace OrvanAV {

template<class T>
class CNodeEnvelope : public CTweenEnvelope<T, T> {
    using Base = CTweenEnvelope<T, T>;

public:
    explicit CNodeEnvelope(T defaultValue = {}) : m_default(defaultValue) {}

    using Base::AddKey;
    void AddKey(CTPos time, T value, KeyInterpolation interpolation = KeyInterpolation_Linear) {
        typename Base::Key key;
        key.time = time;
        key.value = value;
        key.interpolation = interpolation;
        AddKey(key);
    }

    std::unique_ptr<CEnvelope<T>> Clone() const override { return std::make_unique<CNodeEnvelope>(*this); }
    T GetDefaultValue() const override { return m_default; }

    void Serialize(CArchive& archive) override {
        std::int32_t schema = 10;
        OCFF::SerializeSchema(archive, schema);
        Base::Serialize(archive);
        OCFF::Serialize(archive, m_default);
    }

protected:
    std::unique_ptr<Base> CreateEmpty() const override { return std::make_unique<CNodeEnvelope>(m_default); }
    T Tween(double part, const T& a, const T& b) const override { return (1 - part) * a + part * b; }
    T CopyValue(const T& value) const override { return value; }

private:
    T m_default;
};

// A volume, or a fade of it. The flag tells the mixer which of its curves the numbers mean.
template<class T>
class CVolumeEnvelope : public CNodeEnvelope<T> {
public:
    CVolumeEnvelope(T defaultValue, bool curve) : CNodeEnvelope<T>(defaultValue), m_curve(curve) {}

    bool IsCurve() const { return m_curve; }
    std::unique_ptr<CEnvelope<T>> Clone() const override { return std::make_unique<CVolumeEnvelope>(*this); }
    void Serialize(CArchive& archive) override {
        std::int32_t schema = 10;
        OCFF::SerializeSchema(archive, schema);
        CNodeEnvelope<T>::Serialize(archive);
        OCFF::Serialize(archive, m_curve);
    }

protected:
    std::unique_ptr<CTweenEnvelope<T, T>> CreateEmpty() const override {
        return std::make_unique<CVolumeEnvelope>(this->GetDefaultValue(), m_curve);
    }

private:
    bool m_curve;
};

extern template class CNodeEnvelope<double>;
extern template class CVolumeEnvelope<double>;

} // namespace OrvanAV
