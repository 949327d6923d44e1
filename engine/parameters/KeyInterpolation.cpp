#include "engine/parameters/KeyInterpolation.h"

#include <algorithm>
#include <iterator>

namespace OrvanAV {
namespace {

constexpr double Curves[][4] = {{0, 0, 0, 1},  {0, 0, 0, 0},  {0, 0, 1, 0}, {0, 1, 0, 0},
                                {0, -1, 2, 0}, {-2, 3, 0, 0}, {4, -6, 3, 0}};

const double* FindCurve(KeyInterpolation kind) {
    return kind >= 0 && kind < std::ssize(Curves) ? Curves[kind] : nullptr;
}

} // namespace

double EvaluateFunction(KeyInterpolation kind, double x) {
    const double* const c = FindCurve(kind);
    return c ? ((c[0] * x + c[1]) * x + c[2]) * x + c[3] : x;
}

void GetCubicCoeffs(KeyInterpolation kind, double (&coefficients)[4]) {
    constexpr double Nothing[4] = {};
    const double* const c = FindCurve(kind);
    std::copy_n(c ? c : Nothing, 4, coefficients);
}

} // namespace OrvanAV
