#include "app/document/ExportRecord.h"

#include "platform/common/ArchiveHelpers.h"

void ExportRecord::Serialize(CArchive& archive) {
    std::int32_t version = 12, typeVersion = 10, discVersion = 10;
    OCFF::SerializeSchema(archive, version);
    OCFF::SerializeSchema(archive, typeVersion);
    OCFF::Serialize(archive, fileType);
    OCFF::SerializeSchema(archive, discVersion);
    OCFF::Serialize(archive, disc.target);
    OCFF::Serialize(archive, disc.dvdSizeIndex);
    OCFF::Serialize(archive, disc.vcdSizeIndex);
    OCFF::Serialize(archive, disc.temporaryFiles);
    OCFF::Serialize(archive, disc.exportFolder);
    OCFF::Serialize(archive, disc.outputFolder);
    OCFF::Serialize(archive, disc.imagePath);
    OCFF::Serialize(archive, disc.fitToDisc);
    OCFF::Serialize(archive, disc.discMenu);
    if (version >= 11) {
        OCFF::Serialize(archive, quality);
    } else {
        bool draft = false;
        archive >> draft;
        quality = draft ? 2 : 4;
    }
    OCFF::Serialize(archive, mediaTemplate);
    if (version >= 12) {
        OCFF::Serialize(archive, autoTransfer);
    }
}
