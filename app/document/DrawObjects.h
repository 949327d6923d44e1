#pragma once

// Pictures that are made, not read: colours and shapes (CVideoProcSource), and titles. A title is a clip (CDrawSource)
// that holds drawn objects, each of which can come and go with an animation.

#include "app/document/Envelope.h"
#include "app/document/VideoObjects.h"

namespace OrvanAV::Sources {
class CTextParams;
}

namespace Timeline {

class CAnimation;

// How an object comes in and goes out. Each of the two animations knows the object and the other animation.
class AnimationPair {
public:
    AnimationPair();
    AnimationPair(const AnimationPair& other); // copies; Link() them
    ~AnimationPair();

    CAnimation* Get(bool out) const { return m_animations[out].get(); } // or null
    // The answer is the old one.
    std::unique_ptr<CAnimation> Set(std::unique_ptr<CAnimation> animation, bool out, CBaseObject* owner);
    void Link(CBaseObject* owner);
    void Serialize(CArchive& archive);
    void Clear();

private:
    std::unique_ptr<CAnimation> m_animations[2];
};

class CVideoProcSource : public CVideoSource, public CProcSource {
    DECLARE_SERIAL(CVideoProcSource)
    DECLARE_VISITED()
public:
    CVideoProcSource();
    explicit CVideoProcSource(const CKeyframeEnvelope& params); // keeps a copy
    CVideoProcSource(const CVideoProcSource& other);
    void Serialize(CArchive& archive) override;
    std::unique_ptr<CTimeObject> Clone() const override;

    CKeyframeEnvelope& GetParamsEnvelope() override { return m_params; }
    const CKeyframeEnvelope& GetParamsEnvelope() const override { return m_params; }
    CAnimation* GetAnimation(bool out) const { return m_animations.Get(out); }
    std::unique_ptr<CAnimation> SetAnimation(std::unique_ptr<CAnimation> animation, bool out);
    bool UpdateRange(const OrvanAV::CTRange& range) override;
    void ResetRange() override;

protected:
    void PushVideoState(OrvanAV::CVideoRenderUser* user) const override;
    void ComposeVideo(OrvanAV::CVideoRenderUser* user) const override;
    void PopVideoState(OrvanAV::CVideoRenderUser* user) const override;

private:
    CKeyframeEnvelope m_params;
    AnimationPair m_animations;
};

class CDrawSource : public CVideoSource {
    DECLARE_SERIAL(CDrawSource)
    DECLARE_VISITED()
public:
    CDrawSource() = default;
    void Serialize(CArchive& archive) override;
    std::unique_ptr<CTimeObject> Clone() const override;

    std::int32_t GetScrollDirection() const { return m_scrollDirection; } // 0 none, 1 up, 2 down, 3 left, 4 right
    void SetScrollDirection(std::int32_t direction) { m_scrollDirection = direction; }
    bool IsMatchingClip() const { return m_matchClip; } // a caption that lasts as long as the clip it stands under
    void SetMatchingClip(bool match) { m_matchClip = match; }
    bool UpdateRange(const OrvanAV::CTRange& range) override;
    void ResetRange() override;

protected:
    CDrawSource(const CDrawSource&) = default;
    void PushVideoState(OrvanAV::CVideoRenderUser* user) const override;
    void ComposeVideo(OrvanAV::CVideoRenderUser* user) const override;
    void PopVideoState(OrvanAV::CVideoRenderUser* user) const override;

private:
    std::int32_t m_scrollDirection = 0;
    bool m_matchClip = false;
};

class CDrawObject : public CBaseTrack, public CVideoObject {
    DECLARE_SERIAL(CDrawObject)
    DECLARE_VISITED()
public:
    CDrawObject() = default;
    void Serialize(CArchive& archive) override;
    std::unique_ptr<CTimeObject> Clone() const override;
    OrvanAV::CTRange GetRange() const override; // its own if it has one, else the title's
    OrvanAV::CTRange GetAttributeRange() const override { return GetRange(); }
    void SetRange(const OrvanAV::CTRange& range) { m_range = range; }

    CDrawSource* GetDrawSource(); // the title that holds it, or null
    const CDrawSource* GetDrawSource() const;
    CAnimation* GetAnimation(bool out) const { return m_animations.Get(out); }
    std::unique_ptr<CAnimation> SetAnimation(std::unique_ptr<CAnimation> animation, bool out);
    virtual bool AcceptsAnimation(const CAnimation&) const { return false; }

protected:
    CDrawObject(const CDrawObject& other);
    void PushVideoState(OrvanAV::CVideoRenderUser* user) const override;
    void PopVideoState(OrvanAV::CVideoRenderUser* user) const override;

private:
    OrvanAV::CTRange m_range;
    AnimationPair m_animations;
};

class CTextObject : public CDrawObject {
    DECLARE_SERIAL(CTextObject)
    DECLARE_VISITED()
public:
    CTextObject(); // empty, and fades in and out
    explicit CTextObject(const CKeyframeEnvelope& text);
    void Serialize(CArchive& archive) override;
    std::unique_ptr<CTimeObject> Clone() const override;
    CString GetDefaultName() const override; // the beginning of its text

    CKeyframeEnvelope& GetTextEnvelope() { return m_text; }
    const CKeyframeEnvelope& GetTextEnvelope() const { return m_text; }
    // The set of a key itself, for the story commands that change its text; null when it holds none.
    OrvanAV::Sources::CTextParams* GetTextParams(int key) const;
    bool AcceptsAnimation(const CAnimation& animation) const override;
    std::unique_ptr<CAnimation> CreateDefaultAnimation();
    bool UpdateRange(const OrvanAV::CTRange& range) override;
    void ResetRange() override;

protected:
    CTextObject(const CTextObject& other);
    void ComposeVideo(OrvanAV::CVideoRenderUser* user) const override;

private:
    void SetDefaultAnimations();

    CKeyframeEnvelope m_text;
};

std::unique_ptr<CTextObject> CreateTextObject(const CString& text, int points); // white, in the middle of the frame
std::unique_ptr<CDrawSource> CreateTitle(const CString& text, int points);      // with one such; it has no length yet

} // namespace Timeline
