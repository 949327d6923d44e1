#include "app/timeline/tools/EnvelopeHandlers.h"

#include "app/document/Clipboard.h"
#include "app/document/KestravaDoc.h"
#include "app/document/SelectionCreators.h"
#include "app/edits/FilmTimes.h"
#include "app/edits/ReplaceCmds.h"
#include "app/timeline/EnvelopeStrip.h"
#include "app/timeline/TimelineControl.h"
#include "app/timeline/tools/Snapper.h"
#include "app/timeline/tools/Texts.h"
#include "app/timeline/tools/ToolLayout.h"
#include "platform/uikit/MenuMgr.h"
#include "platform/windows/DC.h"
#include "platform/windows/Input.h"
#include "platform/windows/WinApp.h"
#include "ui/controls/EnvMapper.h"
#include "ui/program/Ids.h"

namespace TimelineUI {

using namespace OrvanAV;
using Timeline::CEnvelope;

namespace {

constexpr std::pair<UINT, KeyInterpolation> Curves[] = {{ID_CURVE_HOLD, KeyInterpolation_Hold},
                                                        {ID_CURVE_LINEAR, KeyInterpolation_Linear},
                                                        {ID_CURVE_QUADRATIC_SLOW, KeyInterpolation_QuadraticSlow},
                                                        {ID_CURVE_QUADRATIC_FAST, KeyInterpolation_QuadraticFast},
                                                        {ID_CURVE_CUBIC_SMOOTH, KeyInterpolation_CubicSmooth},
                                                        {ID_CURVE_CUBIC_SHARP, KeyInterpolation_CubicSharp}};
constexpr std::pair<UINT, KeyMode> Modes[] = {{ID_KEYS_ABSOLUTE, KeyMode_Absolute},
                                              {ID_KEYS_PROPORTIONAL, KeyMode_Proportional},
                                              {ID_KEYS_FROM_START, KeyMode_FromStart},
                                              {ID_KEYS_FROM_END, KeyMode_FromEnd}};

EnvelopeSelection GetEnvelopes(const Selection& selection) {
    EnvelopeSelection envelopes;
    EnvelopeSelectionCreator creator(envelopes);
    selection.Traverse(creator);
    return envelopes;
}

void Execute(CKestravaCmd* command) {
    ExecuteCmd(command, GetOpenDocument());
}

} // namespace

TweenEnvHandler::TweenEnvHandler(ToolLayout& area, std::unique_ptr<IndexSelection> keys)
    : StripHandler(area), m_envelope(*keys->GetEnvelope()), m_keys(std::move(keys)) {}

EnvelopeStrip* TweenEnvHandler::FindRow(EnvelopeGeometry& geometry) const {
    EnvelopeStrip* const row = GetControl().FindEnvelopeStrip(m_envelope);
    return row && row->InitGeometry(geometry) ? row : nullptr;
}

CTPos TweenEnvHandler::GetKeyTime(int key) const {
    return m_envelope.GetTimelineXForm().ApplyTo(m_envelope.GetKeyTime(key), Round_Nearest);
}

// --- Which keys are selected -----------------------------------------------------------------------------------------
void TweenEnvHandler::OnAttach() {
    if (m_envelope.GetKeyCount() > 1) { // it changes over time, which is worth seeing
        GetControl().RefreshSelectedAttribute();
    }
    SelectKeyAtCaret();
}

void TweenEnvHandler::OnDetach() {
    GetOpenDocument()->SendHint(Hint_AfterKeyChange);
}

void TweenEnvHandler::OnHint(HintObject& hint) {
    const Selection* const about = hint.GetSelection();
    std::vector<int> staying = m_keys->GetAll();
    switch (hint.GetID()) {
    case Hint_KeysAdded:
        if (const auto* const going = dynamic_cast<const IndexSelection*>(about);
            going && m_keys->IsCompatible(*going)) {
            std::erase_if(staying, [&](int key) { return going->Contains(key); });
            Select(staying);
        }
        break;
    case Hint_AfterChange: // undoing may have taken keys away
        m_hotKey = m_hotKey < m_envelope.GetKeyCount() ? m_hotKey : NoKey;
        if (std::erase_if(staying, [&](int key) { return key >= m_envelope.GetKeyCount(); })) {
            SetKeys(staying);
        }
        break;
    case Hint_AttributeSelected:
        if (!about || GetEnvelopes(*about).Contains(&m_envelope)) {
            SelectKeyAtCaret();
        }
        break;
    }
}

void TweenEnvHandler::Tell(int id) const {
    HintObject hint(id, m_keys.get());
    GetOpenDocument()->SendHint(hint);
}

void TweenEnvHandler::SetKeys(std::vector<int> keys) {
    *m_keys = KeyframeSelection(&m_envelope, std::move(keys)); // it stays of its own kind
}

void TweenEnvHandler::Select(std::vector<int> keys) {
    Tell(Hint_BeforeKeyChange);
    SetKeys(std::move(keys));
    Tell(Hint_AfterKeyChange);
}

void TweenEnvHandler::SelectKeyAtCaret() {
    SelectKeyAt(GetOpenDocument()->GetCaret(), Search::InEffect);
}

// In effect is the last key up to the time, or else the first of all. The caret goes to a previous or next one.
void TweenEnvHandler::SelectKeyAt(CTPos time, Search search) {
    int before = NoKey, behind = NoKey; // the nearest ones
    for (int key = 0; key < m_envelope.GetKeyCount(); ++key) {
        const CTPos at = GetKeyTime(key);
        if (at > time) {
            behind = behind == NoKey || at < GetKeyTime(behind) ? key : behind;
        } else if (at < time || search == Search::InEffect) {
            before = before == NoKey || at > GetKeyTime(before) ? key : before;
        }
    }
    const int key = search == Search::Previous || (search == Search::InEffect && before != NoKey) ? before : behind;
    if (key == NoKey) {
        return;
    }
    Select({key});
    if (search != Search::InEffect) {
        GetOpenDocument()->Seek(std::max(GetKeyTime(key), CTPos(0)));
        GetControl().ScrollToPos(GetKeyTime(key));
    }
}

// --- Clicks ----------------------------------------------------------------------------------------------------------
bool TweenEnvHandler::HitTest(CPoint point) {
    EnvelopeGeometry geometry;
    const auto [row, inside] = m_area.GetStripAs<EnvelopeStrip>(point);
    const bool isOwn = row && row == FindRow(geometry);
    m_hotKey = isOwn ? m_envelope.HitTestKey(inside.x, inside.y, geometry) : NoKey;
    return isOwn;
}

std::optional<StripHandler::Edge> TweenEnvHandler::GetEdgeTime() const {
    return m_hotKey != NoKey ? std::optional(Edge{GetKeyTime(m_hotKey)}) : std::nullopt;
}

bool TweenEnvHandler::CanAddKeyAt(CPoint point) const {
    EnvelopeGeometry geometry;
    const EnvelopeStrip* const row = FindRow(geometry);
    const CPoint inside = row ? m_area.LocalToDescendant(point, *row) : point;
    constexpr int Beside[] = {-3, 0, 3}; // a hand cannot hit a line
    return row && std::ranges::any_of(
                      Beside, [&](int dy) { return m_envelope.HitTestCurve(inside.x, inside.y + dy, geometry); });
}

void TweenEnvHandler::AddKeyAt(CPoint point) {
    CTPos time = ToTimePoint(point).time;
    Snapper snapper(GetControl());
    SnapKey(snapper, time);
    snapper.ApplyToPosition(time);
    const Kernel::CPtr<AddKeyframeCmd> add = new AddKeyframeCmd(
        m_envelope, m_envelope.GetTimelineXForm().GetInverse().ApplyTo(FilmTimes::AlignToFrames(time), Round_Nearest));
    Execute(add);
    m_hotKey = add->GetAddedKey();
    m_pressedKey = true;
    Select({m_hotKey});
}

bool TweenEnvHandler::OnPress(UINT keys, CPoint, bool selectedByPress) {
    if (EnvelopeGeometry geometry; EnvelopeStrip* const row = FindRow(geometry)) {
        row->SetFocus(); // from now on Delete means keys
    }
    const bool joins = (keys & MK_CONTROL) && !selectedByPress;
    m_pressedKey = m_hotKey != NoKey && !m_keys->Contains(m_hotKey);
    if (m_hotKey == NoKey || m_pressedKey) {
        std::vector<int> selected = joins ? m_keys->GetAll() : std::vector<int>();
        if (m_pressedKey) {
            selected.push_back(m_hotKey);
        }
        Select(selected);
    }
    return true;
}

bool TweenEnvHandler::PreClick(UINT keys, CPoint, bool selectedByPress) {
    if (m_hotKey == NoKey && selectedByPress) {
        SelectKeyAtCaret();
    } else if (m_hotKey != NoKey && !m_pressedKey) {
        std::vector<int> others = m_keys->GetAll();
        std::erase(others, m_hotKey);
        Select(keys & MK_CONTROL ? others : std::vector{m_hotKey});
    }
    return true;
}

HCURSOR TweenEnvHandler::GetCursorAndHint(CPoint point, CString& hint) {
    if (m_hotKey != NoKey) {
        hint = GetKeyHint();
        return LoadCursorW(Cursor_Move);
    }
    return !IsDragging() && CanAddKeyAt(point) ? Offer(Cursor_AddKey, Text_AddKey, hint) : LoadCursorW(IDC_ARROW);
}

void TweenEnvHandler::OnContextMenu(UINT keys, CPoint point) {
    OnPress(keys, point, false);
    EnvelopeGeometry geometry;
    const EnvelopeStrip* const row = FindRow(geometry);
    const OUIMenuSession menu(GetMenuName());
    if (!row || m_hotKey == NoKey || !menu.GetMenu()) {
        return;
    }
    UpdateMenuItems(menu.GetMenu(), AfxGetMainWnd()); // those that are the program's
    menu.GetMenu()->EnableMenuItem(ID_KEY_RESET, MF_ENABLED);
    const auto checkIfShared = [&](UINT item, auto has) {
        menu.GetMenu()->CheckMenuItem(item, std::ranges::all_of(m_keys->GetAll(), has) ? MF_CHECKED : MF_UNCHECKED);
    };
    for (const auto& [item, curve] : Curves) {
        checkIfShared(item, [&, curve = curve](int key) { return m_envelope.GetKeyInterpolation(key) == curve; });
        menu.GetMenu()->EnableMenuItem(item, CanBeTweened() ? MF_ENABLED : MF_GRAYED);
    }
    for (const auto& [item, mode] : Modes) {
        checkIfShared(item, [&, mode = mode](int key) { return m_envelope.GetKeyMode(key) == mode; });
    }
    const CPoint below = row->LocalToScreen({point.x, geometry.GetRowHeight()});
    if (const int chosen = menu.TrackPopupMenu(TPM_RETURNCMD | TPM_RIGHTBUTTON, below.x, below.y, AfxGetMainWnd())) {
        AfxGetMainWnd()->PostMessage(WM_COMMAND, static_cast<WPARAM>(chosen));
    }
}

// --- Dragging keys, or a band around them ----------------------------------------------------------------------------
void TweenEnvHandler::OnDragStart(UINT, const TimePoint&) {
    m_delta = 0;
    if (m_hotKey == NoKey) {
        m_beforeBand = m_keys->GetAll(); // nothing, unless Ctrl was held at the press
    } else {
        m_preview.emplace(*m_keys);
    }
}

void TweenEnvHandler::OnDrag(const DragDelta& drag) {
    if (m_beforeBand) {
        UpdateBand();
    } else {
        const Kernel::CPtr<CKestravaCmd> move = MakeStep(drag);
        m_preview->Show([&] { m_preview->Do(move); });
    }
}

void TweenEnvHandler::OnDragEnd(const DragDelta& drag) {
    if (m_beforeBand) {
        EndBand();
    } else {
        const Kernel::CPtr<CKestravaCmd> move = MakeStep(drag);
        m_preview->Commit([&] { Execute(move); });
        m_preview.reset();
    }
}

void TweenEnvHandler::AbortDrag() {
    if (m_beforeBand) {
        EndBand();
    } else {
        m_preview->Cancel();
        m_preview.reset();
    }
}

// All selected keys move by the same amount. Snapping follows the key that is nearest to a target.
Kernel::CPtr<CKestravaCmd> TweenEnvHandler::MakeStep(const DragDelta& drag) {
    m_preview->TakeBack();
    Snapper snapper(GetControl());
    CTPos earliest = GetKeyTime(m_hotKey);
    for (const int key : m_keys->GetAll()) {
        SnapKey(snapper, GetKeyTime(key) + drag.time);
        earliest = std::min(earliest, GetKeyTime(key));
    }
    m_delta = drag.time;
    snapper.AddCorrection(m_delta);
    QuantizeMove(GetKeyTime(m_keys->GetAt(0)), m_delta);
    m_delta = std::max(m_delta, CTPos(0) - earliest);

    const Kernel::CPtr<MoveKeyframeCmd> move = MakeMoveCmd(drag.y);
    move->SetOffset(m_envelope.GetTimelineXForm().GetInverse().ApplyTo(m_delta, Round_Nearest));
    return move.Get();
}

void TweenEnvHandler::SnapKey(Snapper& snapper, CTPos time) const {
    snapper.SnapToFixedTargets(time);
    if (const auto* const clip = dynamic_cast<const Timeline::CSource*>(m_envelope.GetOwnerObject())) {
        snapper.SnapToClipEdges(time, *clip);
    }
    if (const auto* const mark = dynamic_cast<const Timeline::EndAttribute*>(m_envelope.GetOwner())) {
        snapper.SnapTo(time, mark->GetTimelineRange().GetLeft());
        snapper.SnapTo(time, mark->GetTimelineRange().GetRight());
    }
}

void TweenEnvHandler::UpdateBand() {
    const auto [from, to] = std::minmax(GetDragStart().time, GetDragPoint().time);
    Tell(Hint_BeforeKeyChange);
    SetKeys(*m_beforeBand);
    for (int key = 0; key < m_envelope.GetKeyCount(); ++key) {
        if (GetKeyTime(key) >= from && GetKeyTime(key) <= to) {
            m_keys->Toggle(key);
        }
    }
    Tell(Hint_KeysChanged);
}

void TweenEnvHandler::EndBand() {
    m_beforeBand.reset();
    if (m_keys->IsEmpty()) {
        SelectKeyAtCaret();
    }
    Tell(Hint_AfterKeyChange);
}

void TweenEnvHandler::Draw(CDC& dc) {
    EnvelopeGeometry geometry;
    const EnvelopeStrip* const row = FindRow(geometry);
    if (!row) {
        return;
    }
    const CClipRectRgn clip(dc);
    const CPoint origin = dc.GetViewportOrg();
    dc.SetViewportOrg(origin + row->GetAncestorOffset(&m_area));
    dc.IntersectClipRect((row->GetVisibleRect() + -row->GetAncestorOffset()) & row->GetRowRect());
    for (int key = 0; key < m_envelope.GetKeyCount(); ++key) {
        m_envelope.DrawKey(key, false, dc, geometry);
    }
    for (const int key : m_keys->GetAll()) {
        m_envelope.DrawKey(key, true, dc, geometry);
    }
    if (m_beforeBand) {
        DrawBand(
            dc, {row->TimeToX(GetDragStart().time), 2, row->TimeToX(GetDragPoint().time), geometry.GetRowHeight() - 2});
    }
    dc.SetViewportOrg(origin);
    dc.SelectClipRgn(&clip);
}

// --- Commands --------------------------------------------------------------------------------------------------------
bool TweenEnvHandler::HasKeysInFocus() const {
    EnvelopeGeometry geometry;
    return !m_keys->IsEmpty() && FindRow(geometry)->HasFocus();
}

bool TweenEnvHandler::OnCommand(UINT id) {
    if (EnvelopeGeometry geometry; !FindRow(geometry)) {
        return false;
    }
    if (const auto curve = std::ranges::find(Curves, id, &std::pair<UINT, KeyInterpolation>::first);
        curve != std::end(Curves)) {
        Execute(new ChangeKeyframeTypeCmd(*m_keys, curve->second));
        return true;
    }
    if (const auto mode = std::ranges::find(Modes, id, &std::pair<UINT, KeyMode>::first); mode != std::end(Modes)) {
        Execute(new ScaleKeyframeCmd(*m_keys, mode->second));
        return true;
    }
    switch (id) {
    case ID_EDIT_CUT:
    case ID_EDIT_COPY:
    case ID_EDIT_DELETE:
        if (!HasKeysInFocus()) {
            return false;
        }
        if (id != ID_EDIT_DELETE) {
            Copy();
        }
        if (id != ID_EDIT_COPY) {
            Delete();
        }
        return true;
    case ID_EDIT_PASTE:
        return Paste();
    case ID_KEY_RESET:
        ResetSelectedKeys();
        return true;
    case ID_KEY_PREVIOUS:
    case ID_KEY_NEXT:
        if (m_keys->GetCount() == 1) {
            SelectKeyAt(GetKeyTime(m_keys->GetAt(0)), id == ID_KEY_NEXT ? Search::Next : Search::Previous);
        }
        return true;
    default:
        return false;
    }
}

void TweenEnvHandler::ResetSelectedKeys() {
    if (const Kernel::CPtr<CKestravaCmd> reset = MakeResetCmd()) {
        Execute(reset);
    }
}

void TweenEnvHandler::Delete() {
    Kernel::CPtr<CKestravaCmd> command = new DeleteKeyframeCmd(*m_keys);
    if (m_keys->GetCount() == m_envelope.GetKeyCount()) {
        command = new ChangeEnvelopeCmd(m_envelope, nullptr, false, false);
    }
    Select({});
    Execute(command); // its hints select the key at the caret
}

void TweenEnvHandler::Copy() const {
    const std::unique_ptr<CEnvelope> copy = m_envelope.Clone();
    for (int key = copy->GetKeyCount() - 1; key >= 0; --key) {
        if (!m_keys->Contains(key)) {
            copy->RemoveKey(key);
        }
    }
    SelectionOf(*copy)->CopyToClipboard(GetSelectionClipboardFormat());
}

// The first of the copied keys comes to lie at the caret. They have the times of the timeline.
bool TweenEnvHandler::Paste() {
    const std::unique_ptr<Selection> copied = ReadClipboardSelection(GetSelectionClipboardFormat());
    if (!copied) {
        return false;
    }
    CEnvelope* const source = GetEnvelopes(*copied).GetSingle();
    const bool fits = source && m_envelope.MergeKeys(*source, true, true);
    if (fits) {
        source->TransformTimes({1, (GetOpenDocument()->GetCaret() - source->GetKeyRange().GetLeft()).GetSamples()});
        Execute(new ChangeEnvelopeCmd(m_envelope, source, false, true));
        source->TransformTimes(m_envelope.GetTimelineXForm().GetInverse());
        KeyframeSelection pasted(&m_envelope);
        for (int key = 0; key < source->GetKeyCount(); ++key) {
            pasted.Add(m_envelope.FindNearestKey(source->GetKeyTime(key)));
        }
        Select(pasted.GetAll());
    }
    copied->DeleteObjects();
    return fits;
}

// --- Sets of parameters ----------------------------------------------------------------------------------------------
bool KeyframeEnvHandler::PreClick(UINT keys, CPoint point, bool selectedByPress) {
    if (m_hotKey == NoKey && !selectedByPress) {
        AddKeyAt(point);
    }
    return TweenEnvHandler::PreClick(keys, point, selectedByPress);
}

Kernel::CPtr<CKestravaCmd> KeyframeEnvHandler::MakeResetCmd() const {
    const CParams* const defaults = m_sets.GetDefaultParams();
    return defaults ? new ParamsCmd(static_cast<const KeyframeSelection&>(*m_keys), *defaults) : nullptr;
}

bool KeyframeEnvHandler::CanBeTweened() const {
    const CParams* const params = m_sets.GetKeyParams(m_hotKey);
    return Kernel::CPtr<CParams>(params->TweenParams(0.5, params)) != nullptr;
}

CString KeyframeEnvHandler::GetKeyHint() const {
    return IsDragging() ? FormatHint(Text_DraggingKey, GetKeyTime(m_hotKey), m_delta) : FormatHint(Text_MoveKey);
}

// --- Numbers ---------------------------------------------------------------------------------------------------------
bool NodeEnvHandler::OnPress(UINT keys, CPoint point, bool selectedByPress) {
    const bool adds = m_hotKey == NoKey && !selectedByPress && (keys & MK_LBUTTON) && CanAddKeyAt(point);
    TweenEnvHandler::OnPress(keys, point, selectedByPress);
    if (adds) {
        AddKeyAt(point);
    }
    return true;
}

Kernel::CPtr<MoveKeyframeCmd> NodeEnvHandler::MakeMoveCmd(int pixelsDown) const {
    auto* const move = new MoveNodeCmd(static_cast<const NodeSelection&>(*m_keys));
    if (EnvelopeGeometry geometry; FindRow(geometry)) {
        move->SetValueOffset(m_numbers.GetMapper().DeltaFromNormal(geometry.DeltaYToValue(pixelsDown)));
    }
    return move;
}

Kernel::CPtr<CKestravaCmd> NodeEnvHandler::MakeResetCmd() const {
    auto* const reset = new MoveNodeCmd(static_cast<const NodeSelection&>(*m_keys));
    reset->SetValue(m_numbers.GetDefaultValue());
    return reset;
}

CString NodeEnvHandler::GetKeyHint() const {
    return IsDragging() ? FormatHint(Text_DraggingNode, GetKeyTime(m_hotKey), m_delta,
                                     m_numbers.GetMapper().Format(m_numbers.GetFunction().GetKey(m_hotKey).value))
                        : FormatHint(Text_MoveNode);
}

} // namespace TimelineUI
