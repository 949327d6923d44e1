#pragma once

// The tools that a dialog gives the preview for as long as it shows one object. It keeps their outline on the object,
// and makes an undo step of each drag.

#include "ui/canvas/MotionTool.h"

#include <memory>
#include <optional>

class HintObject;
class VideoObjectGeometry;
namespace Timeline {
class CVideoObject;
}

class CanvasTools final : private CMotionToolClient {
public:
    ~CanvasTools() { Remove(); }

    // A tool with handles, to be given to one of the next two. They are on the picture that is seen, and change the
    // object's motion at the caret. With a key, they are on that while there is no picture, as at the end of a clip.
    template<class Handles, class... Arguments>
    std::unique_ptr<Tool> MakeHandles(Timeline::CVideoObject& object, std::optional<int> key, Arguments&... arguments) {
        auto tool = std::make_unique<Handles>(static_cast<CMotionToolClient&>(*this), arguments...);
        m_handles = tool.get();
        m_object = &object;
        m_key = key;
        UpdateTool();
        return tool;
    }
    void SetObjectTool(std::unique_ptr<Tool> tool);                 // behind the arrow button
    void SetContextTool(std::unique_ptr<Tool> tool, bool activate); // with a button of its own
    void Remove();

    void OnHint(const HintObject& hint);

private:
    std::optional<int> GetEditedKey() const; // none: at the caret
    VideoObjectGeometry GetGeometry() const;
    void UpdateTool() override;
    void ApplyCanvasTransform(const O2DLtPlanar& change, const O2DDblPoint& centre) override;

    std::unique_ptr<Tool> m_objectTool, m_contextTool;
    CMotionTool* m_handles = nullptr;           // one of the two
    Timeline::CVideoObject* m_object = nullptr; // that they are on
    std::optional<int> m_key;
};
