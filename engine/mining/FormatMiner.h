#pragma once

// Finds out what streams a file has. A few of these serve all files, each its share, so that a disk is not asked for
// hundreds at once.

#include "engine/mining/Miner.h"

namespace OrvanAV {

class FormatMiner : public CMiner {
public:
    using CMiner::CMiner;
    bool CanMine(const CBaseRequest& request) const override;

protected:
    void Mine(const MineRequestPtr& request) override;
};

} // namespace OrvanAV
