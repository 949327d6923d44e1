#include "platform/geometry/Records.h"

#include "platform/base/Archive.h"

void SerializeDoubles(CArchive& archive, std::initializer_list<double*> values) {
    for (double* value : values) {
        if (archive.IsLoading()) {
            archive >> *value;
        } else {
            archive << *value + 0.0; // which makes -0.0 the same as 0.0, also in hashes
        }
    }
}
