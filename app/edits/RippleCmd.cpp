#include "app/edits/RippleCmd.h"

#include "app/document/Film.h"
#include "app/edits/Companions.h"
#include "app/edits/FilmLayout.h"
#include "app/edits/Texts.h"

using namespace OrvanAV;
using namespace Timeline;

void RippleCmd::Move(CSource& clip, CTDur by) {
    m_selection.Add(&clip);
    m_shifts[&clip] = by;
}

void RippleCmd::Move(CMarker& marker, CTDur by) {
    m_markers.Add(&marker);
    m_markerPositions.Keep(&marker, marker.GetStoredPos() + by);
}

// Keys of clips belong to what is shown, and move or stay with it.
void RippleCmd::MoveKeys(const CTrack& track, CTPos from, CTDur by) {
    struct Collector : CEnvelopeTraverser {
        Collector(RippleCmd& ripple, CTPos from, CTDur by) : ripple(ripple), from(from), by(by) {}
        Visit_Result VisitEnvelope(Timeline::CEnvelope* envelope) override {
            CTRange keys = envelope->GetKeyRange();
            envelope->GetTimelineXForm().ApplyTo(keys, Round_Nearest);
            if (keys.GetRight() >= from + std::min(by, CTDur())) {
                ripple.m_envelopes.Add(envelope);
                ripple.m_movingKeys.push_back({envelope, from, by});
            }
            return Visit_Continue;
        }
        RippleCmd& ripple;
        const CTPos from;
        const CTDur by;
    };
    Collector(*this, from, by).Traverse(const_cast<CTrack*>(&track), 0);
}

CString RippleCmd::GetDescription(int) const {
    return DescribeEdit(Text_Ripple, Text_Ripple, m_selection);
}

bool RippleCmd::IsNoOp() const {
    return m_selection.IsEmpty() && m_markers.IsEmpty() && m_movingKeys.empty() && (m_tracks.IsEmpty() || m_shift == 0);
}

void RippleCmd::Do() {
    if (!m_tracks.IsEmpty()) {
        const LinkedClips links; // clips take along what is linked to them, and so what else lies there
        for (int next = 0; next < m_tracks.GetCount(); ++next) {
            for (const auto& [range, clip] : SourceRangeMap(*m_tracks.GetAt(next))) {
                links.AddTracksOf(*clip, m_tracks);
            }
        }
        FilmLayout layout({m_tracks.begin(), m_tracks.end()}, true);
        layout.MakeRoom(m_start, m_shift, m_staying);
        layout.Collect(*this);
    }
    PositionsCmd::Do();
}

void RippleCmd::Change() {
    PositionsCmd::Change();
    for (Timeline::CEnvelope* envelope : m_envelopes) {
        m_keys.emplace_back(*envelope);
    }
    for (const auto& [envelope, from, by] : m_movingKeys) {
        const CTimeXForm toLocal = envelope->GetTimelineXForm().GetInverse();
        envelope->ShiftKeys(toLocal.ApplyTo(from, Round_Nearest), toLocal.ApplyTo(by, Round_Nearest));
    }
    ExchangeMarkerPositions();
}

void RippleCmd::ChangePositions() {
    for (CSource* clip : m_selection) {
        clip->Transform({1, m_shifts[clip].GetSamples()}, true);
    }
}

void RippleCmd::ExchangeMarkerPositions() {
    m_markerPositions.Exchange([](const CMarker& marker) { return marker.GetStoredPos(); },
                               [](CMarker& marker, CTPos position) { marker.SetStoredPos(position); });
}

void RippleCmd::Exchange() {
    PositionsCmd::Exchange();
    for (EnvelopeKeys& keys : m_keys) {
        keys.Exchange();
    }
    ExchangeMarkerPositions();
}

void RippleCmd::Notify(int hint) const {
    SendHint(hint, m_selection, HowChanged::OnlyMoved);
    SendHint(hint, m_envelopes);
    SendHint(hint, m_markers);
}
