#include "platform/base/FolderList.h"

std::vector<std::filesystem::directory_entry> ListFolder(const std::filesystem::path& folder, std::error_code& error) {
    std::vector<std::filesystem::directory_entry> entries;
    // A loop over the range would throw: only its start takes the error.
    for (std::filesystem::directory_iterator entry(folder, error), end; !error && entry != end;
         entry.increment(error)) {
        entries.push_back(*entry);
    }
    return entries;
}
