#pragma once

// The root of the film's tree. Below it are the audio master and the video master, and below these all the rest.

#include "app/document/Links.h"
#include "app/document/TimeObject.h"

#include <vector>

namespace OrvanAV {
class CDIBFormat;
}

namespace Timeline {

class CAudioMaster;
class CFileSource;
class CMarkers;
class CVideoMaster;

class CTimeline : public CTimeObject {
    DECLARE_DYNAMIC(CTimeline)
    DECLARE_VISITED()
public:
    void Serialize(CArchive& archive) override;
    std::unique_ptr<CTimeObject> Clone() const override { return nullptr; }
    CTimeline* GetTimeline() override { return this; }
    const CTimeline* GetTimeline() const override { return this; }

    virtual CMarkers* GetMarkers() const = 0; // of the film; null outside of one
    virtual CAppStateMap* GetAppStateMap() const = 0;

    void CreateMasters();
    CVideoMaster* GetVideoMaster() const; // or null
    CAudioMaster* GetAudioMaster() const;
    OrvanAV::CTDur GetVideoUnitDuration() const; // a frame of the project
    // Clips need not end on a frame, and the film may have had another rate when it was cut. What that has left between
    // two of them is no gap.
    bool IsGap(OrvanAV::CTPos end, OrvanAV::CTPos nextStart) const;

    std::vector<CFileSource*> GetFileSources(); // all clips of media files

    CLinkIDGenerator& GetLinkIDs() { return m_linkIDs; }
    void TidyLinks(LinkIDBackup* backup = nullptr) { m_linkIDs.RemoveSingleLinks(*this, backup); }

protected:
    CTimeline() = default;
    CTimeline(const CTimeline&) = default;

private:
    void UpgradeFrom(std::int32_t version);
    void MarkOverlaps();
    void ScaleOldEnvelopes(const OrvanAV::CDIBFormat& format);

    CLinkIDGenerator m_linkIDs;
};

} // namespace Timeline

// The timeline of a film of this program.
class CKestravaTimeline : public Timeline::CTimeline {
    DECLARE_SERIAL(CKestravaTimeline)
public:
    CKestravaTimeline() = default;
    std::unique_ptr<CKestravaTimeline> CloneTimeline() const;
    Timeline::CMarkers* GetMarkers() const override;
    Timeline::CAppStateMap* GetAppStateMap() const override;

private:
    CKestravaTimeline(const CKestravaTimeline&) = default;
};

// "Audio Track 3": the base and the lowest number that no object here or below has with it.
CString CreateTimeObjectName(const Timeline::CTimeObject& object, const CString& base);
CString CreateTimeObjectName(const Timeline::CTimeObject& object, UINT baseText);
void CreateDefaultTracks(Timeline::CTimeline& timeline); // names the masters; one track of each kind
