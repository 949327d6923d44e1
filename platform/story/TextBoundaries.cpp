#include "platform/story/TextBoundaries.h"

#include <QTextBoundaryFinder>

namespace Story {

namespace {

QTextBoundaryFinder MakeFinder(QTextBoundaryFinder::BoundaryType type, std::u16string_view text, int place) {
    QTextBoundaryFinder finder(type, reinterpret_cast<const QChar*>(text.data()), static_cast<qsizetype>(text.size()));
    finder.setPosition(place);
    return finder;
}

int Move(QTextBoundaryFinder& finder, int direction) { // stays at the ends
    const qsizetype old = finder.position(),
                    next = direction < 0 ? finder.toPreviousBoundary() : finder.toNextBoundary();
    return static_cast<int>(next < 0 ? old : next);
}

} // namespace

int GetNextLetter(std::u16string_view text, int place, int direction) {
    QTextBoundaryFinder finder = MakeFinder(QTextBoundaryFinder::Grapheme, text, place);
    return Move(finder, direction);
}

int GetNextWord(std::u16string_view text, int place, int direction) {
    QTextBoundaryFinder finder = MakeFinder(QTextBoundaryFinder::Word, text, place);
    const int end = direction < 0 ? 0 : static_cast<int>(text.size());
    while (place != end) {
        place = Move(finder, direction);
        if (finder.boundaryReasons() & QTextBoundaryFinder::StartOfItem) {
            break;
        }
    }
    return place;
}

std::pair<int, int> GetWordAround(std::u16string_view text, int place) {
    QTextBoundaryFinder finder = MakeFinder(QTextBoundaryFinder::Word, text, place);
    const int begin = finder.isAtBoundary() ? place : Move(finder, -1);
    return {begin, Move(finder, 1)};
}

} // namespace Story
