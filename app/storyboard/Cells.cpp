#include "app/storyboard/Cells.h"

#include "app/document/CropAspect.h"
#include "app/document/KestravaDoc.h"
#include "app/edits/FilmTimes.h"
#include "app/edits/Paster.h"
#include "app/edits/PositionCmds.h"
#include "app/edits/Selected.h"
#include "app/edits/ValueCmds.h"
#include "app/storyboard/Storyboard.h"
#include "app/storyboard/StoryboardControl.h"
#include "app/storyboard/StoryboardLayout.h"
#include "app/storyboard/Texts.h"
#include "app/timeline/Colours.h"
#include "app/timeline/tools/Texts.h"
#include "engine/foundation/PictureUtilities.h"
#include "engine/foundation/TimeText.h"
#include "platform/base/Translation.h"
#include "platform/uikit/MenuMgr.h"
#include "platform/windows/DC.h"
#include "platform/windows/Input.h"
#include "platform/windows/Picture.h"
#include "platform/windows/WinApp.h"
#include "ui/controls/UiHelpers.h"
#include "ui/program/AppAttributesMgr.h"
#include "ui/program/Ids.h"
#include "ui/program/ImageLists.h"
#include "ui/program/Program.h"

namespace Storyboard {

using namespace OrvanAV;
using namespace Timeline;

namespace {

constexpr COLORREF Black = RGB(0, 0, 0);
constexpr int ButtonWidth = 18, FlagWidth = 16;

template<class Kind, class Object>
bool IsInSelection(const Object* object) {
    const auto* const selection = GetSelectedAs<Kind>();
    return selection && selection->Contains(object);
}

void Send(UINT command) {
    SendCommand(command);
}

CString FormatDuration(CTDur duration) { // "5.0s", "1:05.0"
    if (duration < 60 * TicksPerSecond) {
        return FormatText(Translated(u"%.1fs"), duration.GetSeconds());
    }
    CString text = UI::TPosToString(CTPos(duration), 1);
    return text.TrimLeft(u"0:");
}

// Nothing for what is no time.
std::optional<CTDur> ParseDuration(CString text) {
    text.Trim();
    text.TrimRight(u"s");
    bool understood = false;
    const CTPos time = UI::StringToTPos(text, understood);
    return understood && !text.IsEmpty() && time >= 0 ? std::optional(CTDur(time)) : std::nullopt;
}

void EditDuration(Layout& layout, CTDur duration, const CRect& rect, void (*set)(CTDur)) {
    layout.EditInPlace(FormatDuration(duration), rect, [set](const CString& text) {
        const std::optional<CTDur> entered = ParseDuration(text);
        if (entered) {
            set(*entered);
        } else {
            SayImpossible();
        }
    });
}

void DrawCentred(CDC& dc, const CString& text, CRect rect) {
    dc.SetTextColor(Black);
    dc.DrawText(text, &rect, DT_CENTER | DT_VCENTER | DT_SINGLELINE | DT_NOPREFIX | DT_END_ELLIPSIS);
}

bool Paste(const Selection& preset, int options, const auto& target) {
    VPaster paster(preset, options);
    target->Accept(paster);
    return paster.GetPlaceCode() != VPaster::Nowhere;
}

} // namespace

void DrawSelectionFrame(CDC& dc, CRect around, int distance) {
    around.InflateRect(distance, distance);
    TimelineUI::DrawFrame(dc, around, SelectionColour, std::min(distance, 3));
}

void DrawPicture(CDC& dc, UINT id, CPoint corner) {
    const std::shared_ptr<const Picture> picture = LoadPicture(Resources::Picture::Png, id);
    dc.DrawPixels(picture->GetPixels(), CRect(corner, CSize(picture->Width(), picture->Height())));
}

void SeekTo(CTPos position) {
    GetOpenDocument()->QuantizeToFrames(position, Quantize_Up);
    GetOpenDocument()->Seek(position);
}

Cell::Cell(Layout& layout, int index, const CRect& rect)
    : m_layout(layout), m_index(index), m_slot(layout.GetSlots()[index]), m_rect(rect + layout.GetChildOffset()) {}

void Cell::ShowMenu(const CString& name, CPoint point) const {
    const CPoint screen = m_layout.LocalToScreen(point);
    OUIMenuSession(name).TrackPopupMenu(TPM_RIGHTBUTTON, screen.x, screen.y, AfxGetMainWnd());
}

// --- SourceCell ------------------------------------------------------------------------------------------------------
SourceCell::SourceCell(Layout& layout, int index)
    : Cell(layout, index, layout.GetGrid().GetPictureRect(index)),
      m_durationRect(m_rect.left, m_rect.bottom + 4, m_rect.right, m_rect.bottom + Grid::Band) {
    const auto addButton = [this](UINT textId, bool shown) {
        if (shown) {
            m_buttons.push_back({textId, CRect(m_durationRect.TopLeft(), CSize(ButtonWidth, m_durationRect.Height()))});
            m_durationRect.left += ButtonWidth;
        }
    };
    const auto* const file = dynamic_cast<const CVideoFileSource*>(m_slot.clip);
    addButton(Text_Effects, m_slot.clip->GetMediaObject()->GetEffectGroup()->GetChild());
    addButton(Text_SelectCaption, m_slot.caption && m_slot.caption->GetChild());
    addButton(Text_PanAndZoom, file && GetCropEnvelope(*file).GetKeyCount() > 1);
    constexpr int LeastDuration = 44; // the cells of an upright film are narrow
    m_durationRect.right = std::max(m_durationRect.right, m_durationRect.left + LeastDuration);
}

void SourceCell::Draw(CDC& dc) const {
    dc.FillSolidRect(&m_rect, Black);
    CRect inside = m_rect;
    inside.DeflateRect(1, 1);
    for (const CSource* clip : {m_slot.clip, m_slot.caption}) {
        if (clip && GetAppAttributesMgr().GetBool(u"Show Posters")) {
            m_layout.GetPosters().Draw(dc, inside, *clip, *m_layout.GetWnd());
        }
    }
    for (const auto& [textId, rect] : m_buttons) {
        const bool isEffects = textId == Text_Effects;
        const auto& images = isEffects ? GetImageLists().GetTimelineIcons() : GetImageLists().GetCanvasToolIcons();
        images.Draw(dc, isEffects ? 3 : textId == Text_SelectCaption ? 5 : 3, rect.left + 1, rect.top + 1);
    }
    DrawCentred(dc, FormatDuration(m_slot.range.Size()), m_durationRect);
    if (IsInSelection<SourceSelection>(m_slot.clip) || IsInSelection<SourceSelection>(m_slot.caption)) {
        DrawSelectionFrame(dc, m_rect, 4);
    }
}

const SourceCell::Button* SourceCell::GetButtonAt(CPoint point) const {
    const auto found = std::ranges::find_if(m_buttons, [=](const Button& one) { return one.rect.PtInRect(point); });
    return found != m_buttons.end() ? &*found : nullptr;
}

CString SourceCell::GetTooltip(CPoint point) const {
    return GetButtonAt(point) ? LoadResourceString(GetButtonAt(point)->textId) : m_slot.clip->GetName();
}

UINT SourceCell::GetCursor(CPoint point) const {
    if (m_rect.PtInRect(point)) {
        return Cursor_Grab;
    }
    return m_durationRect.PtInRect(point) && !HasTimedMedia(*m_slot.clip) ? IDC_IBEAM : TimelineUI::Cursor_Select;
}

void SourceCell::EnsureSelected(UINT keys) const {
    if (!IsInSelection<SourceSelection>(m_slot.clip)) {
        SelectAndNotify(std::make_unique<SourceSelection>(*m_slot.clip), static_cast<int>(keys));
    }
}

void SourceCell::OnPress(UINT keys, CPoint point) {
    if (const Button* const button = GetButtonAt(point)) {
        OnButton(button->textId);
    } else if (m_durationRect.PtInRect(point)) {
        OnEditDuration();
    } else {
        const bool wasSelected = IsInSelection<SourceSelection>(m_slot.clip);
        EnsureSelected(keys);
        m_layout.HoldClip(m_index, point, wasSelected);
    }
}

void SourceCell::OnDoubleClick(UINT keys, CPoint point) {
    const auto* const file = dynamic_cast<const CFileSource*>(m_slot.clip);
    const bool canTrim = HasTimedMedia(*m_slot.clip) || (file && file->IsOffline()); // that one is looked for
    if (m_rect.PtInRect(point) && GetSingleClip() == m_slot.clip && canTrim) {
        Send(ID_EDIT_TRIM);
    } else {
        OnPress(keys, point);
    }
}

void SourceCell::OnButton(UINT textId) {
    SeekTo(m_slot.GetVisibleRange().GetLeft());
    if (textId == Text_SelectCaption) {
        auto& text = dynamic_cast<CDrawObject&>(*m_slot.caption->GetChild()->Rightmost());
        SelectAndNotify(std::make_unique<DrawObjectSelection>(text));
    } else {
        SelectAndNotify(std::make_unique<SourceSelection>(*m_slot.clip));
        Send(textId == Text_Effects ? ID_SHOW_EFFECTS : ID_PAN_AND_ZOOM);
    }
}

void SourceCell::OnEditDuration() {
    if (HasTimedMedia(*m_slot.clip)) {
        SelectAndNotify(std::make_unique<SourceSelection>(*m_slot.clip));
        Send(ID_EDIT_TRIM);
    } else {
        EnsureSelected(0);
        EditDuration(m_layout, m_slot.range.Size(), m_durationRect, SetSelectedDuration);
    }
}

void SourceCell::OnContextMenu(UINT keys, CPoint point) {
    EnsureSelected(keys);
    ShowMenu(u"StoryboardClip", point);
}

bool SourceCell::TakePreset(const Selection& preset, int pasteOptions) {
    const bool isForCaption = dynamic_cast<const AnimationSelection*>(&preset) && m_slot.caption;
    return Paste(preset, pasteOptions, isForCaption ? m_slot.caption : m_slot.clip);
}

// --- TransitionCell --------------------------------------------------------------------------------------------------
TransitionCell::TransitionCell(Layout& layout, int index)
    : Cell(layout, index, layout.GetGrid().GetTransitionRect(index)) {}

CTDur TransitionCell::GetDuration() const {
    if (m_slot.gapBefore) {
        return m_slot.range.GetLeft() - m_layout.GetSlots()[m_index - 1].range.GetRight();
    }
    const CTDur duration = GetTransition().GetTimelineRange().Size();
    return duration + duration > FilmTimes::GetFrame() ? duration : CTDur(); // else only left by rounding
}

CRect TransitionCell::GetDurationRect() const {
    return {m_rect.left - 5, m_rect.bottom + 4, m_rect.right + 5, m_rect.bottom + Grid::Band};
}

bool TransitionCell::IsSelected() const {
    return IsInSelection<TransitionSelection>(&GetTransition());
}

void TransitionCell::Select(UINT keys) const {
    SelectAndNotify(std::make_unique<TransitionSelection>(GetTransition()), static_cast<int>(keys));
}

void TransitionCell::Draw(CDC& dc) const {
    const CTDur duration = GetDuration();
    if (m_slot.gapBefore) {
        dc.FillSolidRect(&m_rect, Black);
    } else if (duration != 0) {
        const CKeyframeEnvelope* const settings = GetTransition().GetEnvelope();
        const UINT icon = GetEnvelopeDialogMap().GetPicture(settings ? settings->GetKindName() : u"XFadeTransition");
        dc.DrawPixels(LoadPicture(Resources::Picture::Png, icon)->GetPixels(), m_rect);
        TimelineUI::DrawFrame(dc, m_rect, Black, 1);
    }
    if (duration != 0 || IsSelected()) {
        DrawCentred(dc, FormatDuration(duration), GetDurationRect());
    }
    if (IsSelected()) {
        DrawSelectionFrame(dc, m_rect, 4);
    }
}

CString TransitionCell::GetTooltip(CPoint) const {
    if (m_slot.gapBefore || GetDuration() == 0) {
        return LoadResourceString(m_slot.gapBefore ? Text_Gap : Text_NoTransition);
    }
    return GetTransition().GetName();
}

UINT TransitionCell::GetCursor(CPoint point) const {
    if (m_slot.gapBefore) {
        return 0;
    }
    return GetDurationRect().PtInRect(point) ? IDC_IBEAM : UINT(TimelineUI::Cursor_Select);
}

void TransitionCell::OnPress(UINT keys, CPoint point) {
    if (m_slot.gapBefore) { // a transition that is dropped there closes it
        return;
    }
    if (!GetDurationRect().PtInRect(point)) {
        Select(keys);
        return SeekTo(m_slot.range.GetLeft());
    }
    if (!IsSelected()) {
        Select(0);
    }
    EditDuration(m_layout, GetDuration(), GetDurationRect(), [](CTDur duration) {
        if (const auto* const transitions = GetSelectedAs<TransitionSelection>()) {
            SetTransitionDuration(*transitions, duration);
        }
    });
}

void TransitionCell::OnContextMenu(UINT keys, CPoint point) {
    if (m_slot.gapBefore) {
        return;
    }
    if (!IsSelected()) {
        Select(keys);
    }
    ShowMenu(u"StoryboardTransition", point);
}

bool TransitionCell::TakePreset(const Selection& preset, int pasteOptions) {
    const bool fits = Paste(preset, pasteOptions | VPaster::TestOnly, &GetTransition());
    if (fits && !(pasteOptions & VPaster::TestOnly)) {
        const CmdTransaction transaction(GetOpenDocument(), LoadResourceString(Text_Storyboard));
        MakeOverlaps(TransitionSelection(GetTransition()));
        Paste(preset, pasteOptions, &GetTransition());
    }
    return fits;
}

// --- MarkerCell ------------------------------------------------------------------------------------------------------
static CRect GetBandAbove(const CRect& picture) {
    return {picture.left, picture.top - Grid::Band, picture.right, picture.top - 4};
}

MarkerCell::MarkerCell(Layout& layout, int index)
    : Cell(layout, index, GetBandAbove(layout.GetGrid().GetPictureRect(index))) {}

CRect MarkerCell::GetNameRect() const {
    return {m_rect.left + FlagWidth, m_rect.top, m_rect.right, m_rect.bottom};
}

void MarkerCell::Draw(CDC& dc) const {
    DrawPicture(dc, Picture_Chapter, m_rect.TopLeft());
    DrawCentred(dc, m_slot.GetChapter()->GetName(), GetNameRect());
    if (IsInSelection<MarkerSelection>(m_slot.GetChapter())) {
        DrawSelectionFrame(dc, m_rect, 2);
    }
}

UINT MarkerCell::GetCursor(CPoint point) const {
    return GetNameRect().PtInRect(point) ? IDC_IBEAM : UINT(TimelineUI::Cursor_Select);
}

void MarkerCell::OnPress(UINT keys, CPoint point) {
    CMarker& chapter = *m_slot.GetChapter();
    SeekTo(chapter.GetPos());
    SelectAndNotify(std::make_unique<MarkerSelection>(chapter), static_cast<int>(keys));
    const auto* const selected = GetSelectedAs<MarkerSelection>();
    if (selected && selected->GetSingle() == &chapter && GetNameRect().PtInRect(point)) {
        Rename();
    }
}

void MarkerCell::Rename() const {
    CMarker* const chapter = m_slot.GetChapter();
    m_layout.EditInPlace(chapter->GetName(), GetNameRect(), [chapter](const CString& name) {
        ExecuteCmd(new RenameCmd(*chapter, name), GetOpenDocument());
    });
}

} // namespace Storyboard
