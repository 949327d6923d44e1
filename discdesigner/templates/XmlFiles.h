#pragma once

#include "discdesigner/templates/XmlObject.h"

// Makes objects of XML: one for each element that is named after a class of XmlObject, with all that is within it.
// Elements of other names are left out. An object that can't be made takes along all that it is within.
class XmlObjectLoader {
public:
    // False for what is no XML, also when its name does not end so. That there are objects is another question.
    bool Load(const CString& path);
    bool LoadText(const CString& text);

    const std::vector<Kernel::CPtr<XmlObject>>& GetObjects() const { return m_objects; }
    template<class T>
    T* GetObject() const { // the only one, when it is a T
        return m_objects.size() == 1 ? dynamic_cast<T*>(m_objects[0].Get()) : nullptr;
    }

private:
    std::vector<Kernel::CPtr<XmlObject>> m_objects;
};

// Writes an object with all that is within it.
class XmlObjectSaver {
public:
    static bool Save(const CString& path, const XmlObject& object, XmlObject::SaveType type); // whole or not at all
    static CString SaveText(const XmlObject& object, XmlObject::SaveType type = XmlField::InExchange);
};
