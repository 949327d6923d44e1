#include "discdesigner/rendering/Renderer.h"

#include "discdesigner/rendering/DrawObjects.h"

static int GetOrder(const DrawObject& object) {
    return dynamic_cast<const BackgroundDrawObject*>(&object) ? 0 : dynamic_cast<const XmlLabel*>(&object) ? 2 : 1;
}

Kernel::CPtr<OrvanGDI::CLtBitmap> RenderPage(const std::vector<Kernel::CPtr<DrawObject>>& objects,
                                             const RendererInfo& info) {
    const Kernel::CPtr<OrvanGDI::CLtBitmap> page = new OrvanGDI::CLtBitmap(info.size.cx, info.size.cy, 32);
    std::vector<Kernel::CPtr<DrawObject>> inOrder = objects;
    std::ranges::stable_sort(inOrder, {}, [](const auto& object) { return GetOrder(*object); });
    for (const Kernel::CPtr<DrawObject>& object : inOrder) {
        if (info.Stopped() || !page->GetBits()) {
            return nullptr;
        }
        if (object->IsShown(info)) {
            object->Draw(*page, info);
        }
    }
    return info.Stopped() ? nullptr : page;
}
