#pragma once

// Pictures on the timeline: the master of all of them, groups, tracks, and clips of video files and still pictures.

#include "app/document/AudioObjects.h"

namespace Timeline {

class CVideoGroup : public CGroup, public CVideoObject {
    DECLARE_SERIAL(CVideoGroup)
    DECLARE_VISITED()
public:
    void Serialize(CArchive& archive) override;
    std::unique_ptr<CTimeObject> Clone() const override;
};

// The project's picture. It always has a format.
class CVideoMaster : public CVideoGroup {
    DECLARE_SERIAL(CVideoMaster)
    DECLARE_VISITED()
public:
    CVideoMaster();
    std::unique_ptr<CTimeObject> Clone() const override;
};

class CVideoTrack : public CTrack, public CVideoObject {
    DECLARE_SERIAL(CVideoTrack)
    DECLARE_VISITED()
public:
    void Serialize(CArchive& archive) override;
    std::unique_ptr<CTimeObject> Clone() const override;

protected:
    void PushVideoState(OrvanAV::CVideoRenderUser* user) const override;
    void ComposeVideo(OrvanAV::CVideoRenderUser* user) const override;
    void PopVideoState(OrvanAV::CVideoRenderUser* user) const override;
};

class CVideoSource : public CSource, public CVideoObject {
    DECLARE_DYNAMIC(CVideoSource)
    DECLARE_VISITED()
public:
    void Serialize(CArchive& archive) override;
    std::unique_ptr<CTransition> CreateTransition() const override; // the user's default one, or a cross-fade
    virtual void RenderEmbeddedAudio(OrvanAV::CAudioRenderUser*) const {}

protected:
    CVideoSource();
    CVideoSource(const CVideoSource&) = default;
    void PushVideoState(OrvanAV::CVideoRenderUser* user) const override;
    void PopVideoState(OrvanAV::CVideoRenderUser* user) const override;
};

class CVideoFileSource : public CVideoSource, public CFileSource {
    DECLARE_SERIAL(CVideoFileSource)
    DECLARE_VISITED()
public:
    CVideoFileSource();
    CVideoFileSource(const CVideoFileSource& other);
    void Serialize(CArchive& archive) override;
    std::unique_ptr<CTimeObject> Clone() const override;
    void SetClipRange(const OrvanAV::CTRange& range) override { SetClipAndMediaRange(range); }
    bool IsOtherStreamOf(const CSource& other) const override { return BaseIsOtherStreamOf(other); }
    std::unique_ptr<CObjectPosition> CreatePosition() override;
    void RenderVideoAlone(OrvanAV::CVideoRenderUser* user, bool withEffects, bool withEnvelopes) const override;
    void RenderEmbeddedAudio(OrvanAV::CAudioRenderUser* user) const override;

    UINT GetTypeNameID() const override;
    bool UpdateFromFileInfo(const OrvanAV::CMediaFileStreamsInfo& info, bool checkOnly, bool replaceAll,
                            bool& offline) override;

    // How its frames are scaled, blended in time and freed from fields.
    std::int32_t GetSpatialResampling() const { return m_spatialResampling; }
    std::int32_t GetTemporalResampling() const { return m_temporalResampling; }
    std::int32_t GetDeInterlaceMethod() const { return m_deInterlaceMethod; }
    void SetSpatialResampling(std::int32_t method) { m_spatialResampling = method; }
    void SetTemporalResampling(std::int32_t method) { m_temporalResampling = method; }
    void SetDeInterlaceMethod(std::int32_t method) { m_deInterlaceMethod = method; }
    double GetUndersampling() const { return m_undersampling; } // the part of the stream's frames that is shown
    void SetUndersampling(double part) { m_undersampling = part; }

    std::int32_t GetRotation() const; // in quarter turns
    void SetRotation(std::int32_t quarters);

    CEmbeddedAudio* GetEmbeddedAudio() const { return m_embeddedAudio.get(); } // or null
    void SetEmbeddedAudio(std::unique_ptr<CAudioFileSource> sound);            // null: none

protected:
    void PushVideoState(OrvanAV::CVideoRenderUser* user) const override;
    void ComposeVideo(OrvanAV::CVideoRenderUser* user) const override;
    void PopVideoState(OrvanAV::CVideoRenderUser* user) const override;

private:
    std::int32_t m_spatialResampling = 4;
    std::int32_t m_temporalResampling = 2;
    std::int32_t m_deInterlaceMethod = 1;
    std::int32_t m_setting4 = 3; // stored by older programs; kept
    double m_undersampling = 1;
    std::int32_t m_setting5 = 0; // the same
    std::unique_ptr<CEmbeddedAudio> m_embeddedAudio;
};

} // namespace Timeline
