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

    // Until the disc ends, a menu waits, or `last` is reached. "1.2" is the second chapter of the first film, "page 1"
    // the second page of the menu.
    std::vector<std::string> Play(const std::string& last = {}) {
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
                goesOn = CountButtons() == 0 && places.back() != last;
            } else if (event == DVDNAV_STILL_FRAME) {
                dvdnav_still_skip(m_player);
            } else if (event == DVDNAV_WAIT) {
                dvdnav_wait_skip(m_player);
            } else if (event == DVDNAV_STOP) {
                goesOn = false;
            }
            goesOn = goesOn && places.size() < 20;
        }
        return places;
    }

    int CountButtons() const { return dvdnav_get_current_nav_pci(m_player)->hli.hl_gi.btn_ns; }
    int GetChosenButton() const {
        std::int32_t button = 0;
        dvdnav_get_current_highlight(m_player, &button);
        return button;
    }
    dvdnav_highlight_area_t GetHighlight() const {
        dvdnav_highlight_area_t highlight{};
        dvdnav_get_highlight_area(dvdnav_get_current_nav_pci(m_player), GetChosenButton(), 0, &highlight);
        return highlight;
    }
    using Key = dvdnav_status_t (*)(dvdnav_t*, pci_t*); // dvdnav_right_button_select, dvdnav_button_activate, ...
    void Press(Key key) { key(m_player, dvdnav_get_current_nav_pci(m_player)); }
    std::vector<std::string> PressButton(int number) { // from 1; and what it leads to
        dvdnav_button_select_and_activate(m_player, dvdnav_get_current_nav_pci(m_player), number);
        return Play();
    }
    // The first sectors of the film that it leads to.
    std::string PressAndWatch(int number, std::size_t sectors) {
        dvdnav_button_select_and_activate(m_player, dvdnav_get_current_nav_pci(m_player), number);
        std::string film;
        bool isFilm = false;
        while (film.size() < sectors * DVD_VIDEO_LB_LEN) {
            char block[DVD_VIDEO_LB_LEN];
            std::int32_t event = 0, size = 0;
            if (dvdnav_get_next_block(m_player, reinterpret_cast<std::uint8_t*>(block), &event, &size) !=
                    DVDNAV_STATUS_OK ||
                event == DVDNAV_STOP || event == DVDNAV_STILL_FRAME) {
                break;
            }
            isFilm |= event == DVDNAV_NAV_PACKET && dvdnav_is_domain_vts(m_player);
            if (isFilm && (event == DVDNAV_BLOCK_OK || event == DVDNAV_NAV_PACKET)) {
                film.append(block, sizeof block);
            }
        }
        return film;
    }
    std::vector<std::string> PressMenuKey(DVDMenuID_t menu = DVD_MENU_Root) {
        dvdnav_menu_call(m_player, menu);
        return Play();
    }

private:
    std::string GetPlace() const {
        std::int32_t title = 0, part = 0, program = 0;
        if (dvdnav_is_domain_vts(m_player)) {
            dvdnav_current_title_info(m_player, &title, &part);
            return std::to_string(title) + "." + std::to_string(part);
        }
        dvdnav_current_title_program(m_player, &title, &part, &program);
        return "page " + std::to_string(part - 2); // the first only leads to the others
    }

    dvdnav_t* m_player = nullptr;
};
