#include "app/edits/AnimationCmds.h"

#include "app/edits/Texts.h"
#include "ui/program/Program.h"

using namespace OrvanAV;
using namespace Timeline;

bool EndDurationCmd::IsNoOp() const {
    if (!m_duration) {
        return m_delta == 0 || m_ends.empty();
    }
    return std::ranges::all_of(
        m_ends, [this](const EndAttribute* end) { return end->GetTimelineRange().Size() == *m_duration; });
}

bool EndDurationCmd::CanMerge(OCCmd* newer) const {
    const auto* const other = dynamic_cast<const EndDurationCmd*>(newer);
    return other && typeid(*other) == typeid(*this) && other->m_ends == m_ends &&
           other->m_duration.has_value() == m_duration.has_value();
}

CTDur EndDurationCmd::GetNewDuration(const EndAttribute& end) const {
    const CTimeXForm toLocal = end.GetOwnerObject()->GetTimelineXForm().GetInverse();
    const CTDur wanted =
        m_duration ? toLocal.ApplyTo(*m_duration, Round_Nearest)
                   : end.GetEffectiveDuration() + toLocal.ApplyTo(end.IsOut() ? -m_delta : m_delta, Round_Nearest);
    return std::max(std::min(wanted, end.GetAvailableDuration(true)), CTDur(0));
}

void EndDurationCmd::Change() {
    for (EndAttribute* end : m_ends) {
        m_durations.Keep(end, end->GetDuration());
        end->SetDuration(GetNewDuration(*end));
        if (end->GetEnvelope()) {
            FitTiedKeys(*end->GetEnvelope(), m_keys);
        }
    }
}

void EndDurationCmd::Exchange() {
    m_durations.Exchange([](const EndAttribute& end) { return end.GetDuration(); },
                         [](EndAttribute& end, CTDur duration) { end.SetDuration(duration); });
    for (EnvelopeKeys& keys : m_keys) {
        keys.Exchange();
    }
}

CString TransitionDurationCmd::GetDescription(int) const {
    return LoadResourceString(Text_TransitionDuration);
}
CString AnimationDurationCmd::GetDescription(int) const {
    return LoadResourceString(Text_AnimationDuration);
}
CString TransitionInterCmd::GetDescription(int) const {
    return LoadResourceString(Text_TransitionMode);
}
CString AnimationInterCmd::GetDescription(int) const {
    return LoadResourceString(Text_AnimationMode);
}
