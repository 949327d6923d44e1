#include "engine/foundation/TimeRange.h"

#include "engine/foundation/Double128.h"
#include "platform/common/ArchiveHelpers.h"

namespace OrvanAV {
namespace {

const Persist::Class<CTRange> enteredTRange("class OrvanAV::CTRange", "CTRange");

} // namespace

void CTRange::Serialize(CArchive& archive) {
    std::int32_t schema = 10;
    OCFF::SerializeSchema(archive, schema);
    CTPos left = GetLeft(), right = GetRight();
    OCFF::Serialize(archive, left);
    OCFF::Serialize(archive, right);
    SetRange(left, right);
}

CTPos CTRange::Centre() const {
    return static_cast<std::int64_t>((__int128(GetLeft().GetSamples()) + GetRight().GetSamples()) / 2);
}
void CTRange::Centre(CDouble128& exact) const {
    exact = (CDouble128(GetLeft().GetSamples()) + CDouble128(GetRight().GetSamples())) * CDouble128(0.5);
}

CTPos CTRange::Interpolate(double part) const {
    const auto left = static_cast<double>(GetLeft().GetSamples());
    return RoundHalfUp(static_cast<double>(Size().GetSamples()) * part + left);
}
double CTRange::GetParam(CTPos position) const {
    return static_cast<double>((position - GetLeft()).GetSamples()) / static_cast<double>(Size().GetSamples());
}

void CTRange::SetToStandardRate(double rate) {
    CTPos left = GetLeft(), right = GetRight();
    left.SetToStandardRate(rate);
    right.SetToStandardRate(rate);
    SetRange(left, right);
}
void CTRange::SetFromStandardRate(double rate) {
    CTPos left = GetLeft(), right = GetRight();
    left.SetFromStandardRate(rate);
    right.SetFromStandardRate(rate);
    SetRange(left, right);
}

} // namespace OrvanAV
