#include "app/timeline/TrackMediaStrip.h"

#include "app/document/SourceRangeMap.h"
#include "app/edits/Selected.h"
#include "app/timeline/Colours.h"
#include "app/timeline/SourceController.h"
#include "app/timeline/TimelineControl.h"
#include "platform/uikit/Fonts.h"
#include "platform/windows/DC.h"
#include "ui/controls/UiHelpers.h"
#include "ui/program/ImageLists.h"

#include <optional>

namespace TimelineUI {

using namespace OrvanAV;
using namespace Timeline;

namespace {

// Clips show less as they become narrower: these are the widths up to which each is left out.
constexpr int WithoutName = 20, WithoutContent = 15, WithoutState = 10;

// Where the name and the icons stand: they stay in sight while the start of the clip is scrolled away.
CRect GetCaptionRect(const CRect& body) {
    return {std::max<int>(body.left + 4, 1), body.top + 4, body.right - 4, body.bottom - 4};
}

} // namespace

TrackMediaStrip::TrackMediaStrip(TrackController& controller) : BodyStrip(controller) {}

CTrack& TrackMediaStrip::GetTrack() const {
    return static_cast<TrackController&>(GetController()).GetTrack();
}

// --- What lies where -------------------------------------------------------------------------------------------------
std::vector<TrackMediaStrip::Clip> TrackMediaStrip::GetClips(const CTRange& within) const {
    std::vector<Clip> clips;
    for (const auto& [range, source] : SourceRangeMap(GetTrack(), within, 0)) {
        clips.push_back({source, range, BodyRect(range)});
    }
    return clips;
}

CRect TrackMediaStrip::AttributesIconRect(const CRect& body) const {
    const auto& icons = GetImageLists().GetTimelineIcons();
    if (body.Width() <= WithoutName || GetRect().Height() < 4 * icons.GetHeight()) {
        return {};
    }
    return {GetCaptionRect(body).TopLeft() + CSize(0, icons.GetHeight()), CSize(icons.GetWidth(), icons.GetHeight())};
}

CRect TrackMediaStrip::TransitionRect(const CTransition& transition) const {
    return MarkRect(transition, GetRect().Height() - 2, TransitionMarkSize());
}

CRect TrackMediaStrip::AnimationRect(const CAnimation& animation) const {
    return MarkRect(animation, GetRect().Height() - 2 - TransitionMarkSize(), TransitionMarkSize());
}

// One that lasts as long as two clips overlap cannot be dragged.
HitZone TrackMediaStrip::TransitionZone(const CTransition& transition, CPoint point) const {
    const HitZone zone = MarkZone(transition, TransitionRect(transition), point);
    return zone == HitZone::MarkEdge && transition.IsOverlap() ? HitZone::Nothing : zone;
}

TrackMediaStrip::Hit TrackMediaStrip::FindMarkAt(const CSource& clip, CPoint point) const {
    CTransition* const nearer = clip.GetTransition(
        IsNearerToEnd(TransitionRect(*clip.GetInTransition()), TransitionRect(*clip.GetOutTransition()), point.x));
    if (TransitionZone(*nearer, point) != HitZone::Nothing) {
        return {.transition = nearer};
    }
    const auto* const made = dynamic_cast<const CVideoProcSource*>(&clip);
    return {.animation = made ? FindAnimation(made->GetAnimation(false), made->GetAnimation(true), point) : nullptr};
}

TrackMediaStrip::Hit TrackMediaStrip::FindAt(CPoint point) const {
    const std::vector<Clip> clips = GetClips(GetAxis().GetVisibleRange());
    if (clips.empty()) {
        return {};
    }
    const auto distance = [&](const Clip& clip) {
        return std::min(std::abs(point.x - clip.rect.left), std::abs(point.x - (clip.rect.right - 1)));
    };
    const auto isAtEdge = [&](const Clip& clip) {
        const HitZone zone = ClipZone(clip.rect, point, true);
        return zone == HitZone::Start || zone == HitZone::End;
    };
    const auto under = // where clips overlap, the one that is seen
        std::find_if(clips.rbegin(), clips.rend(), [&](const Clip& clip) { return clip.rect.PtInRect(point); });
    const Clip& candidate = under != clips.rend() ? *under : *std::ranges::min_element(clips, {}, distance);
    if (HitsNarrowBody(candidate.rect, point) || ClipZone(candidate.rect, point, false) == HitZone::Attributes) {
        return {.clip = candidate.source};
    }
    if (const Hit mark = FindMarkAt(*candidate.source, point); mark.transition || mark.animation) {
        return mark;
    }
    if (isAtEdge(candidate)) {
        return {.clip = candidate.source};
    }
    const auto neighbour = std::ranges::find_if(clips, isAtEdge);
    return {.clip = neighbour != clips.end() ? neighbour->source : under != clips.rend() ? under->source : nullptr};
}

std::unique_ptr<Selection> TrackMediaStrip::GetSelectionAt(int y, CTPos position) {
    const Hit hit = FindAt({TimeToX(position), y});
    if (hit.transition) {
        return std::make_unique<TransitionSelection>(*hit.transition);
    }
    if (hit.animation) {
        return std::make_unique<AnimationSelection>(*hit.animation);
    }
    return hit.clip ? std::make_unique<SourceSelection>(*hit.clip) : GetController().CreateSelection();
}

// --- Drawing ---------------------------------------------------------------------------------------------------------
struct TrackMediaStrip::Painting {
    const bool isActive; // the track
    const SourceSelection* const selected = GetSelectedClips(false);
    const SourceSelection* const linked = GetSelectedClips(true);

