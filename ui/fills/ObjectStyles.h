#pragma once

// Looks of letters that can be given to titles: those that the program comes with, and what the user has kept.

#include "engine/text/BrushPen.h"
#include "platform/kernel/Persist.h"
#include "platform/raster/LayerEffects.h"

#include <optional>

// A look for objects. Applied to one, it changes only what is set here.
struct CObjectStyle {
    std::optional<CLayerEffects> effects;
    Cloned<OrvanGDI::CFill> fill, transparency;
    std::optional<OrvanAV::CPen> pen;
    CString face;

    void Serialize(CArchive& archive);
    friend bool operator==(const CObjectStyle&, const CObjectStyle&) = default;
};

class CObjectStyles : public CPersist {
public:
    void Load();
    void Save() const;
    void Serialize(CArchive& archive) override;

    std::vector<CObjectStyle> styles;
};

CObjectStyles& GetObjectStyles();
std::vector<CObjectStyle> CreateFirstStyles();
