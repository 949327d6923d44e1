#include "app/properties/crop/CropGeometry.h"

#include <bit>
#include <cmath>

namespace {

double& EdgeOf(O2DDblRect& rect, unsigned edge) {
    return edge == Crop_Left ? rect.left : edge == Crop_Right ? rect.right : edge == Crop_Top ? rect.top : rect.bottom;
}
bool IsSideways(unsigned edge) {
    return edge & (Crop_Left | Crop_Right);
}
unsigned Opposite(unsigned edge) {
    return edge ^ (IsSideways(edge) ? Crop_Left | Crop_Right : Crop_Top | Crop_Bottom);
}
double GetShape(const O2DDblRect& rect) {
    return rect.Height() ? std::abs(rect.Width() / rect.Height()) : 0;
}

// Cuts the longer side, as far as the shape asks for it.
void Reduce(double& width, double& height, double shape) {
    if (std::abs(width) < shape * std::abs(height)) {
        height = std::copysign(width / shape, height);
    } else {
        width = std::copysign(shape * height, width);
    }
}

// The corner opposite to the one that has moved stays.
O2DDblRect FitCorner(O2DDblRect rect, unsigned corner, double shape) {
    const unsigned side = corner & (Crop_Left | Crop_Right), end = corner & (Crop_Top | Crop_Bottom);
    const double x = EdgeOf(rect, Opposite(side)), y = EdgeOf(rect, Opposite(end));
    double width = std::clamp(EdgeOf(rect, side), 0.0, 1.0) - x, height = std::clamp(EdgeOf(rect, end), 0.0, 1.0) - y;
    Reduce(width, height, shape);
    EdgeOf(rect, side) = x + width;
    EdgeOf(rect, end) = y + height;
    return rect;
}

O2DDblRect FitAboutCentre(const O2DDblRect& rect, bool keepShape, double shape) {
    const auto fit = [](double half, double centre) {
        return std::copysign(std::min({std::abs(half), centre, 1 - centre}), half);
    };
    const O2DDblPoint centre = rect.CenterPoint();
    double x = fit(rect.Width() / 2, centre.x), y = fit(rect.Height() / 2, centre.y);
    if (keepShape) {
        Reduce(x, y, shape);
    }
    return {centre.x - x, centre.y - y, centre.x + x, centre.y + y};
}

} // namespace

O2DDblRect CropDrag::MoveBy(const O2DDblPoint& movement, bool aboutCentre) const {
    O2DDblRect rect = start;
    if (part == Crop_Whole) {
        rect.Offset(std::max(-start.left, std::min(movement.x, 1 - start.right)),
                    std::max(-start.top, std::min(movement.y, 1 - start.bottom)));
        return rect;
    }
    const auto move = [&](unsigned edge, double by) {
        EdgeOf(rect, edge) += by;
        EdgeOf(rect, Opposite(edge)) -= aboutCentre ? by : 0;
    };
    for (const unsigned edge : {Crop_Left, Crop_Right, Crop_Top, Crop_Bottom}) {
        if (part & edge) {
            move(edge, IsSideways(edge) ? movement.x : movement.y);
        }
    }
    const bool corner = !std::has_single_bit(part);
    if (!corner && snapShape > 0) {
        const bool sideways = IsSideways(part);
        const double lacking =
            sideways ? rect.Height() * snapShape - rect.Width() : rect.Width() / snapShape - rect.Height();
        const double by = (part & (Crop_Left | Crop_Top) ? -lacking : lacking) / (aboutCentre ? 2 : 1);
        if (std::abs(by) <= (sideways ? snapReach.x : snapReach.y)) {
            move(part, by);
        }
    }
    if (aboutCentre) {
        return FitAboutCentre(rect, corner, GetShape(start));
    }
    return corner ? FitCorner(rect, part, GetShape(start))
                  : PlaceCropEdge(rect, CropPart(part), EdgeOf(rect, part), false);
}

O2DDblRect PlaceCropEdge(const O2DDblRect& rect, CropPart edge, double place, bool keepShape) {
    O2DDblRect placed = rect;
    EdgeOf(placed, edge) = std::clamp(place, 0.0, 1.0);
    const double shape = GetShape(rect);
    if (!keepShape || shape == 0) {
        return placed;
    }
    const unsigned corner = edge & (Crop_Left | Crop_Top) ? Crop_Left | Crop_Top : Crop_Right | Crop_Bottom;
    const unsigned follower = corner ^ edge;
    const double extent = IsSideways(edge) ? std::abs(placed.Width()) / shape : std::abs(placed.Height()) * shape;
    EdgeOf(placed, follower) = EdgeOf(placed, Opposite(follower)) + (corner & Crop_Left ? -extent : extent);
    return FitCorner(placed, corner, shape);
}
