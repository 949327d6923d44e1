#include "platform/geometry/QuickShapeKinds.h"

#include "platform/base/Translation.h"

#include <numbers>

namespace {

using Handles = std::span<const O2DQuickShapeParam>;
using Points = std::vector<O2DDblPoint>;
using Param = O2DQuickShapeParam;

constexpr double Pi = std::numbers::pi;

double Part(const Param& handle) { // most handles count in thousandths
    return handle.GetValue() / 1000.0;
}

// --- Building blocks -----------------------------------------------------------------------------------------------
O2DPolyCurve Stretched(O2DPolyCurve curve, double width, double height) { // from a square with sides of 1
    curve.Transform(O2DLtScale(width, height));
    return curve;
}

O2DPolyCurve Filling(O2DPolyCurve curve, double width, double height) { // whatever its size was
    curve.Transform(O2DLtGeneral::FromTo(curve.GetBBox(), {0, 0, width, height}));
    return curve;
}

O2DPolyCurve Polygon(const Points& corners, double width, double height) { // in parts of the sides
    O2DPolyCurve result;
    result.AppendPolygon(corners);
    return Stretched(result, width, height);
}

O2DDblPoint OnCircle(double turns, double radius = 1) { // clockwise from the top
    return {radius * std::sin(2 * Pi * turns), -radius * std::cos(2 * Pi * turns)};
}

// Goes on along an ellipse, in turns clockwise from the top.
void ArcTo(O2DPolyCurve& curve, const O2DDblPoint& middle, double a, double b, double from, double to) {
    const int parts = static_cast<int>(std::ceil(std::abs(to - from) * 4 - 1e-9));
    const double step = (to - from) / parts, reach = 4.0 / 3 * std::tan(Pi * step / 2);
    const auto at = [&](double turns, double ahead) {
        const O2DDblPoint place = OnCircle(turns) + OnCircle(turns + 0.25, ahead);
        return middle + O2DDblPoint(a * place.x, b * place.y);
    };
    for (int i = 0; i < parts; ++i) {
        const double begin = from + i * step;
        curve.CubicTo(at(begin, reach), at(begin + step, -reach), at(begin + step, 0));
    }
}

// Goes on with a bulge to the left of the way.
void BulgeTo(O2DPolyCurve& curve, const O2DDblPoint& to, double height) {
    const O2DDblPoint from = curve.GetPoints().back(), way = to - from;
    const O2DDblPoint out = O2DDblPoint(way.y, -way.x) * (height * 4 / 3);
    curve.CubicTo(from + out, to + out, to);
}

O2DPolyCurve Rounded(const Points& corners, double radius) {
    O2DPolyCurve result;
    for (std::size_t i = 0; i < corners.size(); ++i) {
        const O2DDblPoint &corner = corners[i], &before = corners[(i + corners.size() - 1) % corners.size()],
                          &after = corners[(i + 1) % corners.size()];
        const auto towards = [&](const O2DDblPoint& other, double distance) {
            return corner + (other - corner) * std::min(distance / Distance(corner, other), 0.5);
        };
        const O2DDblPoint begin = towards(before, radius);
        if (i) {
            result.LineTo(begin);
        } else {
            result.MoveTo(begin);
        }
        if (radius > 0) {
            const double control = radius * (1 - 0.5522847498);
            result.CubicTo(towards(before, control), towards(after, control), towards(after, radius));
        }
    }
    result.ClosePath();
    return result;
}

Points Reversed(const Points& points) { // a hole goes round the other way
    return {points.rbegin(), points.rend()};
}

// --- Shapes of one kind --------------------------------------------------------------------------------------------
O2DPolyCurve RegularPolygon(int corners, double width, double height) {
    Points points;
    for (int i = 0; i < corners; ++i) {
        points.push_back(OnCircle(static_cast<double>(i) / corners));
    }
    O2DPolyCurve result;
    result.AppendPolygon(points);
    return Filling(result, width, height);
}

O2DPolyCurve Star(Handles handles, double width, double height) {
    const int count = handles[0].GetValue();
    Points points;
    for (int i = 0; i < count; ++i) {
        points.push_back(OnCircle(static_cast<double>(i) / count));
        points.push_back(OnCircle((i + 0.5) / count, Part(handles[1])));
    }
    O2DPolyCurve result;
    result.AppendPolygon(points);
    return Filling(result, width, height);
}

O2DPolyCurve Gear(Handles handles, double width, double height) {
    const int count = handles[0].GetValue();
    const double foot = 1 - Part(handles[1]);
    Points points;
    for (int i = 0; i < count; ++i) {
        for (const auto& [place, radius] : {std::pair{-0.3, foot}, {-0.18, 1.0}, {0.18, 1.0}, {0.3, foot}}) {
            points.push_back(OnCircle((i + place) / count, radius));
        }
    }
    O2DPolyCurve result;
    result.AppendPolygon(points);
    O2DPolyCurve hole;
    const double radius = foot * Part(handles[2]);
    hole.MoveTo(OnCircle(0, radius));
    ArcTo(hole, {}, radius, radius, 0, -1);
    hole.ClosePath();
    result.Append(hole);
    return Filling(result, width, height);
}

O2DPolyCurve Flower(Handles handles, double width, double height) {
    const int count = handles[0].GetValue();
    const double notch = Part(handles[1]), petal = 1.0 / count;
    // The controls that make the middle of a petal reach the edge.
    const double reach = (8 - 2 * notch * std::cos(Pi * petal)) / (6 * std::cos(0.8 * Pi * petal));
    O2DPolyCurve result;
    result.MoveTo(OnCircle(-petal / 2, notch));
    for (int i = 0; i < count; ++i) {
        const double middle = i * petal;
        result.CubicTo(OnCircle(middle - 0.4 * petal, reach), OnCircle(middle + 0.4 * petal, reach),
                       OnCircle(middle + petal / 2, notch));
    }
    result.ClosePath();
    return Filling(result, width, height);
}

O2DPolyCurve Sun(Handles handles, double width, double height) {
    const int count = handles[0].GetValue();
    const double disc = Part(handles[1]), gap = (1 - disc) / 4;
    O2DPolyCurve result;
    result.AppendEllipse({-disc, -disc, disc, disc});
    for (int i = 0; i < count; ++i) {
        const double middle = static_cast<double>(i) / count;
        result.AppendPolygon(
            {OnCircle(middle), OnCircle(middle + 0.3 / count, disc + gap), OnCircle(middle - 0.3 / count, disc + gap)});
    }
    return Filling(result, width, height);
}

O2DPolyCurve Pie(Handles handles, double width, double height) {
    const double from = handles[0].GetValue() / 360.0, size = handles[1].GetValue() / 360.0;
    O2DPolyCurve result;
    result.MoveTo({0.5, 0.5});
    result.LineTo(O2DDblPoint(0.5, 0.5) + OnCircle(from, 0.5));
    ArcTo(result, {0.5, 0.5}, 0.5, 0.5, from, from + size);
    result.ClosePath();
    return Stretched(result, width, height);
}

O2DPolyCurve Moon(Handles handles, double width, double height) {
    // The inner arc runs through both horns and the point that the handle sets.
    const O2DDblPoint upper = OnCircle(1.0 / 8), lower = OnCircle(3.0 / 8);
    const double inner = 2 * Part(handles[0]) - 1;
    const double middle = (upper.x * upper.x + upper.y * upper.y - inner * inner) / (2 * (upper.x - inner));
    const double radius = middle - inner, horn = 0.5 + std::atan2(middle - lower.x, lower.y) / (2 * Pi);
    O2DPolyCurve result;
    result.MoveTo(upper);
    ArcTo(result, {}, 1, 1, 1.0 / 8, 3.0 / 8 - 1);
    ArcTo(result, {middle, 0}, radius, radius, horn, 1.5 - horn);
    result.ClosePath();
    return Filling(result, width, height);
}

O2DPolyCurve Heart(Handles, double width, double height) {
    O2DPolyCurve result;
    result.MoveTo({0.5, 1});
    result.CubicTo({0.2, 0.75}, {0, 0.55}, {0, 0.3});
    result.CubicTo({0, 0.12}, {0.12, 0}, {0.27, 0});
    result.CubicTo({0.37, 0}, {0.46, 0.06}, {0.5, 0.17});
    result.CubicTo({0.54, 0.06}, {0.63, 0}, {0.73, 0});
    result.CubicTo({0.88, 0}, {1, 0.12}, {1, 0.3});
    result.CubicTo({1, 0.55}, {0.8, 0.75}, {0.5, 1});
    result.ClosePath();
    return Stretched(result, width, height);
}

O2DPolyCurve Drop(Handles, double width, double height) {
    O2DPolyCurve result;
    result.MoveTo({0.5, 0});
    result.CubicTo({0.6, 0.25}, {1, 0.45}, {1, 0.68});
    ArcTo(result, {0.5, 0.68}, 0.5, 0.32, 0.25, 0.75);
    result.CubicTo({0, 0.45}, {0.4, 0.25}, {0.5, 0});
    result.ClosePath();
    return Stretched(result, width, height);
}

O2DPolyCurve Cloud() {
    O2DPolyCurve result;
    result.MoveTo({0.22, 1});
    BulgeTo(result, {0.2, 0.5}, 0.5);
    BulgeTo(result, {0.62, 0.3}, 0.5);
    BulgeTo(result, {0.83, 0.52}, 0.35);
    BulgeTo(result, {0.8, 1}, 0.45);
    result.ClosePath();
    return result;
}

O2DPolyCurve Wave(Handles handles, double width, double height) {
    const double crest = Part(handles[0]),
                 reach = crest * 2 * std::sqrt(3.0); // so that the curve just touches the edge
    O2DPolyCurve result;
    result.MoveTo({0, crest});
    result.CubicTo({1 / 3.0, crest - reach}, {2 / 3.0, crest + reach}, {1, crest});
    result.LineTo({1, 1 - crest});
    result.CubicTo({2 / 3.0, 1 - crest + reach}, {1 / 3.0, 1 - crest - reach}, {0, 1 - crest});
    result.ClosePath();
    return Stretched(result, width, height);
}

// --- Bubbles: a body above, and a tail that ends on the lower edge ---------------------------------------------------
O2DPolyCurve SpeechBubble(Handles handles, double width, double height) {
    const double tail = Part(handles[0]) * width, bottom = Part(handles[1]) * height;
    const double foot = 0.08 * width;
    const double radius = std::min(Part(handles[2]) * std::min(width, bottom), width / 2 - foot);
    const double root = std::clamp(0.2 * width + 0.6 * tail, radius + foot, width - radius - foot);
    O2DPolyCurve result;
    result.MoveTo({width, radius});
    result.LineTo({width, bottom - radius});
    ArcTo(result, {width - radius, bottom - radius}, radius, radius, 0.25, 0.5);
    result.LineTo({root + foot, bottom});
    result.LineTo({tail, height});
    result.LineTo({root - foot, bottom});
    result.LineTo({radius, bottom});
    ArcTo(result, {radius, bottom - radius}, radius, radius, 0.5, 0.75);
    result.LineTo({0, radius});
    ArcTo(result, {radius, radius}, radius, radius, 0.75, 1);
    result.LineTo({width - radius, 0});
    ArcTo(result, {width - radius, radius}, radius, radius, 0, 0.25);
    result.ClosePath();
    return result;
}

O2DPolyCurve RoundSpeechBubble(Handles handles, double width, double height) {
    const double tail = Part(handles[0]), bottom = Part(handles[1]);
    const double root = 0.5 - (tail - 0.5) * 0.3, foot = 0.04; // in turns from the top: the lower half
    const O2DDblPoint middle(0.5, bottom / 2);
    O2DPolyCurve result;
    result.MoveTo({tail, 1});
    const O2DDblPoint out = OnCircle(root + foot, 0.5);
    result.LineTo(middle + O2DDblPoint(out.x, out.y * bottom));
    ArcTo(result, middle, 0.5, bottom / 2, root + foot, root - foot + 1);
    result.ClosePath();
    return Stretched(result, width, height);
}

O2DPolyCurve ThoughtBubble(Handles handles, double width, double height) {
    const double tail = Part(handles[0]);
    O2DPolyCurve result = Filling(Cloud(), 1, 0.75);
    const auto bubble = [&](double way, double a, double b) {
        const O2DDblPoint middle(std::clamp(0.5 + (tail - 0.5) * way, a, 1 - a), 1 - b - (1 - way) * 0.5);
        result.AppendEllipse({middle.x - a, middle.y - b, middle.x + a, middle.y + b});
    };
    bubble(0.7, 0.07, 0.05);
    bubble(1, 0.04, 0.03);
    return Stretched(result, width, height);
}

} // namespace

