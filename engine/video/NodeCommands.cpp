// How the nodes of a frame become commands.

#include "engine/video/AlphaBlend.h"
#include "engine/video/Fields.h"
#include "engine/video/LinComb.h"
#include "engine/video/NullSource.h"
#include "engine/video/ProcCmds.h"
#include "engine/video/Transform.h"
#include "engine/video/VideoCmdBuilder.h"
#include "engine/video/VideoFormat.h"
#include "engine/video/VideoNode.h"

namespace OrvanAV {

using namespace Cmd::Video;

static void BuildInput(CVideoCmdBuilder& builder, int index, CVideoNode* node) {
    builder.BeginInput(index);
    node->BuildCommands(builder);
    builder.EndInput();
}

static void AddTransform(CVideoCmdBuilder& builder, const Placement& placement) {
    if (!placement.IsIdentity()) {
        auto* const command = new CTransformCmd;
        command->m_placement = placement;
        builder.AddFilter(command);
    }
}

static void AddKill(CVideoCmdBuilder& builder, Field field) {
    if (field != WholeFrame) {
        auto* const command = new CFieldKill;
        command->m_kill = field;
        builder.AddFilter(command);
    }
}

void CNullNode::BuildCommands(CVideoCmdBuilder& builder) {
    builder.AddSource(new CNullSource);
}

void CWeaveNode::BuildCommands(CVideoCmdBuilder& builder) {
    auto* const command = new CFieldWeave;
    command->m_interlacing = m_interlacing;
    builder.AddSource(command);
    BuildInput(builder, 0, GetChild());
    BuildInput(builder, 1, GetChild()->GetRightSibling());
}

void CKillNode::BuildCommands(CVideoCmdBuilder& builder) {
    GetChild()->BuildCommands(builder);
    AddKill(builder, m_kill);
}

void CTransformNode::BuildCommands(CVideoCmdBuilder& builder) {
    GetChild()->BuildCommands(builder);
    AddTransform(builder, m_placement);
}

void CFormatNode::BuildCommands(CVideoCmdBuilder& builder) {
    GetChild()->BuildCommands(builder);
    if (auto* const last = dynamic_cast<CTransformCmd*>(builder.GetCurrentPin()->GetOwner())) {
        last->m_encoder = m_encoder;
    }
    auto* const command = new CVideoFormat;
    command->m_formats = m_formats;
    command->m_topDown = m_origin;
    builder.AddFilter(command);
}

void CLinCombNode::BuildCommands(CVideoCmdBuilder& builder) {
    if (m_weights.size() < 2) {
        GetChild()->BuildCommands(builder);
        return;
    }
    auto* const command = new CLinComb(static_cast<int>(m_weights.size()));
    command->m_weights = m_weights;
    builder.AddSource(command);
    int index = 0;
    for (CVideoNode* child = GetChild(); child; child = child->GetRightSibling()) {
        BuildInput(builder, index++, child);
    }
}

// --- Sources -------------------------------------------------------------------------------------------------------
void CFileSourceNode::BuildCommands(CVideoCmdBuilder& builder) {
    const Field wantedField = GetSingleField(m_wantedFields);
    builder.AddFileSource(m_source, wantedField == WholeFrame ? WholeFrame : m_field);
    if (wantedField != WholeFrame) {
        if (m_field == WholeFrame) {
            AddKill(builder, OtherField(wantedField));
        } else if (m_field != wantedField) {
            auto* const command = new CFieldShift;
            command->m_field = wantedField;
            command->m_interpolation = m_shiftMode;
            builder.AddFilter(command);
        }
    } else if (m_wantedFields != m_sourceFields && m_wantedFields != Interlace_None) {
        auto* const command = new CReInterlace;
        command->m_mode = m_sourceFields == Interlace_TopFirst ? 1 : m_sourceFields == Interlace_BottomFirst ? 2 : 0;
        builder.AddFilter(command);
    } else if (m_wantedFields != m_sourceFields && m_deInterlace != DeInterlace_None) {
        auto* const command = new CDeInterlaceCmd;
        command->m_method = m_deInterlace;
        command->m_keptField = m_field;
        command->m_interpolation = m_shiftMode;
        builder.AddFilter(command);
    }
    AddTransform(builder, m_placement);
}

void CProcSourceNode::BuildCommands(CVideoCmdBuilder& builder) {
    PassTransformToParams();
    auto* const command = new CVideoProcSource;
    command->m_params = m_params;
    command->m_animator = m_animator;
    command->m_format = m_format;
    command->m_quality = m_placement.quality;
    builder.AddSource(command);
    AddKill(builder, OtherField(m_wantedField));
    AddTransform(builder, m_placement);
}

// --- Layers --------------------------------------------------------------------------------------------------------
void CBlendNode::BuildCommands(CVideoCmdBuilder& builder) {
    if (!GetLayer()) {
        GetBackground()->BuildCommands(builder);
        return;
    }
    // What the layer goes through after its effects. The last part of it may be done by the blend itself.
    Placement outer = m_placement;
    if (!IsKilledAfterEffects()) {
        outer = m_layerPlacement;
        outer.quality = m_placement.quality;
        outer.Append(m_placement, false);
    }
    if (Covers()) {
        BuildLayer(builder, outer);
        return;
    }
    builder.AddSource(m_compositor ? CreateTransition(outer) : CreateBlend(outer));
    BuildInput(builder, 0, GetBackground());
    builder.BeginInput(1);
    BuildLayer(builder, outer);
    builder.EndInput();
}

void CBlendNode::BuildLayer(CVideoCmdBuilder& builder, const Placement& outer) {
    builder.BeginLayers();
    CVideoNode* layer = GetLayer();
    for (std::size_t i = 0; layer && i < std::max<std::size_t>(m_timeOffsets.size(), 1); ++i) {
        builder.BeginLayer();
        layer->BuildCommands(builder);
        builder.EndLayer(m_timeOffsets.empty() ? CTPos(0) : m_timeOffsets[i]);
        layer = layer->GetRightSibling();
    }
    builder.AddEffects(m_effects.get());
    builder.EndLayers();
    if (IsKilledAfterEffects()) {
        Placement inner = m_layerPlacement;
        inner.quality = m_placement.quality;
        AddTransform(builder, inner);
        AddKill(builder, m_kill);
    }
    AddTransform(builder, outer);
}

// Both take from the placement what they do themselves.
Cmd::CCmd* CBlendNode::CreateTransition(Placement& outer) const {
    auto* const command = new CVideoProcBlend;
    command->m_format = m_format;
    command->m_op = m_compositorOp;
    command->m_params = static_cast<CCompositorParams*>(m_compositor->Clone()); // it may take the transform
    command->m_compositorValue = m_compositorValue;
    command->m_progress = m_progress;
    if (outer.clip.IsEmpty() && command->SetSrcTransform(outer.transform, outer.quality)) {
        outer = {};
    }
    return command;
}

Cmd::CCmd* CBlendNode::CreateBlend(Placement& outer) const {
    auto* const command = new CAlphaBlend;
    command->m_opacity = m_opacity;
    command->m_mode = m_mode;
    if (!outer.clip.IsEmpty() && !IsCutByBlend()) {
        return command;
    }
    if (m_mode <= LayerBlend_Unmask && outer.quality <= ResampleOption::CubicTaylor) {
        command->m_placement = std::exchange(outer, {});
    } else if (m_mode > LayerBlend_Unmask && outer.quality <= ResampleOption::Linear) {
        outer.transform.Normalize();
        const O2DLtGeneral flat(outer.transform);
        O2DLtGeneral back;
        if (flat.GetInverse(back)) { // what is left is perspective
            command->m_placement = {flat, outer.quality, std::exchange(outer.clip, {})};
            outer.transform += back;
        }
    }
    return command;
}

} // namespace OrvanAV
