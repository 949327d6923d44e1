#pragma once

// A setting of an object that changes over time: its opacity, its place in the frame, the settings of an effect. Each
// wraps an envelope of the engine and adds a name, an owner, and keys that stay in their place when the owner is
// trimmed. Times are those of the owner.

#include "app/document/TimeObject.h"
#include "engine/foundation/StreamInfo.h"
#include "engine/parameters/NumberEnvelope.h"
#include "engine/parameters/ParamsEnvelope.h"

#include <functional>
#include <map>
#include <string>
#include <vector>

class CDC;
class CDialog;
class EnvMapper;
class EnvelopeGeometry;

namespace Timeline {

class CEnvelope : public CObject, public CNamable, public CMutable, public COwnable {
    DECLARE_SERIAL(CEnvelope)
    DECLARE_VISITED()
public:
    static constexpr int NoKind = -1;
    static constexpr int NoKey = -1;

    void Serialize(CArchive& archive) override;
    virtual std::unique_ptr<CEnvelope> Clone() const = 0;
    virtual std::unique_ptr<CEnvelope> CloneKeys() const = 0; // only the keys, without owner or name
    const CString& GetKindName() const { return m_kindName; } // "OpacityEnv"; says which dialog edits it
    virtual int GetKind() const { return NoKind; }            // its slot in a group of envelopes
    virtual bool IsContinuous() const { return true; }        // false: it only switches
    virtual bool HasProperties() const { return true; }
    virtual bool IsDefault() const = 0;

    // --- Keys, by number in the order in which they were added ---
    virtual int GetKeyCount() const = 0;
    virtual const OrvanAV::KeyPlace& GetKeyPlace(int index) const = 0;
    virtual void RemoveKey(int index) = 0;
    virtual int AddKeyAt(OrvanAV::CTPos time) = 0; // changes no value; answers the key's number
    void ChangeKey(int index, const std::function<void(OrvanAV::KeyPlace&)>& change);
    virtual void SortKeys() = 0;                 // by time
    virtual void Reset(OrvanAV::CTPos time) = 0; // a single key with the default value
    virtual void TransformTimes(const OrvanAV::CTimeXForm& change) = 0;
    virtual bool AssignKeys(const CEnvelope& source) = 0; // shares parameter sets; false for another kind of values
    // Takes over the keys, or lets them join. False when the source is of another kind. Touched keys are listed.
    virtual bool MergeKeys(const CEnvelope& source, bool merge, bool checkOnly,
                           std::vector<int>* touched = nullptr) = 0;

    OrvanAV::CTPos GetKeyTime(int index) const { return GetKeyPlace(index).time; }
    OrvanAV::KeyInterpolation GetKeyInterpolation(int index) const { return GetKeyPlace(index).interpolation; }
    OrvanAV::KeyMode GetKeyMode(int index) const { return GetKeyPlace(index).mode; }
    int GetCommonKeyMode() const;             // -1 when they differ or there are none
    int FindKeyAt(OrvanAV::CTPos time) const; // within 10 ms, or NoKey
    int FindNearestKey(OrvanAV::CTPos time) const;
    OrvanAV::CTRange GetKeyRange() const;
    OrvanAV::CTRange GetTimelineKeyRange() const;
    OrvanAV::CTimeXForm GetTimelineXForm() const;

    // --- Keys and the range of the owner ---
    void SetKeyModes(OrvanAV::KeyMode mode, const OrvanAV::CTRange& range);
    void UpdateKeyOffsets(const OrvanAV::CTRange& range);
    void UpdateKeyOffsetsFromOwner() { UpdateKeyOffsets(GetAttributeRange()); }
    void UpdateKeyOffset(int index, const OrvanAV::CTRange& range);
    bool ApplyKeyModes(const OrvanAV::CTRange& range); // after the range has changed; true when keys were placed
    bool FitToOwner() { return ApplyKeyModes(GetAttributeRange()); }
    void ShiftKeys(OrvanAV::CTPos from, OrvanAV::CTDur by); // those that are not tied to the range
    // Before it moves to another object: its keys stay at their place on the timeline, or at that in their clip.
    void RetimeForTarget(const CTimeObject& target, bool fromClip, const OrvanAV::CTimeXForm* targetMap = nullptr);
    void ClearOwner() { SetOwner(nullptr); }

