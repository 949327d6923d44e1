#pragma once

// How the rows of an object, and its handles on the picture, change one of its envelopes.

#include "engine/foundation/TimeBase.h"
#include "platform/base/Types.h"

#include <optional>
#include <vector>

namespace OrvanAV {
class CParams;
}
namespace Timeline {
class CKeyframeEnvelope;
}

// Gives the settings to a key, as one undo step. Without `key`, an envelope that has only one keeps it, and so does one
// that changes nothing within its clip; any other gets a key at the caret. Changes by the same `control`, one after the
// other, are one step; 0 is none.
void ChangeKey(Timeline::CKeyframeEnvelope& envelope, std::optional<int> key, const OrvanAV::CParams& params,
               UINT description, UINT control = 0);

std::vector<int> GetKeysByTime(const Timeline::CKeyframeEnvelope& envelope);
OrvanAV::CTPos GetCaretIn(const Timeline::CKeyframeEnvelope& envelope); // in the time of its keys
// False when it is switched off, or when a new key would stand outside its clip.
bool CanChangeAtCaret(const Timeline::CKeyframeEnvelope& envelope);
