#include "discdesigner/burning/ChapterFilms.h"

#include <algorithm>

namespace {

constexpr int Ahead = 12;
constexpr int Kept = Ahead; // the menu begins again with them, while their reader goes back
constexpr int ThreadCount = 4;
constexpr std::chrono::seconds StopsAfter(3); // that are not seen any more

} // namespace

ChapterFilms::ChapterFilms(Make make) : m_make(std::move(make)) {
    for (int i = 0; i < ThreadCount; ++i) {
        m_threads.emplace_back([this](const std::stop_token& stop) { Work(stop); });
    }
}

ChapterFilms::~ChapterFilms() {
    for (std::jthread& thread : m_threads) {
        thread.request_stop();
    }
}

int ChapterFilms::Chapter::GetNext() const {
    int next = wanted;
    while (pictures.contains(next)) {
        ++next;
    }
    return next;
}

ChapterFilms::Chapter& ChapterFilms::GetChapter(std::int64_t first, const CSize& size) {
    const auto now = std::chrono::steady_clock::now();
    auto chapter =
        std::ranges::find_if(m_chapters, [&](const Chapter& each) { return each.first == first && each.size == size; });
    if (chapter == m_chapters.end()) {
        std::erase_if(m_chapters, [&](const Chapter& each) {
            return !each.isRead && !each.isAwaited && now - each.lastUse > StopsAfter;
        });
        std::uint32_t reader = 1;
        while (std::ranges::find(m_chapters, reader, &Chapter::reader) != m_chapters.end()) {
            ++reader;
        }
        chapter = m_chapters.insert(m_chapters.end(), Chapter{first, size, reader});
    }
    chapter->lastUse = now;
    return *chapter;
}

ChapterFilms::Picture ChapterFilms::GetFrame(std::int64_t first, int played, const CSize& size, bool wait) {
    std::unique_lock lock(m_lock);
    Chapter& chapter = GetChapter(first, size);
    chapter.wanted = played;
    m_changed.notify_all();
    std::map<int, Picture>& pictures = chapter.pictures;
    if (wait) {
        chapter.isAwaited = true;
        m_changed.wait(lock, [&] { return pictures.contains(played); });
        chapter.isAwaited = false;
    }
    // What has been seen goes, and so does what was made for a menu that has begun again meanwhile.
    pictures.erase(pictures.upper_bound(played + Ahead), pictures.end());
    const auto next = pictures.upper_bound(played);
    if (next == pictures.begin()) {
        return nullptr;
    }
    const auto shown = std::prev(next);
    const Picture picture = shown->second;
    if (shown->first > Kept) {
        pictures.erase(pictures.lower_bound(Kept), shown);
    }
    return picture;
}

ChapterFilms::Chapter* ChapterFilms::FindMostUrgent() {
    Chapter* mostUrgent = nullptr;
    int least = Ahead;
    for (Chapter& chapter : m_chapters) {
        if (const int ready = chapter.GetNext() - chapter.wanted; !chapter.isRead && ready < least) {
            least = ready;
            mostUrgent = &chapter;
        }
    }
    return mostUrgent;
}

void ChapterFilms::Work(const std::stop_token& stop) {
    std::unique_lock lock(m_lock);
    Chapter* chapter = nullptr;
    while (m_changed.wait(lock, stop, [&] { return (chapter = FindMostUrgent()) != nullptr; }) &&
           !stop.stop_requested()) {
        const int next = chapter->GetNext();
        chapter->isRead = true;
        lock.unlock();
        const Picture picture = m_make(chapter->first + next, chapter->size, chapter->reader);
        lock.lock();
        chapter->isRead = false;
        chapter->pictures[next] = picture;
        m_changed.notify_all();
    }
}