    // --- In a row of the timeline window ---
    virtual int HitTestKey(int x, int y, const EnvelopeGeometry& strip) const = 0; // or NoKey
    virtual bool HitTestCurve(int x, int y, const EnvelopeGeometry& strip) const = 0;
    virtual void DrawCurve(CDC&, const EnvelopeGeometry&) const {} // with the pen that is selected
    virtual void DrawKey(int index, bool selected, CDC& dc, const EnvelopeGeometry& strip) const = 0;
    void DrawKeys(CDC& dc, const EnvelopeGeometry& strip) const;

protected:
    explicit CEnvelope(CBaseObject* owner = nullptr, const CString& kindName = {});
    CEnvelope(const CEnvelope&) = default;
    CEnvelope& operator=(const CEnvelope&) = default;
    virtual void ChangeKeys(const std::function<void(OrvanAV::KeyPlace&)>& change) = 0;
    void SetKindName(const CString& name) { m_kindName = name; }
    static void DrawKeyMark(CDC& dc, const CPoint& point, bool selected);

private:
    CString m_kindName;
};

// What both families do alike with the engine's envelope that they hold.
template<class Function>
class EnvelopeOf : public CEnvelope {
public:
    const Function& GetFunction() const { return m_function; }
    Function& GetFunction() { return m_function; }

    int GetKeyCount() const override { return m_function.GetKeyCount(); }
    const OrvanAV::KeyPlace& GetKeyPlace(int index) const override { return m_function.GetKey(index); }
    void RemoveKey(int index) override { m_function.RemoveKey(index); }
    int AddKeyAt(OrvanAV::CTPos time) override {
        typename Function::Key key;
        key.time = time;
        key.value = m_function.Evaluate(time);
        m_function.AddKey(key);
        return GetKeyCount() - 1;
    }
    void SortKeys() override { m_function.SortKeys(); }
    void TransformTimes(const OrvanAV::CTimeXForm& change) override { m_function.TransformTimes(change); }
    bool AssignKeys(const CEnvelope& source) override {
        const auto* const same = dynamic_cast<const EnvelopeOf*>(&source);
        if (same) {
            m_function.Assign(same->m_function);
        }
        return same != nullptr;
    }

protected:
    using CEnvelope::CEnvelope;
    void ChangeKeys(const std::function<void(OrvanAV::KeyPlace&)>& change) override { m_function.ChangeKeys(change); }
    void MergeFrom(const EnvelopeOf& source, std::vector<int>* touched) {
        for (const auto& key : source.m_function.GetKeys()) {
            int index = FindKeyAt(key.time);
            if (index == NoKey) {
                m_function.AddKey(key);
                index = GetKeyCount() - 1;
            } else {
                m_function.SetKey(index, key);
            }
            if (touched) {
                touched->push_back(index);
            }
        }
    }

    Function m_function;
};

// --- Numbers: opacity, volume, pan -----------------------------------------------------------------------------------
class CDoubleEnvelope : public EnvelopeOf<OrvanAV::CNodeEnvelope<double>> {
    DECLARE_VISITED()
public:
    void Serialize(CArchive& archive) override;

    double GetDefaultValue() const { return m_function.GetDefaultValue(); }
    double Evaluate(OrvanAV::CTPos time) const { return m_function.Evaluate(time); }
    virtual const EnvMapper& GetMapper() const; // how its values are shown

    bool IsDefault() const override;
    int HitTestKey(int x, int y, const EnvelopeGeometry& strip) const override;
    bool HitTestCurve(int x, int y, const EnvelopeGeometry& strip) const override;
    void DrawCurve(CDC& dc, const EnvelopeGeometry& strip) const override;
    void DrawKey(int index, bool selected, CDC& dc, const EnvelopeGeometry& strip) const override;

protected:
    // The text is the name; 0 for none.
    explicit CDoubleEnvelope(CBaseObject* owner = nullptr, double defaultValue = 0, UINT nameText = 0,
                             const CString& kindName = {});

private:
    CPoint GetKeyPoint(int index, const EnvelopeGeometry& strip) const;
    static void DrawSegment(CDC& dc, OrvanAV::KeyInterpolation kind, const CPoint& from, const CPoint& to);
};

class CNodeEnvelope : public CDoubleEnvelope {
    DECLARE_DYNAMIC(CNodeEnvelope)
    DECLARE_VISITED()
public:
    explicit CNodeEnvelope(CBaseObject* owner = nullptr, double defaultValue = 0, UINT nameText = 0,
                           const CString& kindName = {},
                           OrvanAV::KeyInterpolation interpolation = OrvanAV::KeyInterpolation_Linear);

