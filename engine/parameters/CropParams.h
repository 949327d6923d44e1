#pragma once

// Which part of a clip's picture is shown, and where it lands in the film's frame. Rectangles go from 0 to 1 over the
// whole picture or frame. Shapes ("aspects") are width over height in square pixels.

#include "engine/parameters/ParamsEnvelope.h"

namespace OrvanAV {

class CCropParams : public CParams {
public:
    enum CropMode : std::int32_t { // stored
        CropNormal,                // cut to the shape of the frame
        CropLetterbox,             // all of it, with bars
        CropStretch,               // all of it, stretched to the shape of the frame
        CropAuto                   // normal when little is lost by it, else letterbox
    };

    CCropParams() = default;
    CCropParams(const CCropParams& other);
    CCropParams& operator=(const CCropParams& other);

    CropMode GetMode() const { return m_mode; }
    void SetMode(CropMode mode) { m_mode = mode; }
    double GetArea() const { return m_area; } // of the shown part
    void SetArea(double area) { m_area = area; }
    const O2DDblPoint& GetPosition() const { return m_position; } // 0: at the left or top edge, 1: at the other one
    void SetPosition(const O2DDblPoint& position) { m_position = position; }
    void SetSrcRectAspect(double aspect) { m_aspect = aspect; }

    CropMode ResolveMode(double source, double frame) const; // never CropAuto
    O2DDblRect GetSrcRect(double source, double frame) const;
    O2DDblRect GetDstRect(double source, double frame) const;
    // A new crop has the shape of its source. Asked through a set that may change, these keep that shape, so that the
    // crop stays when the source is replaced.
    O2DDblRect GetSrcRect(double source, double frame);
    O2DDblRect GetDstRect(double source, double frame);
    void SetSrcRect(const O2DDblRect& rect, double source, double frame); // an empty one changes nothing
    void RemoveDstAspect(double frame);                                   // completes what was read from an old film

    CCropParams* Clone() const override { return new CCropParams(*this); }
    CParams* TweenParams(double progress, const CParams* other) const override;
    CParamsTarget* CreateTarget() const override { return nullptr; }
    bool IsEqual(const CParams& other) const override;
    void Serialize(CArchive& archive) override;

private:
    double AspectFor(double source) const { return m_aspect == 0 ? source : m_aspect; }

    double m_aspect = 0;    // of the shown part; 0: that of the source
    double m_oldAspect = 0; // see RemoveDstAspect
    double m_area = 1;
    O2DDblPoint m_position{0.5, 0.5};
    CropMode m_mode = CropAuto;
};

extern template class CParamsEnvelope<CCropParams, CParamsTarget>;

} // namespace OrvanAV
