#include "ui/fills/ObjectStyles.h"

#include "platform/base/Translation.h"
#include "platform/common/ArchiveHelpers.h"
#include "ui/program/AppAttributesMgr.h"
#include "ui/program/Notices.h"

namespace {

constexpr const char16_t* FileName = u"ObjectStyles";

template<class T>
void SerializeObject(CArchive& archive, std::optional<T>& object) {
    if (archive.IsStoring()) {
        archive.WriteObject(object ? &*object : nullptr);
    } else if (const std::unique_ptr<T> read = archive.ReadOwned<T>()) {
        object = *read;
    }
}

template<class T>
void SerializeObject(CArchive& archive, Cloned<T>& object) {
    if (archive.IsStoring()) {
        archive.WriteObject(object.Get());
    } else {
        object = Cloned<T>(archive.ReadOwned<T>().release());
    }
}

} // namespace

void CObjectStyle::Serialize(CArchive& archive) {
    std::int32_t schema = 10;
    OCFF::SerializeSchema(archive, schema);
    SerializeObject(archive, effects);
    SerializeObject(archive, fill);
    SerializeObject(archive, transparency);
    SerializeObject(archive, pen);
    OCFF::Serialize(archive, face);
}

void CObjectStyles::Load() {
    styles.clear();
    CString setAside;
    if (!LoadSettingsObject(FileName, *this, &setAside) && styles.empty()) {
        styles = CreateFirstStyles();
    }
    TellOfDamage(Translated(u"The styles for titles were damaged. Some of them may be missing."), setAside);
}

void CObjectStyles::Save() const {
    SaveSettingsObject(FileName, *this);
}

// Of a damaged file, the styles before the damage are kept.
void CObjectStyles::Serialize(CArchive& archive) {
    std::int32_t schema = 10, count = static_cast<std::int32_t>(styles.size());
    OCFF::SerializeSchema(archive, schema);
    OCFF::Serialize(archive, count);
    if (archive.IsStoring()) {
        for (CObjectStyle& style : styles) {
            style.Serialize(archive);
        }
        return;
    }
    archive.CheckCount(static_cast<DWORD>(count), sizeof schema);
    for (styles.clear(); count > 0; --count) {
        CObjectStyle style;
        style.Serialize(archive);
        styles.push_back(std::move(style));
    }
}

CObjectStyles& GetObjectStyles() {
    static CObjectStyles styles;
    return styles;
}