    std::unique_ptr<CEnvelope> Clone() const override;
    std::unique_ptr<CEnvelope> CloneKeys() const override;
    void Reset(OrvanAV::CTPos time) override;
    bool MergeKeys(const CEnvelope& source, bool merge, bool checkOnly, std::vector<int>* touched = nullptr) override;
    void RemoveAllKeys() { m_function.RemoveAllKeys(); }

private:
    OrvanAV::KeyInterpolation m_newKeys; // how they lead to the next one
};

// --- Parameter sets: crop, motion, effects, titles -------------------------------------------------------------------
class CKeyframeEnvelope : public EnvelopeOf<OrvanAV::CParamsEnvelope<OrvanAV::CParams, OrvanAV::CParamsTarget>> {
    DECLARE_SERIAL(CKeyframeEnvelope)
    DECLARE_VISITED()
public:
    CKeyframeEnvelope(); // without values, for archives and owners that assign some
    CKeyframeEnvelope(CBaseObject* owner, const OrvanAV::CParams* defaultParams, const CString& kindName);
    CKeyframeEnvelope(const CKeyframeEnvelope& other) = default;  // its sets are copies
    CKeyframeEnvelope& operator=(const CKeyframeEnvelope& other); // shares the sets
    void Serialize(CArchive& archive) override;

    std::unique_ptr<CEnvelope> Clone() const override { return std::make_unique<CKeyframeEnvelope>(*this); }
    std::unique_ptr<CEnvelope> CloneKeys() const override;
    bool AssignKeys(const CEnvelope& source) override;
    void Reset(OrvanAV::CTPos time) override;
    bool MergeKeys(const CEnvelope& source, bool merge, bool checkOnly, std::vector<int>* touched = nullptr) override;
    bool IsDefault() const override;
    bool HasProperties() const override;

    const OrvanAV::CParams* GetDefaultParams() const { return m_function.GetDefaultParams(); } // may be null
    const OrvanAV::CParams* GetKeyParams(int index) const { return m_function.GetKey(index).value; }
    void SetKeyParams(int index, const OrvanAV::CParams& params); // keeps a copy
    // The frame for which its values were made, and how much larger they have become since.
    const OrvanAV::CDIBFormat& GetReferenceFormat() const { return m_referenceFormat; }
    double GetSpatialScale() const { return m_spatialScale; }
    void SetSpatialScale(double scale) { m_spatialScale = scale; }
    void MultiplyScale(double factor) { m_spatialScale *= factor; }

    int HitTestKey(int x, int y, const EnvelopeGeometry& strip) const override;
    bool HitTestCurve(int x, int y, const EnvelopeGeometry& strip) const override;
    void DrawKey(int index, bool selected, CDC& dc, const EnvelopeGeometry& strip) const override;

private:
    CPoint GetKeyPoint(int index, const EnvelopeGeometry& strip) const;

    OrvanAV::CDIBFormat m_referenceFormat;
    double m_spatialScale = 1;
};

// With the default settings of a class of the engine ("class OrvanAV::Compositors::CXFadeParams"); null when there is
// no such class.
std::unique_ptr<CKeyframeEnvelope> CreateParamsEnvelope(const char* paramsClass, const CString& kindName);

// Fills an envelope of the engine with the sets that are of its class; keys with others are left out.
template<class P, class Op>
void FillEngineEnvelope(const CKeyframeEnvelope& source, OrvanAV::CParamsEnvelope<P, Op>& target) {
    if (const auto* const params = dynamic_cast<const P*>(source.GetDefaultParams())) {
        target.SetDefaultParams(params);
    }
    for (const auto& key : source.GetFunction().GetKeys()) {
        if (auto* const params = dynamic_cast<P*>(key.value.Get())) {
            OrvanAV::C1DKeyVal<Kernel::CPtr<P>> typed;
            static_cast<OrvanAV::KeyPlace&>(typed) = key;
            typed.value = params;
            target.AddKey(typed);
        }
    }
}

// --- The dialogs that edit envelopes ---------------------------------------------------------------------------------
// By the kind name of an envelope: the class of its dialog, and a picture. Galleries add their effects.
class EnvelopeDialogMap {
public:
    void Register(const CString& kindName, const char* dialogClass, UINT picture = 0); // the first one of a name stays
    const char* GetDialogClassName(const CString& kindName) const;                     // "" for none
    UINT GetPicture(const CString& kindName) const;                                    // 0 for none

private:
    struct Entry {
        std::string dialogClass;
        UINT picture;
    };
    std::map<CString, Entry> m_entries;
};
EnvelopeDialogMap& GetEnvelopeDialogMap();
std::unique_ptr<CDialog> CreateEnvelopeDialog(const CEnvelope& envelope); // null when there is none

} // namespace Timeline
