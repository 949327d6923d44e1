#pragma once

// Intervals between two values, each end open or closed. The empty result of an operation is always [0, 0).

#include <algorithm>

namespace Kernel {

template<class T>
class CInterval {
public:
    constexpr CInterval() = default;                                                     // [0, 0)
    constexpr CInterval(const T& left, const T& right) : m_left(left), m_right(right) {} // [left, right)
    constexpr CInterval(const T& left, const T& right, bool closedOnLeft, bool closedOnRight)
        : m_left(left), m_right(right), m_closedOnLeft(closedOnLeft), m_closedOnRight(closedOnRight) {}

    constexpr const T& GetLeft() const { return m_left; }
    constexpr const T& GetRight() const { return m_right; }
    constexpr bool IsClosedOnLeft() const { return m_closedOnLeft; }
    constexpr bool IsClosedOnRight() const { return m_closedOnRight; }
    constexpr void SetLeft(const T& left) { m_left = left; }
    constexpr void SetRight(const T& right) { m_right = right; }
    constexpr void SetRange(const T& left, const T& right) { m_left = left, m_right = right; }
    constexpr void SetBoundary(bool closedOnLeft, bool closedOnRight) {
        m_closedOnLeft = closedOnLeft, m_closedOnRight = closedOnRight;
    }
    constexpr void SetEmpty() { *this = CInterval(); }

    constexpr bool IsEmpty() const {
        return m_right < m_left || (m_right == m_left && !(m_closedOnLeft && m_closedOnRight));
    }
    constexpr bool IsNormalized() const { return !(m_right < m_left); }
    constexpr void Normalize() {
        if (!IsNormalized()) {
            std::swap(m_left, m_right);
            std::swap(m_closedOnLeft, m_closedOnRight);
        }
    }

    constexpr bool Contains(const T& value) const {
        return (m_left < value || (m_closedOnLeft && m_left == value)) &&
               (value < m_right || (m_closedOnRight && value == m_right));
    }
    constexpr bool Contains(const CInterval& other) const { return (*this & other) == other; }
    constexpr bool Overlaps(const CInterval& other) const { return !(*this & other).IsEmpty(); }

    // What both share.
    friend constexpr CInterval operator&(const CInterval& a, const CInterval& b) {
        const CInterval& left = a.m_left < b.m_left ? b : a;
        const CInterval& right = b.m_right < a.m_right ? b : a;
        return CInterval(left.m_left, right.m_right,
                         a.m_left == b.m_left ? a.m_closedOnLeft && b.m_closedOnLeft : left.m_closedOnLeft,
                         a.m_right == b.m_right ? a.m_closedOnRight && b.m_closedOnRight : right.m_closedOnRight)
            .OrEmpty();
    }
    // The smallest interval around both, with the gap between them.
    friend constexpr CInterval operator|(const CInterval& a, const CInterval& b) {
        if (a.IsEmpty()) {
            return b;
        }
        if (b.IsEmpty()) {
            return a;
        }
        const CInterval& left = b.m_left < a.m_left ? b : a;
        const CInterval& right = a.m_right < b.m_right ? b : a;
        return CInterval(left.m_left, right.m_right,
                         a.m_left == b.m_left ? a.m_closedOnLeft || b.m_closedOnLeft : left.m_closedOnLeft,
                         a.m_right == b.m_right ? a.m_closedOnRight || b.m_closedOnRight : right.m_closedOnRight);
    }
    constexpr CInterval& operator&=(const CInterval& other) { return *this = *this & other; }
    constexpr CInterval& operator|=(const CInterval& other) { return *this = *this | other; }

    // Cuts off what covers an end. A part in the middle changes nothing, since one interval cannot have a hole.
    constexpr void Subtract(const CInterval& other) {
        const CInterval before(m_left, other.m_left, m_closedOnLeft, !other.m_closedOnLeft);
        const CInterval after(other.m_right, m_right, !other.m_closedOnRight, m_closedOnRight);
        *this = (before & *this) | (after & *this);
    }

    friend constexpr bool operator==(const CInterval&, const CInterval&) = default;
    // Wholly before the other.
    friend constexpr bool operator<(const CInterval& a, const CInterval& b) {
        return a.m_right < b.m_left || (a.m_right == b.m_left && !(a.m_closedOnRight && b.m_closedOnLeft));
    }

private:
    constexpr CInterval OrEmpty() const { return IsEmpty() ? CInterval() : *this; }

    T m_left{};
    T m_right{};
    bool m_closedOnLeft = true;
    bool m_closedOnRight = false;
};

// An interval of positions, with a length of another type.
template<class T, class Length>
class CRange : public CInterval<T> {
public:
    using CInterval<T>::CInterval;
    constexpr CRange() = default;
    constexpr CRange(const CInterval<T>& interval) : CInterval<T>(interval) {}

    constexpr Length Size() const { return this->GetRight() - this->GetLeft(); }
    constexpr void Offset(const T& by) { this->SetRange(this->GetLeft() + Length(by), this->GetRight() + Length(by)); }
};

} // namespace Kernel
