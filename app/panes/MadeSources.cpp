#include "app/panes/MadeSources.h"

#include "app/panes/Texts.h"
#include "app/preview/FilmPicture.h"
#include "app/preview/TextResources.h"
#include "app/shell/AppAttributesMgr.h"
#include "app/shell/Ids.h"
#include "app/shell/Shell.h"
#include "engine/effects/TextParams.h"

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

std::unique_ptr<Timeline::CDrawSource> CreateNewTitle() {
    auto title = Timeline::CreateTitle(LoadResourceString(Text_MyTitle), GetDocumentSquarePixelSize().cy / 8);
    title->SetRange({0, OrvanAV::CTPos(GetAppAttributesMgr().GetLongLong(u"Proc Source Duration", 0))});
    title->SetName(LoadResourceString(IDS_SOURCE_TEXT));
    return title;
}

std::unique_ptr<Timeline::CKeyframeEnvelope> CreateTextEnvelope(const CString& text, int points) {
    const MadeSource& source = FindMadeSource(ID_MEDIA_NEW_TITLE);
    auto envelope = Timeline::CreateParamsEnvelope(source.paramsClass, source.kindName);
    const Kernel::CPtr<OrvanAV::Sources::CTextParams> params(new OrvanAV::Sources::CTextParams);
    params->SetText(text, points);
    envelope->SetKeyParams(0, *params);
    return envelope;
}

const MadeSource& FindMadeSource(UINT command) {
    return *std::ranges::find(sources, command, &MadeSource::command);
}
