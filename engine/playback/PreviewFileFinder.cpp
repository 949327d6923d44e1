#include "engine/playback/PreviewFileFinder.h"

#include "engine/description/Recorders.h"
#include "engine/exporting/PreviewFileManager.h"
#include "engine/foundation/PictureUtilities.h"
#include "platform/raster/FilterKernel.h"

namespace OrvanAV {

PreviewFileFinder::PreviewFileFinder(const Rec::CRecList& film, const CVideoStreamInfo& format)
    : m_rate(format.GetFrameRate()), m_film(film, format) {}

Kernel::CPtr<Rec::CRecList> PreviewFileFinder::Find(std::int64_t frame, const CPreviewFileManager& files) {
    const CTRange range(FrameStart(frame, m_rate), FrameStart(frame + 1, m_rate));
    CString path;
    std::int64_t inFile = 0;
    if (!files.LookUp(range, m_film.GetStretches(range), path, inFile)) {
        return nullptr;
    }
    // As it lies there: the file has the film's frames, one for one.
    Rec::AV::Video::CRecTree substitute;
    substitute.PushTimelineTransform(CTimeXForm(1, frame - inFile) + CTimeXForm(GetScaleToStandard(m_rate), 0));
    substitute.PushSizeMode(SizeMode_Stretch);
    substitute.PushTemporalResampling(CFilterKernel::None);
    substitute.Compose(path, 0, 0, std::numeric_limits<std::int32_t>::max(), false, nullptr, 0, true);
    substitute.PopTemporalResampling();
    substitute.PopSizeMode();
    substitute.PopTimelineTransform();
    return substitute.GetRecList();
}

} // namespace OrvanAV
