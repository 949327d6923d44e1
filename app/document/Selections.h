#pragma once

// The kinds of selections. PtrSelection has what they share: each object is in it once, and found fast among thousands.

#include "app/document/Animation.h"
#include "app/document/DrawObjects.h"
#include "app/document/Effects.h"
#include "app/document/Markers.h"
#include "app/document/Selection.h"
#include "app/document/Transition.h"
#include "app/document/Visitor.h"

#include <algorithm>
#include <optional>
#include <unordered_set>

void DeleteWithMarkers(Timeline::CTimeObject* object); // also those of the clips below it

template<class T>
class PtrSelection : public Selection {
public:
    using Items = std::vector<T*>;

    PtrSelection() = default;
    explicit PtrSelection(T& item) { Add(&item); }
    explicit PtrSelection(const Items& items) { AddAll(items); }
    // The same objects as another class of theirs, or as a base.
    template<class U>
    requires std::derived_from<U, T>
    explicit PtrSelection(const PtrSelection<U>& other) {
        for (U* item : other.GetAll()) {
            Add(item);
        }
    }

    std::unique_ptr<Selection> Clone() const override { return std::make_unique<PtrSelection>(*this); }
    int GetCount() const override { return static_cast<int>(m_items.size()); }
    const Items& GetAll() const { return m_items; }
    T* GetAt(int index) const { return m_items.at(static_cast<std::size_t>(index)); }
    T* GetSingle() const { return m_items.size() == 1 ? m_items.front() : nullptr; } // the only one, or null
    auto begin() const { return m_items.begin(); }
    auto end() const { return m_items.end(); }
    bool Contains(const T* item) const { return m_known.contains(item); }
    bool HoldsSame(const PtrSelection& other) const { return m_items == other.m_items; } // in the same order

    bool Add(T* item) { // false when it is here already
        if (!m_known.insert(item).second) {
            return false;
        }
        m_items.push_back(item);
        return true;
    }
    void AddAll(const Items& items) {
        for (T* item : items) {
            Add(item);
        }
    }
    bool Remove(T* item) {
        if (m_known.erase(item) == 0) {
            return false;
        }
        m_items.erase(std::find(m_items.begin(), m_items.end(), item));
        return true;
    }
    void RemoveAll(const PtrSelection& other) {
        std::erase_if(m_items, [&](T* item) { return other.Contains(item) && m_known.erase(item) != 0; });
    }
    void RemoveAt(int index) override { Remove(GetAt(index)); }
    void Toggle(T* item) {
        if (!Remove(item)) {
            Add(item);
        }
    }
    void Clear() {
        m_items.clear();
        m_known.clear();
    }

    Timeline::Visit_Result Traverse(Timeline::CVisitor& visitor) const override {
        for (T* item : m_items) {
            if (item->Accept(visitor) == Timeline::Visit_Stop) {
                return Timeline::Visit_Stop;
            }
        }
        return Timeline::Visit_Continue;
    }
    void RemoveWhere(Timeline::CVisitor& visitor) override {
        std::erase_if(m_items, [&](T* item) {
            return item->Accept(visitor) == Timeline::Visit_Stop && m_known.erase(item) != 0;
        });
    }
    void DeleteObjects() override {
        for (T* item : m_items) {
            if constexpr (std::derived_from<T, Timeline::CTimeObject>) {
                DeleteWithMarkers(item);
            } else {
                delete item;
            }
        }
        Clear();
    }

private:
    Items m_items;
    std::unordered_set<const void*> m_known; // one type for all kinds: each further one takes long to compile
};

#define DECLARE_SELECTION(Name, Class)                                                                                 \
public:                                                                                                                \
    using PtrSelection<Timeline::Class>::PtrSelection;                                                                 \
    std::unique_ptr<Selection> Clone() const override;                                                                 \
    bool Accept(SelectionVisitor& visitor) const override;

// --- Objects of any kind that has something in common; not stored ----------------------------------------------------
class TimeObjectSelection : public PtrSelection<Timeline::CTimeObject> {
    DECLARE_SELECTION(TimeObjectSelection, CTimeObject)
    bool HoldsTimeObjects() const override { return true; }
};
class EffectBaseSelection : public PtrSelection<Timeline::CEffectBase> {
    DECLARE_SELECTION(EffectBaseSelection, CEffectBase)
};
class EnvelopeSelection : public PtrSelection<Timeline::CEnvelope> {
    DECLARE_SELECTION(EnvelopeSelection, CEnvelope)
};
using MutableSelection = PtrSelection<Timeline::CMutable>;
using SoloableSelection = PtrSelection<Timeline::CSoloable>;
using VideoObjectSelection = PtrSelection<Timeline::CVideoObject>;
using AudioObjectSelection = PtrSelection<Timeline::CAudioObject>;

// --- What lies on the timeline ---------------------------------------------------------------------------------------
class SourceSelection : public PtrSelection<Timeline::CSource> {
    DECLARE_SELECTION(SourceSelection, CSource)
    void Serialize(CArchive& archive) override;
    bool HoldsTimeObjects() const override { return true; }
    OrvanAV::CTRange GetRange() const; // on the timeline, around all clips

    // For clips from the clipboard: on which track each clip lay, counted from the first track that was used. One list
    // is for video, one for audio; both are in the order of the clips.
    const std::vector<std::int32_t>& GetTrackOffsets(bool video) const { return m_trackOffsets[video]; }
    const CString& GetSoundTrack() const { return m_soundTrack; } // the stored name of that of the first sound

private:
    std::vector<std::int32_t> m_trackOffsets[2];
    CString m_soundTrack;
};

