#pragma once

// The film is a tree: the timeline holds groups, these hold tracks, tracks hold clips. Every node that takes up time is
// a CTimeObject. Envelopes, effects, transitions and animations are no nodes: they belong to one (COwnable).
//
// A node's times are its own; its time map leads to those of its parent. User-interface thread only.

#include "app/document/AppState.h"
#include "engine/foundation/TimeTransform.h"
#include "platform/base/Translation.h"
#include "platform/common/Tree.h"

namespace OrvanAV {
class CVideoStreamInfo;
}

namespace Timeline {

class CMediaObject;
class CTimeObject;
class CVisitor;

enum Visit_Result : std::int32_t { // the strongest of several counts
    Visit_Continue,
    Visit_SkipChildren,
    Visit_Stop
};

// For every class that visitors meet: Accept calls the visitor's function for this class. Visitor.cpp has the bodies.
#define DECLARE_VISITED()                                                                                              \
public:                                                                                                                \
    Visit_Result Accept(CVisitor& visitor) override;                                                                   \
    Visit_Result Accept(CVisitor& visitor) const override;

// --- What several classes have in common -----------------------------------------------------------------------------
class CNamable {
public:
    virtual ~CNamable() = default;
    virtual Visit_Result Accept(CVisitor& visitor);
    virtual Visit_Result Accept(CVisitor& visitor) const;

    // An object follows its default name until it is given another one.
    virtual CString GetDefaultName() const { return {}; }
    // What the program names is stored in English, since films are opened in other languages, too, and shown in that of
    // the desktop. What the user may name is shown as it is.
    CString GetStoredName() const { return m_name.IsEmpty() ? GetDefaultName() : m_name; }
    virtual CString GetName() const { return TranslatedName(GetStoredName()); }
    void SetName(const CString& name) { m_name = name == GetDefaultName() ? CString() : name; }

protected:
    void SerializeName(CArchive& archive);

private:
    CString m_name;
};

// The user may change the name.
class CRenamable : public CNamable {
    DECLARE_VISITED()
public:
    CString GetName() const override { return GetStoredName(); }
};

class CMutable {
public:
    virtual ~CMutable() = default;
    virtual Visit_Result Accept(CVisitor& visitor);
    virtual Visit_Result Accept(CVisitor& visitor) const;

    bool IsMuted() const { return m_muted; }
    void SetMuted(bool muted) { m_muted = muted; }

protected:
    void SerializeMute(CArchive& archive);

private:
    bool m_muted = false;
};

// While some objects of a row are soloed, the others are silent or not seen.
class CSoloable : public CMutable {
    DECLARE_VISITED()
public:
    bool IsSoloed() const { return m_soloed; }
    void SetSoloed(bool soloed) { m_soloed = soloed; }
    virtual const CSoloable* GetSoloed() const { return nullptr; } // the first soloed one of its row, or null
    virtual bool CanSolo() const { return false; }                 // are there others to leave out?
    bool CanToggleSolo() const { return IsSoloed() || CanSolo(); } // the others may have gone since

protected:
    void SerializeSolo(CArchive& archive); // and mute

private:
    bool m_soloed = false;
};

// What everything in a film can be asked. A virtual base, since a file clip has it from several sides.
class CBaseObject {
public:
    virtual ~CBaseObject() = default;

    // The node that this is, or belongs to, and its sound or picture. Null when there is none.
    CTimeObject* GetTimeObject() { return FindTimeObject(); }
    const CTimeObject* GetTimeObject() const { return FindTimeObject(); }
    CMediaObject* GetMediaObject() { return FindMediaObject(); }
    const CMediaObject* GetMediaObject() const { return FindMediaObject(); }

