#include "app/properties/KeyEdit.h"

#include "app/document/Envelope.h"
#include "app/document/KestravaDoc.h"
#include "app/edits/KeyframeCmds.h"
#include "ui/program/Program.h"

#include <numeric>

using namespace OrvanAV;
using Timeline::CKeyframeEnvelope;

// The keys that place all of the clip, when nothing changes within it: such as a part that was cut off behind the last
// one. Or none.
static std::vector<int> GetKeysOfStill(const CKeyframeEnvelope& envelope) {
    const CTRange range = envelope.GetAttributeRange();
    const std::vector<int> keys = GetKeysByTime(envelope);
    const auto next = std::ranges::find_if(keys, [&](int key) { return envelope.GetKeyTime(key) > range.GetLeft(); });
    if (next == keys.end()) {
        return {keys.back()};
    }
    if (envelope.GetKeyTime(*next) < range.GetRight()) {
        return {};
    }
    if (next == keys.begin()) {
        return {*next};
    }
    const int before = *std::prev(next);
    const bool isWithin =
        envelope.GetKeyTime(before) == range.GetLeft() || envelope.GetKeyTime(*next) == range.GetRight();
    return !isWithin && *envelope.GetKeyParams(before) == *envelope.GetKeyParams(*next) ? std::vector{before, *next}
                                                                                        : std::vector<int>();
}

void ChangeKey(CKeyframeEnvelope& envelope, std::optional<int> key, const CParams& params, UINT description,
               UINT control) {
    const CTPos caret = GetCaretIn(envelope);
    std::vector<int> keys = key ? std::vector{*key} : GetKeysOfStill(envelope);
    if (keys.empty()) {
        keys = {envelope.GetKeyCount() == 1 ? 0 : envelope.FindKeyAt(caret)};
    }
    CCmdSession session(GetOpenDocument(), LoadResourceString(description));
    if (keys.front() == Timeline::CEnvelope::NoKey) {
        const Kernel::CPtr<AddKeyframeCmd> add = new AddKeyframeCmd(envelope, caret);
        if (!session.Do(add)) {
            return;
        }
        keys = {add->GetAddedKey()};
    }
    session.Do(new ParamsCmd(KeyframeSelection(&envelope, keys), params, control));
}

std::vector<int> GetKeysByTime(const CKeyframeEnvelope& envelope) {
    std::vector<int> keys(static_cast<std::size_t>(envelope.GetKeyCount()));
    std::iota(keys.begin(), keys.end(), 0);
    std::ranges::stable_sort(keys, {}, [&](int key) { return envelope.GetKeyTime(key).GetSamples(); });
    return keys;
}

CTPos GetCaretIn(const CKeyframeEnvelope& envelope) {
    return envelope.GetTimelineXForm().GetInverse().ApplyTo(GetOpenDocument()->GetCaret(), Round_Nearest);
}

bool CanChangeAtCaret(const CKeyframeEnvelope& envelope) {
    const CTRange range = envelope.GetAttributeRange();
    const CTPos caret = GetCaretIn(envelope);
    return !envelope.IsMuted() &&
           (envelope.GetKeyCount() == 1 || (caret >= range.GetLeft() && caret <= range.GetRight()));
}
