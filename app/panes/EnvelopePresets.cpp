#include "app/panes/EnvelopePresets.h"

#include "app/document/EnvelopeKinds.h"
#include "engine/parameters/CropParams.h"
#include "engine/parameters/MotionParams.h"
#include "platform/base/Translation.h"

#include <numbers>

using namespace OrvanAV;
using namespace Timeline;

namespace {

struct Moment {
    KeyMode mode;
    double seconds;
};
constexpr Moment Start{KeyMode_FromStart, 0}, AfterStart{KeyMode_FromStart, 1};
constexpr Moment BeforeEnd{KeyMode_FromEnd, -1}, End{KeyMode_FromEnd, 0};

template<class Value>
struct Row {
    const char16_t* label;
    std::vector<std::pair<Moment, Value>> keys;
    KeyInterpolation curve = KeyInterpolation_Linear;
};

template<class Envelope, class Value>
std::vector<Preset> CreatePresets(const std::vector<Row<Value>>& rows) {
    std::vector<Preset> presets;
    for (const Row<Value>& row : rows) {
        auto envelope = std::make_unique<Envelope>();
        auto& function = envelope->GetFunction();
        function.RemoveAllKeys();
        for (const auto& [moment, value] : row.keys) {
            typename std::remove_reference_t<decltype(function)>::Key key;
            key.mode = moment.mode;
            key.offset = moment.seconds;
            key.interpolation = row.curve;
            key.value = value;
            function.AddKey(key);
        }
        envelope->ApplyKeyModes({CTPos(Seconds(0)), CTPos(Seconds(3))});
        presets.push_back({row.label, std::move(envelope)});
    }
    return presets;
}

template<class Envelope>
std::vector<Preset> CreateFades(double none, double full) {
    return CreatePresets<Envelope, double>({
        {ListText(u"Fade In"), {{Start, none}, {AfterStart, full}}},
        {ListText(u"Fade Out"), {{BeforeEnd, full}, {End, none}}},
        {ListText(u"In and Out"), {{Start, none}, {AfterStart, full}, {BeforeEnd, full}, {End, none}}},
    });
}

using Params = Kernel::CPtr<CParams>;

// So much of the picture, at a place between its edges.
Params Crop(double area, double x = 0.5) {
    auto* const crop = new CCropParams;
    crop->SetMode(CCropParams::CropNormal);
    crop->SetArea(area);
    crop->SetPosition({x, 0.5});
    return crop;
}

// Moved by parts of the frame.
Params Motion(double scale, double x = 0, double y = 0, double turns = 0) {
    auto* const motion = new CMotionParams;
    motion->SetS(O2DLtScale(scale, scale));
    motion->SetPosX(x);
    motion->SetPosY(y);
    motion->SetRotation(turns * 2 * std::numbers::pi);
    return motion;
}

} // namespace

std::vector<Preset> CreateOpacityPresets() {
    return CreateFades<COpacityEnvelope>(0, 1);
}

std::vector<Preset> CreateVolumePresets() {
    return CreateFades<Timeline::CVolumeEnvelope>(-1, 0);
}

std::vector<Preset> CreatePanPresets() {
    return CreatePresets<CPanEnvelope, double>({
        {ListText(u"Left to Right"), {{Start, -1}, {End, 1}}},
        {ListText(u"Right to Left"), {{Start, 1}, {End, -1}}},
    });
}

std::vector<Preset> CreateCropPresets() {
    constexpr double Close = 0.5;
    return CreatePresets<CCropEnvelope, Params>({
        {ListText(u"Zoom In"), {{Start, Crop(1)}, {End, Crop(Close)}}},
        {ListText(u"Zoom Out"), {{Start, Crop(Close)}, {End, Crop(1)}}},
        {ListText(u"Pan Left"), {{Start, Crop(Close, 1)}, {End, Crop(Close, 0)}}},
        {ListText(u"Pan Right"), {{Start, Crop(Close, 0)}, {End, Crop(Close, 1)}}},
    });
}

std::vector<Preset> CreateMotionPresets() {
    constexpr double Small = 0.35, Aside = 0.28;
    constexpr KeyInterpolation Smooth = KeyInterpolation_CubicSmooth;
    return CreatePresets<CMotionEnvelope, Params>({
        {ListText(u"Top Left"), {{Start, Motion(Small, -Aside, -Aside)}}},
        {ListText(u"Top Right"), {{Start, Motion(Small, Aside, -Aside)}}},
        {ListText(u"Bottom Left"), {{Start, Motion(Small, -Aside, Aside)}}},
        {ListText(u"Bottom Right"), {{Start, Motion(Small, Aside, Aside)}}},
        {ListText(u"Slide In"), {{Start, Motion(1, -1)}, {AfterStart, Motion(1)}}, Smooth},
        {ListText(u"Spin In"), {{Start, Motion(0.2, 0, 0, -1)}, {AfterStart, Motion(1)}}, Smooth},
    });
}
