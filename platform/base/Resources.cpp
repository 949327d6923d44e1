#include "platform/base/Resources.h"

#include "platform/base/AllResources.h"
#include "platform/base/String.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <iterator>
#include <map>
#include <mutex>
#include <ranges>
#include <shared_mutex>

namespace Resources {
namespace {

std::string Describe(const Text& row) {
    return "text \"" + CString(row.text).ToUtf8() + '"';
}
std::string Describe(const Menu& row) {
    return "menu that begins with \"" + (row.items.empty() ? "" : CString(row.items[0].text).ToUtf8()) + '"';
}
std::string Describe(const Accelerators& row) {
    return "table of " + std::to_string(row.keys.size()) + " keys";
}
std::string Describe(const Dialog& row) {
    return "dialog \"" + CString(row.caption).ToUtf8() + '"';
}
std::string Describe(const Picture& row) {
    return std::string("picture ") + row.file;
}

// All rows of one kind. Libraries may still load while others already ask.
template<class Row, class Key>
class Table {
public:
    void Add(std::span<const Row> rows, Key (*keyOf)(const Row&)) {
        const std::lock_guard lock(m_lock);
        for (const Row& row : rows) {
            if (const auto [first, isNew] = m_rows.emplace(keyOf(row), &row); !isNew) {
                std::fprintf(stderr, "The number %u is taken twice: by the %s and by the %s.\n", row.id,
                             Describe(*first->second).c_str(), Describe(row).c_str());
                std::abort();
            }
        }
    }
    const Row* Find(const Key& key) const {
        const std::shared_lock lock(m_lock);
        const auto found = m_rows.find(key);
        return found == m_rows.end() ? nullptr : found->second;
    }

    std::vector<const Row*> GetAll() const {
        const std::shared_lock lock(m_lock);
        std::vector<const Row*> all;
        std::ranges::copy(m_rows | std::views::values, std::back_inserter(all));
        return all;
    }

private:
    mutable std::shared_mutex m_lock; // guards m_rows
    std::map<Key, const Row*> m_rows;
};

// Made at first use, since tables enter themselves before main(); never destroyed, since some are used after it.
template<class Row, class Key = UINT>
Table<Row, Key>& TableOf() {
    static auto* const table = new Table<Row, Key>;
    return *table;
}

template<class Row>
void AddById(std::span<const Row> rows) {
    TableOf<Row>().Add(rows, [](const Row& row) { return row.id; });
}

using PictureKey = std::pair<Picture::Kind, UINT>;

} // namespace

void AddRows(std::span<const Text> rows) {
    AddById(rows);
}
void AddRows(std::span<const Menu> rows) {
    AddById(rows);
}
void AddRows(std::span<const Accelerators> rows) {
    AddById(rows);
}
void AddRows(std::span<const Dialog> rows) {
    AddById(rows);
}
void AddRows(std::span<const Picture> rows) {
    TableOf<Picture, PictureKey>().Add(rows, [](const Picture& row) { return PictureKey(row.kind, row.id); });
}

const char16_t* FindText(UINT id) {
    const Text* row = TableOf<Text>().Find(id);
    return row ? row->text : nullptr;
}
const Menu* FindMenu(UINT id) {
    return TableOf<Menu>().Find(id);
}
const Accelerators* FindAccelerators(UINT id) {
    return TableOf<Accelerators>().Find(id);
}
const Dialog* FindDialog(UINT id) {
    return TableOf<Dialog>().Find(id);
}
const Picture* FindPicture(Picture::Kind kind, UINT id) {
    return TableOf<Picture, PictureKey>().Find({kind, id});
}

template<class Row>
std::vector<const Row*> GetAll() {
    return TableOf<Row>().GetAll();
}
template std::vector<const Text*> GetAll();
template std::vector<const Menu*> GetAll();
template std::vector<const Accelerators*> GetAll();
template std::vector<const Dialog*> GetAll();

} // namespace Resources
