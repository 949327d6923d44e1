#include "engine/playback/PreviewFileFinder.h"

#include "engine/description/Recorders.h"
#include "engine/foundation/PictureUtilities.h"
#include "engine/playback/PreviewFileManager.h"
#include "platform/raster/FilterKernel.h"

namespace OrvanAV {

PreviewFileFinder::PreviewFileFinder(const Rec::CRecList& film, const CVideoStreamInfo& format)
    : m_format(format), m_film(film, format) {}

Kernel::CPtr<Rec::CRecList> PreviewFileFinder::Find(std::int64_t frame, const CPreviewFileManager& files,
                                                    InterlaceType fields) {
    const double rate = m_format.GetFrameRate();
    const CTRange range(FrameStart(frame, rate), FrameStart(frame + 1, rate));
    CString path;
    std::int64_t inFile = 0;
    if (!files.LookUp(range, m_film.GetStretches(range), path, inFile)) {
        return nullptr;
    }
    // As it lies there: the file has the film's frames, one for one.
    m_format.SetInterlacingType(fields);
    Rec::AV::Video::CRecTree substitute;
    substitute.PushTimelineTransform(CTimeXForm(1, frame - inFile) + CTimeXForm(GetScaleToStandard(rate), 0));
    substitute.PushSizeMode(SizeMode_Stretch);
    substitute.PushTemporalResampling(CFilterKernel::None);
    substitute.Compose(path, 0, 0, std::numeric_limits<std::int32_t>::max(), false, &m_format, 0, true);
    substitute.PopTemporalResampling();
    substitute.PopSizeMode();
    substitute.PopTimelineTransform();
    return substitute.GetRecList();
}

} // namespace OrvanAV
