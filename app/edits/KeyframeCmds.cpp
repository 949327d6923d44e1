#include "app/edits/KeyframeCmds.h"

#include "app/document/Hints.h"
#include "app/document/SelectionCreators.h"
#include "app/edits/Texts.h"
#include "ui/controls/EnvMapper.h"
#include "ui/program/Program.h"

#include <cmath>

using namespace OrvanAV;
using namespace Timeline;

KeyframeEnvelopeCmd::KeyframeEnvelopeCmd(Timeline::CEnvelope& envelope)
    : m_keys(envelope), m_envelopeSelection(SelectionOf(envelope)) {}

void KeyframeEnvelopeCmd::TellKeys(const std::vector<int>& keys) const {
    if (dynamic_cast<const CDoubleEnvelope*>(&GetEnvelope())) {
        SendHint(Hint_KeysAdded, NodeSelection(&GetEnvelope(), keys));
    } else {
        SendHint(Hint_KeysAdded, KeyframeSelection(&GetEnvelope(), keys));
    }
}

// Of several keys at one time only the first counts. So one that is dragged onto another one's time, as people draw a
// step, stays beside it, on the side from which it comes.
static CTPos FindTimeBesideOthers(const Timeline::CEnvelope& envelope, CTPos time, bool behind,
                                  const std::function<bool(int)>& isOther) {
    constexpr CTDur Beside = TicksPerSecond / 1000;
    for (int key = 0; key < envelope.GetKeyCount(); ++key) {
        const CTDur distance = envelope.GetKeyTime(key) - time;
        if (distance < Beside && distance > -Beside && isOther(key)) {
            time = envelope.GetKeyTime(key) + (behind ? Beside : -Beside);
            key = -1; // another one may be there
        }
    }
    return time;
}

// --- Coming and going ------------------------------------------------------------------------------------------------
CString AddKeyframeCmd::GetDescription(int) const {
    return LoadResourceString(Text_AddKey);
}

void AddKeyframeCmd::Change() {
    Timeline::CEnvelope& envelope = GetEnvelope();
    const int nearest = envelope.FindNearestKey(m_position);
    m_added = envelope.AddKeyAt(FindTimeBesideOthers(envelope, m_position, true, [](int) { return true; }));
    if (nearest != Timeline::CEnvelope::NoKey) {
        const KeyPlace like = envelope.GetKeyPlace(nearest);
        envelope.ChangeKey(m_added, [&](KeyPlace& key) {
            key.interpolation = like.interpolation;
            key.SetMode(like.mode, envelope.GetAttributeRange());
        });
    }
}

void AddKeyframeCmd::Undo() {
    TellKeys({m_added});
    KeyframeEnvelopeCmd::Undo();
    Notify(Hint_AttributeSelected);
}

KeyframeSelectionCmd::KeyframeSelectionCmd(const IndexSelection& keys)
    : KeyframeEnvelopeCmd(*keys.GetEnvelope()), m_indices(keys.GetAll()), m_selection(keys.Clone()) {}

bool KeyframeSelectionCmd::CanMerge(OCCmd* newer) const {
    const auto* const other = dynamic_cast<const KeyframeSelectionCmd*>(newer);
    return other && typeid(*other) == typeid(*this) && &other->GetEnvelope() == &GetEnvelope() &&
           other->m_indices == m_indices;
}

CString DeleteKeyframeCmd::GetDescription(int) const {
    return LoadResourceString(Text_DeleteKeys);
}

void DeleteKeyframeCmd::Change() {
    TellKeys(m_indices);
    const bool keepsOne = !dynamic_cast<const CDoubleEnvelope*>(&GetEnvelope());
    std::vector<int> keys = m_indices;
    keys.resize(std::min(keys.size(), static_cast<std::size_t>(GetEnvelope().GetKeyCount() - keepsOne)));
    std::ranges::sort(keys, std::greater());
    for (const int key : keys) {
        GetEnvelope().RemoveKey(key);
    }
}

void DeleteKeyframeCmd::Redo() {
    TellKeys(m_indices);
    KeyframeSelectionCmd::Redo();
}

void DeleteKeyframeCmd::TellAfter() const {
    Notify(Hint_AfterChange);
    SendHint(Hint_AttributeSelected, *KeyframeEnvelopeCmd::GetSelection());
}

