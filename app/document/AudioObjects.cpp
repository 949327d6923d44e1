#include "app/document/AudioObjects.h"

#include "app/document/Positions.h"
#include "app/document/Transition.h"
#include "app/document/VideoObjects.h"
#include "engine/foundation/MediaFileStreams.h"
#include "platform/base/Resources.h"

namespace Timeline {

using namespace OrvanAV;

namespace {

constexpr UINT FadeText = 187;
constexpr UINT AudioClipText = 432;

} // namespace

IMPLEMENT_SERIAL(CAudioGroup, CGroup, 1)
IMPLEMENT_SERIAL(CAudioMaster, CAudioGroup, 1)
IMPLEMENT_SERIAL(CAudioTrack, CTrack, 1)
IMPLEMENT_DYNAMIC(CAudioSource, CSource)
IMPLEMENT_SERIAL(CAudioFileSource, CAudioSource, 1)
IMPLEMENT_SERIAL(CEmbeddedAudio, CObject, 1)

// --- Groups and tracks -----------------------------------------------------------------------------------------------
std::unique_ptr<CTimeObject> CAudioGroup::Clone() const {
    return std::make_unique<CAudioGroup>(*this);
}
void CAudioGroup::Serialize(CArchive& archive) {
    std::int32_t version = 10;
    OCFF::Serialize(archive, version);
    CGroup::Serialize(archive);
    SerializeAudio(archive);
}

CAudioMaster::CAudioMaster() {
    SetStreamInfo(CAudioStreamInfo());
}
std::unique_ptr<CTimeObject> CAudioMaster::Clone() const {
    return std::make_unique<CAudioMaster>(*this);
}

std::unique_ptr<CTimeObject> CAudioTrack::Clone() const {
    return std::make_unique<CAudioTrack>(*this);
}
void CAudioTrack::Serialize(CArchive& archive) {
    std::int32_t version = 10;
    OCFF::Serialize(archive, version);
    CTrack::Serialize(archive);
    SerializeAudio(archive);
}

// --- Clips -----------------------------------------------------------------------------------------------------------
CAudioSource::CAudioSource() {
    std::unique_ptr<CTransition> in = CAudioSource::CreateTransition(), out = CAudioSource::CreateTransition();
    in->SetMode(KeyInterpolation_QuadraticFast);
    out->SetMode(KeyInterpolation_QuadraticSlow);
    InitTransitions(std::move(in), std::move(out));
}

std::unique_ptr<CTransition> CAudioSource::CreateTransition() const {
    return std::make_unique<CAudioTransition>(nullptr, Resources::FindText(FadeText));
}

void CAudioSource::Serialize(CArchive& archive) {
    std::int32_t version = 10;
    OCFF::Serialize(archive, version);
    CSource::Serialize(archive);
    SerializeAudio(archive);
    if (archive.IsLoading()) {
        SetSoloed(false);
        TieKeysToEnds();
    }
}

std::unique_ptr<CTimeObject> CAudioFileSource::Clone() const {
    return std::make_unique<CAudioFileSource>(*this);
}
void CAudioFileSource::Serialize(CArchive& archive) {
    std::int32_t version = 10;
    OCFF::Serialize(archive, version);
    CAudioSource::Serialize(archive);
    SerializeFile(archive);
}

std::unique_ptr<CObjectPosition> CAudioFileSource::CreatePosition() {
    return std::make_unique<CFileSourcePosition>(*this, *this);
}

UINT CAudioFileSource::GetTypeNameID() const {
    return AudioClipText;
}

bool CAudioFileSource::UpdateFromFileInfo(const CMediaFileStreamsInfo& info, bool checkOnly, bool replaceAll,
                                          bool& offline) {
    int index = -1;
    const CAudioStreamInfo* const stream = info.GetPrimaryAudio(&index);
    offline = !stream;
    if (!stream || checkOnly) {
        return false;
    }
    const bool changed = TakeStream(*this, *stream, index, replaceAll);
    return ClampMediaRangeTo(CTPos(stream->GetDuration())) || changed;
}

// --- The sound of a video clip ---------------------------------------------------------------------------------------
CEmbeddedAudio::CEmbeddedAudio(std::unique_ptr<CAudioFileSource> source) : m_source(std::move(source)) {}

CEmbeddedAudio::CEmbeddedAudio(const CEmbeddedAudio& other)
    : CObject(other), m_source(other.m_source ? std::make_unique<CAudioFileSource>(*other.m_source) : nullptr),
      m_target(other.m_target) {}

void CEmbeddedAudio::Serialize(CArchive& archive) {
    std::int32_t version = 10;
    OCFF::Serialize(archive, version);
    if (archive.IsStoring()) {
        archive.WriteObject(m_source.get());
    } else {
        m_source = archive.ReadOwned<CAudioFileSource>();
    }
    m_target.Serialize(archive);
}

void CEmbeddedAudio::Follow(const CVideoFileSource& video) {
    if (!m_source) {
        return;
    }
    m_source->SetFileName(video.GetFileName()); // which may have been found elsewhere
    // Pictures and sound seldom begin together in their file.
    const auto getStart = [](const CMediaStreamInfo* stream) { return stream ? stream->GetStartTime() : CTPos(); };
    const CTRange heard =
        video.GetMediaRange(false) + (getStart(video.GetStreamInfo()) - getStart(m_source->GetStreamInfo()));
    m_source->SetMediaRange(heard, false);
    m_source->SetRepeatMode(video.GetRepeatMode());
    m_source->SetMediaStart(video.GetMediaStart() + (m_source->GetMediaRange(false).GetLeft() - heard.GetLeft()));
    m_source->SetRange(video.GetRange());
    m_source->SetTimeMap(video.GetTimeMap());
    m_source->SetReverse(video.IsReversed());
}

} // namespace Timeline
