#pragma once

// The handlers of what stands at the ends of clips and titles: transitions and animations. Their inner edge is dragged
// to make them longer or shorter.

#include "app/edits/AnimationCmds.h"
#include "app/timeline/Strip.h"
#include "app/timeline/tools/EditPreview.h"
#include "app/timeline/tools/Handler.h"

namespace TimelineUI {

class MarkHandler : public StripHandler {
public:
    HCURSOR GetCursorAndHint(CPoint point, CString& hint) override;

protected:
    MarkHandler(ToolLayout& area, Timeline::EndAttribute& mark, const Selection& selection, UINT dragText,
                UINT keysText);

    virtual HitZone GetZone(CPoint point) const = 0;
    virtual EndDurationCmd* NewCommand() const = 0;

private:
    bool HitTest(CPoint point) override;
    std::optional<Edge> GetEdgeTime() const override;
    void OnDrag(const DragDelta& drag) override;
    void OnDragEnd(const DragDelta& drag) override;
    void AbortDrag() override { m_preview.Cancel(); }
    Kernel::CPtr<CKestravaCmd> MakeCommand(const DragDelta& drag);

    Timeline::EndAttribute& m_mark;
    const UINT m_dragText, m_keysText;
    EditPreview m_preview;
    HitZone m_zone = HitZone::Nothing;
    OrvanAV::CTDur m_delta; // of the last step
};

class SourceTransitionHandler : public MarkHandler {
public:
    SourceTransitionHandler(ToolLayout& area, Timeline::CTransition& transition);
    void OnDoubleClick() override; // shows or hides its keys

protected:
    HitZone GetZone(CPoint point) const override;
    EndDurationCmd* NewCommand() const override { return new TransitionDurationCmd(TransitionSelection(m_transition)); }
    const char16_t* GetMenuName() const override { return u"Transition"; }

private:
    Timeline::CTransition& m_transition;
};

class SourceAnimationHandler : public MarkHandler {
public:
    SourceAnimationHandler(ToolLayout& area, Timeline::CAnimation& animation);
    void OnAttach() override; // opens the rows of its title

protected:
    HitZone GetZone(CPoint point) const override;
    EndDurationCmd* NewCommand() const override { return new AnimationDurationCmd(AnimationSelection(m_animation)); }
    const char16_t* GetMenuName() const override { return u"Animation"; }

private:
    Timeline::CAnimation& m_animation;
};

// A click leaves only that transition selected.
class MultiTransitionHandler : public StripHandler {
public:
    MultiTransitionHandler(ToolLayout& area, const TransitionSelection& transitions)
        : StripHandler(area), m_selection(transitions) {}
    HCURSOR GetCursorAndHint(CPoint point, CString& hint) override;

protected:
    bool HitTest(CPoint point) override;
    bool PreClick(UINT keys, CPoint point, bool selectedByPress) override;
    const char16_t* GetMenuName() const override { return u"Transition"; }

private:
    const TransitionSelection m_selection;
    Timeline::CTransition* m_hit = nullptr;
};

} // namespace TimelineUI
