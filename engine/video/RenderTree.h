#pragma once

#include "engine/description/RenderUsers.h"
#include "engine/video/RenderTimes.h"
#include "platform/common/Tree.h"

#include <initializer_list>

namespace OrvanAV {

namespace Cmd {
class CCmd;
class CPin;
} // namespace Cmd
class CRenderContext;

// Makes of a description what renders it, for the frames of one pass. The root stands for all of the film, and each
// composite has a tree of its own.
class CRenderTree : public OCTree<CRenderTree>, public virtual CRenderUser, private CReplayFilter {
public:
    CRenderTree(CRenderContext& context, const CTRange& frameRange);

    virtual void InitStacks(); // called once, after it has got its parent

    void PushTimelineTransform(const CTimeXForm& transform) override;
    void PopTimelineTransform() override;
    void PushClipRange(const CTRange& range) override { m_times.PushClip(range); }
    void PopClipRange() override { m_times.PopClip(); }
    const CReplayFilter* GetReplayFilter() const override { return this; }

    CRenderContext& GetContext() const { return m_context; }
    const CTRange& GetFrameRange() const { return m_frameRange; }
    const RenderTimes& GetTimes() const { return m_times; }
    const CTimeXForm& GetLocalToFrame() const { return m_localToFrame; }
    const CTimeXForm& GetFrameToLocal() const { return m_frameToLocal; }
    bool HasFrameToLocal() const { return m_hasFrameToLocal; } // false while local time stands still

    // For sound: each command gets what was made so far as its first input.
    Cmd::CPin* AppendCommand(Cmd::CCmd* command, std::initializer_list<Cmd::CPin*> furtherInputs = {});
    Cmd::CPin* GetCurrentOutput() const { return m_currentOutput; }
    void SetCurrentOutput(Cmd::CPin* pin) { m_currentOutput = pin; }

protected:
    void SetFrameRange(const CTRange& range) { m_frameRange = range; } // for a moment, to look at other frames
    // Of what is described now: effects over it may read ahead.
    virtual const CTRange& GetNeededRange() const { return m_frameRange; }

private:
    bool Needs(const CTimeXForm& toComposite, const CTRange& clip) const override;
    void UpdateTransforms();

    CRenderContext& m_context;
    CTRange m_frameRange;
    RenderTimes m_times;
    CTimeXForm m_localToFrame;
    CTimeXForm m_frameToLocal;
    bool m_hasFrameToLocal = false;
    Cmd::CPin* m_currentOutput = nullptr;
};

} // namespace OrvanAV
