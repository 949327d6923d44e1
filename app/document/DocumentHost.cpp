#include "app/document/DocumentHost.h"

#include "app/document/MediaBin.h"

DocumentHost* DocumentHost::s_installed = nullptr;

DocumentHost::~DocumentHost() {
    if (s_installed == this) {
        s_installed = nullptr;
    }
}

DocumentHost& DocumentHost::Get() {
    static DocumentHost neutral;
    return s_installed ? *s_installed : neutral;
}

std::unique_ptr<CMediaBasket> DocumentHost::CreateBasket() {
    return nullptr;
}
