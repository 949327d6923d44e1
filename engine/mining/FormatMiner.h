#pragma once

// Finds out what streams a file has. A few of these serve all files, each its share, so that a disk is not asked for
// hundreds at once. While one of them is held up, by a drive that has stopped answering, new ones take over its share.

#include "engine/mining/Miner.h"

namespace OrvanAV {

class FormatMiner : public CMiner {
public:
    using CMiner::CMiner;
    bool CanMine(const CBaseRequest& request) const override;
    std::vector<MineRequestPtr> HandOver() override;

protected:
    void Mine(const MineRequestPtr& request) override;
};

} // namespace OrvanAV
