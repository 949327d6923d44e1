#include "app/edits/PositionCmds.h"

#include "app/document/KestravaDoc.h"
#include "app/document/SelectionCreators.h"
#include "app/document/SourceRangeMap.h"
#include "app/edits/Companions.h"
#include "app/edits/Texts.h"

#include <cmath>

using namespace OrvanAV;
using namespace Timeline;

namespace {

const CTDur LeastLength(Seconds(0.001));

CFileSource* GetTimedFile(CSource& clip) {
    auto* const file = dynamic_cast<CFileSource*>(&clip);
    return file && file->GetMediaObject()->HasTimedStream() ? file : nullptr;
}

CTDur ToLocal(const CTimeObject& object, CTDur duration) {
    return object.GetTimelineXForm().GetInverse().ApplyTo(duration, Round_Nearest);
}
CTPos ToLocal(const CTimeObject& object, CTPos position) {
    return object.GetTimelineXForm().GetInverse().ApplyTo(position, Round_Nearest);
}

CTRange Moved(const CTRange& range, CTDur startDelta, CTDur endDelta) {
    return {range.GetLeft() + startDelta, range.GetRight() + endDelta};
}

// Until the media ends.
CTDur LimitSlip(const CFileSource& file, CTDur by) {
    const CTRange media = file.GetMediaRange(false);
    return file.GetMediaDuration() == 0
               ? by
               : std::max(std::min(by, file.GetMediaDuration() - CTDur(media.GetRight())), -CTDur(media.GetLeft()));
}

} // namespace

void CutBeforeZero(const SourceSelection& clips) {
    SourceSelection early, lost;
    for (CSource* clip : clips) {
        if (const CTRange range = clip->GetTimelineRange(); range.GetLeft() < 0) {
            (range.GetRight() > LeastLength ? early : lost).Add(clip);
        }
    }
    if (!early.IsEmpty()) {
        const Kernel::CPtr<TrimCmd> cut = new TrimCmd;
        cut->SetSelection(early);
        cut->SetPoint(true, 0);
        ExecuteCmd(cut, GetOpenDocument());
    }
    const Kernel::CPtr<CMoveSizeCmd> toStart = new CMoveSizeCmd;
    toStart->SetSelection(lost);
    for (const CSource* clip : lost) {
        toStart->SetObjectTransform(clip, {1, -clip->GetTimelineRange().GetLeft().GetSamples()});
    }
    if (!lost.IsEmpty()) {
        ExecuteCmd(toStart, GetOpenDocument());
    }
}

bool HasTimedMedia(const CTimeObject& clip) {
    const auto* const file = dynamic_cast<const CFileSource*>(&clip);
    return file && file->GetMediaObject()->HasTimedStream();
}

CTPos GetFileStart(const CSource& clip) {
    const auto* const file = dynamic_cast<const CFileSource*>(&clip);
    const CMediaStreamInfo* const stream = file ? clip.GetMediaObject()->GetStreamInfo() : nullptr;
    const CTRange range = clip.GetRange(); // in whose middle the media of a reversed clip is mirrored
    CTPos start = range.GetLeft();
    if (file) { // whose streams seldom begin together
        start = CTPos() + file->GetMediaOffset() - (stream ? CTDur(stream->GetStartTime()) : CTDur());
        start = file->IsReversed() ? range.GetLeft() + CTDur(range.GetRight()) - CTDur(start) : start;
    }
    return clip.GetTimelineXForm().ApplyTo(start, Round_Nearest);
}

void TrimTimedClip(CSource& clip, CFileSource& file, CTRange range) {
    if (CTRange whole; file.GetRepeatMode() == CFileSource::RepeatNone && file.GetWholeMediaRange(whole, true)) {
        range &= whole | clip.GetRange();
    }
    clip.SetClipRange(range); // cuts, but never lengthens
    if (range == clip.GetRange()) {
        return;
    }
    if (file.GetRepeatMode() == CFileSource::RepeatLoop) {
        clip.SetRange(range);
    } else {
        file.NarrowToRange(range);
    }
}

