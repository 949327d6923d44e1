#pragma once

// A parameter set: the value of every setting of an effect, a transition, a title and so on at one instant. Keys of
// envelopes hold them, the renderer applies them.
//
// A set that is shared is never changed: change a Clone() and store that. Sets come from Clone, TweenParams and
// TweenAbsolute with nobody holding them: put them into a Kernel::CPtr at once.

#include "engine/foundation/TimeBase.h"
#include "platform/geometry/Transforms.h"
#include "platform/kernel/Persist.h"
#include "platform/kernel/RefCount.h"

namespace OrvanAV {

class CDIBFormat;

// What renders with the values of a parameter set.
class CParamsTarget : public Kernel::CRefCount {
public:
    int m_threadCount = 1;
};

class CParams : public CPersist, public Kernel::CRefCount {
public:
    void Serialize(CArchive& archive) override; // first in every record below

    virtual CParams* Clone() const = 0;
    // A set between this one (progress 0) and another of its class (1); null: these can't be blended.
    virtual CParams* TweenParams(double /*progress*/, const CParams* /*other*/) const { return nullptr; }
    // The set for a position on the timeline, for classes that follow the time by themselves; otherwise null.
    virtual CParams* TweenAbsolute(const CTPos&) const { return nullptr; }

    virtual CParamsTarget* CreateTarget() const = 0;                   // null when the renderer reads the set itself
    virtual bool SetIntoTarget(CParamsTarget*) const { return false; } // false for a target of another class
    virtual bool HasProperties() const { return true; }                // whether a dialog can edit it
    virtual bool IsResultCached() const { return false; }              // whether its picture is worth keeping

    // Sets of different classes are never equal. Classes compare their own values after those of their base.
    virtual bool IsEqual(const CParams& other) const;
    friend bool operator==(const CParams& a, const CParams& b) { return a.IsEqual(b); }
};

// A number between two others. Nothing infinite can come out.
double TweenNumber(double a, double b, double progress);

class CAudioParams : public CParams {
public:
    void Serialize(CArchive& archive) override;
};

class CVideoParams : public CParams {
public:
    CVideoParams() = default;
    CVideoParams(const CVideoParams& other); // without the other's adopted transform
    CVideoParams& operator=(const CVideoParams&) = default;

    void Serialize(CArchive& archive) override;

    // Of the transition or animation that uses the set; -1 for none.
    double GetProgress() const { return m_progress; }
    void SetProgress(double progress) { m_progress = progress; }
    virtual bool IsUsingProgress() const { return false; }

    void SetDIBFormat(const CDIBFormat& format); // of the film; also gives back the taken-over transform
    CSize GetProjectSize() const { return {m_projectWidth, m_projectHeight}; }
    virtual CRect GetScaledProjectRect() const; // the film's frame as the set has to fill it

    // The renderer offers a transform that follows the set. What the set accepts it applies itself, which can look
    // better than a transformed picture: a title drawn larger is sharp. Called on a clone, never on a shared set.
    bool DoTransform(const O2DLtPlanar& offered, O2DLtPlanar& accepted);
    const O2DLtPlanar& GetTakenTransform() const { return m_taken; }
    // Draws the set larger, by both factors, or by one for both when only that can be done.
    bool DoScale(double& x, double& y);

protected:
    virtual bool Transform(const O2DLtPlanar& offered, O2DLtPlanar& accepted);
    virtual void OnAccepted(const O2DLtPlanar& accepted);
    // Whether the set can be drawn larger by itself.
    virtual bool Scale(double /*factor*/) { return true; }
    virtual bool Scale(double /*x*/, double /*y*/) { return true; }

private:
    double m_progress = -1;
    std::int32_t m_projectWidth = 768; // in square pixels
    std::int32_t m_projectHeight = 576;
    O2DLtPlanar m_taken;
};

} // namespace OrvanAV