const std::vector<QuickShapeKind>& GetQuickShapeKinds() {
    static const std::vector<QuickShapeKind> kinds = {
        {ListText(u"Rectangle"),
         {{ListText(u"Round corners"), Param::Top, 0, 500, 0}},
         [](Handles handles, double w, double h) {
             return Rounded({{0, 0}, {w, 0}, {w, h}, {0, h}}, Part(handles[0]) * std::min(w, h));
         }},
        {ListText(u"Ellipse"),
         {},
         [](Handles, double w, double h) {
             O2DPolyCurve result;
             result.AppendEllipse({0, 0, w, h});
             return result;
         }},
        {ListText(u"Triangle"),
         {{ListText(u"Tip"), Param::Top, 0, 1000, 500}},
         [](Handles handles, double w, double h) {
             return Polygon({{Part(handles[0]), 0}, {1, 1}, {0, 1}}, w, h);
         }},
        {ListText(u"Right triangle"),
         {},
         [](Handles, double w, double h) {
             return Polygon({{0, 0}, {1, 1}, {0, 1}}, w, h);
         }},
        {ListText(u"Diamond"),
         {},
         [](Handles, double w, double h) {
             return Polygon({{0.5, 0}, {1, 0.5}, {0.5, 1}, {0, 0.5}}, w, h);
         }},
        {ListText(u"Parallelogram"),
         {{ListText(u"Slant"), Param::Top, 0, 900, 250}},
         [](Handles handles, double w, double h) {
             const double slant = Part(handles[0]);
             return Polygon({{slant, 0}, {1, 0}, {1 - slant, 1}, {0, 1}}, w, h);
         }},
        {ListText(u"Trapezium"),
         {{ListText(u"Slant"), Param::Top, 0, 500, 250}},
         [](Handles handles, double w, double h) {
             const double slant = Part(handles[0]);
             return Polygon({{slant, 0}, {1 - slant, 0}, {1, 1}, {0, 1}}, w, h);
         }},
        {ListText(u"Pentagon"), {}, [](Handles, double w, double h) { return RegularPolygon(5, w, h); }},
        {ListText(u"Hexagon"),
         {{ListText(u"Corners"), Param::Top, 0, 500, 250}},
         [](Handles handles, double w, double h) {
             const double cut = Part(handles[0]);
             return Polygon({{cut, 0}, {1 - cut, 0}, {1, 0.5}, {1 - cut, 1}, {cut, 1}, {0, 0.5}}, w, h);
         }},
        {ListText(u"Octagon"),
         {{ListText(u"Corners"), Param::Top, 0, 500, 293}},
         [](Handles handles, double w, double h) {
             const double c = Part(handles[0]);
             return Polygon({{c, 0}, {1 - c, 0}, {1, c}, {1, 1 - c}, {1 - c, 1}, {c, 1}, {0, 1 - c}, {0, c}}, w, h);
         }},
        {ListText(u"Cross"),
         {{ListText(u"Thickness"), Param::Top, 0, 500, 333}},
         [](Handles handles, double w, double h) {
             const double a = Part(handles[0]), b = 1 - a;
             return Polygon(
                 {{a, 0}, {b, 0}, {b, a}, {1, a}, {1, b}, {b, b}, {b, 1}, {a, 1}, {a, b}, {0, b}, {0, a}, {a, a}}, w,
                 h);
         }},
        {ListText(u"Frame"),
         {{ListText(u"Thickness"), Param::Top, 10, 490, 120}},
         [](Handles handles, double w, double h) {
             const double a = Part(handles[0]) * std::min(w, h);
             O2DPolyCurve result;
             result.AppendPolygon({{0, 0}, {w, 0}, {w, h}, {0, h}});
             result.AppendPolygon(Reversed({{a, a}, {w - a, a}, {w - a, h - a}, {a, h - a}}));
             return result;
         }},
        {ListText(u"Ring"),
         {{ListText(u"Thickness"), Param::Top, 10, 490, 150}},
         [](Handles handles, double w, double h) {
             const double a = Part(handles[0]) * std::min(w, h);
             O2DPolyCurve result;
             result.AppendEllipse({0, 0, w, h});
             result.MoveTo({w / 2, a});
             ArcTo(result, {w / 2, h / 2}, w / 2 - a, h / 2 - a, 0, -1);
             result.ClosePath();
             return result;
         }},
        {ListText(u"Pie"),
         {{ListText(u"Start"), Param::Top, 0, 360, 90}, {ListText(u"Size"), Param::Bottom, 1, 360, 270}},
         Pie},
        {ListText(u"Moon"), {{ListText(u"Thickness"), Param::Bottom, 50, 700, 350}}, Moon},
        {ListText(u"Star"),
         {{ListText(u"Points"), Param::Bottom, 3, 24, 5}, {ListText(u"Depth"), Param::Left, 100, 1000, 382}},
         Star},
        {ListText(u"Seal"),
         {{ListText(u"Points"), Param::Bottom, 8, 60, 24}, {ListText(u"Depth"), Param::Left, 100, 1000, 850}},
         Star},
        {ListText(u"Flower"),
         {{ListText(u"Petals"), Param::Bottom, 3, 20, 6}, {ListText(u"Depth"), Param::Left, 100, 950, 600}},
         Flower},
        {ListText(u"Heart"), {}, Heart},
        {ListText(u"Drop"), {}, Drop},
        {ListText(u"Cloud"), {}, [](Handles, double w, double h) { return Filling(Cloud(), w, h); }},
        {ListText(u"Lightning"),
         {},
         [](Handles, double w, double h) {
             return Polygon({{0.4, 0}, {0.85, 0}, {0.6, 0.35}, {1, 0.35}, {0.2, 1}, {0.4, 0.52}, {0, 0.52}}, w, h);
         }},
        {ListText(u"Sun"),
         {{ListText(u"Rays"), Param::Bottom, 4, 32, 12}, {ListText(u"Disc"), Param::Left, 100, 900, 550}},
         Sun},
        {ListText(u"Arrow"),
         {{ListText(u"Head"), Param::Top, 0, 1000, 600}, {ListText(u"Thickness"), Param::Left, 0, 450, 250}},
         [](Handles handles, double w, double h) {
             const double x = Part(handles[0]), y = Part(handles[1]);
             return Polygon({{0, y}, {x, y}, {x, 0}, {1, 0.5}, {x, 1}, {x, 1 - y}, {0, 1 - y}}, w, h);
         }},
        {ListText(u"Double arrow"),
         {{ListText(u"Head"), Param::Top, 500, 1000, 700}, {ListText(u"Thickness"), Param::Left, 0, 450, 250}},
         [](Handles handles, double w, double h) {
             const double b = Part(handles[0]), a = 1 - b, y = Part(handles[1]), z = 1 - y;
             return Polygon({{0, 0.5}, {a, 0}, {a, y}, {b, y}, {b, 0}, {1, 0.5}, {b, 1}, {b, z}, {a, z}, {a, 1}}, w, h);
         }},
        {ListText(u"Chevron"),
         {{ListText(u"Tip"), Param::Top, 0, 1000, 600}},
         [](Handles handles, double w, double h) {
             const double x = Part(handles[0]);
             return Polygon({{0, 0}, {x, 0}, {1, 0.5}, {x, 1}, {0, 1}, {1 - x, 0.5}}, w, h);
         }},
        {ListText(u"Bent arrow"),
         {{ListText(u"Head"), Param::Top, 300, 950, 650}, {ListText(u"Thickness"), Param::Right, 50, 240, 150}},
         [](Handles handles, double w, double h) {
             const double x = Part(handles[0]), half = Part(handles[1]);
             return Polygon({{0, 1},
                             {0, 0.3 - half},
                             {x, 0.3 - half},
                             {x, 0},
                             {1, 0.3},
                             {x, 0.6},
                             {x, 0.3 + half},
                             {2 * half, 0.3 + half},
                             {2 * half, 1}},
                            w, h);
         }},
        {ListText(u"Speech bubble"),
         {{ListText(u"Tail"), Param::Bottom, 0, 1000, 200},
          {ListText(u"Height"), Param::Right, 300, 1000, 750},
          {ListText(u"Round corners"), Param::Top, 0, 500, 200}},
         SpeechBubble},
        {ListText(u"Round speech bubble"),
         {{ListText(u"Tail"), Param::Bottom, 0, 1000, 200}, {ListText(u"Height"), Param::Right, 300, 1000, 800}},
         RoundSpeechBubble},
        {ListText(u"Thought bubble"), {{ListText(u"Tail"), Param::Bottom, 0, 1000, 150}}, ThoughtBubble},
        {ListText(u"Ribbon"),
         {{ListText(u"Ends"), Param::Top, 50, 400, 200}, {ListText(u"Drop"), Param::Left, 0, 500, 200}},
         [](Handles handles, double w, double h) {
             const double x = Part(handles[0]), y = Part(handles[1]), notch = x / 2, middle = (1 + y) / 2;
             return Polygon({{0, y},
                             {x, y},
                             {x, 0},
                             {1 - x, 0},
                             {1 - x, y},
                             {1, y},
                             {1 - notch, middle},
                             {1, 1},
                             {1 - x, 1},
                             {1 - x, 1 - y},
                             {x, 1 - y},
                             {x, 1},
                             {0, 1},
                             {notch, middle}},
                            w, h);
         }},
        {ListText(u"Wave"), {{ListText(u"Height"), Param::Left, 0, 250, 120}}, Wave},
        {ListText(u"Plain rectangle"),
         {},
         [](Handles, double w, double h) {
             return Polygon({{0, 0}, {1, 0}, {1, 1}, {0, 1}}, w, h);
         }},
        {ListText(u"Gear"),
         {{ListText(u"Teeth"), Param::Bottom, 5, 32, 10},
          {ListText(u"Depth"), Param::Left, 50, 500, 220},
          {ListText(u"Hole"), Param::Top, 0, 900, 400}},
         Gear},
    };
    return kinds;
}
