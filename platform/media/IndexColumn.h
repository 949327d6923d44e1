#pragma once

// Inside this folder: one field of many records, stored as the differences from each to the next. These are small and
// alike, so they take few bytes and pack well.

#include "platform/base/Archive.h"

#include <vector>

inline void StoreDifference(CArchive& archive, std::uint64_t difference) {
    std::uint64_t bits = difference << 1 ^ (difference >> 63 ? ~std::uint64_t{0} : 0); // small also when negative
    for (; bits >= 0x80; bits >>= 7) {
        archive << static_cast<BYTE>(bits | 0x80);
    }
    archive << static_cast<BYTE>(bits);
}
inline std::uint64_t LoadDifference(CArchive& archive) {
    std::uint64_t bits = 0;
    BYTE part = 0x80;
    for (int shift = 0; part & 0x80 && shift < 64; shift += 7) {
        archive >> part;
        bits |= std::uint64_t{part & 0x7Fu} << shift;
    }
    return bits >> 1 ^ (bits & 1 ? ~std::uint64_t{0} : 0);
}

template<class Record, class Base, class Value>
void SerializeColumn(CArchive& archive, std::vector<Record>& records, Value Base::*field) {
    std::uint64_t last = 0;
    for (Record& record : records) {
        if (archive.IsStoring()) {
            const auto value = static_cast<std::uint64_t>(record.*field);
            StoreDifference(archive, value - last);
            last = value;
        } else {
            last += LoadDifference(archive);
            record.*field = static_cast<Value>(last);
        }
    }
}

template<class Record>
void SerializeCount(CArchive& archive, std::vector<Record>& records, std::uint64_t leastBytesEach) {
    auto count = static_cast<std::uint64_t>(records.size());
    if (archive.IsStoring()) {
        archive << count;
    } else {
        archive >> count;
        archive.CheckCount(count, leastBytesEach);
        records.resize(static_cast<std::size_t>(count));
    }
}
