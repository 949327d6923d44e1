#pragma once

// An envelope is a value that changes over time: keys with a value each, and the curve from each key to the next.
// Before the first key it has that key's value, after the last key the last one's.
//
// Any number of threads may read an envelope at once, as long as none changes it.

#include "engine/foundation/TimeTransform.h"
#include "engine/parameters/KeyInterpolation.h"
#include "platform/common/ArchiveHelpers.h"
#include "platform/kernel/PtrMap.h"
#include "platform/kernel/RefCount.h"

#include <algorithm>
#include <cmath>
#include <memory>
#include <numeric>
#include <vector>

namespace OrvanAV {

// How a key keeps its place when the range of its owner, a clip say, changes. Stored.
enum KeyMode : std::int32_t {
    KeyMode_Absolute,
    KeyMode_Proportional, // offset: the part of the range before it
    KeyMode_FromStart,    // offset: seconds after the start of the range
    KeyMode_FromEnd       // offset: seconds after its end, so mostly negative
};

struct KeyPlace {
    CTPos time;
    KeyInterpolation interpolation = KeyInterpolation_Linear; // from this key to the next one in time
    double offset = 0;
    KeyMode mode = KeyMode_Absolute;
    bool isOffsetValid = false;

    void SetMode(KeyMode newMode, const CTRange& range);
    void UpdateOffset(const CTRange& range); // from the time
    bool ApplyMode(const CTRange& range);    // the time from the offset; false when it was not set

    friend bool operator==(const KeyPlace& a, const KeyPlace& b);

protected:
    void SerializeRest(CArchive& archive, std::int32_t schema); // what follows the value
};

// S: what is stored, a number or a Kernel::CPtr to a parameter set.
template<class S>
struct C1DKeyVal : KeyPlace {
    S value{};

    void Serialize(CArchive& archive) {
        std::int32_t schema = 4, unused = 1;
        OCFF::Serialize(archive, schema);
        OCFF::Serialize(archive, unused);
        OCFF::Serialize(archive, time);
        OCFF::Serialize(archive, value);
        SerializeRest(archive, schema);
    }
    friend bool operator==(const C1DKeyVal& a, const C1DKeyVal& b) {
        return static_cast<const KeyPlace&>(a) == b && a.value == b.value;
    }
};

template<class X, class V>
class C1DFunction {
public:
    virtual ~C1DFunction() = default;
    virtual V Evaluate(const X& position) const = 0;
};

// V: a number, or a pointer to a new parameter set that nobody holds yet.
template<class V>
class CEnvelope : public C1DFunction<CTPos, V>, public CPersist {
public:
    virtual std::unique_ptr<CEnvelope> Clone() const = 0; // shares nothing with this one
    virtual void TransformTimes(const CTimeXForm& transform) = 0;
    // The keys that decide the values in a range, with their times mapped.
    virtual std::unique_ptr<CEnvelope> ExtractRange(const CTimeXForm& transform, const CTRange& range) const = 0;
    virtual bool IsConstantOver(const CTRange& range, V& value) const = 0; // the value only when it is
    virtual void Simplify() = 0;                                           // one key when all have the same value
    virtual int GetKeyCount() const = 0;
    virtual CTPos GetKeyTime(int index) const = 0;
};

template<class V, class S>
class CTweenEnvelope : public CEnvelope<V> {
public:
    using Key = C1DKeyVal<S>;

    // Keys by number, in the order in which they were added. Of several at one time only the first counts.
    int GetKeyCount() const override { return static_cast<int>(m_keys.size()); }
    CTPos GetKeyTime(int index) const override { return GetKey(index).time; }
    const Key& GetKey(int index) const { return m_keys[static_cast<std::size_t>(index)]; }
    const std::vector<Key>& GetKeys() const { return m_keys; }
    void AddKey(const Key& key) {
        m_keys.push_back(WithOwnValue(key));
        AddToOrder(GetKeyCount() - 1);
    }
    void SetKey(int index, const Key& key) {
        m_keys[static_cast<std::size_t>(index)] = WithOwnValue(key);
        RebuildOrder();
    }
    void SetKeyTime(int index, CTPos time) {
        m_keys[static_cast<std::size_t>(index)].time = time;
        RebuildOrder();
    }
    void RemoveKey(int index) {
        m_keys.erase(m_keys.begin() + index);
        RebuildOrder();
    }
    void RemoveAllKeys() { m_keys.clear(), m_order.clear(); }
    void SortKeys() {
        std::stable_sort(m_keys.begin(), m_keys.end(), IsEarlier);
        RebuildOrder();
    }
    // Calls change(key) for every key.
    template<class F>
    void ChangeKeys(F change) {
        std::for_each(m_keys.begin(), m_keys.end(), change);
        RebuildOrder();
    }

