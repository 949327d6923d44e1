#pragma once

// Inside this folder: the record of a call is made from the operation itself. TCall<&CVideoRenderUser::PushOpacity>
// holds a copy of that operation's arguments, stores them, and calls it again.

#include "engine/description/Record.h"
#include "engine/foundation/Gain.h"
#include "engine/foundation/StreamInfo.h"
#include "engine/parameters/Envelope.h"
#include "platform/common/ArchiveHelpers.h"

#include <optional>
#include <tuple>

namespace OrvanAV::Rec {

// --- Arguments, as a record keeps them -------------------------------------------------------------------------------

template<class A>
class Kept { // numbers and times
public:
    Kept(A value = {}) : m_value(value) {}
    A Get(const CRecMap&) const { return m_value; }
    void Serialize(CArchive& archive) {
        if constexpr (std::is_enum_v<A>) {
            OCFF::SerializeAsDWord(archive, m_value);
        } else {
            OCFF::Serialize(archive, m_value);
        }
    }

private:
    A m_value;
};

template<class T>
class Kept<const T&> { // values with a record of their own
public:
    Kept() = default;
    Kept(const T& value) : m_value(value) {}
    const T& Get(const CRecMap&) const { return m_value; }
    void Serialize(CArchive& archive) {
        if constexpr (std::is_same_v<T, CString>) {
            OCFF::Serialize(archive, m_value);
        } else {
            m_value.Serialize(archive);
        }
    }

private:
    T m_value;
};

template<class T>
class Kept<const T*> { // a rectangle or range that may be missing
public:
    Kept(const T* value = nullptr) : m_value(value ? std::optional(*value) : std::nullopt) {}
    const T* Get(const CRecMap&) const { return m_value ? &*m_value : nullptr; }
    void Serialize(CArchive& archive) {
        std::int32_t isThere = m_value.has_value();
        OCFF::Serialize(archive, isThere);
        if (archive.IsLoading()) {
            m_value = isThere ? std::optional(T()) : std::nullopt;
        }
        if (m_value) {
            OCFF::Serialize(archive, *m_value);
        }
    }

private:
    std::optional<T> m_value;
};

// Copies of objects that are known by their base: envelopes and descriptions of streams.
template<class T>
class KeptClone {
public:
    KeptClone(const T* value = nullptr) : m_value(value ? value->Clone() : nullptr) {}
    KeptClone(const KeptClone& other) : KeptClone(other.m_value.get()) {}
    KeptClone& operator=(const KeptClone&) = delete;
    const T* Get(const CRecMap&) const { return m_value.get(); }
    void Serialize(CArchive& archive) {
        if (archive.IsLoading()) {
            T* read = nullptr;
            archive >> read;
            m_value.reset(read);
        } else if constexpr (std::is_base_of_v<CMediaStreamInfo, T>) {
            archive.WriteObject(m_value.get());
        } else {
            archive << static_cast<const T*>(m_value.get());
        }
    }

private:
    std::unique_ptr<T> m_value;
};
template<class V>
class Kept<const CEnvelope<V>*> : public KeptClone<CEnvelope<V>> {
    using KeptClone<CEnvelope<V>>::KeptClone;
};
template<>
class Kept<const CVideoStreamInfo*> : public KeptClone<CVideoStreamInfo> {
    using KeptClone::KeptClone;
};
template<>
class Kept<const CAudioStreamInfo*> : public KeptClone<CAudioStreamInfo> {
    using KeptClone::KeptClone;
};

template<>
class Kept<Kernel::CRefCount*> { // an operation that remembers things from frame to frame; it is not stored
public:
    Kept(Kernel::CRefCount* value = nullptr) : m_value(value) {}
    Kernel::CRefCount* Get(const CRecMap&) const { return m_value; }
    void Serialize(CArchive&) {}

private:
    Kernel::CPtr<Kernel::CRefCount> m_value;
};

template<class User>
class KeptEffects { // a stack of effects, by its recorder's number
public:
    KeptEffects(std::int32_t id = 0) : m_id(id) {}
    User* Get(const CRecMap& map) const { return As(map.Find(m_id), static_cast<User*>(nullptr)); }
    std::int32_t GetID() const { return m_id; }
    void Serialize(CArchive& archive) { OCFF::Serialize(archive, m_id); }

private:
    std::int32_t m_id;
};
template<>
class Kept<CVideoEffectUser*> : public KeptEffects<CVideoEffectUser> {
    using KeptEffects::KeptEffects;
};
template<>
class Kept<CAudioEffectUser*> : public KeptEffects<CAudioEffectUser> {
    using KeptEffects::KeptEffects;
};

// --- Records ---------------------------------------------------------------------------------------------------------

template<auto Operation>
inline constexpr bool endsItsTarget = false;
template<>
inline constexpr bool endsItsTarget<&CVideoRenderUser::EndComposite> = true;
template<>
inline constexpr bool endsItsTarget<&CVideoRenderUser::EndCompositeSource> = true;
template<>
inline constexpr bool endsItsTarget<&CAudioRenderUser::EndComposite> = true;
template<>
inline constexpr bool endsItsTarget<&CVideoEffectUser::EndComposite> = true;
template<>
inline constexpr bool endsItsTarget<&CAudioEffectUser::EndComposite> = true;

template<auto Operation>
inline constexpr bool endsItsArgument = false;
template<>
inline constexpr bool endsItsArgument<&CVideoRenderUser::ReleaseEffectsComposite> = true;
template<>
inline constexpr bool endsItsArgument<&CAudioRenderUser::ReleaseEffectsComposite> = true;

template<auto Operation, class Signature = decltype(Operation)>
class TCall;

template<auto Operation, class Interface, class Result, class... Arguments>
class TCall<Operation, Result (Interface::*)(Arguments...)> : public TRecord<Interface> {
public:
    TCall() = default;
    explicit TCall(Kept<Arguments>... arguments) requires(sizeof...(Arguments) > 0)
        : m_arguments(std::move(arguments)...) {}

    std::unique_ptr<CRecord> Clone() const override { return std::make_unique<TCall>(*this); }

    void Apply(Interface* target, CRecMap& map) const override {
        const auto call = [&](const auto&... arguments) { return (target->*Operation)(arguments.Get(map)...); };
        if constexpr (std::is_void_v<Result>) {
            if (target) {
                std::apply(call, m_arguments);
            }
        } else {
            map.Add(this->GetCreatedID(), target ? std::apply(call, m_arguments) : nullptr);
        }
        if constexpr (endsItsTarget<Operation>) {
            map.Remove(this->GetTargetID());
        } else if constexpr (endsItsArgument<Operation>) {
            map.Remove(std::get<0>(m_arguments).GetID());
        }
    }

    // One that needs no other objects.
    template<std::size_t Index>
    decltype(auto) GetArgument() const {
        return std::get<Index>(m_arguments).Get({});
    }

    void Serialize(CArchive& archive) override {
        std::int32_t schema = 10;
        OCFF::SerializeSchema(archive, schema);
        CRecord::Serialize(archive);
        std::apply([&archive](auto&... arguments) { (arguments.Serialize(archive), ...); }, m_arguments);
    }

private:
    std::tuple<Kept<Arguments>...> m_arguments;
};

template<auto Operation, class... Arguments>
std::unique_ptr<CRecord> Call(const Arguments&... arguments) {
    return std::make_unique<TCall<Operation>>(arguments...);
}

} // namespace OrvanAV::Rec
