#pragma once

// What the timeline is built of: groups, tracks and clips, each joined with sound (CAudioObject) or picture
// (CVideoObject). The classes that can be made are in AudioObjects.h, VideoObjects.h and DrawObjects.h.

#include "app/document/TimeObject.h"
#include "app/document/TreeIterator.h"
#include "engine/description/RenderTypes.h"
#include "engine/foundation/Gain.h"
#include "engine/foundation/StreamInfo.h"

#include <map>
#include <vector>

namespace OrvanAV {
class CAudioRenderUser;
class CVideoRenderUser;
} // namespace OrvanAV

namespace Timeline {

class CAudioEffectGroup;
class CAudioEnvelopeGroup;
class CEffectGroup;
class CEnvelopeGroup;
class CMarker;
class CObjectPosition;
class CTransition;
class CVideoEffectGroup2;
class CVideoEnvelopeGroup;

// --- Places in the tree ----------------------------------------------------------------------------------------------
class CBaseTrack : public CTimeObject {
    DECLARE_DYNAMIC(CBaseTrack)
    DECLARE_VISITED()
};

class CTrack;

class CGroup : public CBaseTrack {
    DECLARE_DYNAMIC(CGroup)
    DECLARE_VISITED()
public:
    bool IsGroup() const override { return true; }
    CString GetName() const override;             // as for tracks
    CTrack* FindTrack(const CString& name) const; // at any depth, in any case of letters; or null
};

// How long each transition has to be where clips of a track overlap, in its clip's own time, and along which curve.
using OverlapMap = std::map<CTransition*, std::pair<OrvanAV::CTDur, int>>;

class CTrack : public CBaseTrack {
    DECLARE_DYNAMIC(CTrack)
    DECLARE_VISITED()
public:
    bool IsTrack() const override { return true; }
    CString
    GetName() const override; // "Video Track 2" and others that the program gave: in the language of the desktop
    virtual bool IsAudioTrack() const { return false; }
    virtual bool IsVideoTrack() const { return true; }
    OverlapMap GetOverlaps() const;
};

// A clip: a stretch of media on a track, with a transition at either end. Both are always there; one that the user has
// not chosen has no length.
class CSource : public CTimeObject {
    DECLARE_DYNAMIC(CSource)
    DECLARE_VISITED()
public:
    static constexpr std::int32_t NotLinked = -1;

    ~CSource() override;
    void Serialize(CArchive& archive) override;

    bool IsSource() const override { return true; }
    OrvanAV::CTRange GetRange() const override { return m_range; }
    OrvanAV::CTRange GetAttributeRange() const override { return m_range; } // its times are those of the whole media
    void SetRange(const OrvanAV::CTRange& range) { m_range = range; }       // nothing else follows
    virtual void SetClipRange(const OrvanAV::CTRange& range) { m_range = range; } // the used media follows

    // Clips with the same id are edited together.
    std::int32_t GetLinkID() const { return m_linkID; }
    void SetLinkID(std::int32_t id) { m_linkID = id; }

    CTransition* GetTransition(bool out) const { return m_transitions[out].get(); }
    CTransition* GetInTransition() const { return GetTransition(false); }
    CTransition* GetOutTransition() const { return GetTransition(true); }
    // Null: a new one that does nothing. Answers the old one.
    std::unique_ptr<CTransition> SetTransition(std::unique_ptr<CTransition> transition, bool out);
    virtual std::unique_ptr<CTransition> CreateTransition() const = 0; // one that does nothing yet

    // Markers that move with the clip. The film's list owns them; those of a copy belong to nobody until a command
    // lists them there.
    const std::vector<CMarker*>& GetMarkers() const { return m_markers; }
    std::vector<CMarker*>& GetMarkers() { return m_markers; }
    bool ShowsMarkers() const; // not all of them are cut off

    virtual bool IsOtherStreamOf(const CSource&) const { return false; } // sound and picture of one file
    virtual std::unique_ptr<CObjectPosition> CreatePosition();
    // A copy of the part before a position in the clip's own time, or of the part after it; null when it is not inside.
    std::unique_ptr<CSource> CreateSplitPart(OrvanAV::CTPos position, bool first) const;

protected:
    CSource();
    CSource(const CSource& other);
    void TieKeysToEnds(); // once all has been read
    // While a clip is constructed: its two transitions, which need not do anything.
    void InitTransitions(std::unique_ptr<CTransition> in, std::unique_ptr<CTransition> out);

private:
    void LinkTransitions();

    OrvanAV::CTRange m_range;
    std::int32_t m_linkID = NotLinked;
    std::unique_ptr<CTransition> m_transitions[2]; // in, out
    std::vector<CMarker*> m_markers;
};

// A copy with its class: null when it is of another one.
template<class T>
std::unique_ptr<T> CloneAs(const CTimeObject& object) {
    std::unique_ptr<CTimeObject> copy = object.Clone();
    T* const typed = dynamic_cast<T*>(copy.get());
    if (typed) {
        copy.release();
    }
    return std::unique_ptr<T>(typed);
}

// --- Sound and picture -----------------------------------------------------------------------------------------------
class CMediaObject : public virtual CBaseObject, public CSoloable {
    DECLARE_VISITED()
public:
    virtual bool IsVideo() const = 0;
    virtual void AssignMedia(const CMediaObject& other) = 0; // all but the stream's place; one of another kind: nothing