// --- PositionsCmd ----------------------------------------------------------------------------------------------------
void PositionsCmd::Change() {
    m_positions.TakeOutAndRestore(m_selection.GetAll());
    ChangePositions();
    FitKeys();
}

void PositionsCmd::Exchange() {
    CObjectPositions now;
    now.TakeOut(m_selection.GetAll());
    m_positions.RestoreAll();
    m_positions = std::move(now);
    for (EnvelopeKeys& keys : m_keys) {
        keys.Exchange();
    }
}

void PositionsCmd::FitKeys() {
    for (std::size_t index = 0; index < m_positions.GetCount(); ++index) {
        const CObjectPosition& before = m_positions.GetAt(index);
        if (before.GetSource().GetRange() != before.GetRange()) {
            FitTiedKeys(before.GetSource(), m_keys);
        }
    }
}

// --- RangeCmd --------------------------------------------------------------------------------------------------------
bool RangeCmd::IsNoOp() const {
    return std::ranges::all_of(m_selection, [this](const CSource* clip) {
        return ToLocal(*clip, m_startDelta) == 0 && ToLocal(*clip, m_endDelta) == 0;
    });
}

void RangeCmd::ChangePositions() {
    for (CSource* clip : m_selection) {
        ChangeObject(*clip, ToLocal(*clip, m_startDelta), ToLocal(*clip, m_endDelta));
    }
}

// --- StartEndCmd -----------------------------------------------------------------------------------------------------
CString StartEndCmd::GetDescription(int) const {
    return DescribeEdit(Text_StartEndOf, Text_StartEnd, m_selection);
}

bool StartEndCmd::IsValid() const {
    return std::ranges::all_of(m_selection, [this](const CSource* clip) {
        const CTRange range = Moved(clip->GetTimelineRange(), m_startDelta, m_endDelta);
        return range.GetRight() - LeastLength >= range.GetLeft();
    });
}

void StartEndCmd::ChangeObject(CSource& clip, CTDur startDelta, CTDur endDelta) {
    clip.SetRange(Moved(clip.GetRange(), startDelta, endDelta));
    if (auto* const file = dynamic_cast<CFileSource*>(&clip)) {
        if (file->IsReversed()) {
            file->SetMediaStart(file->GetMediaStart() + startDelta + endDelta);
        }
        file->UpdateRepeat();
    }
}

// --- InOutCmd --------------------------------------------------------------------------------------------------------
CString InOutCmd::GetDescription(int) const {
    return m_startDelta != 0 && m_endDelta != 0 ? DescribeEdit(Text_SlipOf, Text_Slip, m_selection)
                                                : DescribeEdit(Text_InOutOf, Text_InOut, m_selection);
}

// Linked clips slip together, as far as each of them can: sound is often a little shorter than its pictures.
void InOutCmd::ChangePositions() {
    if (m_startDelta != m_endDelta) {
        return RangeCmd::ChangePositions();
    }
    std::map<std::int32_t, CTDur> slips; // on the timeline, by links
    for (CSource* clip : m_selection) {
        if (const CFileSource* const file = GetTimedFile(*clip); file && clip->GetLinkID() != CSource::NotLinked) {
            const CTDur by = ToLocal(*clip, m_startDelta);
            const CTDur limited = file->IsReversed() ? -LimitSlip(*file, -by) : LimitSlip(*file, by);
            const CTDur slip = clip->GetTimelineXForm().ApplyTo(limited, Round_Nearest);
            CTDur& least = slips.try_emplace(clip->GetLinkID(), slip).first->second;
            least = std::abs(slip.GetSamples()) < std::abs(least.GetSamples()) ? slip : least;
        }
    }
    for (CSource* clip : m_selection) {
        const auto linked = slips.find(clip->GetLinkID());
        const CTDur by = ToLocal(*clip, linked != slips.end() ? linked->second : m_startDelta);
        ChangeObject(*clip, by, by);
    }
}

