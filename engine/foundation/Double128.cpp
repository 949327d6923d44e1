#include "engine/foundation/Double128.h"

#include "platform/base/Archive.h"

namespace OrvanAV {

namespace {

std::int64_t Multiply(std::int64_t a, std::int64_t b) {
    std::int64_t product;
    if (__builtin_mul_overflow(a, b, &product)) {
        return (a < 0) == (b < 0) ? std::numeric_limits<std::int64_t>::max() : std::numeric_limits<std::int64_t>::min();
    }
    return product;
}

} // namespace

std::int64_t CDouble128::Add(std::int64_t a, std::int64_t b) {
    std::int64_t sum;
    if (__builtin_add_overflow(a, b, &sum)) {
        return a < 0 ? std::numeric_limits<std::int64_t>::min() : std::numeric_limits<std::int64_t>::max();
    }
    return sum;
}

void CDouble128::SetAndNormalize(std::int64_t integer, double fraction) {
    const std::int64_t whole = RoundTowardZero(fraction);
    m_integer = Add(integer, whole);
    m_fraction = Rest(fraction, whole);
}

CDouble128 CDouble128::operator-() const {
    return CDouble128() - *this;
}

CDouble128 operator+(const CDouble128& a, const CDouble128& b) {
    return {CDouble128::Add(a.m_integer, b.m_integer), a.m_fraction + b.m_fraction};
}

CDouble128 operator-(const CDouble128& a, const CDouble128& b) {
    const std::int64_t lowest = std::numeric_limits<std::int64_t>::min();
    const std::int64_t negative = b.m_integer == lowest ? std::numeric_limits<std::int64_t>::max() : -b.m_integer;
    return {CDouble128::Add(a.m_integer, negative), a.m_fraction - b.m_fraction};
}

CDouble128 operator*(const CDouble128& a, const CDouble128& b) {
    const CDouble128 whole(Multiply(a.m_integer, b.m_integer), a.m_fraction * b.m_fraction);
    const CDouble128 left(b.m_fraction * static_cast<double>(a.m_integer));
    const CDouble128 right(a.m_fraction * static_cast<double>(b.m_integer));
    return left + (whole + right);
}

CDouble128 operator/(const CDouble128& a, const CDouble128& b) {
    const double divisor(b);
    return CDouble128(a.m_fraction / divisor) + CDouble128(static_cast<double>(a.m_integer) / divisor);
}

CArchive& operator<<(CArchive& archive, const CDouble128& value) {
    return archive << std::int32_t{1} << value.GetInteger() << value.GetFraction();
}
CArchive& operator>>(CArchive& archive, CDouble128& value) {
    std::int32_t version;
    std::int64_t integer;
    double fraction;
    archive >> version >> integer >> fraction;
    value = CDouble128(integer, fraction);
    return archive;
}

} // namespace OrvanAV
