#include "engine/video/EffectNode.h"

namespace OrvanAV {

void CEffectNode::GetRequiredTimes(std::set<CTPos>&) const {}
void CEffectNode::BuildCmds(CVideoCmdBuilder&, Cmd::CPin*, CTPos, bool, Needs&) {}
void CEffectLeaf::GetRequiredTimes(std::set<CTPos>&) const {}
void CEffectLeaf::BuildCmds(CVideoCmdBuilder&, Cmd::CPin*, CTPos, bool, Needs&) {}

} // namespace OrvanAV
