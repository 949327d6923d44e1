#pragma once

// What lies in a folder. This is the way to look into one: nothing is thrown when its drive fails, which may happen at
// any name.

#include <filesystem>
#include <vector>

// What could be read. Unless `error` is set, that is all.
std::vector<std::filesystem::directory_entry> ListFolder(const std::filesystem::path& folder, std::error_code& error);
