#pragma once

// Envelopes of parameter sets: each key holds a whole set, and the sets themselves make what lies between two of them.

#include "engine/parameters/Envelope.h"
#include "engine/parameters/Params.h"

namespace OrvanAV {

// Op is the render operation that goes with the sets. It only tells the classes apart, also by their stored names.
// Each instance is entered beside its class of sets:
//   const Persist::Class<CParamsEnvelope<CEffectParams, CEffectOp>> entered{
//       "class OrvanAV::CParamsEnvelope<class OrvanAV::CEffectParams,class OrvanAV::CEffectOp>"};
template<class P, class Op>
class CParamsEnvelope : public CTweenEnvelope<P*, Kernel::CPtr<P>> {
    using Base = CTweenEnvelope<P*, Kernel::CPtr<P>>;

public:
    explicit CParamsEnvelope(const P* defaultParams = nullptr) { SetDefaultParams(defaultParams); }
    CParamsEnvelope(const CParamsEnvelope& other) : Base(other) {
        SetDefaultParams(other.m_default);
        this->OwnAllValues();
    }

    const P* GetDefaultParams() const { return m_default; }
    void SetDefaultParams(const P* params) { m_default = Copy(params); }

    std::unique_ptr<CEnvelope<P*>> Clone() const override { return std::make_unique<CParamsEnvelope>(*this); }
    P* GetDefaultValue() const override { return Copy(m_default); }

    void Serialize(CArchive& archive) override {
        const Persist::CPtrMapsSession session(archive);
        std::int32_t schema = 10;
        OCFF::SerializeSchema(archive, schema);
        OCFF::Serialize(archive, m_default);
        if (!m_default && archive.IsLoading()) {
            AfxThrowArchiveException(CArchiveException::genericException);
        }
        Base::Serialize(archive);
    }

protected:
    std::unique_ptr<Base> CreateEmpty() const override { return std::make_unique<CParamsEnvelope>(m_default); }
    // Sets that know nothing between them stay as the earlier one.
    P* Tween(double part, const Kernel::CPtr<P>& a, const Kernel::CPtr<P>& b) const override {
        CParams* const between = a->TweenParams(part, b);
        return between ? static_cast<P*>(between) : Copy(a);
    }
    P* CopyValue(const Kernel::CPtr<P>& value) const override { return Copy(value); }
    P* EvaluateAbsolute(const CTPos& position) const override {
        return this->GetKeyCount() == 0 ? nullptr
                                        : static_cast<P*>(this->GetEarliestKey().value->TweenAbsolute(position));
    }

private:
    static P* Copy(const P* params) { return params ? static_cast<P*>(params->Clone()) : nullptr; }

    Kernel::CPtr<P> m_default;
};

extern template class CParamsEnvelope<CParams, CParamsTarget>;

} // namespace OrvanAV
