#pragma once

// The curves by which a value moves from one key of an envelope to the next.

#include <cstdint>

namespace OrvanAV {

enum KeyInterpolation : std::int32_t { // stored
    KeyInterpolation_Jump,             // the next key's value at once
    KeyInterpolation_Hold,             // the key's own value until the next key
    KeyInterpolation_Linear,
    KeyInterpolation_QuadraticSlow,
    KeyInterpolation_QuadraticFast,
    KeyInterpolation_CubicSmooth,
    KeyInterpolation_CubicSharp
};

// Where on the way from 0 to 1 the value stands when a part x of the time has passed. An unknown kind is linear.
double EvaluateFunction(KeyInterpolation kind, double x);

// The same curve as factors of x^3, x^2, x and 1, for drawing; all 0 for an unknown kind.
void GetCubicCoeffs(KeyInterpolation kind, double (&coefficients)[4]);

} // namespace OrvanAV
