#pragma once

// What the render trees of one pass share: which frames are made, and how their times lie on the timeline. The owner
// sets the transforms, begins the pass, has the description replayed onto the render tree, and ends the pass.

#include "engine/foundation/TimeTransform.h"
#include "engine/video/Composite.h"

namespace OrvanAV {

class CMediaFileStreamsInfo;
class CRenderTree;
class FilmFiles;
class RenderServices;

class CRenderContext {
public:
    explicit CRenderContext(RenderServices& engine);
    virtual ~CRenderContext() = default;
    CRenderContext(const CRenderContext&) = delete;
    CRenderContext& operator=(const CRenderContext&) = delete;

    virtual CRenderTree* GetRenderTree() const = 0;    // of the running pass, or null
    virtual Cmd::CCmd* CreateNullSource() const = 0;   // new: what stands for nothing at all
    virtual CTDur GetLongestEcho() const { return 0; } // of a clip that has ended, in frames

    void SetFrameToTimeline(const CTimeXForm& transform);
    const CTimeXForm& GetFrameToTimeline() const { return m_frameToTimeline; }
    const CTimeXForm& GetTimelineToFrame() const { return m_timelineToFrame; }
    const CTRange& GetFrameRange() const { return m_frameRange; } // in frames, or samples
    void SetFrameRange(const CTRange& range) { m_frameRange = range; }
    bool IsUsingProxies() const { return m_useProxies; }
    void SetUsingProxies(bool useProxies) { m_useProxies = useProxies; }
    RenderServices& GetEngine() const { return m_engine; }
    void SetFiles(FilmFiles* files) { m_files = files; } // null: the engine is asked, and waits for each file
    bool GetFileFormats(Kernel::CPtr<CMediaFileStreamsInfo>& streams, const CString& path) const;
    bool LacksFile() const { return m_lacksFile; } // a file exists, but its contents could not be read

    // Into the graph, each pin connected to the input of its place. Answers the command's output.
    Cmd::CPin* AddCommand(Cmd::CCmd* command, std::initializer_list<Cmd::CPin*> inputs = {});
    Cmd::CComposite* GetGraph() const { return m_graph; }
    Cmd::CPin* GetOutputPin() const { return m_outputPin; }
    void EnsureOutput(); // what the tree has made, or the null source

protected:
    void SetOutputPin(Cmd::CPin* pin) { m_outputPin = pin; }

private:
    CTRange m_frameRange;
    CTimeXForm m_timelineToFrame;
    CTimeXForm m_frameToTimeline;
    RenderServices& m_engine;
    FilmFiles* m_files = nullptr;
    const Kernel::CPtr<Cmd::CComposite> m_graph;
    Cmd::CPin* m_outputPin = nullptr;
    bool m_useProxies = true;
    mutable bool m_lacksFile = false;
};

} // namespace OrvanAV
