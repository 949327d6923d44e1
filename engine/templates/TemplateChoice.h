#pragma once

// Which template fits a film, and which a disc.

#include "engine/foundation/PictureUtilities.h"
#include "engine/foundation/StreamInfo.h"
#include "engine/templates/CodecTables.h"
#include "engine/templates/TemplateVisitors.h"

namespace OrvanAV {

// What a template says of size, rate, pixel shape and fields of the pictures, and of the sound's sampling rate.
struct CMTStreamInfo {
    // Nothing else of the descriptions changes. What the template leaves out is 0.
    static void GetStreamSettings(const CMediaTemplate& from, CVideoStreamInfo& video, CAudioStreamInfo& audio);
    // For the settings of projects: whether streams are exported, and the sound's depth and channels, are cleared.
    static void SetStreamSettings(const CVideoStreamInfo& video, const CAudioStreamInfo& audio, CMediaTemplate& into);
    static std::unique_ptr<CMediaTemplate> CreateTemplate(const CString& name, const CVideoStreamInfo& video,
                                                          const CAudioStreamInfo& audio); // a custom one
};

// True when it has just these formats. The score is from -1 to 6: the higher, the nearer.
bool CompareMediaTemplateFormats(const CMediaTemplate& candidate, const CVideoStreamInfo& video,
                                 const CAudioStreamInfo& audio, FrameAspectRatio shape, int& score);

// Both answer null when nothing fits, and begin behind `start` if there is one.
class CMTStreamInfoMatch : public CMediaTemplateVisitorTemplateByCategory {
public:
    // The first with just these formats; else, unless only such a one will do, the first of the nearest.
    const CMediaTemplate* MatchTemplate(const CMediaTemplates* set, const CVideoStreamInfo& video,
                                        const CAudioStreamInfo& audio, const CMediaTemplate* start,
                                        bool exactOnly) const;
    CMediaTemplate* MatchTemplate(CMediaTemplates* set, const CVideoStreamInfo& video, const CAudioStreamInfo& audio,
                                  const CMediaTemplate* start, bool exactOnly) const;
};

class CMatchBurningMediaTemplate : public CMediaTemplateVisitorTemplateByCategory {
public:
    const CMediaTemplate* MatchTemplate(const CMediaTemplates* set, OrvanMpegType disc,
                                        OrvanAnalogVideoStandardOutput standard, bool isWide,
                                        const CMediaTemplate* start, bool skipCustom) const;
};

struct CMTBurningInfo {
    OrvanMpegType type;
    OrvanAnalogVideoStandardOutput standard;
    double pixelAspect;

    static CMTBurningInfo GetInfo(const CMediaTemplate& from);
};

} // namespace OrvanAV
