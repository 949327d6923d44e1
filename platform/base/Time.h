#pragma once

// Calendar time in whole seconds, and the finer times of files.

#include "platform/base/String.h"

#include <ctime>

class CTime {
public:
    constexpr CTime(std::int64_t secondsSince1970 = 0) : m_time(secondsSince1970) {}
    explicit constexpr CTime(const FILETIME& time)
        : m_time(static_cast<std::int64_t>(time.Value() / StepsPerSecond) - SecondsTo1970) {}
    static CTime GetCurrentTime() { return std::time(nullptr); }

    constexpr std::int64_t GetTime() const { return m_time; }
    constexpr FILETIME GetFileTime() const { return FileTimeOf(m_time, 0); }
    // In local time, with the patterns of strftime ("%Y %B %d"); empty when the date cannot be written.
    CString Format(const char16_t* pattern) const;

    static constexpr FILETIME FileTimeOf(std::int64_t secondsSince1970, std::int64_t nanoseconds) {
        return FILETIME::FromValue(static_cast<std::uint64_t>(secondsSince1970 + SecondsTo1970) * StepsPerSecond +
                                   static_cast<std::uint64_t>(nanoseconds / 100));
    }

    friend constexpr bool operator==(const CTime&, const CTime&) = default;
    friend constexpr auto operator<=>(const CTime&, const CTime&) = default;

private:
    static constexpr std::int64_t SecondsTo1970 = 11'644'473'600; // from 1601
    static constexpr std::uint64_t StepsPerSecond = 10'000'000;

    std::int64_t m_time;
};
