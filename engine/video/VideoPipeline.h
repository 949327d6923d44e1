#pragma once

#include "engine/description/Record.h"
#include "engine/foundation/RenderOptions.h"
#include "engine/video/MediaSource.h"
#include "engine/video/Pipeline.h"
#include "engine/video/VideoNode.h"

namespace OrvanAV {

class FilmFiles;

// Makes one frame of a film: BuildNodeTree, Build, RequestSources; Pull while it answers CmdNotReady, waiting for the
// wake event in between; GetOutputFrame; Stop.
class CVideoPipeline : public CPipeline {
public:
    // What kinds of bitmap the reader takes. Of several the best one comes first in the format node.
    enum OutputFlags {
        Output_StreamFormat = 0x01, // the pixel format of the stream
        Output_AnyOpaque = 0x02,
        Output_Alpha = 0x04,
        Output_Bgr24 = 0x08,
        Output_Dv = 0x10,
        Output_TopDown = 0x20, // with the next one: either
        Output_BottomUp = 0x40
    };
    struct FrameSettings {
        CTimeXForm frameToTimeline;
        CVideoStreamInfo format;
        CVideoRenderOptions options;
        CAVQuality::Video quality;
        int outputFlags = Output_AnyOpaque;
        PictureFormat encoder;        // if only that takes the frame
        O2DLtGeneral outputTransform; // from the film's picture to the output
        CRect outputRect;
        double outputScale = 1; // of the output's format against the film's
        bool playsBackwards = false;
        CTPos playbackStart = -1;   // when the frame is due; -1: it is not played
        FilmFiles* files = nullptr; // null: the engine is asked for each file, and waits for it
    };

    using CPipeline::CPipeline;

    void BuildNodeTree(std::int64_t frame, const Rec::CRecList& film, const FrameSettings& settings);
    void SetNodeTree(std::unique_ptr<CVideoNode> root, const FrameSettings& settings); // made elsewhere
    const CVideoNode* GetNodeTree() const { return m_root.get(); }

    // Instead of all that: with fields, would the frame be the same as without, since nothing moves between them?
    bool IsWholePicture(std::int64_t frame, const Rec::CRecList& film, FrameSettings settings, InterlaceType fields);

    void Build(bool optimise, bool dump) override;
    const std::vector<MediaSource>& GetSources() const { return m_sources; } // the pictures of files that it needs
    void RequestSources(HANDLE wakeEvent, bool inOrder, BYTE priority = 1, std::uint32_t tag = 0);
    Kernel::CPtr<CVideoFrame> GetOutputFrame() const; // after CmdDone

private:
    std::unique_ptr<CVideoNode> m_root;
    std::vector<MediaSource> m_sources;
    CRect m_outputRect;
    O2DLtGeneral m_outputTransform;
};

} // namespace OrvanAV
