#include "app/document/DrawObjects.h"

#include "app/document/Animation.h"
#include "app/document/Effects.h"
#include "engine/effects/TextParams.h"
#include "engine/text/TextZoomFadeParams.h"
#include "platform/base/Resources.h"
#include "platform/story/Commands.h"

namespace Timeline {

using namespace OrvanAV;

namespace {

constexpr UINT ZoomAndFadeText = 758;

CKeyframeEnvelope MakeTextEnvelope() { // with one key, which has no text
    return {nullptr, Kernel::CPtr(new Sources::CTextParams), u"TextSource"};
}

} // namespace

IMPLEMENT_SERIAL(CVideoProcSource, CVideoSource, 1)
IMPLEMENT_SERIAL(CDrawSource, CVideoSource, 1)
IMPLEMENT_SERIAL(CDrawObject, CBaseTrack, 1)
IMPLEMENT_SERIAL(CTextObject, CDrawObject, 1)

// --- Two animations --------------------------------------------------------------------------------------------------
AnimationPair::AnimationPair() = default;
AnimationPair::~AnimationPair() = default;

AnimationPair::AnimationPair(const AnimationPair& other) {
    for (const bool out : {false, true}) {
        m_animations[out] = other.m_animations[out] ? other.m_animations[out]->Clone() : nullptr;
    }
}

std::unique_ptr<CAnimation> AnimationPair::Set(std::unique_ptr<CAnimation> animation, bool out, CBaseObject* owner) {
    if (animation && out) {
        animation->SetOut(true);
    } else if (animation && animation->IsOut()) {
        animation->SetOut(false);
    }
    std::swap(m_animations[out], animation);
    Link(owner);
    if (animation) {
        animation->SetPartner(nullptr);
    }
    return animation;
}

void AnimationPair::Link(CBaseObject* owner) {
    for (const bool out : {false, true}) {
        if (m_animations[out]) {
            m_animations[out]->SetOwner(owner);
            m_animations[out]->SetPartner(m_animations[!out].get());
        }
    }
}

void AnimationPair::Serialize(CArchive& archive) {
    for (std::unique_ptr<CAnimation>& animation : m_animations) {
        if (archive.IsStoring()) {
            archive.WriteObject(animation.get());
        } else {
            animation = archive.ReadOwned<CAnimation>();
        }
    }
}

// --- Made pictures ---------------------------------------------------------------------------------------------------
CVideoProcSource::CVideoProcSource() {
    m_params.SetOwner(this);
}
CVideoProcSource::CVideoProcSource(const CKeyframeEnvelope& params) : m_params(params) {
    m_params.SetOwner(this);
}
CVideoProcSource::CVideoProcSource(const CVideoProcSource& other)
    : CBaseObject(other), CVideoSource(other), CProcSource(other), m_params(other.m_params),
      m_animations(other.m_animations) {
    m_params.SetOwner(this);
    m_animations.Link(this);
}

std::unique_ptr<CTimeObject> CVideoProcSource::Clone() const {
    return std::make_unique<CVideoProcSource>(*this);
}

void CVideoProcSource::Serialize(CArchive& archive) {
    std::int32_t version = 10;
    OCFF::Serialize(archive, version);
    CVideoSource::Serialize(archive);
    m_params.Serialize(archive);
    if (version >= 2) {
        m_animations.Serialize(archive);
    }
    m_params.SetOwner(this);
    m_animations.Link(this);
    if (archive.IsLoading()) {
        TieKeysToEnds();
    }
}

std::unique_ptr<CAnimation> CVideoProcSource::SetAnimation(std::unique_ptr<CAnimation> animation, bool out) {
    return m_animations.Set(std::move(animation), out, this);
}

bool CVideoProcSource::UpdateRange(const CTRange& range) {
    const bool params = m_params.ApplyKeyModes(range);
    return CVideoSource::UpdateRange(range) || params;
}
void CVideoProcSource::ResetRange() {
    CVideoSource::ResetRange();
    m_params.SetKeyModes(KeyMode_Absolute, {});
}

// --- Titles ----------------------------------------------------------------------------------------------------------
std::unique_ptr<CTimeObject> CDrawSource::Clone() const {
    return std::unique_ptr<CTimeObject>(new CDrawSource(*this));
}

void CDrawSource::Serialize(CArchive& archive) {
    std::int32_t version = 11;
    OCFF::Serialize(archive, version);
    CVideoSource::Serialize(archive);
    OCFF::Serialize(archive, m_scrollDirection);
    if (version >= 11) {
        OCFF::Serialize(archive, m_matchClip);
    }
}

bool CDrawSource::UpdateRange(const CTRange& range) {
    bool changed = CVideoSource::UpdateRange(range);
    for (CTreeIterator_RChildren<CVideoObject, CTimeObject> child(*this); child.Get(); child.Next()) {
        changed |= child.Get()->UpdateRange(range);
    }
    return changed;
}
void CDrawSource::ResetRange() {
    CVideoSource::ResetRange();
    for (CTreeIterator_RChildren<CVideoObject, CTimeObject> child(*this); child.Get(); child.Next()) {
        child.Get()->ResetRange();
    }
}

CDrawObject::CDrawObject(const CDrawObject& other)
    : CBaseObject(other), CBaseTrack(other), CVideoObject(other), m_animations(other.m_animations) {
    m_animations.Link(this);
}

std::unique_ptr<CTimeObject> CDrawObject::Clone() const {
    return std::unique_ptr<CTimeObject>(new CDrawObject(*this));
}

void CDrawObject::Serialize(CArchive& archive) {
    std::int32_t version = 10;
    OCFF::Serialize(archive, version);
    CBaseTrack::Serialize(archive);
    SerializeVideo(archive);
    m_animations.Serialize(archive);
    m_animations.Link(this);
}

CTRange CDrawObject::GetRange() const {
    if (!m_range.IsEmpty()) {
        return m_range;
    }
    // A group would ask its children, and so this object again.
    const CTimeObject* const parent = GetParent();
    const bool hasRange = parent && (parent->IsSource() || dynamic_cast<const CDrawObject*>(parent));
    return hasRange ? parent->GetRange() : CTRange();
}

const CDrawSource* CDrawObject::GetDrawSource() const {
    const CTimeObject* node = GetParent();
    while (node && !dynamic_cast<const CDrawSource*>(node)) {
        node = node->GetParent();
    }
    return static_cast<const CDrawSource*>(node);
}
CDrawSource* CDrawObject::GetDrawSource() {
    return const_cast<CDrawSource*>(std::as_const(*this).GetDrawSource());
}

std::unique_ptr<CAnimation> CDrawObject::SetAnimation(std::unique_ptr<CAnimation> animation, bool out) {
    return m_animations.Set(std::move(animation), out, this);
}

CTextObject::CTextObject() : CTextObject(MakeTextEnvelope()) {
    m_text.RemoveKey(0);
}
CTextObject::CTextObject(const CKeyframeEnvelope& text) : m_text(text) {
    m_text.SetOwner(this);
    SetDefaultAnimations();
}
CTextObject::CTextObject(const CTextObject& other) : CBaseObject(other), CDrawObject(other), m_text(other.m_text) {
    m_text.SetOwner(this);
}

void CTextObject::SetDefaultAnimations() {
    SetAnimation(CreateDefaultAnimation(), true);
    SetAnimation(CreateDefaultAnimation(), false);
}

std::unique_ptr<CAnimation> CTextObject::CreateDefaultAnimation() {
    const Kernel::CPtr zoom = new Animators::CTextZoomFadeParams;
    zoom->SetUnit(zoom->Unit_All);
    const CKeyframeEnvelope settings(nullptr, zoom, u"TextZoomFadeAnimation");
    return std::make_unique<CAnimation>(this, Resources::FindText(ZoomAndFadeText), &settings);
}

std::unique_ptr<CTimeObject> CTextObject::Clone() const {
    return std::unique_ptr<CTimeObject>(new CTextObject(*this));
}

void CTextObject::Serialize(CArchive& archive) {
    std::int32_t version = 10;
    OCFF::Serialize(archive, version);
    CDrawObject::Serialize(archive);
    m_text.Serialize(archive);
    m_text.SetOwner(this);
}

Sources::CTextParams* CTextObject::GetTextParams(int key) const {
    return key >= 0 && key < m_text.GetKeyCount()
               ? dynamic_cast<Sources::CTextParams*>(m_text.GetFunction().GetKey(key).value.Get())
               : nullptr;
}

CString CTextObject::GetDefaultName() const {
    constexpr int Longest = 30;
    const Sources::CTextParams* const params = GetTextParams(0);
    CString name = params && params->GetColumn() ? params->GetColumn()->GetStory()->GetText() : CString();
    if (name.GetLength() > Longest) {
        const bool cutsLetter = (name[Longest] & 0xFC00) == 0xDC00; // one of two code units
        name = name.Left(Longest - cutsLetter) + u"...";
    }
    name.Replace(u"\n", u" ");
    return name;
}

bool CTextObject::AcceptsAnimation(const CAnimation& animation) const {
    const CKeyframeEnvelope* const settings = animation.GetEnvelope();
    const auto* const animator =
        settings ? dynamic_cast<const CAnimatorParams*>(settings->GetDefaultParams()) : nullptr;
    const auto* const text = dynamic_cast<const CSourceParams*>(m_text.GetDefaultParams());
    return animator && text && animator->CanAnimate(*text);
}

bool CTextObject::UpdateRange(const CTRange& range) {
    const bool text = m_text.ApplyKeyModes(range);
    return CDrawObject::UpdateRange(range) || text;
}
void CTextObject::ResetRange() {
    CDrawObject::ResetRange();
    m_text.SetKeyModes(KeyMode_Absolute, {});
}

std::unique_ptr<CTextObject> CreateTextObject(const CString& text, int points) {
    auto object = std::make_unique<CTextObject>(MakeTextEnvelope());
    Sources::CTextParams& params = *object->GetTextParams(0);
    params.SetText(text, points);
    // It lies about its place, and so do the lines that are added to it.
    Story::CCmdFormatLayout(Story::Centre).Do(*params.GetWritableColumn()->GetLayout()->GetSelection());
    return object;
}

std::unique_ptr<CDrawSource> CreateTitle(const CString& text, int points) {
    auto title = std::make_unique<CDrawSource>();
    title->AddChild(CreateTextObject(text, points).release());
    return title;
}

} // namespace Timeline
