#include "app/panes/MadeSources.h"

#include "app/panes/Texts.h"
#include "app/shell/Ids.h"

#include <algorithm>

namespace {

constexpr MadeSource sources[] = {
    {ID_MEDIA_NEW_TITLE, IDS_SOURCE_TEXT, u"TextSource", "class OrvanAV::Sources::CTextParams"},
    {ID_MEDIA_NEW_BACKGROUND, IDS_SOURCE_BACKGROUND, u"ColourSource", "class OrvanAV::Sources::CColourParams"},
    {ID_MEDIA_NEW_QUICK_SHAPE, IDS_SOURCE_QUICK_SHAPE, u"QuickShapeSource",
     "class OrvanAV::Sources::CQuickShapeParams"},
    {ID_MEDIA_NEW_TIME_CODE, IDS_SOURCE_QUICK_SHAPE, u"TimeCodeSource", "class OrvanAV::Sources::CTimeCodeParams"},
};

} // namespace

std::unique_ptr<Timeline::CKeyframeEnvelope> MadeSource::CreateEnvelope() const {
    return Timeline::CreateParamsEnvelope(paramsClass, kindName);
}

std::span<const MadeSource> GetMadeSources() {
    return sources;
}

const MadeSource& FindMadeSource(UINT command) {
    return *std::ranges::find(sources, command, &MadeSource::command);
}
