#include "engine/servers/ShotFile.h"

#include "platform/base/Archive.h"
#include "platform/base/File.h"

#include <cstring>

namespace OrvanAV {

namespace {

constexpr std::uint32_t HeaderSize = 29, RecordSize = 16;
constexpr char Magic[] = "Orvan Shot Index";
constexpr std::size_t MagicSize = sizeof Magic - 1;
constexpr BYTE Version = 2;

} // namespace

bool SaveShotFile(const CString& path, const std::vector<ShotChange>& changes) {
    try {
        CReplaceFile file;
        file.OpenOrThrow(path, CFile::modeCreate | CFile::modeWrite);
        CArchive archive(&file, CArchive::store);
        archive << HeaderSize;
        archive.Write(Magic, MagicSize);
        archive << Version << static_cast<std::uint32_t>(changes.size()) << RecordSize;
        for (const ShotChange& change : changes) {
            archive << change.frame << change.score;
        }
        archive.Close();
        file.Close();
        return true;
    } catch (CException* exception) {
        exception->Delete();
        return false;
    }
}

std::optional<std::vector<ShotChange>> LoadShotFile(const CString& path) {
    try {
        CFile file;
        if (!file.Open(path, CFile::modeRead | CFile::shareDenyWrite)) {
            return std::nullopt;
        }
        CArchive archive(&file, CArchive::load);
        std::uint32_t header = 0, count = 0, record = 0;
        char name[MagicSize] = {};
        BYTE written = 0;
        archive >> header;
        archive.Read(name, MagicSize);
        archive >> written >> count >> record;
        if (header != HeaderSize || std::memcmp(name, Magic, MagicSize) != 0 || written != Version ||
            record != RecordSize || file.GetLength() != HeaderSize + std::uint64_t{count} * RecordSize) {
            return std::nullopt;
        }
        std::vector<ShotChange> changes(count);
        for (ShotChange& change : changes) {
            archive >> change.frame >> change.score;
        }
        return changes;
    } catch (CException* exception) {
        exception->Delete();
        return std::nullopt;
    }
}

std::vector<std::int64_t> ChooseShots(const std::vector<ShotChange>& changes, double threshold,
                                      std::int64_t leastDistance) {
    std::vector<std::int64_t> shots;
    std::optional<ShotChange> best; // since the threshold was crossed
    ShotChange previous{0, 1};
    std::int64_t lastShot = 0;
    const auto take = [&] {
        if (best) {
            shots.push_back(lastShot = best->frame);
            best.reset();
        }
    };
    for (const ShotChange& change : changes) {
        const bool isNear = best && change.frame < best->frame + leastDistance;
        if (isNear) {
            best = change.score > best->score ? change : *best;
        } else {
            take();
            // A slow change, a fade, rises for some frames: it counts once.
            const bool rises = change.score > previous.score || change.frame > previous.frame + 1;
            if (change.score > threshold && change.frame >= lastShot + leastDistance && rises) {
                best = change;
            }
        }
        previous = change;
    }
    take();
    return shots;
}

} // namespace OrvanAV