    V Evaluate(const CTPos& position) const override {
        if (const V absolute = EvaluateAbsolute(position)) {
            return absolute;
        }
        S before{}, after{};
        const double part = FindKeys(position, before, after);
        if (std::fabs(part) <= Tolerance) {
            return CopyValue(before);
        }
        if (std::fabs(part - 1) <= Tolerance) {
            return CopyValue(after);
        }
        return part < 0 || part > 1 ? GetDefaultValue() : Tween(part, before, after);
    }
    // The values on both sides of a position, and how far it is from one to the other along the curve. Before the first
    // key there is only the later one, and 1; after the last only the earlier one, and 0; without keys none, and -1.
    double FindKeys(const CTPos& position, S& before, S& after) const {
        const std::size_t next = CountUntil(position);
        if (m_order.empty()) {
            return -1;
        }
        if (next > 0) {
            before = InOrder(next - 1).value;
        }
        if (next < m_order.size()) {
            after = InOrder(next).value;
        }
        return next == 0 ? 1
               : next == m_order.size()
                   ? 0
                   : CurvePart(InOrder(next - 1).interpolation, position, InOrder(next - 1), InOrder(next));
    }
    // Between any two keys, along any curve.
    V TweenKeys(KeyInterpolation kind, const CTPos& position, const Key& a, const Key& b) const {
        return Tween(CurvePart(kind, position, a, b), a.value, b.value);
    }
    virtual V GetDefaultValue() const = 0; // without keys

    void TransformTimes(const CTimeXForm& transform) override {
        m_keys = Mapped(0, m_order.size(), transform);
        RebuildOrder();
    }
    std::unique_ptr<CEnvelope<V>> ExtractRange(const CTimeXForm& transform, const CTRange& range) const override {
        const std::size_t first = CountUntil(range.GetLeft()), last = CountUntil(range.GetRight());
        auto part = CreateEmpty();
        for (const Key& key : Mapped(first - (first > 0), std::min(last + 1, m_order.size()), transform)) {
            part->AddKey(key);
        }
        return part;
    }
    bool IsConstantOver(const CTRange& range, V& value) const override {
        if (m_order.empty()) {
            value = GetDefaultValue();
            return true;
        }
        // From the key that holds at the start to the one that the value moves to at the end.
        std::size_t first = CountUntil(range.GetLeft()), last = CountUntil(range.GetRight());
        if (first > 0 && (InOrder(first - 1).interpolation != KeyInterpolation_Jump || first == m_order.size())) {
            --first;
        }
        if (last == m_order.size() || (last > 0 && InOrder(last - 1).interpolation == KeyInterpolation_Hold)) {
            --last;
        }
        for (std::size_t i = first; i <= last; ++i) {
            if (!IsSameValue(InOrder(i).value, InOrder(first).value)) {
                return false;
            }
        }
        value = CopyValue(InOrder(first).value);
        return true;
    }
    void Simplify() override {
        const auto isFirst = [this](const Key& key) { return IsSameValue(key.value, m_keys.front().value); };
        if (m_keys.empty() || !std::all_of(m_keys.begin(), m_keys.end(), isFirst)) {
            return;
        }
        m_keys.erase(m_keys.begin() + 1, m_keys.end());
        m_keys.front().time = 0;
        m_keys.front().interpolation = KeyInterpolation_Hold;
        RebuildOrder();
    }

    // The keys only; parameter sets are shared with the other envelope.
    void Assign(const CTweenEnvelope& other) { m_keys = other.m_keys, m_order = other.m_order; }
    bool IsEqual(const CTweenEnvelope& other) const { return m_keys == other.m_keys; }

