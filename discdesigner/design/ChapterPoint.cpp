#include "discdesigner/design/ChapterPoint.h"

using namespace OrvanAV;

std::vector<bool> ChapterPoint::ValidDuration(const std::vector<ChapterPoint>& points, CTPos end,
                                              std::int64_t minimum) {
    std::vector<bool> valid(points.size());
    const ChapterPoint* last = nullptr; // of those that the disc can have
    for (std::size_t i = 0; i < points.size(); ++i) {
        const CTPos position = points[i].position;
        const bool isFarEnough = !last || (position - last->position).GetMilliseconds() >= minimum;
        if (isFarEnough && (end - position).GetMilliseconds() >= minimum) {
            valid[i] = true;
            last = &points[i];
        }
    }
    return valid;
}
