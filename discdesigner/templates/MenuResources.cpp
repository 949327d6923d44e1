#include "discdesigner/templates/MenuResources.h"

#include "discdesigner/templates/XmlLayout.h"
#include "discdesigner/templates/XmlValues.h"
#include "platform/uikit/Fonts.h"

namespace {

MenuResources* current = nullptr;

std::unique_ptr<XmlObjectDir> Read(const MenuPlaces::Objects& objects, const XmlResource& paths) {
    std::unique_ptr<XmlObjectDir> dir = XmlObjectDir::ReadArchive(objects.archive, paths);
    return dir ? std::move(dir) : std::make_unique<XmlObjectDir>(objects.folder, paths);
}

} // namespace

MenuResources::MenuResources(const MenuPlaces& places) : m_places(places) {
    for (std::size_t i = 0; i < m_dirs.size(); ++i) {
        m_dirs[i] = Read(places.categories[i], places.xml);
    }
    for (const MenuPlaces::Category category : {MenuPlaces::Layouts, MenuPlaces::AdditionalLayouts}) {
        for (XmlObject* const object : GetDir(category).GetObjects(true)) {
            if (auto* const layout = dynamic_cast<XmlMultiDocSizeLayout*>(object)) {
                layout->Validate();
            }
        }
    }
    std::vector<Kernel::CPtr<XmlObject>> fonts;
    for (const CString& face : OCInstalledFonts::GetFaceNames()) {
        const Kernel::CPtr<XmlFont> font = new XmlFont;
        font->SetName(face);
        font->SetFontFace(face);
        fonts.emplace_back(font);
    }
    m_fonts.SetObjects(std::move(fonts));
    current = this;
}

MenuResources::~MenuResources() {
    current = nullptr;
}

MenuResources* MenuResources::Get() {
    return current;
}

bool MenuResources::IsComplete() const {
    const auto isMissing = [this](int category) {
        const XmlObjectDir& dir = GetDir(static_cast<MenuPlaces::Category>(category));
        switch (category) {
        case MenuPlaces::Music:
        case MenuPlaces::AdditionalLayouts:
            return false;
        case MenuPlaces::Colours:
        case MenuPlaces::Fills:
        case MenuPlaces::Opacities:
            return dir.GetNumObjects() == 0;
        default:
            return dir.GetNumChildren() == 0;
        }
    };
    for (int category = 0; category < MenuPlaces::CategoryCount; ++category) {
        if (isMissing(category)) {
            return false;
        }
    }
    return m_fonts.GetNumObjects() > 0;
}

const XmlMultiDocSizeLayout* MenuResources::GetMultiDocSizeLayout(const CString& name, bool withAdditional) const {
    const auto find = [&](MenuPlaces::Category category) {
        return GetDir(category).GetObjectFromName<XmlMultiDocSizeLayout>(name);
    };
    const XmlMultiDocSizeLayout* const layout = find(MenuPlaces::Layouts);
    return layout || !withAdditional ? layout : find(MenuPlaces::AdditionalLayouts);
}

CString MenuResources::ValidateFontFace(const CString& face) const {
    const XmlObject* const font = m_fonts.GetObjectFromName(face);
    const XmlObject* const first = m_fonts.GetObjectFromName(u"Liberation Sans");
    return font ? font->GetName() : first ? first->GetName() : CString(u"Arial");
}
