#pragma once

class IClassProperty; // a set of named values

// An object that can be stored as named values too, beside its archive record. Most have none, and answer false.
class IPropHandler {
public:
    virtual ~IPropHandler() = default;
    virtual bool WriteProperties(IClassProperty&) const { return false; }
    virtual bool ReadProperties(const IClassProperty&) { return false; }
};
