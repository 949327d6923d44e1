#include "app/edits/FilmTimes.h"

#include "app/document/KestravaDoc.h"
#include "ui/program/AppAttributesMgr.h"

using namespace OrvanAV;

namespace FilmTimes {

CTDur GetFrame() {
    return CurrentFilm()->timeline->GetVideoUnitDuration();
}
CTDur GetHalfFrame() {
    return GetFrame().GetSamples() / 2 + Little.GetSamples();
}

static bool AlignsToFrames() {
    return GetAppAttributesMgr().GetBool(u"Quantize To Frames");
}
CTPos AlignToFrames(CTPos position, QuantizeType type) {
    if (AlignsToFrames()) {
        GetOpenDocument()->QuantizeToFrames(position, type);
    }
    return position;
}
CTPos ToFrame(CTPos position, QuantizeType type) {
    return AlignsToFrames() ? AlignToFrames(position + (type == Quantize_Down ? Little : -Little), type) : position;
}
bool IsOnFrame(CTPos position) {
    return std::abs((ToFrame(position) - position).GetSamples()) < Little.GetSamples();
}

CTDur GetShared(const CTRange& a, const CTRange& b) {
    return std::min(a.GetRight(), b.GetRight()) - std::max(a.GetLeft(), b.GetLeft());
}

} // namespace FilmTimes
