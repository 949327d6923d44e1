// How the effects of a layer become commands. They are built from the last one back to the first: each says which
// frames it needs, and what makes these comes next.

#include "engine/video/DuplicateCmd.h"
#include "engine/video/EffectNode.h"
#include "engine/video/LinComb.h"
#include "engine/video/NullSource.h"
#include "engine/video/ProcCmds.h"
#include "engine/video/VideoCmdBuilder.h"

namespace OrvanAV {

using Need = CEffectNode::Need;

// Of a command that delivers what is needed.
static void Attach(CVideoCmdBuilder& builder, Cmd::CCmd* command, const Need& need) {
    command->SetCacheable(need.cacheable);
    if (need.pin) {
        Cmd::ConnectPins(builder.InsertForOutput(command), need.pin);
    } else {
        builder.AddSource(command);
    }
}

// One need in place of several of the same frame.
static Need Join(CVideoCmdBuilder& builder, const std::vector<Need>& needs) {
    if (needs.size() == 1) {
        return needs.front();
    }
    auto* const duplicate = new Cmd::CDuplicateCmd(static_cast<int>(needs.size()));
    builder.InsertForOutput(duplicate);
    Need joined{duplicate->GetInputPin(0), false};
    for (std::size_t i = 0; i < needs.size(); ++i) {
        Cmd::ConnectPins(duplicate->GetOutputPin(static_cast<int>(i)), needs[i].pin);
        joined.cacheable = joined.cacheable || needs[i].cacheable;
    }
    return joined;
}

static bool GetFrames(const CEffectParams& params, std::vector<CTPos>& offsets, std::vector<double>& weights) {
    if (params.IsTemporal()) {
        params.GetRequiredFrames(offsets, weights);
    }
    return !offsets.empty();
}

// --- Commands ------------------------------------------------------------------------------------------------------
void CEffectLeaf::BuildCmds(CVideoCmdBuilder& builder, const Need& output, CTPos offset, Needs& inputs) {
    std::vector<CTPos> offsets;
    std::vector<double> weights;
    if (IsIdentity()) {
        inputs[offset].push_back(output);
    } else if (!GetFrames(*m_params, offsets, weights)) {
        auto* const effect = new Cmd::Video::CVideoProcEffect;
        effect->m_params = m_params;
        effect->m_op = m_op;
        Attach(builder, effect, output);
        inputs[offset].push_back({effect->GetInputPin(0), false});
    } else if (offsets.size() == 1) { // only later or earlier
        inputs[offset + CTDur(offsets[0])].push_back({output.pin, true});
    } else {
        auto* const sum = new Cmd::Video::CLinComb(static_cast<int>(offsets.size()));
        sum->m_weights = weights;
        Attach(builder, sum, output);
        for (std::size_t i = 0; i < offsets.size(); ++i) { // the frames that follow will need most of these again
            inputs[offset + CTDur(offsets[i])].push_back({sum->GetInputPin(static_cast<int>(i)), true});
        }
    }
}

void CEffectNode::BuildCmds(CVideoCmdBuilder& builder, const Need& output, CTPos offset, Needs& inputs) {
    Needs needs;
    needs[offset].push_back(output);
    if (!IsIdentity()) {
        if (m_alpha != 255) {
            auto* const blend = new Cmd::Video::CLinComb(2);
            blend->m_weights = {m_alpha / 255.0, 1 - m_alpha / 255.0};
            Attach(builder, blend, output);
            needs[offset] = {{blend->GetInputPin(0), false}};
            inputs[offset].push_back({blend->GetInputPin(1), false});
        }
        for (CEffectNode* child = GetChild()->Rightmost(); child; child = child->GetLeftSibling()) {
            Needs before;
            for (const auto& [time, wanted] : needs) {
                child->BuildCmds(builder, Join(builder, wanted), time, before);
            }
            needs = std::move(before);
        }
    }
    for (const auto& [time, wanted] : needs) {
        inputs[time].insert(inputs[time].end(), wanted.begin(), wanted.end());
    }
}

static bool IsEmptyFrame(const Cmd::CPin* frame) {
    return !frame || dynamic_cast<const Cmd::Video::CNullSource*>(frame->GetOwner());
}

// Of the layer's frames. For a time at which it has none, the nearest one serves.
void CVideoCmdBuilder::AddEffects(CEffectNode* effects) {
    Frames frames = m_frames.back();
    if (frames.empty()) {
        return;
    }
    if (const auto now = frames.find(0); now != frames.end() && !IsEmptyFrame(now->second)) {
        std::erase_if(frames, [](const auto& frame) {
            return IsEmptyFrame(frame.second);
        }); // a clip does not come out of the dark
    }
    CEffectNode::Needs needs;
    if (effects) {
        effects->BuildCmds(*this, {nullptr, false}, 0, needs);
    } else {
        needs[0].push_back({nullptr, false});
    }
    std::map<CTPos, std::vector<Need>> ofFrames;
    for (const auto& [offset, wanted] : needs) {
        auto nearest = frames.lower_bound(offset);
        if (nearest == frames.end() ||
            (nearest != frames.begin() && offset - std::prev(nearest)->first < nearest->first - offset)) {
            --nearest;
        }
        std::vector<Need>& ofFrame = ofFrames[nearest->first];
        ofFrame.insert(ofFrame.end(), wanted.begin(), wanted.end());
    }
    for (const auto& [offset, wanted] : ofFrames) {
        Cmd::CPin* frame = frames.at(offset);
        if (!frame) {
            frame = InsertForOutput(new Cmd::Video::CNullSource);
        }
        const Need need = Join(*this, wanted);
        if (need.cacheable) {
            frame->GetOwner()->SetCacheable(true);
        }
        if (need.pin) {
            Cmd::ConnectPins(frame, need.pin);
        } else { // nothing happens to it
            SetCurrentPin(frame);
        }
    }
}

// --- Times ---------------------------------------------------------------------------------------------------------
void CEffectLeaf::GetRequiredTimes(std::set<CTPos>& offsets) const {
    std::vector<CTPos> frames;
    std::vector<double> weights;
    if (IsIdentity() || !GetFrames(*m_params, frames, weights)) {
        return;
    }
    std::set<CTPos> inputs;
    for (const CTPos offset : offsets) {
        for (const CTPos frame : frames) {
            inputs.insert(offset + CTDur(frame));
        }
    }
    offsets = std::move(inputs);
}

void CEffectNode::GetRequiredTimes(std::set<CTPos>& offsets) const {
    if (IsIdentity()) {
        return;
    }
    std::set<CTPos> inputs = offsets;
    for (const CEffectNode* child = GetChild()->Rightmost(); child; child = child->GetLeftSibling()) {
        child->GetRequiredTimes(inputs);
    }
    if (m_alpha == 255) {
        offsets = std::move(inputs);
    } else { // what comes in is blended with the result
        offsets.merge(inputs);
    }
}

} // namespace OrvanAV
