#pragma once

// Plays a disc as a player below a television does, and tells what it showed.

#include "platform/base/Path.h"

#include <dvdnav/dvdnav.h>
#include <gtest/gtest.h>

#include <vector>

class DiscPlayer {
public:
    explicit DiscPlayer(const CString& path) { // an image, or a folder with a disc's files
        EXPECT_EQ(dvdnav_open(&m_player, ToNative(path).c_str()), DVDNAV_STATUS_OK) << path.ToUtf8();
    }
    ~DiscPlayer() { dvdnav_close(m_player); }
    DiscPlayer(const DiscPlayer&) = delete;
    DiscPlayer& operator=(const DiscPlayer&) = delete;

    // Until the disc ends: "1.2" for the second chapter of the first film.
    std::vector<std::string> Play() {
        std::vector<std::string> places;
        for (bool goesOn = m_player; goesOn;) {
            std::uint8_t block[DVD_VIDEO_LB_LEN];
            std::int32_t event = 0, size = 0;
            if (dvdnav_get_next_block(m_player, block, &event, &size) != DVDNAV_STATUS_OK) {
                ADD_FAILURE() << dvdnav_err_to_string(m_player);
                break;
            }
            if (event == DVDNAV_NAV_PACKET) {
                if (const std::string place = GetPlace(); places.empty() || places.back() != place) {
                    places.push_back(place);
                }
            } else if (event == DVDNAV_STILL_FRAME) {
                dvdnav_still_skip(m_player);
            } else if (event == DVDNAV_WAIT) {
                dvdnav_wait_skip(m_player);
            }
            goesOn = event != DVDNAV_STOP && places.size() < 20;
        }
        return places;
    }

private:
    std::string GetPlace() const {
        std::int32_t title = 0, chapter = 0;
        dvdnav_current_title_info(m_player, &title, &chapter);
        return std::to_string(title) + "." + std::to_string(chapter);
    }

    dvdnav_t* m_player = nullptr;
};
