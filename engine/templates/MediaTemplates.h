#pragma once

// Exports under names. A template has the settings of one as texts, in a small tree; templates lie in folders, and
// these in a set, which is one file. A single template travels as a string, in the film that was exported with it.
//
//   media_templates > folder > media_template > attribute ...
//                                               video_stream > attribute ..., video_compression > attribute ...
//                                               audio_stream > attribute ..., audio_compression > attribute ...
//                                               mux > attribute ...   or   embedded_xml
//
// A node owns what lies below it, and a copy copies that too. One thread at a time uses a tree.

#include "platform/base/String.h"
#include "platform/common/Tree.h"

#include <memory>

namespace pugi {
class xml_node;
}

namespace OrvanAV {

class CMediaTemplateVisitor;

enum Visit_Result { Visit_Continue, Visit_SkipChildren, Visit_Stop };

class CMediaTemplateObject : public OCTree<CMediaTemplateObject> {
public:
    CMediaTemplateObject& operator=(const CMediaTemplateObject&) = delete;

    const CString& GetName() const { return m_name; }
    void SetName(const CString& name) { m_name = name; }
    bool IsNamed(const CString& name) const { return m_name.CompareNoCase(name) == 0; }
    virtual bool IsFolder() const { return false; }

    virtual Visit_Result Accept(CMediaTemplateVisitor& visitor) const = 0;
    virtual Visit_Result Accept(CMediaTemplateVisitor& visitor) = 0;

    // Appends a node, and owns it.
    template<class Node>
    Node* Add(std::unique_ptr<Node> node) {
        AddChild(node.get());
        return node.release();
    }

    bool Load(const pugi::xml_node& element); // false: it is another kind of element, or holds what it must not
    bool Save(pugi::xml_node parent) const;

protected:
    explicit CMediaTemplateObject(const CString& name = {}) : m_name(name) {}
    CMediaTemplateObject(const CMediaTemplateObject& other);

    virtual const char* GetNodeName() const = 0;
    virtual bool LoadContent(const pugi::xml_node& element); // all but the name. Here: the attributes that come first
    virtual bool SaveAttributes(pugi::xml_node) const;       // all but the name and the children

    // Each takes what fits at the cursor, and moves that behind it.
    template<class Node>
    bool LoadChild(pugi::xml_node& cursor);
    void LoadAttributeChildren(pugi::xml_node& cursor);

private:
    virtual CMediaTemplateObject* BaseClone() const = 0;

    CString m_name;
};

// What every kind of node has in the same way.
#define DECLARE_TEMPLATE_NODE(Node, element)                                                                           \
public:                                                                                                                \
    std::unique_ptr<Node> Clone() const {                                                                              \
        return std::unique_ptr<Node>(BaseClone());                                                                     \
    }                                                                                                                  \
    Visit_Result Accept(CMediaTemplateVisitor& visitor) const override;                                                \
    Visit_Result Accept(CMediaTemplateVisitor& visitor) override;                                                      \
                                                                                                                       \
protected:                                                                                                             \
    const char* GetNodeName() const override {                                                                         \
        return element;                                                                                                \
    }                                                                                                                  \
                                                                                                                       \
private:                                                                                                               \
    Node* BaseClone() const override {                                                                                 \
        return new Node(*this);                                                                                        \
    }

// A text that an option is made of.
class CMediaTemplateSetting : public CMediaTemplateObject {
public:
    bool IsReadOnly() const { return m_isReadOnly; } // dialogs do not offer it
    void SetReadOnly(bool isReadOnly) { m_isReadOnly = isReadOnly; }
    const CString& GetValue() const { return m_value; }
    void SetValue(const CString& value) { m_value = value; }

protected:
    using CMediaTemplateObject::CMediaTemplateObject;

private:
    bool m_isReadOnly = false;
    CString m_value;
};

class CMediaTemplateAttribute : public CMediaTemplateSetting {
    DECLARE_TEMPLATE_NODE(CMediaTemplateAttribute, "attribute")
public:
    explicit CMediaTemplateAttribute(const CString& name = {}) : CMediaTemplateSetting(name) {}

private:
    bool LoadContent(const pugi::xml_node& element) override;
    bool SaveAttributes(pugi::xml_node element) const override;
};

// Its value is a whole document of another kind. One that is not XML cannot be saved.
class CMediaTemplateEmbeddedXml : public CMediaTemplateSetting {
    DECLARE_TEMPLATE_NODE(CMediaTemplateEmbeddedXml, "embedded_xml")
public:
    explicit CMediaTemplateEmbeddedXml(const CString& name = {}) : CMediaTemplateSetting(name) {}

private:
    bool LoadContent(const pugi::xml_node& element) override;
    bool SaveAttributes(pugi::xml_node element) const override;
};

class CMediaTemplateVideoStream : public CMediaTemplateObject {
    DECLARE_TEMPLATE_NODE(CMediaTemplateVideoStream, "video_stream")
    bool LoadContent(const pugi::xml_node& element) override;
};

class CMediaTemplateAudioStream : public CMediaTemplateObject {
    DECLARE_TEMPLATE_NODE(CMediaTemplateAudioStream, "audio_stream")
    bool LoadContent(const pugi::xml_node& element) override;
};

class CMediaTemplateVideoCompression : public CMediaTemplateObject {
    DECLARE_TEMPLATE_NODE(CMediaTemplateVideoCompression, "video_compression")
};

class CMediaTemplateAudioCompression : public CMediaTemplateObject {
    DECLARE_TEMPLATE_NODE(CMediaTemplateAudioCompression, "audio_compression")
};

class CMediaTemplateMux : public CMediaTemplateObject {
    DECLARE_TEMPLATE_NODE(CMediaTemplateMux, "mux")
};

class CMediaTemplate : public CMediaTemplateObject {
    DECLARE_TEMPLATE_NODE(CMediaTemplate, "media_template")
public:
    enum TemplateState : std::int32_t { Unchanged, Modified }; // not stored