    void Serialize(CArchive& archive) override {
        const Persist::CPtrMapsSession session(archive);
        std::int32_t schema = 10, count = GetKeyCount();
        OCFF::SerializeSchema(archive, schema);
        OCFF::Serialize(archive, count);
        if (archive.IsStoring()) {
            std::for_each(m_keys.begin(), m_keys.end(), [&](Key& key) { key.Serialize(archive); });
            return;
        }
        m_keys.clear();
        while (count-- > 0) { // one by one: a false count meets the end of the file before it takes memory
            Key key;
            key.Serialize(archive);
            if (!IsValue(key.value)) {
                AfxThrowArchiveException(CArchiveException::genericException);
            }
            m_keys.push_back(std::move(key));
        }
        RebuildOrder();
    }

protected:
    virtual std::unique_ptr<CTweenEnvelope> CreateEmpty() const = 0; // of the same class and default
    virtual V Tween(double part, const S& a, const S& b) const = 0;
    virtual V CopyValue(const S& value) const = 0;
    virtual V EvaluateAbsolute(const CTPos&) const { return V{}; } // what replaces the keys, if anything does

    // The key that comes first in time; there must be one.
    const Key& GetEarliestKey() const { return InOrder(0); }
    void OwnAllValues() {
        for (Key& key : m_keys) {
            key = WithOwnValue(key);
        }
    }

private:
    static constexpr double Tolerance = 1e-6;

    static bool IsSameValue(double a, double b) { return std::fabs(a - b) <= Tolerance; }
    template<class P>
    static bool IsSameValue(const Kernel::CPtr<P>& a, const Kernel::CPtr<P>& b) {
        return a == b;
    }
    static bool IsValue(double) { return true; }
    template<class P>
    static bool IsValue(const Kernel::CPtr<P>& value) {
        return value;
    }
    static bool IsEarlier(const Key& a, const Key& b) { return a.time < b.time; }

    Key WithOwnValue(Key key) const {
        key.value = CopyValue(key.value);
        return key;
    }
    static double CurvePart(KeyInterpolation kind, CTPos position, const Key& a, const Key& b) {
        const auto length = static_cast<double>((b.time - a.time).GetSamples());
        return EvaluateFunction(kind, length == 0 ? 0 : static_cast<double>((position - a.time).GetSamples()) / length);
    }

    const Key& InOrder(std::size_t place) const { return m_keys[m_order[place]]; }
    // How many keys stand at or before a position.
    std::size_t CountUntil(CTPos position) const {
        const auto isBefore = [this](CTPos time, std::uint32_t index) { return time < m_keys[index].time; };
        return std::upper_bound(m_order.begin(), m_order.end(), position, isBefore) - m_order.begin();
    }
    void AddToOrder(int index) {
        const CTPos time = GetKeyTime(index);
        const std::size_t place = CountUntil(time);
        if (place == 0 || InOrder(place - 1).time != time) {
            m_order.insert(m_order.begin() + place, index);
        }
    }
    void RebuildOrder() {
        m_order.resize(m_keys.size());
        std::iota(m_order.begin(), m_order.end(), 0u);
        const auto time = [this](std::uint32_t index) { return m_keys[index].time; };
        std::stable_sort(m_order.begin(), m_order.end(), [&](auto a, auto b) { return time(a) < time(b); });
        const auto repeated =
            std::unique(m_order.begin(), m_order.end(), [&](auto a, auto b) { return time(a) == time(b); });
        m_order.erase(repeated, m_order.end());
    }

    // Copies in the order of time. Where time is turned round, each curve moves to the key that now begins its segment.
    std::vector<Key> Mapped(std::size_t from, std::size_t to, const CTimeXForm& transform) const {
        std::vector<Key> keys;
        KeyInterpolation previous = KeyInterpolation_Linear;
        for (; from < to; ++from) {
            Key key = InOrder(from);
            key.time = transform.ApplyTo(key.time, Round_Nearest);
            if (transform.GetScale() < 0) {
                std::swap(key.interpolation, previous);
            }
            keys.push_back(std::move(key));
        }
        return keys;
    }

    std::vector<Key> m_keys;
    std::vector<std::uint32_t> m_order; // numbers of the keys that count, by time
};

} // namespace OrvanAV
