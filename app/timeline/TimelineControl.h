#pragma once

// The window that shows the film as tracks over time: pictures above, sound below, each with its headers, its strips
// and a scroll bar.

#include "app/document/Hints.h"
#include "app/timeline/BaseTimelineControl.h"
#include "app/timeline/Section.h"
#include "ui/controls/SimpleScrollBar.h"

#include <unordered_map>

namespace Timeline {
class CEnvelope;
class CTimeObject;
} // namespace Timeline

namespace TimelineUI {

enum class AttributeType;
class AttributeController;
class Controller;
class EnvelopeStrip;
class HeadersLayout;
class MainLayout;
class MediaStrip;
class ObjectController;
class RootController;
class StripsLayout;
class TimeLayout;
class ToolLayout;

class Control : public BaseTimelineControl, private CSimpleScrollBarListener {
public:
    Control();
    ~Control() override;
    bool Create(CWnd* parent, UINT id);

    void OnHint(HintObject& hint) override;
    void Paste(const Selection& copied) override; // at the caret
    std::optional<SelectionMenu> FindSelectionMenu() override;
    bool PreTranslateMessage(MSG* message) override;
    OrvanAV::CRenderEngine* GetRenderEngine() const override;

    void ShowTime(const CString& text);

    // --- Its parts ---
    RootController& GetRootController() const { return *m_root; }
    TimeLayout& GetTimeLayout() const;
    ToolLayout& GetToolLayout() const;
    HeadersLayout& GetHeaders(Section section) const;
    StripsLayout& GetStrips(Section section) const;

    // --- Rows. What is looked for may not be shown: the answer is null then ---
    ObjectController* FindObjectController(const Timeline::CTimeObject* object) const;
    MediaStrip* FindMediaStrip(const Timeline::CTimeObject* object) const;
    EnvelopeStrip* FindEnvelopeStrip(const Timeline::CEnvelope& envelope) const;
    int GetSectionHeight(Section section) const; // of all its rows
    void Relayout();
    void SetShowMasters(bool show);
    bool IsShowMasters() const { return m_showMasters; }
    // The row that was clicked last: a click with Shift selects all from there.
    Controller* GetRangeAnchor() const { return m_rangeAnchor; }
    void SetRangeAnchor(Controller* row) { m_rangeAnchor = row; }

    // --- Attribute rows ---
    // Opens them, and closes those of other objects that are not pinned. Null: the object has none of this type.
    AttributeController* ShowAttributes(const Timeline::CTimeObject& object, AttributeType type);
    void RefreshSelectedAttribute(); // shows the row of the envelope or the effect that is selected, and tells all

    // --- Scrolling up and down ---
    void ScrollSection(Section section, int by);
    void EnsureRowVisible(const Controller& row, Section section);
    void ShowSelectedClips();
    using BaseControl::AutoScrollToPoint;
    bool AutoScrollToPoint(const CRect& rect, CPoint& point, int marginX, int marginY, int mode, Section section);

    // --- For controllers ---
    void Register(ObjectController& controller);
    void Forget(const ObjectController& controller);
    void Retire(OUI::Box* box); // deletes it, with all in it, when it handles no event any more

protected:
    BaseTimeLayout& GetTimeBox() override;
    OrvanAV::CTRange GetSelectionRange() const override;
    void OnViewChanged() override;
    void AutoScrollStep() override;
    int FilterVerticalStep(int step) override;
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;

    void OnSize(UINT type, int width, int height);
    void OnPaint();
    void OnMButtonDown(UINT keys, CPoint point);
    LRESULT OnPosterReady(WPARAM record, LPARAM clip);
    LRESULT OnFilePosterReady(WPARAM record, LPARAM clip);
    LRESULT OnWaveformReady(WPARAM record, LPARAM clip);
    void OnVScrollPos(int position, CSimpleScrollBar* bar) override;
    DECLARE_MESSAGE_MAP()

private:
    class EventScope;
    CSimpleScrollBar& GetSectionScrollBar(Section section) {
        return section == Section::Audio ? m_audioScroll : m_videoScroll;
    }
    void UpdateRows(const HintObject& hint);
    void ResetMediaDisplays(const Selection* changed); // null: of all clips
    void UpdateDuration();
    void UpdatePropertyView();
    template<class Test>
    void HideAttributesWhere(Test test, bool quiet);

    const std::unique_ptr<MainLayout> m_layout;
    CSimpleScrollBar m_videoScroll{this, true};
    CSimpleScrollBar m_audioScroll{this, true};
    Section m_scrolled = Section::Video; // by itself
    std::unordered_map<const Timeline::CTimeObject*, ObjectController*> m_controllers;
    Controller* m_rangeAnchor = nullptr;
    std::vector<std::unique_ptr<OUI::Box>> m_retired;
    int m_eventDepth = 0; // how many are being handled, one inside the other
    const std::unique_ptr<RootController> m_root;
    HACCEL m_keys;
    bool m_showMasters;
};

} // namespace TimelineUI
