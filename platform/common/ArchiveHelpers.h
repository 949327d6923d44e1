#pragma once

// One line for both directions: each writes its value into a storing archive and reads it from a loading one.

#include "platform/base/Archive.h"

namespace OCFF {

template<class T>
void Serialize(CArchive& archive, T& value) {
    if (archive.IsStoring()) {
        archive << value;
    } else {
        archive >> value;
    }
}

// Any integer, enumeration or BOOL, in the width of another type. What is stored is only read: others may read it too.
template<class Stored, class T>
void SerializeAs(CArchive& archive, T& value) {
    auto stored = static_cast<Stored>(value);
    Serialize(archive, stored);
    if (archive.IsLoading()) {
        value = static_cast<T>(stored);
    }
}
template<class T>
void SerializeAsDWord(CArchive& archive, T& value) {
    SerializeAs<DWORD>(archive, value);
}
template<class T>
void SerializeAsWord(CArchive& archive, T& value) {
    SerializeAs<WORD>(archive, value);
}
template<class T>
void SerializeAsBool(CArchive& archive, T& value) {
    SerializeAs<bool>(archive, value);
}

// The version that opens a record. Give the current one; reading puts the stored one in its place and refuses a newer.
void SerializeSchema(CArchive& archive, std::int32_t& schema);

} // namespace OCFF
