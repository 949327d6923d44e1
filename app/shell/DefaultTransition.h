#pragma once

// The transition that the user has chosen for new clips, as it is kept between the runs.

#include "app/document/Transition.h"
#include "platform/kernel/Persist.h"

class CDefaultTransition : public CPersist {
public:
    void Serialize(CArchive& archive) override;

    std::unique_ptr<Timeline::CVideoTransition> transition; // null: none was chosen
};