void InOutCmd::ChangeObject(CSource& clip, CTDur startDelta, CTDur endDelta) {
    CFileSource* const file = GetTimedFile(clip);
    if (!file) {
        return;
    }
    if (file->IsReversed()) {
        startDelta = -std::exchange(endDelta, -startDelta);
    }
    const CTDur offset = file->GetMediaOffset();
    const CTRange media = file->GetMediaRange(false);
    if (startDelta == endDelta) {
        startDelta = endDelta = LimitSlip(*file, startDelta);
    }
    file->SetMediaRange(Moved(media, startDelta, endDelta), endDelta != 0);
    if (startDelta != 0 && endDelta == 0) { // what is shown keeps its place in the clip
        file->SetMediaStart(file->GetMediaRange(false).GetLeft() + offset);
    }
    file->UpdateRepeat();
}

// --- TrimCmd ---------------------------------------------------------------------------------------------------------
CString TrimCmd::GetDescription(int) const {
    const bool isTimed = m_selection.GetSingle() && HasTimedMedia(*m_selection.GetSingle());
    return DescribeEdit(isTimed ? Text_TrimOf : Text_StartEndOf, Text_Trim, m_selection);
}

bool TrimCmd::IsNoOp() const {
    return RangeCmd::IsNoOp() && std::ranges::all_of(m_selection, [this](const CSource* clip) {
               const CTRange range = clip->GetTimelineRange();
               return (!m_in || *m_in == range.GetLeft()) && (!m_out || *m_out == range.GetRight());
           });
}

static void Trim(CSource& clip, const CTRange& range) {
    if (CFileSource* const file = GetTimedFile(clip)) {
        TrimTimedClip(clip, *file, range);
    } else {
        clip.SetRange(range);
    }
}

CTRange TrimCmd::GetTrimmed(const CSource& clip) const {
    const CTRange range = Moved(clip.GetTimelineRange(), m_startDelta, m_endDelta);
    return {m_in.value_or(range.GetLeft()), m_out.value_or(range.GetRight())};
}

bool TrimCmd::IsValid() const {
    if (m_in && m_out) {
        return *m_in <= *m_out - LeastLength;
    }
    const auto sounds = GetSoundsOfPictures(m_selection); // these are no hindrance
    return std::ranges::all_of(m_selection, [&](CSource* clip) {
        const CTRange range = GetTrimmed(*clip);
        return range.GetRight() - LeastLength >= range.GetLeft() || sounds.contains(clip);
    });
}

// Sound that is shorter than its picture loses nothing while that goes on, unless it makes way for another one there. A
// little of it always stays; and all of what was linked to the picture by hand.
CTRange TrimCmd::FitToPicture(const CSource& sound, const CSource* picture) const {
    const CTRange before = sound.GetTimelineRange(), wanted = GetTrimmed(sound);
    if (!picture) {
        return wanted.GetRight() - LeastLength >= wanted.GetLeft() ? wanted : before;
    }
    const CTRange seen = picture->GetTimelineRange(), still = GetTrimmed(*picture);
    const auto isSilent = [&](CTPos from, CTPos to) {
        return from < to &&
               SourceRangeMap(static_cast<const CTrack&>(*sound.GetParent()), {from, to}, 0).GetCount() == 0;
    };
    CTPos start = wanted.GetLeft(), end = wanted.GetRight();
    if (start > before.GetLeft() &&
        isSilent(std::max(seen.GetLeft(), before.GetLeft() - (start - before.GetLeft())), before.GetLeft())) {
        start = std::clamp(still.GetLeft(), before.GetLeft(), start);
    }
    if (end < before.GetRight() &&
        isSilent(before.GetRight(), std::min(seen.GetRight(), before.GetRight() + (before.GetRight() - end)))) {
        end = std::clamp(still.GetRight(), end, before.GetRight());
    }
    CTRange whole(0, end);
    if (dynamic_cast<const CFileSource&>(sound).GetWholeMediaRange(whole, true)) {
        sound.GetTimelineXForm().ApplyTo(whole, Round_Nearest);
    }
    const CTPos last = std::max(before.GetRight(), std::min(end, whole.GetRight())); // where it could end
    start = std::min(start, last - LeastLength);
    return {start, std::max(end, start + LeastLength)};
}

