#pragma once

// Short forms for the rows of a menu in the resources.

#include "platform/base/Resources.h"

#include <array>

constexpr Resources::MenuItem Popup(int depth, const char16_t* text) {
    return {depth, Resources::MenuItem::Popup, 0, text};
}
constexpr Resources::MenuItem Item(int depth, UINT command, const char16_t* text) {
    return {depth, Resources::MenuItem::Command, command, text};
}
constexpr Resources::MenuItem Line(int depth) {
    return {depth, Resources::MenuItem::Separator, 0, nullptr};
}

// Several lists as one.
template<std::size_t... N>
constexpr auto Join(const std::array<Resources::MenuItem, N>&... lists) {
    std::array<Resources::MenuItem, (N + ...)> all{};
    std::size_t next = 0;
    const auto append = [&](const auto& list) {
        for (const Resources::MenuItem& item : list) {
            all[next++] = item;
        }
    };
    (append(lists), ...);
    return all;
}
