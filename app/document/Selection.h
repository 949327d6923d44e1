#pragma once

// What is selected: objects of one kind, in the order in which they were chosen. A selection points at objects of the
// film; only copies of objects, as the clipboard has them, belong to it, and are deleted with DeleteObjects().
//
// The kinds are in Selections.h. To treat each as what it is, derive from SelectionVisitor.

#include "engine/foundation/TimeBase.h"
#include "platform/kernel/Persist.h"

class SelectionVisitor;

namespace Timeline {
class CEnvelope;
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

    virtual bool Accept(SelectionVisitor& visitor) const; // calls the visit of its kind
    // Offers each object, not what is below it, until a visit says Visit_Stop.
    virtual Timeline::Visit_Result Traverse(Timeline::CVisitor& visitor) const;
    virtual void RemoveWhere(Timeline::CVisitor&) {} // the objects whose visit says Visit_Stop

    virtual bool CanExtend() const { return true; }                      // others of its kind can join
    virtual bool IsCompatible(const Selection&) const { return true; }   // these can
    virtual bool HoldsTimeObjects() const { return false; }              // clips, tracks, groups, drawn objects
    virtual Timeline::CTimeObject* GetOwner() const { return nullptr; }  // the object that they belong to
    virtual Timeline::CEnvelope* GetEnvelope() const { return nullptr; } // the one whose keys are selected
    virtual OrvanAV::CTPos GetPosition() const { return -1; }            // where the owner stood when they were copied

    virtual void RemoveNested() {}  // objects that lie in others of the selection
    virtual void DeleteObjects() {} // of a selection of copies; with the markers that hang on them

    void CopyToClipboard(UINT format) const;
};

// What was copied; it owns its objects. Null when the clipboard has nothing of the format.
std::unique_ptr<Selection> ReadClipboardSelection(UINT format);