void TrimCmd::ChangePositions() {
    std::map<const CSource*, CTRange> sounds; // before any picture changes
    for (const auto& [sound, picture] : GetSoundsOfPictures(m_selection)) {
        sounds[sound] = FitToPicture(*sound, picture);
    }
    for (CSource* clip : m_selection) {
        if (const auto sound = sounds.find(clip); sound != sounds.end()) {
            const CTRange before = clip->GetTimelineRange(), &range = sound->second;
            Trim(*clip, Moved(clip->GetRange(), ToLocal(*clip, range.GetLeft() - before.GetLeft()),
                              ToLocal(*clip, range.GetRight() - before.GetRight())));
        } else {
            ChangeObject(*clip, ToLocal(*clip, m_startDelta), ToLocal(*clip, m_endDelta));
        }
    }
}

void TrimCmd::ChangeObject(CSource& clip, CTDur startDelta, CTDur endDelta) {
    CTRange range = Moved(clip.GetRange(), startDelta, endDelta);
    if (startDelta == 0 && endDelta == 0) {
        range.SetRange(m_in ? ToLocal(clip, *m_in) : range.GetLeft(), m_out ? ToLocal(clip, *m_out) : range.GetRight());
    }
    Trim(clip, range);
}

// --- InOutMediaCmd ---------------------------------------------------------------------------------------------------
CString InOutMediaCmd::GetDescription(int) const {
    return DescribeEdit(Text_InOutOf, Text_InOut, m_selection);
}

bool InOutMediaCmd::IsNoOp() const {
    return std::ranges::all_of(m_selection, [this](CSource* clip) {
        const CFileSource* const file = GetTimedFile(*clip);
        return !file || file->GetMediaRange(false) == m_mediaRange;
    });
}

void InOutMediaCmd::ChangePositions() {
    for (CSource* clip : m_selection) {
        if (CFileSource* const file = GetTimedFile(*clip)) {
            const CTDur offset = file->GetMediaOffset();
            file->SetMediaRange(m_mediaRange, false);
            file->SetMediaStart(file->GetMediaRange(false).GetLeft() + offset);
            file->UpdateRepeat();
        }
    }
}

// --- DurationCmd -----------------------------------------------------------------------------------------------------
CString DurationCmd::GetDescription(int) const {
    const bool isTimed = m_selection.GetSingle() && HasTimedMedia(*m_selection.GetSingle());
    return DescribeEdit(isTimed ? Text_TrimOf : Text_StartEndOf, Text_Trim, m_selection);
}

bool DurationCmd::IsNoOp() const {
    return std::ranges::all_of(m_selection, [this](const CSource* clip) {
        return HasTimedMedia(*clip) || clip->GetTimelineRange().Size() == m_duration;
    });
}

void DurationCmd::ChangePositions() {
    for (CSource* clip : m_selection) {
        if (!HasTimedMedia(*clip)) {
            const CTPos start = clip->GetRange().GetLeft();
            clip->SetRange({start, start + ToLocal(*clip, m_duration)});
        }
    }
}

void PlaceTitlesCmd::ChangePositions() {
    for (CSource* title : m_selection) {
        const CTRange& place = m_places[title];
        title->SetRange({0, CTPos(ToLocal(*title, place.Size()))});
        title->Transform({1, (place.GetLeft() - title->GetTimelineRange().GetLeft()).GetSamples()}, true);
    }
}

