#pragma once

#include "discdesigner/templates/XmlObject.h"

#include <memory>

// Objects in order. Copies share them.
class XmlObjectCollection : public XmlObject {
    DECLARE_SERIAL(XmlObjectCollection)
public:
    XmlObjectCollection* Clone() const override { return new XmlObjectCollection(*this); }

    void AddObject(XmlObject* object); // null is ignored
    int GetNumObjects() const { return static_cast<int>(m_objects.size()); }
    XmlObject* GetObjectFromIndex(int index) const; // null beyond the last
    // Whatever the case of its letters; the collections within are searched too.
    XmlObject* GetObjectFromName(const CString& name) const;
    template<class T>
    std::vector<T*> GetObjects() const { // of a class, also from the collections within
        std::vector<T*> found;
        for (const Kernel::CPtr<XmlObject>& object : m_objects) {
            if (T* const wanted = dynamic_cast<T*>(object.Get())) {
                found.push_back(wanted);
            } else if (const auto* const collection = dynamic_cast<const XmlObjectCollection*>(object.Get())) {
                const std::vector<T*> within = collection->GetObjects<T>();
                found.insert(found.end(), within.begin(), within.end());
            }
        }
        return found;
    }

    std::vector<Element> GetElements(SaveType type) const override;

protected:
    void AddElement(XmlObject& object) override { AddObject(&object); }

private:
    std::vector<Kernel::CPtr<XmlObject>> m_objects;
};

class XmlEffectTheme : public XmlObjectCollection { // effects that are used together
    DECLARE_SERIAL(XmlEffectTheme)
public:
    XmlEffectTheme* Clone() const override { return new XmlEffectTheme(*this); }
};

class XmlButtonTheme : public XmlObjectCollection { // objects with the names of buttons
    DECLARE_SERIAL(XmlButtonTheme)
public:
    XmlButtonTheme* Clone() const override { return new XmlButtonTheme(*this); }
};

// A folder of files that designs name by a symbol, so that they outlive a change of the folder.
class XmlResource {
public:
    XmlResource() = default;
    XmlResource(const CString& folder, const CString& symbol) { SetResourceLoc(folder, symbol); }

    void SetResourceLoc(const CString& folder, const CString& symbol); // without "/" at the end
    const CString& GetFolder() const { return m_folder; }
    const CString& GetSymbol() const { return m_symbol; }
    // A path that does not lie there stays as it is.
    CString SymbolPath(const CString& path) const;
    CString LiteralPath(const CString& path) const;

private:
    CString m_folder, m_symbol;
};

// The objects of all XML files in a folder, and the same for the folders within, both by their names. It is filled
// before pages are drawn; then any thread may read it.
class XmlObjectDir : public CObject {
    DECLARE_SERIAL(XmlObjectDir)
public:
    XmlObjectDir() = default;
    XmlObjectDir(const CString& folder, const XmlResource& paths);

    // An archive of a whole tree. Null when there is none that can be read.
    static std::unique_ptr<XmlObjectDir> ReadArchive(const CString& path, const XmlResource& paths);
    bool WriteArchive(const CString& path) const; // whole or not at all

    int GetNumObjects() const { return static_cast<int>(m_objects.size()); }
    XmlObject* GetObjectFromIndex(int index) const; // null beyond the last
    int GetNumChildren() const { return static_cast<int>(m_children.size()); }
    const XmlObjectDir* GetChildFromIndex(int index) const;
    std::vector<XmlObject*> GetObjects(bool withChildren) const;
    void SetObjects(std::vector<Kernel::CPtr<XmlObject>> objects); // in place of all that it has

    // The first one, whatever the case of its letters: here, in collections, then in the folders within.
    XmlObject* GetObjectFromName(const CString& name) const;
    template<class T>
    T* GetObjectFromName(const CString& name) const { // null also when it is no T
        return dynamic_cast<T*>(GetObjectFromName(name));
    }

    CString GetLiteralDir() const { return m_paths.LiteralPath(m_symbolDir); }
    const XmlObjectDir* GetLiteralDirContents(const CString& folder) const; // this folder or one within; null: neither

    void Serialize(CArchive& archive) override;

private:
    void SetPaths(const XmlResource& paths);

    XmlResource m_paths;
    CString m_symbolDir;
    std::vector<Kernel::CPtr<XmlObject>> m_objects;
    std::vector<std::unique_ptr<XmlObjectDir>> m_children;
};
