#pragma once

#include "engine/parameters/Params.h"
#include "platform/base/File.h"
#include "platform/kernel/PtrMap.h"

#include <functional>

namespace OrvanAV {

template<class Params>
Kernel::CPtr<Params> Make(const std::function<void(Params&)>& set) {
    const Kernel::CPtr<Params> params = new Params;
    set(*params);
    return params;
}

// What one function writes, read by another.
inline void WriteAndRead(const std::function<void(CArchive&)>& write, const std::function<void(CArchive&)>& read) {
    CSharedFile file;
    for (const UINT mode : {CArchive::store, CArchive::load}) {
        CArchive archive(&file, mode);
        {
            const Persist::CPtrMapsSession session(archive);
            (mode == CArchive::store ? write : read)(archive);
        }
        archive.Close();
        file.SeekToBegin();
    }
}

// As a film would give it back.
template<class P>
Kernel::CPtr<P> StoreAndLoad(const P& params) {
    Kernel::CPtr<P> loaded;
    WriteAndRead([&](CArchive& archive) { archive << &params; }, [&](CArchive& archive) { archive >> loaded; });
    return loaded;
}

} // namespace OrvanAV
