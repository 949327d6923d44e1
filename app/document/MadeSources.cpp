#include "app/document/MadeSources.h"

#include "app/document/FilmPicture.h"
#include "app/document/TextResources.h"
#include "engine/effects/TextParams.h"
#include "platform/base/Resources.h"
#include "ui/program/AppAttributesMgr.h"
#include "ui/program/Ids.h"
#include "ui/program/Program.h"

#include <algorithm>

namespace {

constexpr UINT Text = 3, Background = 222, QuickShape = 532;
constexpr Resources::Text Texts[] = {{Text, u"Text"}, {Background, u"Background"}, {QuickShape, u"QuickShape"}};
const Resources::Add addTexts(Texts);

constexpr MadeSource Sources[] = {
    {ID_MEDIA_NEW_TITLE, Text, u"TextSource", "class OrvanAV::Sources::CTextParams"},
    {ID_MEDIA_NEW_BACKGROUND, Background, u"ColourSource", "class OrvanAV::Sources::CColourParams"},
    {ID_MEDIA_NEW_QUICK_SHAPE, QuickShape, u"QuickShapeSource", "class OrvanAV::Sources::CQuickShapeParams"},
    {ID_MEDIA_NEW_TIME_CODE, QuickShape, u"TimeCodeSource", "class OrvanAV::Sources::CTimeCodeParams"},
};

} // namespace

std::unique_ptr<Timeline::CKeyframeEnvelope> MadeSource::CreateEnvelope() const {
    return Timeline::CreateParamsEnvelope(paramsClass, kindName);
}

std::unique_ptr<Timeline::CDrawSource> CreateNewTitle() {
    const CSize frame = GetDocumentSquarePixelSize();
    return CreateNewTitle(std::min(frame.cx, frame.cy) / 8); // in an upright film a line has less room
}

std::unique_ptr<Timeline::CDrawSource> CreateNewTitle(int points) {
    auto title = Timeline::CreateTitle(LoadResourceString(Text_MyTitle), points);
    title->SetRange({0, OrvanAV::CTPos(GetAppAttributesMgr().GetLongLong(u"Proc Source Duration"))});
    title->SetName(LoadResourceString(Text));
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
    return *std::ranges::find(Sources, command, &MadeSource::command);
}
