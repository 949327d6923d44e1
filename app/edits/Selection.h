#pragma once

// What is selected: objects of one kind, in the order in which they were chosen. A selection points at objects of the
// film; only copies of objects, as the clipboard has them, belong to it, and are deleted with DeleteObjects().

#include "engine/foundation/TimeBase.h"
#include "platform/kernel/Persist.h"

namespace Timeline {
class CTimeObject;
class CVisitor;
enum Visit_Result : std::int32_t;
} // namespace Timeline

class Selection : public CPersist {
public:
    virtual std::unique_ptr<Selection> Clone() const = 0; // of the same objects
    virtual int GetCount() const = 0;
    bool IsEmpty() const { return GetCount() == 0; }
    virtual void RemoveAt(int index) = 0;

    // Offers each object, not what is below it, until a visit says Visit_Stop.
    virtual Timeline::Visit_Result Traverse(Timeline::CVisitor& visitor) const;

    virtual bool CanExtend() const { return true; }                     // others of its kind can join
    virtual bool IsCompatible(const Selection&) const { return true; }  // these can
    virtual bool HoldsTimeObjects() const { return false; }             // clips, tracks, groups, drawn objects
    virtual Timeline::CTimeObject* GetOwner() const { return nullptr; } // the object that they belong to
    virtual OrvanAV::CTPos GetPosition() const { return -1; }           // where that stood when they were copied

    // --- Copies ---
    virtual std::unique_ptr<Selection> CloneWithCopies() const { return nullptr; }
    virtual void ReplaceByCopies() {}
    virtual void DeleteObjects() {}
    virtual void RemoveNested() {} // objects that lie in others of the selection
};
