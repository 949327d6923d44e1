#pragma once

// The presets of one gallery as they are kept between runs. No window is needed.

#include "app/document/Envelope.h"

struct Preset {
    CString label; // empty: the default of its category
    std::unique_ptr<Timeline::CEnvelope> envelope;
};

struct PresetFolder {
    CString label; // of the folder of a category: its identifier
    std::vector<Preset> presets{};
    std::vector<PresetFolder> folders{};
};

class GalleryFile : public CPersist {
public:
    void Serialize(CArchive& archive) override;

    std::vector<PresetFolder> categories;
};
