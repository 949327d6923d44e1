#include "engine/foundation/TimeText.h"

#include "engine/foundation/Rounding.h"

#include <algorithm>

namespace OrvanAV {

CString FormatTPos(CTPos position, int decimals) {
    const int places = decimals < 0 ? 7 : decimals;
    const double seconds = position.GetSeconds();
    const auto unit = static_cast<std::int64_t>(std::pow(10, places));
    // Rounded once, as a whole, so that 59.996 becomes the next minute.
    const std::int64_t time = RoundHalfUp(std::fabs(seconds) * static_cast<double>(unit));
    const double rest = static_cast<double>(time % (60 * unit)) / static_cast<double>(unit);
    CString pattern, text;
    pattern.Format(decimals < 0 ? u"%%s%%01d:%%02d:%%s%%.7g" : u"%%s%%01d:%%02d:%%s%%.%df", places);
    text.Format(pattern, seconds < 0 ? u"-" : u"", time / (3600 * unit), time / (60 * unit) % 60,
                rest < 10 ? u"0" : u"", rest);
    return text;
}

namespace UI {
namespace {

struct TimeFields {
    bool understood = false;
    bool negative = false;
    std::int64_t seconds = 0;
    CString rest; // what stands behind the seconds: decimals or frames
    bool isDecimal = false;

    CTPos Signed(std::int64_t ticks) const { return negative ? -ticks : ticks; }
};

constexpr bool IsDigit(char16_t character) {
    return character >= u'0' && character <= u'9';
}

// Hours and minutes may be missing.
TimeFields ReadFields(CString text) {
    constexpr std::int64_t Most = 500'000'000; // seconds; their ticks still have room in 64 bits
    TimeFields fields;
    text.Trim();
    fields.negative = !text.IsEmpty() && text[0] == u'-';
    std::int64_t number = 0;
    int colons = 0;
    for (int i = fields.negative; i < text.GetLength(); ++i) {
        if (IsDigit(text[i])) {
            number = std::min(number * 10 + (text[i] - u'0'), Most);
            fields.understood = true;
        } else if (text[i] == u':' && colons < 2) {
            fields.seconds = std::min((fields.seconds + number) * 60, Most);
            number = 0;
            ++colons;
        } else {
            fields.rest = text.Mid(i + 1);
            fields.isDecimal = text[i] == u'.' || text[i] == u',';
            fields.understood |= !fields.rest.IsEmpty() && IsDigit(fields.rest[0]);
            break;
        }
    }
    fields.seconds = std::min(fields.seconds + number, Most);
    return fields;
}

CTPos GetTime(const TimeFields& fields) {
    std::int64_t ticks = fields.seconds * TicksPerSecond, unit = TicksPerSecond;
    for (int i = 0; i < fields.rest.GetLength() && IsDigit(fields.rest[i]); ++i) {
        unit /= 10;
        ticks += (fields.rest[i] - u'0') * unit;
    }
    return fields.Signed(ticks);
}

// What lies before 0 is counted as its reflection, so that a move has the same length both ways.
std::int64_t CountFrames(CTPos position, CTDur frame, bool nearest) {
    const std::int64_t ticks = std::abs(std::max(position.GetSamples(), -std::numeric_limits<std::int64_t>::max()));
    const std::int64_t length = frame.GetSamples();
    return ticks / length + (nearest && ticks % length >= length - length / 2);
}
std::int64_t GetFirstFrameIn(std::int64_t second, CTDur frame) {
    return (second * TicksPerSecond + frame.GetSamples() - 1) / frame.GetSamples();
}

} // namespace

CString TPosToString(CTPos position, int decimals) {
    return FormatTPos(position, decimals);
}
CTPos StringToTPos(const CString& text, bool& understood) {
    const TimeFields fields = ReadFields(text);
    understood = fields.understood;
    return GetTime(fields);
}

CString FormatTime(CTPos position) {
    return FormatTPos(position, 3);
}
CTPos UnformatTime(const CString& text) {
    return GetTime(ReadFields(text));
}

CString FormatTimeAndFrames(CTPos position, CTDur frame, bool nearest) {
    const std::int64_t count = CountFrames(position, frame, nearest);
    const std::int64_t second = count * frame.GetSamples() / TicksPerSecond;
    CString text;
    text.Format(u"%s%d:%02d:%02d/%02d", position < 0 && count > 0 ? u"-" : u"", second / 3600, second / 60 % 60,
                second % 60, count - GetFirstFrameIn(second, frame));
    return text;
}
CTPos UnformatTimeAndFrames(const CString& text, CTDur frame) {
    const TimeFields fields = ReadFields(text);
    if (fields.isDecimal) { // "4.5" is four and a half seconds
        const double frames =
            static_cast<double>(GetTime(fields).GetSamples()) / static_cast<double>(frame.GetSamples());
        return RoundHalfUp(frames) * frame.GetSamples();
    }
    return fields.Signed((GetFirstFrameIn(fields.seconds, frame) + _wtoi(fields.rest)) * frame.GetSamples());
}

CString FormatFrames(CTPos position, CTDur frame, bool nearest) {
    const std::int64_t count = CountFrames(position, frame, nearest);
    CString text;
    text.Format(u"%d", position < 0 ? -count : count);
    return text;
}
CTPos UnformatFrames(const CString& text, CTDur frame) {
    return _wtoi64(text) * frame.GetSamples();
}

} // namespace UI

} // namespace OrvanAV
