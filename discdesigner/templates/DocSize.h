#pragma once

// The video format of a disc: television standard, medium and shape, with the frame that belongs to them.

#include "platform/base/Object.h"
#include "platform/base/Rect.h"

#include <optional>
#include <vector>

namespace OrvanAV {
class CExportTemplate;
}

class DocSize : public CObject {
    DECLARE_SERIAL(DocSize)
public:
    enum Type : std::int32_t { // stored, also by name in the XML of menus
        Unknown,
        NTSC_DVD,
        NTSC_VCD,
        NTSC_DVD_WIDESCREEN,
        NTSC_VCD_WIDESCREEN,
        PAL_DVD,
        PAL_VCD,
        PAL_DVD_WIDESCREEN,
        PAL_VCD_WIDESCREEN
    };
    static constexpr bool m_bWidescreenVCDValid = false; // players don't know them

    DocSize() = default;
    explicit DocSize(Type type);
    // Takes the values of the format nearest to this frame. The type is Unknown unless the frame fits exactly.
    DocSize(int width, int height, double pixelAspectRatio, double frameRate);
    // What an export makes; Unknown when that is no disc's format.
    explicit DocSize(const OrvanAV::CExportTemplate* exportTemplate);

    Type GetType() const { return m_type; }
    CSize GetDim() const { return m_dim; } // in the pixels that are stored
    double GetPixelAspectRatio() const { return m_pixelAspectRatio; }
    double GetFrameRate() const { return m_frameRate; }
    bool IsWideScreen() const { return m_isWideScreen; }
    bool IsDVD() const;
    bool IsPAL() const { return m_type >= PAL_DVD; }
    bool ValidBurnType() const; // can a disc be written in it?
    bool ValidateBurnType();    // else becomes the same format without widescreen; false when there is none

    CSize GetAuthorDim() const; // in square pixels: menus are designed in it
    double GetAuthorAspectRatio() const;
    // In units of which `resolution` make an inch, at 96 pixels an inch.
    CSize GetLogicalDim(CSize resolution) const;
    CSize GetLogicalAuthorDim(CSize resolution) const;
    // What of a page designed for another format is seen in this one, in logical units; empty when it does not fit.
    CRect GetLayoutSafeLogicalRect(const DocSize& layout) const;

    DocSize WidescreenEquivalent() const; // itself when there is none
    DocSize NonWidescreenEquivalent() const;

    bool operator==(const DocSize& other) const;
    void Serialize(CArchive& archive) override;

    // All formats of these shapes: NTSC DVD, NTSC VCD, PAL DVD, PAL VCD; the wide ones first.
    static std::vector<DocSize> CreateSizes(bool widescreen, bool normal);
    // The nearest format that can be written; `exact` says whether the frame has just that format.
    static DocSize MatchSize(int width, int height, double pixelAspectRatio, double frameRate, bool& exact);
    // The usual pixel shape next to this one, if it is no further than `tolerance`.
    static std::optional<double> MatchAspect(double pixelAspectRatio, double tolerance);

private:
    Type m_type = Unknown;
    CSize m_dim;
    double m_pixelAspectRatio = 1;
    bool m_isWideScreen = false;
    double m_frameRate = 0;
};

// Orders by height, then frame rate, then pixel shape.
struct DocSizeSort {
    bool operator()(const DocSize& a, const DocSize& b) const;
};
