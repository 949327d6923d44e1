#include "app/document/Envelope.h"

#include "app/document/EnvelopeGeometry.h"
#include "app/document/Film.h"
#include "engine/audioeffects/vst/VstEffect.h"
#include "engine/foundation/PictureUtilities.h"
#include "platform/base/Resources.h"
#include "platform/windows/DC.h"
#include "platform/windows/Dialog.h"
#include "ui/controls/EnvMapper.h"
#include "ui/program/ImageLists.h"

#include <ranges>

namespace Timeline {

using namespace OrvanAV;

IMPLEMENT_SERIAL(CEnvelope, CObject, 1)
IMPLEMENT_DYNAMIC(CNodeEnvelope, CEnvelope)
IMPLEMENT_SERIAL(CKeyframeEnvelope, CEnvelope, 1)

static constexpr CTDur KeyDistance = TicksPerSecond / 1000; // of two that make a step: nobody sees it

CEnvelope::CEnvelope(CBaseObject* owner, const CString& kindName) : COwnable(owner), m_kindName(kindName) {}

void CEnvelope::Serialize(CArchive& archive) {
    std::int32_t version = 10;
    OCFF::Serialize(archive, version);
    SerializeName(archive);
    SerializeMute(archive);
    if (version < 2) {
        CString dropped;
        archive >> dropped;
    }
}

// --- Keys ------------------------------------------------------------------------------------------------------------
int CEnvelope::GetCommonKeyMode() const {
    for (int index = 1; index < GetKeyCount(); ++index) {
        if (GetKeyMode(index) != GetKeyMode(0)) {
            return -1;
        }
    }
    return GetKeyCount() == 0 ? -1 : GetKeyMode(0);
}

int CEnvelope::FindKeyAt(CTPos time) const {
    const CTDur tolerance(Seconds(0.01));
    for (int index = 0; index < GetKeyCount(); ++index) {
        if (const CTDur distance = GetKeyTime(index) - time; distance <= tolerance && distance >= -tolerance) {
            return index;
        }
    }
    return NoKey;
}

int CEnvelope::FindNearestKey(CTPos time) const {
    int nearest = NoKey;
    double least = 0;
    for (int index = 0; index < GetKeyCount(); ++index) {
        const double distance = std::fabs((GetKeyTime(index) - time).GetSeconds());
        if (nearest == NoKey || distance < least) {
            nearest = index;
            least = distance;
        }
    }
    return nearest;
}

CTRange CEnvelope::GetKeyRange() const {
    if (GetKeyCount() == 0) {
        return {};
    }
    CTRange range(GetKeyTime(0), GetKeyTime(0));
    for (int index = 1; index < GetKeyCount(); ++index) {
        range.SetRange(std::min(range.GetLeft(), GetKeyTime(index)), std::max(range.GetRight(), GetKeyTime(index)));
    }
    return range;
}

CTRange CEnvelope::GetTimelineKeyRange() const {
    CTRange range = GetKeyRange();
    if (const CTimeObject* const object = GetTimeObject()) {
        object->GetTimeMap().ApplyTo(range, Round_Nearest);
    }
    return range;
}

CTimeXForm CEnvelope::GetTimelineXForm() const {
    const CTimeObject* const object = GetTimeObject();
    return object ? GetXForm() + object->GetTimelineXForm() : CTimeXForm();
}

void CEnvelope::ChangeKey(int index, const std::function<void(KeyPlace&)>& change) {
    int at = 0;
    ChangeKeys([&](KeyPlace& key) {
        if (at++ == index) {
            change(key);
        }
    });
}

// --- Keys and the range of the owner ---------------------------------------------------------------------------------
void CEnvelope::SetKeyModes(KeyMode mode, const CTRange& range) {
    ChangeKeys([&](KeyPlace& key) { key.SetMode(mode, range); });
}

void CEnvelope::UpdateKeyOffsets(const CTRange& range) {
    ChangeKeys([&](KeyPlace& key) { key.UpdateOffset(range); });
}

void CEnvelope::UpdateKeyOffset(int index, const CTRange& range) {
    ChangeKey(index, [&](KeyPlace& key) { key.UpdateOffset(range); });
}

// A fade that reaches to the other end gives way to the key there: of two at one time only the first counts. When no
// key is left between the ends, nothing would be seen.
bool CEnvelope::ApplyKeyModes(const CTRange& range) {
    const CTPos start = range.GetLeft(), end = range.GetRight();
    const CTPos first = start + KeyDistance, last = end - KeyDistance; // what is nearer to an end counts as there
    bool placed = false, hasStart = false, hasEnd = false, hasInside = false;
    ChangeKeys([&](KeyPlace& key) {
        placed |= key.ApplyMode(range);
        hasStart |= key.mode == KeyMode_FromStart && key.time < first;
        hasEnd |= key.mode == KeyMode_FromEnd && key.time > last;
        hasInside |= first < key.time && key.time < last;
    });
    if (first >= last) {
        return placed;
    }
    ChangeKeys([&](KeyPlace& key) {
        if (key.mode == KeyMode_FromStart && key.time > last && hasEnd) {
            key.time = hasInside ? std::max(key.time, end + KeyDistance) : last;
        } else if (key.mode == KeyMode_FromEnd && key.time < first && hasStart) {
            key.time = hasInside ? std::min(key.time, start - KeyDistance) : first;
        }
    });
    return placed;
}

// Those in time that is cut out gather at the cut. The first and the last of them stay, for the value before it and the
// one behind it: of several keys at one time only the first counts, and all that follows would have its value.
void CEnvelope::ShiftKeys(CTPos from, CTDur by) {
    SortKeys();
    from -= by > 0 ? KeyDistance : CTDur(); // both keys of a step make room, or it would become a slope
    const CTPos cut = from + by;
    std::vector<int> atCut;
    for (int index = 0; index < GetKeyCount(); ++index) {
        if (by < 0 && GetKeyMode(index) == KeyMode_Absolute && GetKeyTime(index) > cut - KeyDistance &&
            GetKeyTime(index) <= from + KeyDistance) {
            atCut.push_back(index);
        }
    }
    const auto last = std::ranges::find_if(atCut, [&](int key) { return GetKeyTime(key) == GetKeyTime(atCut.back()); });
    ChangeKeys([&](KeyPlace& key) {
        if (key.mode == KeyMode_Absolute) {
            key.time = key.time >= from ? key.time + by : std::min(key.time, cut);
        }
    });
    if (last == atCut.end() || last == atCut.begin()) {
        return;
    }
    const CTPos behind = GetKeyTime(atCut.front()) + KeyDistance;
    ChangeKey(*last, [&](KeyPlace& key) { key.time = std::max(key.time, behind); });
    atCut.erase(last);
    for (const int key : atCut | std::views::drop(1) | std::views::reverse) {
        RemoveKey(key);
    }
}

void CEnvelope::RetimeForTarget(const CTimeObject& target, bool fromClip, const CTimeXForm* targetMap) {
    const CTimeObject* const object = GetTimeObject();
    CTimeXForm change = GetTimelineXForm();
    if ((object ? object->IsSource() : fromClip) && target.IsSource()) {
        const CTPos from = object ? object->GetTimelineRange().GetLeft() : CTPos();
        change.AndTranslate((target.GetTimelineRange().GetLeft() - from).GetSamples());
    }
    change += (targetMap ? *targetMap : target.GetTimelineXForm()).GetInverse();
    TransformTimes(change);
}

void CEnvelope::DrawKeyMark(CDC& dc, const CPoint& point, bool selected) {
    GetImageLists().GetKeyMarks().Draw(dc, selected, point.x, point.y, OrvanUiGdi::ImageList::Centred);
}

void CEnvelope::DrawKeys(CDC& dc, const EnvelopeGeometry& strip) const {
    for (int index = 0; index < GetKeyCount(); ++index) {
        DrawKey(index, false, dc, strip);
    }
}

// --- Numbers ---------------------------------------------------------------------------------------------------------
CDoubleEnvelope::CDoubleEnvelope(CBaseObject* owner, double defaultValue, UINT nameText, const CString& kindName)
    : EnvelopeOf(owner, kindName) {
    m_function = OrvanAV::CNodeEnvelope<double>(defaultValue);
    if (nameText != 0) {
        SetName(Resources::FindText(nameText));
    }
}

void CDoubleEnvelope::Serialize(CArchive& archive) {
    std::int32_t version = 10;
    OCFF::Serialize(archive, version);
    CEnvelope::Serialize(archive);
    OCFF::Serialize(archive, m_function);
}

const EnvMapper& CDoubleEnvelope::GetMapper() const {
    static const LinearEnvMapper mapper(0, 1);
    return mapper;
}

bool CDoubleEnvelope::IsDefault() const {
    return GetKeyCount() == 0 ||
           (GetKeyCount() == 1 && std::fabs(m_function.GetKey(0).value - GetDefaultValue()) <= 1e-6);
}

// --- Numbers in a row of the timeline window -------------------------------------------------------------------------
CPoint CDoubleEnvelope::GetKeyPoint(int index, const EnvelopeGeometry& strip) const {
    return strip.KeyToPoint(GetKeyTime(index), GetMapper().ToNormal(m_function.GetKey(index).value));
}

int CDoubleEnvelope::HitTestKey(int x, int y, const EnvelopeGeometry& strip) const {
    for (int index = 0; index < GetKeyCount(); ++index) {
        const CPoint key = GetKeyPoint(index, strip);
        if (std::abs(key.x - x) <= strip.GetKeyTolerance() && std::abs(key.y - y) <= strip.GetKeyTolerance()) {
            return index;
        }
    }
    return NoKey;
}

bool CDoubleEnvelope::HitTestCurve(int x, int y, const EnvelopeGeometry& strip) const {
    return std::abs(strip.ValueToY(GetMapper().ToNormal(Evaluate(strip.XToPos(x)))) - y) < 2;
}

void CDoubleEnvelope::DrawCurve(CDC& dc, const EnvelopeGeometry& strip) const {
    std::vector<int> keys(static_cast<std::size_t>(GetKeyCount()));
    std::iota(keys.begin(), keys.end(), 0);
    std::stable_sort(keys.begin(), keys.end(), [&](int a, int b) { return GetKeyTime(a) < GetKeyTime(b); });

    const int left = strip.GetLeft(), right = left + strip.GetWidth();
    CPoint from(left, keys.empty() ? strip.ValueToY(GetMapper().ToNormal(GetDefaultValue()))
                                   : GetKeyPoint(keys.front(), strip).y);
    dc.MoveTo(from);
    const int* previous = nullptr;
    for (const int& key : keys) {
        const CPoint to = GetKeyPoint(key, strip);
        if (previous) {
            DrawSegment(dc, GetKeyInterpolation(*previous), from, to);
        }
        dc.LineTo(to);
        from = to;
        previous = &key;
    }
    dc.LineTo(right, from.y);
}

// A cubic curve through the four points that the interpolation gives.
void CDoubleEnvelope::DrawSegment(CDC& dc, KeyInterpolation kind, const CPoint& from, const CPoint& to) {
    double cubic[4];
    GetCubicCoeffs(kind, cubic);
    const auto& [a, b, c, d] = cubic;
    const double heights[] = {d, d + c / 3, d + (2 * c + b) / 3, a + b + c + d};
    CPoint points[4];
    for (int i = 0; i < 4; ++i) {
        points[i].x = static_cast<int>(std::floor(from.x + (to.x - from.x) * i / 3.0 + 0.5));
        points[i].y = static_cast<int>(std::floor(from.y + (to.y - from.y) * heights[i] + 0.5));
    }
    dc.PolyBezier(points, 4);
    dc.MoveTo(points[3]);
}

void CDoubleEnvelope::DrawKey(int index, bool selected, CDC& dc, const EnvelopeGeometry& strip) const {
    DrawKeyMark(dc, GetKeyPoint(index, strip), selected);
}

CNodeEnvelope::CNodeEnvelope(CBaseObject* owner, double defaultValue, UINT nameText, const CString& kindName,
                             KeyInterpolation interpolation)
    : CDoubleEnvelope(owner, defaultValue, nameText, kindName), m_newKeys(interpolation) {
    CNodeEnvelope::Reset(0);
}

std::unique_ptr<CEnvelope> CNodeEnvelope::Clone() const {
    return std::make_unique<CNodeEnvelope>(*this);
}

std::unique_ptr<CEnvelope> CNodeEnvelope::CloneKeys() const {
    auto keys = std::make_unique<CNodeEnvelope>(nullptr, GetDefaultValue());
    keys->m_function.Assign(m_function);
    return keys;
}

void CNodeEnvelope::Reset(CTPos time) {
    m_function.RemoveAllKeys();
    m_function.AddKey(time, GetDefaultValue(), m_newKeys);
}

bool CNodeEnvelope::MergeKeys(const CEnvelope& source, bool merge, bool checkOnly, std::vector<int>* touched) {
    if (typeid(source) != typeid(*this)) {
        return false;
    }
    if (!checkOnly && merge) {
        MergeFrom(static_cast<const CNodeEnvelope&>(source), touched);
    } else if (!checkOnly) {
        m_function = static_cast<const CNodeEnvelope&>(source).m_function;
    }
    return true;
}

// --- Parameter sets --------------------------------------------------------------------------------------------------
CKeyframeEnvelope::CKeyframeEnvelope() : CKeyframeEnvelope(nullptr, nullptr, {}) {}

CKeyframeEnvelope::CKeyframeEnvelope(CBaseObject* owner, const CParams* defaultParams, const CString& kindName)
    : EnvelopeOf(owner, kindName), m_referenceFormat(CSize(720, 576)) {
    m_referenceFormat.SetPixelAspectRatio(PixelAspect::Pal);
    m_function.SetDefaultParams(defaultParams);
    if (defaultParams) {
        CKeyframeEnvelope::Reset(0);
    }
}

CKeyframeEnvelope& CKeyframeEnvelope::operator=(const CKeyframeEnvelope& other) {
    CEnvelope::operator=(other);
    AssignKeys(other);
    return *this;
}

void CKeyframeEnvelope::Serialize(CArchive& archive) {
    std::int32_t version = 11;
    OCFF::Serialize(archive, version);
    CEnvelope::Serialize(archive);
    OCFF::Serialize(archive, m_function);
    if (version > 1) {
        CString kindName = GetKindName();
        OCFF::Serialize(archive, kindName);
        SetKindName(kindName);
    }
    if (version > 2) {
        m_referenceFormat.Serialize(archive);
    }
    if (version > 10) {
        OCFF::Serialize(archive, m_spatialScale);
    }
}

std::unique_ptr<CEnvelope> CKeyframeEnvelope::CloneKeys() const {
    auto keys = std::make_unique<CKeyframeEnvelope>();
    keys->AssignKeys(*this);
    return keys;
}

// Values mean little without the frame for which they were made.
bool CKeyframeEnvelope::AssignKeys(const CEnvelope& source) {
    const auto* const other = dynamic_cast<const CKeyframeEnvelope*>(&source);
    if (other) {
        m_function.SetDefaultParams(other->GetDefaultParams());
        m_function.Assign(other->m_function);
        m_referenceFormat = other->m_referenceFormat;
        m_spatialScale = other->m_spatialScale;
    }
    return other != nullptr;
}

void CKeyframeEnvelope::Reset(CTPos time) {
    if (const CDIBFormat* const format = GetProjectVideoFormat()) {
        m_referenceFormat = *format;
    }
    m_function.RemoveAllKeys();
    if (GetDefaultParams()) {
        C1DKeyVal<Kernel::CPtr<CParams>> key;
        key.time = time;
        key.value = m_function.GetDefaultValue();
        m_function.AddKey(key);
    }
}

bool CKeyframeEnvelope::MergeKeys(const CEnvelope& source, bool merge, bool checkOnly, std::vector<int>* touched) {
    const auto* const other = dynamic_cast<const CKeyframeEnvelope*>(&source);
    const CParams *const mine = GetDefaultParams(), *const theirs = other ? other->GetDefaultParams() : nullptr;
    if (!mine || !theirs || typeid(*mine) != typeid(*theirs)) {
        return false;
    }
    if (!checkOnly && merge) {
        MergeFrom(*other, touched);
    } else if (!checkOnly) {
        AssignKeys(*other);
    }
    return true;
}

bool CKeyframeEnvelope::IsDefault() const {
    return GetKeyCount() == 1 && GetDefaultParams() && *GetKeyParams(0) == *GetDefaultParams();
}

bool CKeyframeEnvelope::HasProperties() const {
    return GetDefaultParams() && GetDefaultParams()->HasProperties();
}

void CKeyframeEnvelope::SetKeyParams(int index, const CParams& params) {
    auto key = m_function.GetKey(index);
    key.value = params.Clone();
    m_function.SetKey(index, key);
}

// Their keys stand in the middle of the row.
CPoint CKeyframeEnvelope::GetKeyPoint(int index, const EnvelopeGeometry& strip) const {
    return strip.KeyToPoint(GetXForm().ApplyTo(GetKeyTime(index), Round_Nearest), 0.5);
}

int CKeyframeEnvelope::HitTestKey(int x, int y, const EnvelopeGeometry& strip) const {
    for (int index = 0; index < GetKeyCount() && HitTestCurve(x, y, strip); ++index) {
        if (std::abs(GetKeyPoint(index, strip).x - x) <= strip.GetKeyTolerance()) {
            return index;
        }
    }
    return NoKey;
}

bool CKeyframeEnvelope::HitTestCurve(int, int y, const EnvelopeGeometry& strip) const {
    return y >= 0 && y < strip.GetRowHeight();
}

void CKeyframeEnvelope::DrawKey(int index, bool selected, CDC& dc, const EnvelopeGeometry& strip) const {
    DrawKeyMark(dc, GetKeyPoint(index, strip), selected);
}

std::unique_ptr<CKeyframeEnvelope> CreateParamsEnvelope(const char* paramsClass, const CString& kindName) {
    CPersist* const object = Dynamic::CFactoryMap::Instance()->CreateObject(paramsClass);
    const Kernel::CPtr<CParams> params = dynamic_cast<CParams*>(object);
    return params ? std::make_unique<CKeyframeEnvelope>(nullptr, params, kindName) : nullptr;
}

// --- Dialogs ---------------------------------------------------------------------------------------------------------
void EnvelopeDialogMap::Register(const CString& kindName, const char* dialogClass, UINT picture) {
    m_entries.try_emplace(kindName, Entry{dialogClass, picture});
}

const char* EnvelopeDialogMap::GetDialogClassName(const CString& kindName) const {
    const auto found = m_entries.find(kindName);
    return found == m_entries.end() ? "" : found->second.dialogClass.c_str();
}

UINT EnvelopeDialogMap::GetPicture(const CString& kindName) const {
    const auto found = m_entries.find(kindName);
    return found == m_entries.end() ? 0 : found->second.picture;
}

EnvelopeDialogMap& GetEnvelopeDialogMap() {
    static EnvelopeDialogMap map = [] {
        EnvelopeDialogMap known;
        known.Register(u"OpacityEnv", "COpacityNodeDialog");
        known.Register(u"CropEnv", "CCropDlg");
        known.Register(u"MotionEnv", "CMotionDlg");
        known.Register(u"VolumeEnv", "CGainNodeDialog");
        known.Register(u"MuteAudioEnv", "CMuteNodeDialog");
        known.Register(u"MuteVideoEnv", "CMuteNodeDialog");
        known.Register(u"PanEnv", "CPanNodeDialog");
        known.Register(u"MixEnv", "CMixNodeDialog");
        known.Register(u"ColourSource", "ColourKFPropDlg");
        known.Register(u"QuickShapeSource", "CQuickShapeDlg");
        known.Register(u"TimeCodeSource", "");
        return known;
    }();
    return map;
}

std::unique_ptr<CDialog> CreateEnvelopeDialog(const CEnvelope& envelope) {
    // The kind of a plug-in is the path that it had where the effect was made: all share one dialog.
    const auto* const keys = dynamic_cast<const CKeyframeEnvelope*>(&envelope);
    const bool isPlugin = keys && dynamic_cast<const Effects::Audio::CVstParams*>(keys->GetDefaultParams());
    const CRuntimeClass* const dialogClass = CRuntimeClass::FromName(
        isPlugin ? "CVstDlg" : GetEnvelopeDialogMap().GetDialogClassName(envelope.GetKindName()));
    std::unique_ptr<CObject> object(dialogClass ? dialogClass->CreateObject() : nullptr);
    auto* const dialog = dynamic_cast<CDialog*>(object.get());
    if (dialog) {
        object.release();
    }
    return std::unique_ptr<CDialog>(dialog);
}

} // namespace Timeline
