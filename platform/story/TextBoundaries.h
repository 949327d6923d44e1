#pragma once

#include "platform/base/String.h"

namespace Story {

// Where a caret may stand next to a place, towards the beginning (-1) or the end (1): what people see as one letter can
// be several characters.
int GetNextLetter(std::u16string_view text, int place, int direction);
int GetNextWord(std::u16string_view text, int place, int direction); // where a word begins
std::pair<int, int> GetWordAround(std::u16string_view text, int place);

} // namespace Story