    bool IsActive(const CSource& clip) const { return isActive && !clip.GetMediaObject()->IsMuted(); }
    std::optional<COLORREF> GetFrameColour(const CSource& clip) const {
        if (!linked || !linked->Contains(&clip)) {
            return std::nullopt;
        }
        return selected->Contains(&clip) ? SelectedColour : LinkedColour;
    }
};

void TrackMediaStrip::OnDraw(CDC& dc) {
    DrawBackground(dc);
    const std::vector<Clip> clips = GetClips(GetRangeToDraw(dc));
    const Painting painting{GetController().IsActive()};
    const COLORREF shadow = GetShadowColour();
    for (const Clip& clip : clips) {
        if (clip.rect.Width() > SmallestBody) {
            DrawShadow(dc, clip.rect, shadow);
        }
    }
    CFont* const font = dc.SelectObject(&GetSmallFont());
    const CClipRectRgn whole(dc);
    for (const Clip& clip : clips) {
        if (clip.rect.Width() > SmallestBody) {
            dc.IntersectClipRect(clip.rect);
            DrawClip(dc, clip, painting);
            dc.SelectClipRgn(&whole);
        } else {
            DrawSliver(dc, clip, painting);
        }
    }
    dc.SelectObject(font);
    DrawCoveredEnds(dc, clips);
}

// From far away there are thousands, and all that can be told is where each one ends.
void TrackMediaStrip::DrawSliver(CDC& dc, const Clip& clip, const Painting& painting) {
    const bool isActive = painting.IsActive(*clip.source);
    const CRect& rect = clip.rect;
    dc.FillSolidRect(&rect, painting.GetFrameColour(*clip.source).value_or(isActive ? 0xC2C2C2 : 0xDEDEDE));
    dc.FillSolidRect(rect.right - 1, rect.top, 1, rect.Height(), isActive ? 0x606060 : 0xB0B0B0);
}

void TrackMediaStrip::DrawClip(CDC& dc, const Clip& clip, const Painting& painting) const {
    const CRect& body = clip.rect;
    // A preview of an edit may have made the clip without telling anybody.
    auto* const controller = static_cast<SourceController*>(GetTimeline().FindObjectController(clip.source));
    FillBody(dc, body, clip.range, !GetObject().IsAudio());
    if (controller && body.Width() > WithoutContent && !IsMinimised()) {
        if (MediaDisplay* const content = controller->GetMediaDisplay(MediaDisplay::Clip)) {
            content->Draw(dc, body);
        }
    }
    const bool isActive = painting.IsActive(*clip.source);
    if (!isActive) {
        DrawInactive(dc, body);
    }
    if (controller && body.Width() > WithoutState) {
        DrawCaption(dc, body, *controller, isActive);
    }
    DrawBevel(dc, body);
    if (const auto colour = painting.GetFrameColour(*clip.source)) {
        DrawFrame(dc, body, *colour, 3);
    }
    DrawLoopMarks(dc, clip);
    DrawTransitions(dc, clip);
    if (const auto* const made = dynamic_cast<const CVideoProcSource*>(clip.source)) {
        DrawAnimations(dc, body, made->GetAnimation(false), made->GetAnimation(true));
    }
}

void TrackMediaStrip::DrawCaption(CDC& dc, const CRect& body, const SourceController& clip, bool isActive) const {
    if (const CRect icon = AttributesIconRect(body); !icon.IsRectEmpty()) {
        GetImageLists().GetTimelineIcons().Draw(dc, clip.GetAttributesImage(), icon.left, icon.top);
    }
    const auto& dots = GetImageLists().GetStateDots();
    const CRect caption = GetCaptionRect(body);
    const int size = dots.GetWidth();
    if (const CString name = body.Width() > WithoutName ? clip.GetName() : CString(); !name.IsEmpty()) {
        // On a dark plate, since pictures and waveforms can have any colour.
        const int right = std::min<int>(caption.left + size + dc.GetTextExtent(name).cx + 3, caption.right);
        Tint(dc, {caption.left, caption.top, right, caption.top + size}, RGB(32, 32, 32), isActive ? 170 : 90);
        CRect text(caption.left + size, caption.top, right, caption.top + size);
        dc.SetTextColor(RGB(255, 255, 255));
        dc.DrawText(name, &text, DT_SINGLELINE | DT_VCENTER | DT_END_ELLIPSIS | DT_NOPREFIX);
    }
    dots.Draw(dc, isActive ? 0 : 1, caption.left + size / 2, caption.top + size / 2, dots.Centred);
}

// Where the media of a clip begin and end, or begin again.
void TrackMediaStrip::DrawLoopMarks(CDC& dc, const Clip& clip) const {
    const auto* const file = dynamic_cast<const CFileSource*>(clip.source);
    const CTRange media = file ? file->GetTimelineMediaRange(true) : CTRange();
    if (media.Size() <= GetAxis().PixelsToTime(5)) {
        return;
    }
    const auto& ticks = GetImageLists().GetTinyArrows();
    const auto mark = [&](CTPos time) {
        ticks.Draw(dc, 1, TimeToX(time) - ticks.GetWidth() / 2, clip.rect.bottom - ticks.GetHeight());
    };
    if (file->GetRepeatMode() != CFileSource::RepeatLoop) {
        mark(media.GetLeft());
        return mark(media.GetRight());
    }
    const CTRange shown = GetRangeToDraw(dc) & clip.range;
    for (CTPos time = GetRoundAt(media, shown.GetLeft()).GetLeft(); time <= shown.GetRight(); time += media.Size()) {
        mark(time);
    }
}

void TrackMediaStrip::DrawTransitions(CDC& dc, const Clip& clip) const {
    const auto* const selected = GetSelectedAs<TransitionSelection>();
    std::vector<Mark> marks;
    for (const bool out : {true, false}) {
        const CTransition& transition = *clip.source->GetTransition(out);
        marks.push_back({transition, TransitionRect(transition), selected && selected->Contains(&transition),
                         !transition.IsOverlap(), transition.GetName()});
    }
    DrawMarks(dc, clip.rect, marks, {RGB(197, 207, 252), RGB(106, 116, 166), RGB(217, 223, 250), RGB(85, 94, 136)});
}

// A dotted line where a clip ends under a later one.
void TrackMediaStrip::DrawCoveredEnds(CDC& dc, const std::vector<Clip>& clips) const {
    const CPen dotted(PS_DOT, 1, RGB(255, 0, 0));
    CPen* const pen = dc.SelectObject(&dotted);
    for (auto clip = clips.begin(); clip != clips.end(); ++clip) {
        const CTPos end = clip->range.GetRight();
        auto later = clip + 1;
        while (later != clips.end() && later->range.GetLeft() < end && later->range.GetRight() <= end) {
            ++later;
        }
        if (clip->rect.Width() > WithoutState && later != clips.end() && later->range.GetLeft() < end) {
            dc.MoveTo(clip->rect.right, clip->rect.top);
            dc.LineTo(clip->rect.right, clip->rect.bottom);
        }
    }
    dc.SelectObject(pen);
}

} // namespace TimelineUI