class TrackSelection : public PtrSelection<Timeline::CTrack> {
    DECLARE_SELECTION(TrackSelection, CTrack)
    void Serialize(CArchive& archive) override;
    bool HoldsTimeObjects() const override { return true; }
};

class GroupSelection : public PtrSelection<Timeline::CGroup> {
    DECLARE_SELECTION(GroupSelection, CGroup)
    void Serialize(CArchive& archive) override;
    bool HoldsTimeObjects() const override { return true; }
    void RemoveNested() override;
};

class DrawObjectSelection : public PtrSelection<Timeline::CDrawObject> {
    DECLARE_SELECTION(DrawObjectSelection, CDrawObject)
    void Serialize(CArchive& archive) override;
    bool HoldsTimeObjects() const override { return true; }
};

// --- What belongs to an object. Stored with times of the timeline, and with the place of their clip ------------------
template<class T>
class OwnedSelection : public PtrSelection<T> {
public:
    using PtrSelection<T>::PtrSelection;
    Timeline::CTimeObject* GetOwner() const override {
        return this->IsEmpty() ? nullptr : this->GetAt(0)->GetOwnerObject();
    }
    OrvanAV::CTPos GetPosition() const override { return m_position; }

protected:
    OrvanAV::CTPos m_position = -1;
};

#define DECLARE_OWNED_SELECTION(Name, Class)                                                                           \
public:                                                                                                                \
    using OwnedSelection<Timeline::Class>::OwnedSelection;                                                             \
    std::unique_ptr<Selection> Clone() const override;                                                                 \
    bool Accept(SelectionVisitor& visitor) const override;                                                             \
    void Serialize(CArchive& archive) override;

class EffectSelection : public OwnedSelection<Timeline::CEffect> {
    DECLARE_OWNED_SELECTION(EffectSelection, CEffect)
    bool IsCompatible(const Selection& other) const override; // only effects of one object are selected together
};

class EffectGroupSelection : public OwnedSelection<Timeline::CEffectGroup> {
    DECLARE_OWNED_SELECTION(EffectGroupSelection, CEffectGroup)
    void RemoveNested() override;
};

class NodeEnvSelection : public OwnedSelection<Timeline::CNodeEnvelope> {
    DECLARE_OWNED_SELECTION(NodeEnvSelection, CNodeEnvelope)
    bool CanExtend() const override { return false; }
};

class KeyframeEnvSelection : public OwnedSelection<Timeline::CKeyframeEnvelope> {
    DECLARE_OWNED_SELECTION(KeyframeEnvSelection, CKeyframeEnvelope)
    bool CanExtend() const override { return false; }
};

class TransitionSelection : public OwnedSelection<Timeline::CTransition> {
    DECLARE_OWNED_SELECTION(TransitionSelection, CTransition)
    Timeline::CTimeObject* GetOwner() const override { return GetSingle() ? GetSingle()->GetOwnerObject() : nullptr; }
};

class AnimationSelection : public OwnedSelection<Timeline::CAnimation> {
    DECLARE_OWNED_SELECTION(AnimationSelection, CAnimation)
    bool CanExtend() const override { return false; }
};

// --- Markers ---------------------------------------------------------------------------------------------------------
// Stored as free ones, the first of them at 0.
class MarkerSelection : public PtrSelection<Timeline::CMarker> {
    DECLARE_SELECTION(MarkerSelection, CMarker)
    void Serialize(CArchive& archive) override;
    void ReplaceByCopies();
};

// --- Keys of one envelope, by number ---------------------------------------------------------------------------------
class IndexSelection : public Selection {
public:
    explicit IndexSelection(Timeline::CEnvelope* envelope, std::vector<int> indices = {})
        : m_envelope(envelope), m_indices(std::move(indices)) {}
    void Serialize(CArchive& archive) override; // without the envelope

    int GetCount() const override { return static_cast<int>(m_indices.size()); }
    const std::vector<int>& GetAll() const { return m_indices; }
    int GetAt(int index) const { return m_indices.at(static_cast<std::size_t>(index)); }
    bool Contains(int key) const { return std::ranges::find(m_indices, key) != m_indices.end(); }
    bool Add(int key);
    void RemoveAt(int index) override { m_indices.erase(m_indices.begin() + index); }
    void Toggle(int key);

    Timeline::CEnvelope* GetEnvelope() const override { return m_envelope; }
    Timeline::CTimeObject* GetOwner() const override { return m_envelope ? m_envelope->GetOwnerObject() : nullptr; }
    bool IsCompatible(const Selection& other) const override { return other.GetEnvelope() == m_envelope; }
    bool HoldsSame(const IndexSelection& other) const {
        return m_envelope == other.m_envelope && m_indices == other.m_indices;
    }

private:
    Timeline::CEnvelope* m_envelope;
    std::vector<int> m_indices;
};

class KeyframeSelection : public IndexSelection {
public:
    using IndexSelection::IndexSelection;
    std::unique_ptr<Selection> Clone() const override;
    bool Accept(SelectionVisitor& visitor) const override;
};
class NodeSelection : public IndexSelection {
public:
    using IndexSelection::IndexSelection;
    std::unique_ptr<Selection> Clone() const override;
    bool Accept(SelectionVisitor& visitor) const override;
};
