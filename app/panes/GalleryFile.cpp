#include "app/panes/GalleryFile.h"

#include "engine/foundation/Bitmap.h"
#include "platform/common/ArchiveHelpers.h"
#include "platform/kernel/PtrMap.h"

namespace {

constexpr std::int32_t Version = 11; // of the file, and of its folders

void SerializePreset(CArchive& archive, Preset& preset) {
    OCFF::Serialize(archive, preset.label);
    if (archive.IsStoring()) {
        archive.WriteObject(preset.envelope.get());
    } else {
        preset.envelope = archive.ReadOwned<Timeline::CEnvelope>();
    }
}

// A preset in the folders of older files.
class CParamsItem : public CPersist {
public:
    void Serialize(CArchive& archive) override {
        std::int32_t version = 12;
        OCFF::SerializeSchema(archive, version);
        SerializePreset(archive, preset);
        Kernel::CPtr<OrvanAV::CBitmap> thumbnail; // they are made afresh now
        OCFF::Serialize(archive, thumbnail);
    }

    Preset preset;
};
const Persist::Class<CParamsItem> enteredItem{"class CParamsItem", "CParamsItem"};

template<class Record, class Function>
void SerializeList(CArchive& archive, std::vector<Record>& records, Function serialize) {
    auto count = static_cast<std::uint32_t>(records.size());
    OCFF::Serialize(archive, count);
    if (archive.IsLoading()) {
        archive.CheckCount(count, 3);
        records.resize(count);
    }
    std::ranges::for_each(records, serialize);
}

void SerializeFolder(CArchive& archive, PresetFolder& folder, bool withLabel) {
    const ArchiveLevel level(archive);
    std::int32_t version = Version;
    OCFF::Serialize(archive, version);
    if (withLabel) {
        OCFF::Serialize(archive, folder.label);
    }
    SerializeList(archive, folder.presets, [&](Preset& preset) {
        if (version >= Version) {
            SerializePreset(archive, preset);
        } else if (const auto item = Persist::ReadOwned<CParamsItem>(archive)) {
            preset = std::move(item->preset);
        }
    });
    std::erase_if(folder.presets, [](const Preset& preset) { return !preset.envelope; });
    SerializeList(archive, folder.folders, [&](PresetFolder& inside) { SerializeFolder(archive, inside, true); });
}

} // namespace

void GalleryFile::Serialize(CArchive& archive) {
    std::int32_t version = Version;
    OCFF::SerializeSchema(archive, version);
    SerializeList(archive, categories, [&](PresetFolder& category) {
        OCFF::Serialize(archive, category.label);
        SerializeFolder(archive, category, false);
    });
}
