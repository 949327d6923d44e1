#pragma once

#include "discdesigner/templates/DocSize.h"
#include "discdesigner/templates/XmlCollections.h"
#include "discdesigner/templates/XmlItems.h"

#include <map>

// Where the parts of a page lie: its title, a place for each chapter, and the buttons to other pages. It is made for
// one format of disc, and counts in the pixels of that. Copies share the parts.
class XmlLayout : public XmlObject {
    DECLARE_SERIAL(XmlLayout)
public:
    XmlLayout() = default;
    XmlLayout* Clone() const override { return new XmlLayout(*this); }
    XmlLayout* CloneUnique() const; // copies the parts, too; they keep their IDs

    const CSize& GetSize() const { return m_size; } // of the page in stored pixels
    void SetSize(const CSize& size);
    double GetPixelAspectRatio() const { return m_pixelAspectRatio; }
    void SetPixelAspectRatio(double ratio);
    const DocSize& GetDocSize() const { return m_docSize; } // the format with this size; Unknown when there is none

    // Null without.
    XmlTitle* GetTitle() const { return m_title; }
    void SetTitle(XmlTitle* title) { m_title = title; }
    XmlButton* GetButton(XmlButton::Action action) const;

    int GetNumItems() const { return static_cast<int>(m_items.size()); } // places for chapters
    XmlItem* GetItemFromIndex(int index) const;                          // null beyond the last
    void AddItem(XmlItem* item);                                         // null is ignored
    XmlLabel* GetFirstLabel() const;                                     // of all items; null when none has one
    void Validate();                                                     // gives every item the shape of the page

    std::vector<Element> GetElements(SaveType type) const override;

protected:
    std::vector<XmlField> GetFields() override;
    void AddElement(XmlObject& object) override;
    bool FinishLoading(const XmlAttributes& attributes) override;

private:
    void UpdateDocSize();

    Kernel::CPtr<XmlTitle> m_title;
    std::vector<Kernel::CPtr<XmlItem>> m_items;
    std::map<XmlButton::Action, Kernel::CPtr<XmlButton>> m_buttons;
    CSize m_size{720, 576};
    double m_pixelAspectRatio = 1.0926;
    DocSize m_docSize;
};

// The same layout for several formats.
class XmlMultiDocSizeLayout : public XmlObjectCollection {
    DECLARE_SERIAL(XmlMultiDocSizeLayout)
public:
    XmlMultiDocSizeLayout* Clone() const override { return new XmlMultiDocSizeLayout(*this); }

    XmlLayout* GetLayout(const DocSize& docSize) const; // the first for pages as wide as these; null without
    void Validate();
};
