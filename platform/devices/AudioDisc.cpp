#include "platform/devices/AudioDisc.h"

#include "platform/common/FileName.h"

#include <algorithm>
#include <cdio/cdio.h>
#include <cdio/logging.h>
#include <cdio/paranoia/paranoia.h>
#include <cstdlib>

std::vector<AudioDrive> GetAudioDrives() {
    std::vector<AudioDrive> drives;
    char** const found = cdio_get_devices(DRIVER_DEVICE);
    for (char** path = found; path && *path; ++path) {
        const CString place = CString::FromUtf8(*path);
        cdio_hwinfo_t info{};
        CdIo_t* const drive = cdio_open(*path, DRIVER_DEVICE);
        const bool isKnown = drive && cdio_get_hwinfo(drive, &info);
        drives.push_back({place, isKnown ? CString::FromUtf8(info.psz_vendor).Trim() + u" " +
                                               CString::FromUtf8(info.psz_model).Trim() + u" (" + place + u")"
                                         : place});
        cdio_destroy(drive);
    }
    cdio_free_device_list(found);
    if (const char* const image = std::getenv("AUDIO_DISC")) {
        const CString path = CString::FromUtf8(image);
        drives.push_back({path, OCFileName::GetFile(path)});
    }
    return drives;
}

struct AudioDisc::Reader {
    explicit Reader(CdIo_t* disc) : disc(disc) {}
    ~Reader() {
        if (careful) {
            cdio_paranoia_free(careful);
        }
        if (drive) {
            cdio_cddap_close_no_free_cdio(drive);
        }
        cdio_destroy(disc);
    }
    Reader(const Reader&) = delete;

    bool PrepareCare() {
        if (!drive) {
            drive = cdio_cddap_identify_cdio(disc, CDDA_MESSAGE_FORGETIT, nullptr);
            careful = drive && cdio_cddap_open(drive) == 0 ? cdio_paranoia_init(drive) : nullptr;
            if (careful) {
                cdio_paranoia_modeset(careful, PARANOIA_MODE_FULL ^ PARANOIA_MODE_NEVERSKIP);
            }
        }
        return careful != nullptr;
    }

    CdIo_t* const disc;
    cdrom_drive_t* drive = nullptr;
    cdrom_paranoia_t* careful = nullptr;
    int next = -1; // the sector where it stands
};

AudioDisc::AudioDisc(std::unique_ptr<Reader> reader) : m_reader(std::move(reader)) {
    CdIo_t* const disc = m_reader->disc;
    const cdtext_t* const texts = cdio_get_cdtext(disc);
    const auto read = [&](cdtext_field_t field, int track) {
        const char* const text = texts ? cdtext_get_const(texts, field, static_cast<track_t>(track)) : nullptr;
        return CString::FromUtf8(text ? text : "");
    };
    m_title = read(CDTEXT_FIELD_TITLE, 0);
    lsn_t lastSession = 0;
    cdio_get_last_session(disc, &lastSession);
    const int first = cdio_get_first_track_num(disc), count = cdio_get_num_tracks(disc);
    for (int i = first; first != CDIO_INVALID_TRACK && count != CDIO_INVALID_TRACK && i < first + count; ++i) {
        const auto number = static_cast<track_t>(i);
        const int start = cdio_get_track_lsn(disc, number);
        m_tracks.push_back({.title = read(CDTEXT_FIELD_TITLE, i),
                            .artist = read(CDTEXT_FIELD_PERFORMER, i),
                            .start = start,
                            .length = cdio_get_track_last_lsn(disc, number) - start + 1,
                            .isAudio = cdio_get_track_format(disc, number) == TRACK_FORMAT_AUDIO});
    }
    // Between the songs and what is for computers lies a stretch that no drive reads.
    constexpr int SessionGap = 11'400;
    for (std::size_t i = 1; i < m_tracks.size(); ++i) {
        if (!m_tracks[i].isAudio && m_tracks[i].start == lastSession && m_tracks[i - 1].length > SessionGap) {
            m_tracks[i - 1].length -= SessionGap;
        }
    }
}

AudioDisc::~AudioDisc() = default;

std::unique_ptr<AudioDisc> AudioDisc::Open(const CString& path) {
    cdio_log_set_handler([](cdio_log_level_t, const char*) {}); // it would write to the console
    CdIo_t* const disc = cdio_open(path.ToUtf8().c_str(), DRIVER_UNKNOWN);
    if (disc) {
        cdio_get_media_changed(disc); // tells what has happened since it was asked the last time
    }
    std::unique_ptr<AudioDisc> result(disc ? new AudioDisc(std::make_unique<Reader>(disc)) : nullptr);
    return result && !result->GetTracks().empty() ? std::move(result) : nullptr;
}

bool AudioDisc::HasChanged() const {
    return cdio_get_media_changed(m_reader->disc) != 0; // not every drive can tell
}

bool AudioDisc::Read(int sector, int count, std::int16_t* samples) {
    return cdio_read_audio_sectors(m_reader->disc, samples, sector, static_cast<std::uint32_t>(count)) ==
           DRIVER_OP_SUCCESS;
}

bool AudioDisc::ReadCarefully(int sector, std::int16_t* samples) {
    constexpr int MostTries = 20;
    static thread_local bool hasFailed; // what is skipped would be silence that nobody has been told of
    if (!m_reader->PrepareCare()) {
        return false;
    }
    if (m_reader->next != sector) {
        cdio_paranoia_seek(m_reader->careful, sector, SEEK_SET);
    }
    m_reader->next = sector + 1;
    hasFailed = false;
    const auto note = [](long, paranoia_cb_mode_t what) { hasFailed |= what == PARANOIA_CB_SKIP; };
    const std::int16_t* const read = cdio_paranoia_read_limited(m_reader->careful, note, MostTries);
    if (!read || hasFailed) {
        return false;
    }
    std::copy_n(read, SectorSamples * ChannelCount, samples);
    return true;
}
