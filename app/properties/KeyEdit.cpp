#include "app/properties/KeyEdit.h"

#include "app/document/Envelope.h"
#include "app/document/KestravaDoc.h"
#include "app/edits/KeyframeCmds.h"
#include "ui/program/Program.h"

#include <numeric>

using namespace OrvanAV;
using Timeline::CKeyframeEnvelope;

void ChangeKey(CKeyframeEnvelope& envelope, std::optional<int> key, const CParams& params, UINT description,
               UINT control) {
    const CTPos caret = GetCaretIn(envelope);
    int index = key ? *key : envelope.GetKeyCount() == 1 ? 0 : envelope.FindKeyAt(caret);
    CCmdSession session(GetOpenDocument(), LoadResourceString(description));
    if (index == Timeline::CEnvelope::NoKey) {
        const Kernel::CPtr<AddKeyframeCmd> add = new AddKeyframeCmd(envelope, caret);
        if (!session.Do(add)) {
            return;
        }
        index = add->GetAddedKey();
    }
    session.Do(new ParamsCmd(KeyframeSelection(&envelope, {index}), params, control));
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
