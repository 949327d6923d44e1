#pragma once

// Sound on the timeline: the master of all of it, groups, tracks, clips; and the sound that belongs to a video clip
// without being on a track.

#include "app/document/FileSource.h"
#include "app/document/Media.h"

namespace Timeline {

class CVideoFileSource;

class CAudioGroup : public CGroup, public CAudioObject {
    DECLARE_SERIAL(CAudioGroup)
    DECLARE_VISITED()
public:
    void Serialize(CArchive& archive) override;
    std::unique_ptr<CTimeObject> Clone() const override;
};

// The project's sound. It always has a format.
class CAudioMaster : public CAudioGroup {
    DECLARE_SERIAL(CAudioMaster)
    DECLARE_VISITED()
public:
    CAudioMaster();
    std::unique_ptr<CTimeObject> Clone() const override;
};

class CAudioTrack : public CTrack, public CAudioObject {
    DECLARE_SERIAL(CAudioTrack)
    DECLARE_VISITED()
public:
    void Serialize(CArchive& archive) override;
    std::unique_ptr<CTimeObject> Clone() const override;
    bool IsAudioTrack() const override { return true; }
    bool IsVideoTrack() const override { return false; }
};

class CAudioSource : public CSource, public CAudioObject {
    DECLARE_DYNAMIC(CAudioSource)
    DECLARE_VISITED()
public:
    void Serialize(CArchive& archive) override;
    std::unique_ptr<CTransition> CreateTransition() const override; // a fade

protected:
    CAudioSource();
    CAudioSource(const CAudioSource&) = default;
};

class CAudioFileSource : public CAudioSource, public CFileSource {
    DECLARE_SERIAL(CAudioFileSource)
    DECLARE_VISITED()
public:
    void Serialize(CArchive& archive) override;
    std::unique_ptr<CTimeObject> Clone() const override;
    void SetClipRange(const OrvanAV::CTRange& range) override { SetClipAndMediaRange(range); }
    bool IsOtherStreamOf(const CSource& other) const override { return BaseIsOtherStreamOf(other); }
    std::unique_ptr<CObjectPosition> CreatePosition() override;
    void RenderAudio(OrvanAV::CAudioRenderUser* user) const override;

    UINT GetTypeNameID() const override;
    bool UpdateFromFileInfo(const OrvanAV::CMediaFileStreamsInfo& info, bool checkOnly, bool replaceAll,
                            bool& offline) override;
};

// The sound of a video clip that was not put on a track of its own.
class CEmbeddedAudio : public CObject {
    DECLARE_SERIAL(CEmbeddedAudio)
public:
    CEmbeddedAudio() = default;
    explicit CEmbeddedAudio(std::unique_ptr<CAudioFileSource> source);
    CEmbeddedAudio(const CEmbeddedAudio& other);
    void Serialize(CArchive& archive) override;

    CAudioFileSource* GetFileSource() const { return m_source.get(); } // in no tree; may be null
    const CAppStateID& GetTarget() const { return m_target; }          // the group that plays it; null: the master
    void Follow(const CVideoFileSource& video);                        // takes over its place, range and direction

private:
    std::unique_ptr<CAudioFileSource> m_source;
    CAppStateID m_target;
};

} // namespace Timeline
