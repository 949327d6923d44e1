#pragma once

// Gives the preview the tools for what is selected, keeps their outline on the object, and makes an edit of each drag:
//
//   a text of a title              handles; the title can get more texts
//   a title                        its texts can be selected
//   another video clip             handles, while it is in the picture
//   a key of a Transform envelope  handles for that key, with a button of their own

#include "app/preview/MotionTool.h"

#include <memory>
#include <optional>
#include <vector>

class HintObject;
class PreviewPane;
class Selection;
namespace Timeline {
class CVideoObject;
}

class CanvasEditor final : private CMotionToolClient {
public:
    explicit CanvasEditor(PreviewPane& pane) : m_pane(pane) {}

    void OnHint(const HintObject& hint);
    void OnIdle() { m_retired.clear(); }

private:
    void MakeTools(const Selection* selection);
    void RemoveTools();
    template<class Handles, class... Arguments>
    std::unique_ptr<Tool> MakeHandles(Timeline::CVideoObject& object, Arguments&... arguments);

    void UpdateTool() override;
    void ApplyCanvasTransform(const O2DLtPlanar& change, const O2DDblPoint& centre) override;

    PreviewPane& m_pane;
    std::unique_ptr<Tool> m_objectTool, m_contextTool;
    std::vector<std::unique_ptr<Tool>> m_retired; // a tool that has changed the selection is still at work

    CMotionTool* m_handles = nullptr;           // one of the two tools
    Timeline::CVideoObject* m_object = nullptr; // that they are on
    std::optional<int> m_key;                   // of its motion; else the one at the caret is meant
};
