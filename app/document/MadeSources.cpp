#include "app/document/MadeSources.h"

#include "app/document/EnvelopeKinds.h"
#include "app/document/FilmPicture.h"
#include "app/document/TextResources.h"
#include "engine/effects/TextParams.h"
#include "engine/parameters/MotionParams.h"
#include "engine/text/TextAttributes.h"
#include "platform/base/Resources.h"
#include "platform/story/Commands.h"
#include "ui/program/AppAttributesMgr.h"
#include "ui/program/Ids.h"
#include "ui/program/Program.h"

#include <algorithm>

using namespace Timeline;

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

int GetShorterSide() { // of the open film: in an upright one a line has less room
    const CSize frame = GetDocumentSquarePixelSize();
    return std::min(frame.cx, frame.cy);
}

std::unique_ptr<CDrawSource> CreateTitleOf(std::unique_ptr<CTextObject> text) {
    auto title = std::make_unique<CDrawSource>();
    title->AddChild(text.release());
    title->SetRange({0, OrvanAV::CTPos(GetAppAttributesMgr().GetLongLong(u"Proc Source Duration"))});
    title->SetName(LoadResourceString(Text));
    return title;
}

} // namespace

std::unique_ptr<CKeyframeEnvelope> MadeSource::CreateEnvelope() const {
    return CreateParamsEnvelope(paramsClass, kindName);
}

std::unique_ptr<CDrawSource> CreateNewTitle() {
    return CreateTitleOf(CreateTextObject(LoadResourceString(Text_MyTitle), GetTitlePoints()));
}

std::unique_ptr<CDrawSource> CreateNewCaption() {
    std::unique_ptr<CTextObject> text = CreateCaptionText();
    const Kernel::CPtr<OrvanAV::CMotionParams> place(new OrvanAV::CMotionParams);
    place->SetPosY(CaptionPosY);
    GetMotionEnvelope(*text).SetKeyParams(0, *place);
    return CreateTitleOf(std::move(text));
}

std::unique_ptr<CTextObject> CreateCaptionText() {
    constexpr double EdgePerPoint = 1000 / 16.0; // a point has 1000 units
    const int points = GetCaptionPoints();
    OrvanAV::CPen edge(points * EdgePerPoint, RGB(0, 0, 0));
    edge.GetLineStyle()->SetBehindFill(true);
    std::unique_ptr<CTextObject> text = CreateTextObject(LoadResourceString(Text_MyTitle), points);
    Story::CSelection& letters = *text->GetTextParams(0)->GetWritableColumn()->GetLayout()->GetSelection();
    letters.SelectAll();
    Story::CCmdApplyGlyphDelta({Story::GlyphAtt::Pen, new OrvanAV::CTextPenAtt(edge, {})}).Do(letters);
    return text;
}

int GetTitlePoints() {
    return GetShorterSide() / 8;
}
int GetCaptionPoints() {
    return GetShorterSide() / 15;
}

std::unique_ptr<CKeyframeEnvelope> CreateTextEnvelope(const CString& text, int points) {
    const MadeSource& source = FindMadeSource(ID_MEDIA_NEW_TITLE);
    auto envelope = CreateParamsEnvelope(source.paramsClass, source.kindName);
    const Kernel::CPtr<OrvanAV::Sources::CTextParams> params(new OrvanAV::Sources::CTextParams);
    params->SetText(text, points);
    envelope->SetKeyParams(0, *params);
    return envelope;
}

const MadeSource& FindMadeSource(UINT command) {
    return *std::ranges::find(Sources, command, &MadeSource::command);
}
