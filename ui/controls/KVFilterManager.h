#pragma once

#include "platform/drawing/FilterManager.h"

// Reads and writes the program's pictures; the drawing library uses it too from the first call on.
class KVFilterManager : public OrvanGDI::FilterManager {};

inline KVFilterManager& GetKVFilterManager() {
    static KVFilterManager manager;
    OrvanGDI::FilterManager::m_pInstance = &manager;
    return manager;
}
