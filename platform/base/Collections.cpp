#include "platform/base/Collections.h"

#include "platform/base/Archive.h"

#include <algorithm>

void CStringArray::Serialize(CArchive& archive) {
    constexpr WORD BigCount = 0xFFFF; // 32 bits follow
    if (archive.IsStoring()) {
        const auto count = static_cast<DWORD>(GetSize());
        archive << static_cast<WORD>(std::min<DWORD>(count, BigCount));
        if (count >= BigCount) {
            archive << count;
        }
        for (const CString& text : *this) {
            archive << text;
        }
        return;
    }
    WORD small = 0;
    archive >> small;
    DWORD count = small;
    if (small == BigCount) {
        archive >> count;
    }
    archive.CheckCount(count, 1);
    RemoveAll();
    for (DWORD i = 0; i < count; ++i) {
        CString text;
        archive >> text;
        Add(text);
    }
}
