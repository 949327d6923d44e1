#pragma once

// What menus are designed from: templates, layouts, pages, and all that they name. Each object stands in XML as an
// element with the name of its class, and the objects within it as elements within.

#include "discdesigner/templates/XmlAttributes.h"
#include "platform/base/Object.h"
#include "platform/kernel/RefCount.h"

// What is drawn on a page is an object of a design as well, and has one count.
class XmlRefCount : public Kernel::CRefCount {};

// To add a class, list its values in GetFields: XML and archives follow from that.
class XmlObject : public CObject, public virtual XmlRefCount {
    DECLARE_SERIAL(XmlObject)
public:
    using SaveType = XmlField::Place; // what it is saved for

    virtual XmlObject* Clone() const { return new XmlObject(*this); } // the objects within are shared

    virtual const CString& GetName() const { return m_name; }
    void SetName(const CString& name) { m_name = name; }
    CString GetRootName() const; // of its element

    // From the attributes of its element and the objects within. False when they do not fit.
    bool Load(const XmlAttributes& attributes, const std::vector<Kernel::CPtr<XmlObject>>& within);
    XmlAttributes Save(SaveType type) const;

    struct Element {
        const XmlObject* object;
        CString name = object->GetRootName();
    };
    virtual std::vector<Element> GetElements(SaveType) const { return {}; } // within

    void Serialize(CArchive& archive) override;

protected:
    virtual std::vector<XmlField> GetFields() { return {{u"Name", m_name}}; }
    virtual void AddElement(XmlObject&) {}                            // within; others than it knows are ignored
    virtual bool FinishLoading(const XmlAttributes&) { return true; } // false: they do not fit

private:
    CString m_name = u"Object";
};

// The fields of a base, then those of a class.
std::vector<XmlField> Joined(std::vector<XmlField> fields, std::initializer_list<XmlField> more);

// Written by CArchive::WriteObject; never null.
Kernel::CPtr<XmlObject> ReadXmlObject(CArchive& archive);
