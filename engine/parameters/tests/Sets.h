#pragma once

// For tables of parameter sets.

#include "engine/parameters/tests/Stored.h"

#include <gtest/gtest.h>

namespace OrvanAV {

// The file holds these sets as they were stored when their classes were new. They are still read, and still written.
inline void ExpectStored(const char* path, const std::vector<Kernel::CPtr<CParams>>& sets) {
    CFile file(CString::FromUtf8(path), CFile::modeRead);
    CArchive archive(&file, CArchive::load);
    const Persist::CPtrMapsSession session(archive);
    for (const auto& set : sets) {
        Kernel::CPtr<CParams> stored;
        archive >> stored;
        EXPECT_TRUE(*stored == *set && *StoreAndLoad(*set) == *set) << typeid(*set).name();
    }
}

} // namespace OrvanAV
