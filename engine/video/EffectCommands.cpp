#include "engine/video/EffectNode.h"
#include "engine/video/VideoCmdBuilder.h"

namespace OrvanAV {

void CEffectNode::GetRequiredTimes(std::set<CTPos>&) const {}
void CEffectNode::BuildCmds(CVideoCmdBuilder&, Cmd::CPin*, CTPos, bool, Needs&) {}
void CEffectLeaf::GetRequiredTimes(std::set<CTPos>&) const {}
void CEffectLeaf::BuildCmds(CVideoCmdBuilder&, Cmd::CPin*, CTPos, bool, Needs&) {}

// Where no frame was made for a time that is needed, the last one serves.
void CVideoCmdBuilder::AddEffects(CEffectNode*) {
    if (!m_frames.empty() && !m_frames.back().empty()) {
        SetCurrentPin(m_frames.back().rbegin()->second);
    }
}

} // namespace OrvanAV