    virtual const OrvanAV::CMediaStreamInfo* GetStreamInfo() const = 0;    // null until it is set
    virtual void SetStreamInfo(const OrvanAV::CMediaStreamInfo& info) = 0; // keeps a copy
    OrvanAV::CTimeXForm GetScaleMedia2Std() const;                         // from the stream's units to ticks
    virtual bool HasTimedStream() const { return true; }                   // false for a still picture

    virtual CEnvelopeGroup* GetEnvelopeGroup() const = 0;
    virtual CEffectGroup* GetEffectGroup() const = 0;
    // Keys that are tied to the ends of the object follow its new range; true when some have moved.
    virtual bool UpdateRange(const OrvanAV::CTRange& range);
    virtual void ResetRange(); // from now on no key is tied

    CSoloable* GetSoloed() const override;
    bool CanSolo() const override;

protected:
    CMediaObject* FindMediaObject() const override { return const_cast<CMediaObject*>(this); }
};

class CAudioObject : public CMediaObject {
    DECLARE_VISITED()
public:
    ~CAudioObject() override;

    bool IsVideo() const override { return false; }
    void AssignMedia(const CMediaObject& other) override;
    const OrvanAV::CAudioStreamInfo* GetStreamInfo() const override { return m_streamInfo.get(); }
    void SetStreamInfo(const OrvanAV::CMediaStreamInfo& info) override;
    CEnvelopeGroup* GetEnvelopeGroup() const override;
    CEffectGroup* GetEffectGroup() const override;

    const OrvanAV::CGain& GetGain() const { return m_gain; }
    void SetGain(const OrvanAV::CGain& gain) { m_gain = gain; }
    double GetPan() const { return m_pan; }
    std::int32_t GetPanMode() const { return m_panMode; }
    void SetPan(double pan, std::int32_t mode) { m_pan = pan, m_panMode = mode; }
    bool IsInverted() const { return m_invert; }

    // Describes the object and all below it, unless it is muted.
    virtual void RenderAudio(OrvanAV::CAudioRenderUser* user) const;

protected:
    CAudioObject();
    CAudioObject(const CAudioObject& other);
    void SerializeAudio(CArchive& archive);

private:
    std::unique_ptr<OrvanAV::CAudioStreamInfo> m_streamInfo;
    OrvanAV::CGain m_gain;
    std::int32_t m_panMode = 0;
    double m_pan = 0;
    bool m_invert = false;
    std::unique_ptr<CAudioEnvelopeGroup> m_envelopes;
    std::unique_ptr<CAudioEffectGroup> m_effects;
};

class CVideoObject : public CMediaObject {
    DECLARE_VISITED()
public:
    ~CVideoObject() override;

    bool IsVideo() const override { return true; }
    void AssignMedia(const CMediaObject& other) override;
    const OrvanAV::CVideoStreamInfo* GetStreamInfo() const override { return m_streamInfo.get(); }
    void SetStreamInfo(const OrvanAV::CMediaStreamInfo& info) override;
    bool HasTimedStream() const override { return m_streamInfo && !m_streamInfo->IsStatic(); }
    CEnvelopeGroup* GetEnvelopeGroup() const override;
    CEffectGroup* GetEffectGroup() const override;

    double GetOpacity() const { return m_opacity; }
    void SetOpacity(double opacity) { m_opacity = opacity; }
    OrvanAV::LayerBlend GetBlendMode() const { return m_blendMode; }
    void SetBlendMode(OrvanAV::LayerBlend mode) { m_blendMode = mode; }

    // Describes the object and all below it, unless it is muted.
    void RenderVideo(OrvanAV::CVideoRenderUser* user) const;
    // Only this object, in its own time, as posters need it.
    virtual void RenderVideoAlone(OrvanAV::CVideoRenderUser* user, bool withEffects, bool withEnvelopes) const;

protected:
    CVideoObject();
    CVideoObject(const CVideoObject& other);
    void SerializeVideo(CArchive& archive);

    // The steps of RenderVideo.
    virtual void PushVideoState(OrvanAV::CVideoRenderUser* user) const;
    virtual void ComposeVideo(OrvanAV::CVideoRenderUser* user) const;
    virtual void PopVideoState(OrvanAV::CVideoRenderUser* user) const;

private:
    std::unique_ptr<OrvanAV::CVideoStreamInfo> m_streamInfo;
    double m_opacity = 1;
    OrvanAV::LayerBlend m_blendMode = OrvanAV::LayerBlend_Normal;
    std::unique_ptr<CVideoEffectGroup2> m_effects;
    std::unique_ptr<CVideoEnvelopeGroup> m_envelopes;
};

// The stream of the object, or of the nearest or the outermost one above it that has any. The walk up ends at the first
// object of another kind.
const OrvanAV::CVideoStreamInfo* GetNearestVideoStreamInfo(const CTimeObject& object);
const OrvanAV::CVideoStreamInfo* GetOutermostVideoStreamInfo(const CTimeObject& object);

} // namespace Timeline
