#include "app/document/CropAspect.h"

#include "app/document/EnvelopeKinds.h"
#include "app/document/KestravaDoc.h"
#include "app/document/VideoObjects.h"

using namespace OrvanAV;
using namespace Timeline;

namespace {

constexpr int CropSlot = 1;
constexpr double Tolerance = 1e-6;

double GetShape(const CDIBFormat& format) {
    return format.GetHeight() > 0 ? format.GetSquareWidth() / format.GetHeight() : 0;
}

} // namespace

CropAspect::CropAspect(const CVideoFileSource& clip) : project(GetShape(*GetProjectVideoFormat())), source(project) {
    const CVideoStreamInfo* const stream = clip.GetStreamInfo();
    if (const double shape = stream ? GetShape(stream->GetDIBFormat()) : 0; shape > 0) {
        source = clip.GetRotation() % 2 ? 1 / shape : shape;
    }
}

bool CropAspect::IsProjectAspect(const O2DDblRect& rect) const {
    return std::abs(rect.Width() / rect.Height() * source - project) <= Tolerance;
}

void CropAspect::SetSrcRect(Params& crop, O2DDblRect rect, bool stretch) const {
    rect.NormalizeRect();
    if (rect.Width() > Tolerance && rect.Height() > Tolerance) {
        crop.SetMode(IsProjectAspect(rect) ? Params::CropNormal
                     : stretch             ? Params::CropStretch
                                           : Params::CropLetterbox);
        crop.SetSrcRect(rect, source, project);
    }
}

CKeyframeEnvelope& GetCropEnvelope(const CVideoFileSource& clip) {
    return dynamic_cast<CKeyframeEnvelope&>(*clip.GetEnvelopeGroup()->GetEnvelope(CropSlot));
}