    explicit CMediaTemplate(const CString& name = {}) : CMediaTemplateObject(name) {}

    const CString& GetType() const { return m_type; } // of the file: "MP4"
    void SetType(const CString& type) { m_type = type; }
    const CString& GetCategory() const { return m_category; } // one or more, with ";" between: "MPEG2;DVD"
    void SetCategory(const CString& category) { m_category = category; }
    const CString& GetGenericTemplate() const { return m_generic; } // the one that it was made from
    void SetGenericTemplate(const CString& name) { m_generic = name; }
    bool GetFileExtension(CString& extension) const; // false, and nothing changed: the usual one
    void SetFileExtension(const CString& extension) { m_fileExtension = extension; }
    bool IsCustomTemplate() const { return m_isCustom; } // made by the user
    void SetCustomTemplate(bool isCustom) { m_isCustom = isCustom; }
    TemplateState GetState() const { return m_state; }
    void SetState(TemplateState state) { m_state = state; }

    bool SaveAsXmlString(CString& xml) const;
    bool LoadFromXmlString(const CString& xml); // into an empty one. False, and nothing changed, when it holds none

private:
    bool LoadContent(const pugi::xml_node& element) override;
    bool SaveAttributes(pugi::xml_node element) const override;

    CString m_type;
    CString m_category;
    bool m_isCustom = true;
    TemplateState m_state = Unchanged;
    CString m_generic;
    CString m_fileExtension;
};

class CMediaTemplateFolder : public CMediaTemplateObject {
    DECLARE_TEMPLATE_NODE(CMediaTemplateFolder, "folder")
public:
    explicit CMediaTemplateFolder(const CString& name = {}) : CMediaTemplateObject(name) {}
    bool IsFolder() const override { return true; }

protected:
    bool LoadContent(const pugi::xml_node& element) override;
};

// Templates are found in it by name: the first one at any depth, whatever the case of the letters.
class CMediaTemplates : public CMediaTemplateFolder {
    DECLARE_TEMPLATE_NODE(CMediaTemplates, "media_templates")
public:
    CMediaTemplates() = default;
    CMediaTemplates(const CMediaTemplates& other); // without the name of the default template

    static std::unique_ptr<CMediaTemplates> Load(const CString& path); // null: missing, damaged, or no such file
    bool Save(const CString& path) const;                              // false: the old file is as it was

    // Of the file that holds the set.
    const CString& GetFileExtension() const { return m_fileExtension; }
    void SetFileExtension(const CString& extension) { m_fileExtension = extension; }
    const CString& GetFileDescription() const { return m_fileDescription; }
    void SetFileDescription(const CString& description) { m_fileDescription = description; }

    const CString& GetDefaultTemplateName() const { return m_defaultName; } // not stored
    void SetDefaultTemplateName(const CString& name) { m_defaultName = name; }
    CMediaTemplate* GetDefaultTemplate(); // may be null
    bool IsDefaultTemplate(const CMediaTemplate& other) const { return other.IsNamed(m_defaultName); }

    // Both answer the template in its place. Without a parent it goes into the set itself; one that replaces another
    // of its name takes that one's place, whatever the parent.
    CMediaTemplate* AddNewTemplate(std::unique_ptr<CMediaTemplate> added, CMediaTemplateObject* parent = nullptr);
    CMediaTemplate* ReplaceTemplate(std::unique_ptr<CMediaTemplate> added, CMediaTemplateObject* parent = nullptr);
    bool DeleteTemplate(const CMediaTemplate& named); // by name; may delete the argument itself
    // On demand with the read-only flags that the set's template of that name has.
    std::unique_ptr<CMediaTemplate> CloneTemplate(const CMediaTemplate& original, bool copyReadOnlyFlags) const;

private:
    bool LoadContent(const pugi::xml_node& element) override;
    bool SaveAttributes(pugi::xml_node element) const override;

    CString m_fileExtension;
    CString m_fileDescription;
    CString m_defaultName;
};

} // namespace OrvanAV
