#include "engine/parameters/Envelope.h"

namespace OrvanAV {

void KeyPlace::SetMode(KeyMode newMode, const CTRange& range) {
    mode = newMode;
    UpdateOffset(range);
}

void KeyPlace::UpdateOffset(const CTRange& range) {
    isOffsetValid = false;
    switch (mode) {
    case KeyMode_Proportional:
        isOffsetValid = range.GetLeft() != range.GetRight();
        offset = isOffsetValid ? range.GetParam(time) : 0;
        break;
    case KeyMode_FromStart:
        offset = (time - range.GetLeft()).GetSeconds();
        break;
    case KeyMode_FromEnd:
        offset = (time - range.GetRight()).GetSeconds();
        break;
    default:
        break;
    }
}

bool KeyPlace::ApplyMode(const CTRange& range) {
    switch (mode) {
    case KeyMode_Proportional:
        if (range.IsEmpty()) {
            return false;
        }
        if (!isOffsetValid) {
            UpdateOffset(range);
            return false;
        }
        time = range.GetLeft() + CTDur(RoundTowardZero(static_cast<double>(range.Size().GetSamples()) * offset));
        return true;
    case KeyMode_FromStart:
        time = range.GetLeft() + CTDur(Seconds(offset));
        return true;
    case KeyMode_FromEnd:
        time = range.GetRight() + CTDur(Seconds(offset));
        return true;
    default:
        return false;
    }
}

bool operator==(const KeyPlace& a, const KeyPlace& b) {
    return a.time == b.time && a.interpolation == b.interpolation && std::fabs(a.offset - b.offset) <= 1e-6 &&
           a.mode == b.mode && a.isOffsetValid == b.isOffsetValid;
}

void KeyPlace::SerializeRest(CArchive& archive, std::int32_t schema) {
    OCFF::SerializeAsDWord(archive, interpolation);
    if (schema >= 2) {
        OCFF::Serialize(archive, offset);
        if (schema >= 4) {
            OCFF::SerializeAsDWord(archive, mode);
        } else {
            OCFF::SerializeAsBool(archive, mode);
        }
    }
    isOffsetValid = isOffsetValid || schema < 3;
    if (schema >= 3) {
        OCFF::SerializeAsBool(archive, isOffsetValid);
    }
}

} // namespace OrvanAV
