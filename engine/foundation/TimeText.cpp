#include "engine/foundation/TimeText.h"

#include "engine/foundation/Rounding.h"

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

} // namespace OrvanAV
