#include "discdesigner/design/DesignFiles.h"

#include "discdesigner/templates/XmlCollections.h"
#include "discdesigner/templates/XmlFiles.h"
#include "discdesigner/templates/XmlPage.h"
#include "discdesigner/templates/XmlValues.h"

#include <algorithm>

CString MoveDesignFiles(const CString& design, const std::function<CString(const CString&)>& find) {
    XmlObjectLoader loader;
    const auto* const objects = loader.LoadText(design) ? loader.GetObject<XmlObjectCollection>() : nullptr;
    if (!objects) {
        return design;
    }
    for (XmlPage* const page : objects->GetObjects<XmlPage>()) {
        page->SetUserBackground(find(page->GetUserBackground()));
        page->SetUserMusic(find(page->GetUserMusic()));
    }
    for (XmlNamedStringArray* const offered : objects->GetObjects<XmlNamedStringArray>()) { // by the gallery
        std::vector<CString> paths = offered->GetArray();
        std::ranges::transform(paths, paths.begin(), find);
        offered->SetArray(paths);
    }
    return XmlObjectSaver::SaveText(*objects);
}
