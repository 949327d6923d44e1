#include "app/document/VideoObjects.h"

#include "app/document/DocumentHost.h"
#include "app/document/EnvelopeKinds.h"
#include "app/document/Positions.h"
#include "app/document/Transition.h"
#include "engine/foundation/MediaFileStreams.h"
#include "engine/foundation/PictureUtilities.h"
#include "engine/parameters/CropParams.h"
#include "platform/base/Resources.h"

namespace Timeline {

using namespace OrvanAV;

namespace {

constexpr UINT CrossFadeText = 221;
constexpr UINT VideoClipText = 433;

} // namespace

IMPLEMENT_SERIAL(CVideoGroup, CGroup, 1)
IMPLEMENT_SERIAL(CVideoMaster, CVideoGroup, 1)
IMPLEMENT_SERIAL(CVideoTrack, CTrack, 1)
IMPLEMENT_DYNAMIC(CVideoSource, CSource)
IMPLEMENT_SERIAL(CVideoFileSource, CVideoSource, 1)

// --- Groups and tracks -----------------------------------------------------------------------------------------------
std::unique_ptr<CTimeObject> CVideoGroup::Clone() const {
    return std::make_unique<CVideoGroup>(*this);
}
void CVideoGroup::Serialize(CArchive& archive) {
    std::int32_t version = 10;
    OCFF::Serialize(archive, version);
    CGroup::Serialize(archive);
    SerializeVideo(archive);
}

CVideoMaster::CVideoMaster() {
    CDIBFormat format(CSize(720, 576));
    format.SetPixelFormat(PixelFormat::Bgra32);
    format.SetPixelAspectRatio(PixelAspect::Pal);
    CVideoStreamInfo info;
    info.SetDIBFormat(format);
    info.SetFrameRate(25);
    info.SetInterlacingType(Interlace_BottomFirst);
    SetStreamInfo(info);
}
std::unique_ptr<CTimeObject> CVideoMaster::Clone() const {
    return std::make_unique<CVideoMaster>(*this);
}

std::unique_ptr<CTimeObject> CVideoTrack::Clone() const {
    return std::make_unique<CVideoTrack>(*this);
}
void CVideoTrack::Serialize(CArchive& archive) {
    std::int32_t version = 10;
    OCFF::Serialize(archive, version);
    CTrack::Serialize(archive);
    SerializeVideo(archive);
}

// --- Clips -----------------------------------------------------------------------------------------------------------
CVideoSource::CVideoSource() {
    InitTransitions(CVideoSource::CreateTransition(), CVideoSource::CreateTransition());
}

std::unique_ptr<CTransition> CVideoSource::CreateTransition() const {
    if (const CTransition* const chosen = DocumentHost::Get().GetDefaultVideoTransition()) {
        return chosen->Clone();
    }
    return std::make_unique<CVideoTransition>(
        nullptr, Resources::FindText(CrossFadeText),
        CreateParamsEnvelope("class OrvanAV::Compositors::CXFadeParams", u"XFadeTransition").get());
}

void CVideoSource::Serialize(CArchive& archive) {
    std::int32_t version = 10;
    OCFF::Serialize(archive, version);
    CSource::Serialize(archive);
    SerializeVideo(archive);
    if (archive.IsLoading()) {
        SetSoloed(false);
        TieKeysToEnds();
    }
}

CVideoFileSource::CVideoFileSource() {
    GetEnvelopeGroup()->SetEnvelope(std::make_unique<CCropEnvelope>());
}

CVideoFileSource::CVideoFileSource(const CVideoFileSource& other)
    : CBaseObject(other), CVideoSource(other), CFileSource(other), m_spatialResampling(other.m_spatialResampling),
      m_temporalResampling(other.m_temporalResampling), m_deInterlaceMethod(other.m_deInterlaceMethod),
      m_setting4(other.m_setting4), m_undersampling(other.m_undersampling), m_setting5(other.m_setting5),
      m_embeddedAudio(other.m_embeddedAudio ? std::make_unique<CEmbeddedAudio>(*other.m_embeddedAudio) : nullptr) {}

std::unique_ptr<CTimeObject> CVideoFileSource::Clone() const {
    return std::make_unique<CVideoFileSource>(*this);
}

void CVideoFileSource::Serialize(CArchive& archive) {
    constexpr std::int32_t NoCropMode = 4;
    std::int32_t version = 10, oldCropMode = NoCropMode;
    OCFF::Serialize(archive, version);
    CVideoSource::Serialize(archive);
    SerializeFile(archive);
    if (version >= 3) {
        OCFF::Serialize(archive, m_undersampling);
    } else if (version == 2) {
        std::int32_t dropped = 0;
        archive >> dropped;
    }
    if (version >= 2) {
        OCFF::Serialize(archive, m_spatialResampling);
        OCFF::Serialize(archive, m_temporalResampling);
        OCFF::Serialize(archive, m_deInterlaceMethod);
        OCFF::Serialize(archive, m_setting4);
    }
    if (version < 7) {
        archive >> oldCropMode;
    }
    if (version < 4) {
        GetEnvelopeGroup()->SetEnvelope(std::make_unique<CCropEnvelope>());
    }
    if (version >= 6) {
        OCFF::Serialize(archive, m_setting5);
    }
    if (archive.IsStoring()) {
        if (m_embeddedAudio) { // or the record would depend on when the film was last described
            m_embeddedAudio->Follow(*this);
        }
        archive.WriteObject(m_embeddedAudio.get());
    } else if (version >= 5) {
        m_embeddedAudio = archive.ReadOwned<CEmbeddedAudio>();
    }
    if (oldCropMode != NoCropMode) {
        // The modes were counted the other way round.
        const Kernel::CPtr<CCropParams> crop = new CCropParams;
        crop->SetMode(oldCropMode >= 0 && oldCropMode <= 3 ? static_cast<CCropParams::CropMode>(3 - oldCropMode)
                                                           : CCropParams::CropAuto);
        auto envelope = std::make_unique<CCropEnvelope>();
        envelope->SetKeyParams(0, *crop);
        GetEnvelopeGroup()->SetEnvelope(std::move(envelope));
    }
}

std::unique_ptr<CObjectPosition> CVideoFileSource::CreatePosition() {
    return std::make_unique<CFileSourcePosition>(*this, *this);
}

UINT CVideoFileSource::GetTypeNameID() const {
    return VideoClipText;
}

bool CVideoFileSource::UpdateFromFileInfo(const CMediaFileStreamsInfo& info, bool checkOnly, bool replaceAll,
                                          bool& offline) {
    int index = -1;
    const CVideoStreamInfo* const stream = info.GetPrimaryVideo(&index);
    // A film that has become a still picture, or the other way round, is another medium. The same file may only be
    // read in another way since.
    const CVideoStreamInfo* const known = GetStreamInfo();
    offline = !stream ||
              (known && known->IsStatic() != stream->IsStatic() && known->GetFileVersion() != stream->GetFileVersion());
    if (offline || checkOnly) {
        return false;
    }
    bool changed = TakeStream(*this, *stream, index, replaceAll);
    changed |= !stream->IsStatic() && ClampMediaRangeTo(CTPos(stream->GetDuration()));
    if (CAudioFileSource* const sound = m_embeddedAudio ? m_embeddedAudio->GetFileSource() : nullptr) {
        bool isSilent = false;
        changed |= sound->UpdateFromFileInfo(info, false, replaceAll, isSilent);
    }
    return changed;
}

std::int32_t CVideoFileSource::GetRotation() const {
    return GetStreamInfo() ? GetStreamInfo()->GetRotation() : 0;
}

void CVideoFileSource::SetRotation(std::int32_t quarters) {
    if (GetStreamInfo()) {
        CVideoStreamInfo turned(*GetStreamInfo());
        turned.SetRotation(quarters);
        SetStreamInfo(turned);
    }
}

void CVideoFileSource::SetEmbeddedAudio(std::unique_ptr<CAudioFileSource> sound) {
    m_embeddedAudio = sound ? std::make_unique<CEmbeddedAudio>(std::move(sound)) : nullptr;
}

} // namespace Timeline
