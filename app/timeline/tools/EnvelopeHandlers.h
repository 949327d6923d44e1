#pragma once

// The handlers of the row of a selected envelope. Keys are added by a click, selected by a click or a band, dragged,
// copied and deleted; a menu sets the curve to the next key, and whether a key stays at the clip's start or end when it
// is trimmed. Only the handler knows which keys are selected: for the view it is the whole envelope.

#include "app/document/EnvelopeGeometry.h"
#include "app/edits/KeyframeCmds.h"
#include "app/timeline/tools/EditPreview.h"
#include "app/timeline/tools/Handler.h"

namespace TimelineUI {

class EnvelopeStrip;
class Snapper;

class TweenEnvHandler : public StripHandler {
public:
    void OnAttach() override;
    void OnDetach() override;
    void OnHint(HintObject& hint) override;
    bool OnCommand(UINT id) override;
    void Draw(CDC& dc) override;

    bool OnPress(UINT keys, CPoint point, bool selectedByPress) override;
    void OnContextMenu(UINT keys, CPoint point) override;
    HCURSOR GetCursorAndHint(CPoint point, CString& hint) override;

protected:
    static constexpr int NoKey = Timeline::CEnvelope::NoKey;

    TweenEnvHandler(ToolLayout& area, std::unique_ptr<IndexSelection> keys);

    virtual Kernel::CPtr<MoveKeyframeCmd> MakeMoveCmd(int /*pixelsDown*/) const = 0;
    virtual Kernel::CPtr<CKestravaCmd> MakeResetCmd() const = 0; // may be null
    virtual bool CanBeTweened() const { return true; }
    virtual CString GetKeyHint() const = 0; // of the hot key
    bool PreClick(UINT keys, CPoint point, bool selectedByPress) override;

    EnvelopeStrip* FindRow(EnvelopeGeometry& geometry) const; // null while it is not shown
    bool CanAddKeyAt(CPoint point) const;
    void AddKeyAt(CPoint point); // selects only the new key, and makes it the hot one
    void ResetSelectedKeys();
    OrvanAV::CTPos GetKeyTime(int key) const; // on the timeline

    Timeline::CEnvelope& m_envelope;
    const std::unique_ptr<IndexSelection> m_keys; // that are selected
    int m_hotKey = NoKey;
    OrvanAV::CTDur m_delta; // of the last step of a drag

private:
    enum class Search { InEffect, Previous, Next };

    bool HitTest(CPoint point) override;
    std::optional<Edge> GetEdgeTime() const override;
    const char16_t* GetMenuName() const override { return u"Node"; }

    void SetKeys(std::vector<int> keys); // without hints
    void Select(std::vector<int> keys);
    void SelectKeyAt(OrvanAV::CTPos time, Search search);
    void SelectKeyAtCaret();
    void Tell(int hint) const;

    void OnDragStart(UINT keys, const TimePoint& start) override;
    void OnDrag(const DragDelta& drag) override;
    void OnDragEnd(const DragDelta& drag) override;
    void AbortDrag() override;
    Kernel::CPtr<CKestravaCmd> MakeStep(const DragDelta& drag);
    void SnapKey(Snapper& snapper, OrvanAV::CTPos time) const;
    void UpdateBand();
    void EndBand();

    bool HasKeysInFocus() const;
    void Delete();
    void Copy() const;
    bool Paste();

    bool m_pressedKey = false;                    // the last press has selected or added it
    std::optional<EditPreview> m_preview;         // while keys are dragged
    std::optional<std::vector<int>> m_beforeBand; // while a band is dragged: what was selected
};

// Keys that hold sets of parameters: those of effects, made pictures, transitions and animations.
class KeyframeEnvHandler : public TweenEnvHandler {
public:
    KeyframeEnvHandler(ToolLayout& area, Timeline::CKeyframeEnvelope& envelope)
        : TweenEnvHandler(area, std::make_unique<KeyframeSelection>(&envelope)), m_sets(envelope) {}

protected:
    Kernel::CPtr<MoveKeyframeCmd> MakeMoveCmd(int) const override { return new MoveKeyframeCmd(*m_keys); }
    Kernel::CPtr<CKestravaCmd> MakeResetCmd() const override;
    bool CanBeTweened() const override;
    CString GetKeyHint() const override;
    bool PreClick(UINT keys, CPoint point, bool selectedByPress) override;
    int GetVerticalScrollMargin() const override { return 0; }

private:
    const Timeline::CKeyframeEnvelope& m_sets;
};

// Keys that hold a number, shown as their height: volume, pan, opacity. A press on the curve adds one, which can be
// dragged at once.
class NodeEnvHandler : public TweenEnvHandler {
public:
    NodeEnvHandler(ToolLayout& area, Timeline::CNodeEnvelope& envelope)
        : TweenEnvHandler(area, std::make_unique<NodeSelection>(&envelope)), m_numbers(envelope) {}

    bool OnPress(UINT keys, CPoint point, bool selectedByPress) override;
    void OnDoubleClick() override { ResetSelectedKeys(); }

protected:
    Kernel::CPtr<MoveKeyframeCmd> MakeMoveCmd(int pixelsDown) const override;
    Kernel::CPtr<CKestravaCmd> MakeResetCmd() const override;
    CString GetKeyHint() const override;
    int GetVerticalScrollMargin() const override { return 1; }

private:
    const Timeline::CNodeEnvelope& m_numbers;
};

} // namespace TimelineUI
