#include "discdesigner/templates/XmlLayout.h"

#include "platform/base/Archive.h"

IMPLEMENT_SERIAL(XmlLayout, XmlObject, 0 | CRuntimeClass::Versionable)
IMPLEMENT_SERIAL(XmlMultiDocSizeLayout, XmlObjectCollection, 0 | CRuntimeClass::Versionable)

XmlLayout* XmlLayout::CloneUnique() const {
    auto* const copy = new XmlLayout(*this);
    const auto own = [](auto& part) {
        if (part) {
            part = part->Clone();
        }
    };
    own(copy->m_title);
    for (auto& [action, button] : copy->m_buttons) {
        own(button);
    }
    for (Kernel::CPtr<XmlItem>& item : copy->m_items) {
        own(item);
        if (const XmlLabel* const label = item->GetLabel()) {
            item->SetLabel(label->Clone());
        }
    }
    return copy;
}

void XmlLayout::SetSize(const CSize& size) {
    m_size = size;
    UpdateDocSize();
}
void XmlLayout::SetPixelAspectRatio(double ratio) {
    m_pixelAspectRatio = ratio;
    UpdateDocSize();
}
void XmlLayout::UpdateDocSize() {
    m_docSize = {};
    for (const DocSize& format : DocSize::CreateSizes(true, true)) {
        const auto difference = [&](const DocSize& to) {
            return std::abs(to.GetPixelAspectRatio() - m_pixelAspectRatio);
        };
        if (format.GetDim() == m_size &&
            (m_docSize.GetType() == DocSize::Unknown || difference(format) < difference(m_docSize))) {
            m_docSize = format;
        }
    }
}

XmlButton* XmlLayout::GetButton(XmlButton::Action action) const {
    const auto found = m_buttons.find(action);
    return found == m_buttons.end() ? nullptr : found->second.Get();
}

XmlItem* XmlLayout::GetItemFromIndex(int index) const {
    return index >= 0 && index < GetNumItems() ? m_items[static_cast<std::size_t>(index)].Get() : nullptr;
}
void XmlLayout::AddItem(XmlItem* item) {
    if (item) {
        m_items.emplace_back(item);
    }
}
XmlLabel* XmlLayout::GetFirstLabel() const {
    const auto found = std::ranges::find_if(m_items, [](const auto& item) { return item->GetLabel() != nullptr; });
    return found == m_items.end() ? nullptr : (*found)->GetLabel();
}
void XmlLayout::Validate() {
    for (const Kernel::CPtr<XmlItem>& item : m_items) {
        item->ValidateDim(m_docSize.GetAuthorAspectRatio());
    }
}

// --- In files ------------------------------------------------------------------------------------------------------
std::vector<XmlField> XmlLayout::GetFields() {
    return Joined(XmlObject::GetFields(), {{u"Size", m_size}, {u"PixelAspectRatio", m_pixelAspectRatio}});
}

std::vector<XmlObject::Element> XmlLayout::GetElements(SaveType type) const {
    std::vector<Element> elements;
    if (m_title) {
        elements.push_back({m_title});
    }
    for (const auto& [action, button] : m_buttons) {
        elements.push_back({button});
    }
    for (const Kernel::CPtr<XmlItem>& item : m_items) { // a layout leaves open what stands in its places
        elements.push_back({item, type == XmlField::InLayouts ? u"XmlItem" : item->GetRootName()});
    }
    return elements;
}

void XmlLayout::AddElement(XmlObject& object) {
    if (auto* const title = dynamic_cast<XmlTitle*>(&object)) {
        SetTitle(title);
    } else if (auto* const button = dynamic_cast<XmlButton*>(&object)) {
        if (button->GetAction() != XmlButton::None) {
            m_buttons[button->GetAction()] = button;
        }
    } else {
        AddItem(dynamic_cast<XmlItem*>(&object));
    }
}

bool XmlLayout::FinishLoading(const XmlAttributes&) {
    UpdateDocSize();
    return true;
}

// --- For several formats -------------------------------------------------------------------------------------------
XmlLayout* XmlMultiDocSizeLayout::GetLayout(const DocSize& docSize) const {
    for (int i = 0; i < GetNumObjects(); ++i) {
        auto* const layout = dynamic_cast<XmlLayout*>(GetObjectFromIndex(i));
        if (layout && layout->GetDocSize().IsWideScreen() == docSize.IsWideScreen()) {
            return layout;
        }
    }
    return nullptr;
}
void XmlMultiDocSizeLayout::Validate() {
    for (XmlLayout* const layout : GetObjects<XmlLayout>()) {
        layout->Validate();
    }
}