// --- Curve and place -------------------------------------------------------------------------------------------------
CString ChangeKeyframeTypeCmd::GetDescription(int) const {
    return LoadResourceString(Text_KeyType);
}

bool ChangeKeyframeTypeCmd::IsNoOp() const {
    return std::ranges::all_of(m_indices, [this](int key) { return GetEnvelope().GetKeyInterpolation(key) == m_type; });
}

void ChangeKeyframeTypeCmd::Change() {
    for (const int key : m_indices) {
        GetEnvelope().ChangeKey(key, [this](KeyPlace& place) { place.interpolation = m_type; });
    }
}

CString ScaleKeyframeCmd::GetDescription(int) const {
    return LoadResourceString(Text_KeyMode);
}

bool ScaleKeyframeCmd::IsNoOp() const {
    return std::ranges::all_of(m_indices, [this](int key) { return GetEnvelope().GetKeyMode(key) == m_mode; });
}

void ScaleKeyframeCmd::Change() {
    const CTRange range = GetEnvelope().GetAttributeRange();
    for (const int key : m_indices) {
        GetEnvelope().ChangeKey(key, [&](KeyPlace& place) { place.SetMode(m_mode, range); });
    }
}

CString MoveKeyframeCmd::GetDescription(int) const {
    return LoadResourceString(Text_MoveKeys);
}

CTPos MoveKeyframeCmd::GetNewTime(int key) const {
    const CTPos old = GetEnvelope().GetKeyTime(key);
    const CTPos time =
        m_position ? GetEnvelope().GetTimelineXForm().GetInverse().ApplyTo(*m_position, Round_Nearest) : old + m_offset;
    const auto stays = [&](int other) {
        return other != key && (m_position || std::ranges::count(m_indices, other) == 0);
    };
    return time == old ? old : FindTimeBesideOthers(GetEnvelope(), time, time < old, stays);
}

bool MoveKeyframeCmd::IsNoOp() const {
    return std::ranges::all_of(m_indices, [this](int key) { return GetNewTime(key) == GetEnvelope().GetKeyTime(key); });
}

void MoveKeyframeCmd::Change() {
    const CTRange range = GetEnvelope().GetAttributeRange();
    for (const int key : m_indices) {
        const CTPos time = GetNewTime(key);
        GetEnvelope().ChangeKey(key, [&](KeyPlace& place) {
            place.time = time;
            place.UpdateOffset(range);
        });
    }
}

// --- Values ----------------------------------------------------------------------------------------------------------
MoveNodeCmd::MoveNodeCmd(const NodeSelection& keys)
    : MoveKeyframeCmd(keys), m_numbers(dynamic_cast<CDoubleEnvelope&>(*keys.GetEnvelope())) {}

double MoveNodeCmd::GetNewValue(int key) const {
    const double value = m_value.value_or(m_numbers.GetFunction().GetKey(key).value + m_valueOffset);
    return m_numbers.GetMapper().Clamp(value);
}

bool MoveNodeCmd::IsNoOp() const {
    return MoveKeyframeCmd::IsNoOp() && std::ranges::all_of(m_indices, [this](int key) {
               return std::fabs(GetNewValue(key) - m_numbers.GetFunction().GetKey(key).value) <= 1e-6;
           });
}

void MoveNodeCmd::Change() {
    MoveKeyframeCmd::Change();
    for (const int index : m_indices) {
        auto key = m_numbers.GetFunction().GetKey(index);
        key.value = GetNewValue(index);
        m_numbers.GetFunction().SetKey(index, key);
    }
}

ParamsCmd::ParamsCmd(const KeyframeSelection& keys, const CParams& params, UINT control)
    : KeyframeSelectionCmd(keys), m_params(params.Clone()), m_control(control) {}

bool ParamsCmd::CanMerge(OCCmd* newer) const {
    return m_control && KeyframeSelectionCmd::CanMerge(newer) && static_cast<ParamsCmd*>(newer)->m_control == m_control;
}

CString ParamsCmd::GetDescription(int) const {
    return LoadResourceString(Text_KeyProperties);
}

void ParamsCmd::Change() {
    for (const int key : m_indices) {
        dynamic_cast<CKeyframeEnvelope&>(GetEnvelope()).SetKeyParams(key, *m_params);
    }
}