// --- Time maps -------------------------------------------------------------------------------------------------------
void CTransformSelectionCmd::SetSelection(const SourceSelection& clips) {
    PositionsCmd::SetSelection(clips);
    SourceMarkerGetter getter;
    clips.Traverse(getter);
    m_markers = MarkerSelection(getter.markers);
}

CTimeXForm CTransformSelectionCmd::GetLimitedXForm(const CSource& clip) const {
    CTimeXForm map = GetNewXForm(clip);
    map.SetScale(std::max(map.GetScale(), 0.001));
    return map;
}

bool CTransformSelectionCmd::IsNoOp() const {
    return std::ranges::all_of(m_selection,
                               [this](const CSource* clip) { return GetNewXForm(*clip) == clip->GetTimeMap(); });
}

bool CTransformSelectionCmd::IsValid() const {
    return !m_selection.IsEmpty() && std::ranges::all_of(m_selection, [this](const CSource* clip) {
        return GetLimitedXForm(*clip).ApplyTo(clip->GetRange().GetLeft(), Round_Nearest) >= 0;
    });
}

void CTransformSelectionCmd::ChangePositions() {
    for (CSource* clip : m_selection) {
        clip->SetTimeMap(GetLimitedXForm(*clip));
    }
}

void CTransformSelectionCmd::Notify(int hint) const {
    SendHint(hint, m_selection, IsPureMove() ? HowChanged::OnlyMoved : HowChanged::Any);
    SendHint(hint, m_markers);
}

CString CMoveSizeCmd::GetDescription(int) const {
    return DescribeEdit(m_change.HasScale() ? Text_StretchOf : Text_MoveOf, Text_Move, m_selection);
}

CTimeXForm CMoveSizeCmd::GetNewXForm(const CSource& clip) const {
    const auto own = m_changes.find(&clip);
    if (own == m_changes.end() && !m_changes.empty()) {
        return clip.GetTimeMap();
    }
    const CTimeXForm& change = m_changes.empty() ? m_change : own->second;
    const CTimeXForm above = clip.GetParent() ? clip.GetParent()->GetTimelineXForm() : CTimeXForm();
    return above.IsIdentity() ? clip.GetTimeMap() + change : clip.GetTimeMap() + above + change + above.GetInverse();
}

CString CPlaySpeedCmd::GetDescription(int) const {
    return DescribeEdit(Text_PlaySpeedOf, Text_PlaySpeed, m_selection);
}

bool CPlaySpeedCmd::IsNoOp() const {
    return std::ranges::all_of(m_selection, [this](const CSource* clip) {
        return std::fabs(clip->GetTimeMap().GetScale() - 1 / m_speed) <= 1e-6;
    });
}

bool CPlaySpeedCmd::CanMerge(OCCmd* newer) const {
    const auto* const other = dynamic_cast<const CPlaySpeedCmd*>(newer);
    return other && other->m_selection.HoldsSame(m_selection);
}

void CPlaySpeedCmd::SetSelection(const SourceSelection& clips) {
    CTransformSelectionCmd::SetSelection(clips);
    for (const CSource* clip : clips) {
        if (clip->GetMediaObject()->IsVideo() && clip->GetLinkID() != CSource::NotLinked) {
            const CTPos start = clip->GetTimelineRange().GetLeft();
            CTPos& first = m_starts.try_emplace(clip->GetLinkID(), start).first->second;
            first = std::min(first, start);
        }
    }
}

CTimeXForm CPlaySpeedCmd::GetNewXForm(const CSource& clip) const {
    const auto linked = m_starts.find(clip.GetLinkID());
    const CTPos start = linked != m_starts.end() ? ToLocal(clip, linked->second) : clip.GetRange().GetLeft();
    CTimeXForm map;
    map.SetFromAB(1 / m_speed, clip.GetTimeMap().ApplyTo(start, Round_HalfUp), start);
    return map;
}
