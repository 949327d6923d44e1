#pragma once

// The window that shows the film as tracks over time: pictures above, sound below, each with its headers, its strips
// and a scroll bar.

#include "app/preview/SimpleScrollBar.h"
#include "app/timeline/BaseTimelineControl.h"
#include "app/timeline/Controller.h"
#include "app/timeline/MainLayout.h"

#include <unordered_map>

namespace Timeline {
class CTimeObject;
}

namespace TimelineUI {

class ObjectController;

class Control : public BaseTimelineControl, private CSimpleScrollBarListener {
public:
    Control();
    ~Control() override;
    bool Create(CWnd* parent, UINT id);

    void OnHint(HintObject& hint) override;
    bool PreTranslateMessage(MSG* message) override;

    void MoveCaret(OrvanAV::CTPos position) { m_layout.GetTimeLayout().MoveCaret(position); }
    void ShowTime(const CString& text) { m_layout.GetTimeDisplay().SetText(text); }

    // --- Rows ---
    ToolLayout& GetToolLayout() { return m_layout.GetTimeLayout().GetToolLayout(); }
    ObjectController* FindObjectController(const Timeline::CTimeObject* object) const; // null when it has none
    int GetSectionHeight(bool audio) const;                                            // of all its rows
    void ScrollSection(bool audio, int by);
    void Relayout();
    void SetShowMasters(bool show);
    bool IsShowMasters() const { return m_showMasters; }

    // --- For controllers ---
    void Register(ObjectController& controller);
    void Forget(const ObjectController& controller);
    void Retire(OUI::Box* box); // deletes it, with all in it, when it handles no event any more

protected:
    BaseTimeLayout& GetTimeBox() override { return m_layout.GetTimeLayout(); }
    OrvanAV::CRenderEngine* GetRenderEngine() const override;
    OrvanAV::CTRange GetSelectionRange() const override;
    void OnViewChanged() override { m_root.UpdateMediaDisplay(); }

    void OnSize(UINT type, int width, int height);
    void OnPaint();
    LRESULT OnFreeRetired(WPARAM, LPARAM);
    LRESULT OnPosterReady(WPARAM record, LPARAM clip);
    LRESULT OnWaveformReady(WPARAM record, LPARAM clip);
    void OnVScrollPos(int position, CSimpleScrollBar* bar) override;
    DECLARE_MESSAGE_MAP()

private:
    CSimpleScrollBar& GetSectionScrollBar(bool audio) { return audio ? m_audioScroll : m_videoScroll; }
    void BuildRows();
    void UpdateDuration();

    MainLayout m_layout;
    CSimpleScrollBar m_videoScroll{this, true};
    CSimpleScrollBar m_audioScroll{this, true};
    std::unordered_map<const Timeline::CTimeObject*, ObjectController*> m_controllers;
    std::vector<std::unique_ptr<OUI::Box>> m_retired;
    RootController m_root;
    HACCEL m_keys;
    bool m_showMasters;
};

} // namespace TimelineUI
