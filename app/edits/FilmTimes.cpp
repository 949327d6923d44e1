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

CTPos ToFrame(CTPos position, QuantizeType type) {
    if (GetAppAttributesMgr().GetBool(u"Quantize To Frames")) {
        position += type == Quantize_Down ? Little : -Little;
        GetOpenDocument()->QuantizeToFrames(position, type);
    }
    return position;
}

CTDur GetShared(const CTRange& a, const CTRange& b) {
    return std::min(a.GetRight(), b.GetRight()) - std::max(a.GetLeft(), b.GetLeft());
}

} // namespace FilmTimes
