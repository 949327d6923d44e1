#include "engine/video/VideoPipeline.h"

#include "engine/foundation/RenderServices.h"
#include "engine/mining/Mine.h"
#include "engine/video/FileSource.h"
#include "engine/video/Simplify.h"
#include "engine/video/VideoCmdBuilder.h"
#include "engine/video/VideoCommand.h"
#include "engine/video/VideoRenderContext.h"

namespace OrvanAV {

static std::unique_ptr<CFormatNode> CreateFormatNode(int flags, PixelFormat ofStream) {
    auto node = std::make_unique<CFormatNode>();
    const auto add = [&](int flag, std::initializer_list<PixelFormat> formats) {
        if (flags & flag) {
            node->m_formats.insert(node->m_formats.end(), formats);
        }
    };
    add(CVideoPipeline::Output_Bgr24, {PixelFormat::Bgr24});
    add(CVideoPipeline::Output_StreamFormat, {ofStream});
    add(CVideoPipeline::Output_AnyOpaque, {PixelFormat{4}, PixelFormat::Bgr32, PixelFormat::Bgr24});
    add(CVideoPipeline::Output_Alpha, {PixelFormat::Bgra32, PixelFormat{6}});
    add(CVideoPipeline::Output_Dv, {PixelFormat::Dv});

    const bool topDown = flags & CVideoPipeline::Output_TopDown, bottomUp = flags & CVideoPipeline::Output_BottomUp;
    node->m_origin = topDown == bottomUp ? CFormatNode::AnyOrigin
                     : topDown           ? CFormatNode::TopDown
                                         : CFormatNode::BottomUp;
    return node;
}

static std::unique_ptr<CWeaveNode> Weave(InterlaceType interlacing, std::unique_ptr<CVideoNode> first,
                                         std::unique_ptr<CVideoNode> second) {
    auto weave = std::make_unique<CWeaveNode>(interlacing);
    weave->AddChild(first.release());
    weave->AddChild(second.release());
    return weave;
}

static bool HasWeaves(const CVideoNode& node) {
    for (const CVideoNode* child = node.GetChild(); child; child = child->GetRightSibling()) {
        if (dynamic_cast<const CWeaveNode*>(child) || HasWeaves(*child)) {
            return true;
        }
    }
    return false;
}

// Without fields, when nothing moves between them; else null.
static std::unique_ptr<CVideoNode> MakeWholeFrame(std::unique_ptr<CWeaveNode> fields) {
    std::unique_ptr<CVideoNode> frame = std::make_unique<CTransformNode>(Placement());
    frame->AddChild(fields.release());
    frame->PushKills();
    frame->PushTransforms(false);
    frame->MergeWeaves();
    return HasWeaves(*frame) ? nullptr : std::move(frame);
}

void CVideoPipeline::BuildNodeTree(std::int64_t frame, const Rec::CRecList& film, const FrameSettings& settings) {
    FrameSettings used = settings;
    CVideoRenderContext context(m_engine);
    context.SetFrameToTimeline(settings.frameToTimeline);
    context.SetUsingProxies(settings.quality.useProxies);
    context.SetFiles(settings.files);
    context.m_quality = settings.quality;
    context.m_outputTransform = settings.outputTransform;
    context.m_playsBackwards = settings.playsBackwards;

    // Of a frame shown at half its height or less, one field is enough. But a title, or a clip without fields, would
    // have jagged edges then.
    const double height = settings.options.resolution / 96 * settings.outputTransform.GetScale().GetRy();
    const Field omitted = height > 0.5 ? settings.options.omittedField : WholeFrame;
    const auto make = [&](Field field) {
        context.Begin(CTRange(frame, frame + 1), settings.outputRect, field, settings.format, settings.outputScale);
        if (field == WholeFrame || field != omitted) {
            film.Replay(context.GetRenderTree());
        }
        context.End();
        return context.TakeRoot();
    };
    const InterlaceType interlacing = settings.format.GetInterlacingType();
    const Field first = settings.quality.fieldRendering ? GetFirstField(interlacing) : WholeFrame;
    std::unique_ptr<CVideoNode> root;
    if (first != WholeFrame) {
        std::unique_ptr<CWeaveNode> fields = Weave(interlacing, make(first), make(OtherField(first)));
        root = height > 0.5 ? std::move(fields) : MakeWholeFrame(std::move(fields));
    }
    if (!root) {
        root = make(first);
        used.outputTransform = O2DLtScale(1, first == WholeFrame ? 1 : 2) + settings.outputTransform;
    }
    SetNodeTree(std::move(root), used);
    m_outputTransform = settings.outputTransform;
    m_lacksSource = context.LacksFile();
}

void CVideoPipeline::SetNodeTree(std::unique_ptr<CVideoNode> root, const FrameSettings& settings) {
    m_outputRect = settings.outputRect;
    m_outputTransform = settings.outputTransform;
    m_playbackStart = settings.playbackStart;
    auto top = CreateFormatNode(settings.outputFlags, settings.format.GetDIBFormat().GetPixelFormat());
    top->m_encoder = settings.encoder;
    top->AddChild(InsertAbove(root.release(),
                              new CTransformNode({settings.outputTransform, settings.quality.transformQuality, {}})));
    m_root = std::move(top);
}

bool CVideoPipeline::IsWholePicture(std::int64_t frame, const Rec::CRecList& film, FrameSettings settings,
                                    InterlaceType fields) {
    settings.format.SetInterlacingType(fields);
    settings.quality.fieldRendering = true;
    BuildNodeTree(frame, film, settings);
    m_root->Optimise(false);
    return !m_root->HasFields();
}

void CVideoPipeline::Build(bool optimise, bool dump) {
    const CVideoNode* const film = m_root->GetChild()->GetChild();
    optimise = optimise && film && !film->IsNull();
    if (optimise) {
        m_root->Optimise(false);
    }
    m_graph = new Cmd::CComposite;
    {
        CVideoCmdBuilder builder(*m_graph);
        m_root->BuildCommands(builder);
    }
    if (dump) {
        DescribeDot(u"Pre graph opt");
    }
    if (optimise) {
        Cmd::MergeDuplicates(*m_graph);
        Cmd::RemoveDisjointed(*m_graph);
    }
    m_graph->SetCache(m_cache);
    CPipeline::Build(optimise, dump);
    Cmd::ForEachCommand<Cmd::Video::CVideoCmd>(
        *m_graph, [this](auto& command) { command.SetBitmapAllocator(m_engine.GetBitmapAllocator()); });
    Cmd::ForEachCommand<Cmd::Video::CFileSource>(*m_graph, [this](auto& file) { m_sources.push_back(file.m_source); });

    const Cmd::Video::CVideoConfig needed(m_outputRect, 1);
    m_graph->GetOutputPin(0)->QueryPreConfig();
    m_graph->GetOutputPin(0)->SetConfig(&needed);
}

void CVideoPipeline::RequestSources(HANDLE wakeEvent, bool inOrder, BYTE priority, std::uint32_t tag) {
    CHintsMap hints;
    Start(wakeEvent, inOrder, priority, tag, &hints);
    m_engine.GetMine()->SetStreamHints(hints);
}

// The graph may keep its own frame for other pictures, and a plain one may reach beyond what is wanted.
Kernel::CPtr<CVideoFrame> CVideoPipeline::GetOutputFrame() const {
    const auto* const data = dynamic_cast<const Cmd::Video::CVideoData*>(m_graph->GetOutputPin(0)->GetData());
    Kernel::CPtr<CVideoFrame> frame;
    if (data) {
        frame = data->GetFrame()->Share();
        const CRect wanted = frame->GetLogicalRect() & m_outputRect;
        frame->SetValidRect(frame->ToBitmap(wanted));
        frame->SetLogicalRect(wanted);
        frame->SetHighResRect(m_outputTransform.GetInverse().ApplyTo(frame->GetLogicalRect()));
    }
    return frame;
}

} // namespace OrvanAV