    virtual OrvanAV::CTimeXForm GetXForm() const { return {}; } // from the times of its envelopes to those of the node
    virtual OrvanAV::CTRange GetAttributeRange() const;         // the times over which its envelopes run

protected:
    virtual CTimeObject* FindTimeObject() const { return nullptr; }
    virtual CMediaObject* FindMediaObject() const { return nullptr; }
};

// Belongs to an object of the film without being a node.
class COwnable : public virtual CBaseObject {
public:
    virtual Visit_Result Accept(CVisitor& visitor);
    virtual Visit_Result Accept(CVisitor& visitor) const;

    CBaseObject* GetOwner() const { return m_owner; }
    virtual void SetOwner(CBaseObject* owner) { m_owner = owner; } // null: it is free, as a preset or a copy
    CTimeObject* GetOwnerObject() const { return FindTimeObject(); }

    OrvanAV::CTimeXForm GetXForm() const override;
    OrvanAV::CTRange GetAttributeRange() const override;

protected:
    explicit COwnable(CBaseObject* owner = nullptr) : m_owner(owner) {}
    CTimeObject* FindTimeObject() const override;
    CMediaObject* FindMediaObject() const override;

private:
    CBaseObject* m_owner;
};

// --- The nodes -------------------------------------------------------------------------------------------------------
class CTimeObject : public OCObjectTree<CTimeObject>, public CRenamable, public virtual CBaseObject {
    DECLARE_DYNAMIC(CTimeObject)
    DECLARE_VISITED()
public:
    ~CTimeObject() override;
    void Serialize(CArchive& archive) override;

    virtual std::unique_ptr<CTimeObject> Clone() const = 0; // with all below it; null for the timeline itself
    virtual bool IsSame(const CTimeObject& other) const;    // name and time map
    virtual bool IsGroup() const { return false; }
    virtual bool IsTrack() const { return false; }
    virtual bool IsSource() const { return false; } // a clip
    bool IsTopLevel() const { return GetParent() && !GetParent()->GetParent(); }

    virtual CTimeline* GetTimeline() { return GetParent() ? GetParent()->GetTimeline() : nullptr; }
    virtual const CTimeline* GetTimeline() const { return GetParent() ? GetParent()->GetTimeline() : nullptr; }

    // --- Time ---
    const OrvanAV::CTimeXForm& GetTimeMap() const { return m_timeMap; } // to the parent
    void SetTimeMap(const OrvanAV::CTimeXForm& map) { m_timeMap = map; }
    // Moves or stretches the node; the change is meant in the parent's times, or in those of the timeline.
    virtual void Transform(const OrvanAV::CTimeXForm& change, bool inTimelineSpace);

    virtual OrvanAV::CTRange GetRange() const; // in its own times: around all its children
    OrvanAV::CTimeXForm GetTimelineXForm() const;
    OrvanAV::CTRange GetRangeInParent() const;
    OrvanAV::CTRange GetTimelineRange() const;
    OrvanAV::CTPos GetTimelineEnd() const { return GetTimelineRange().GetRight(); }
    OrvanAV::CTRange GetRangeIn(const CTimeObject& other) const; // in the other one's times
    OrvanAV::CTRange GetAttributeRange() const override;

    const OrvanAV::CVideoStreamInfo* GetVideoStreamInfo() const; // of this node, or the nearest above that has one

    // --- What windows remember of it ---
    const CAppStateID& GetObjectID() const { return m_objectID; } // null for a copy
    CAppState* GetAppState() const;
    void SetAppState(std::unique_ptr<CAppState> state);
    std::int32_t GetAppStateIndex() const { return m_appStateIndex; }
    void ClearAppStateIndices(); // here and below: the states belong to another film

protected:
    CTimeObject();
    CTimeObject(const CTimeObject& other); // a copy of all below it, too
    CTimeObject* FindTimeObject() const override { return const_cast<CTimeObject*>(this); }

private:
    OrvanAV::CTimeXForm m_timeMap;
    std::int32_t m_appStateIndex = CAppStateMap::None;
    CAppStateID m_objectID;
};

} // namespace Timeline
