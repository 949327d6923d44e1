#pragma once

// How the Insert menu puts new objects into the film: as copies, at the caret, where the selected object suggests or
// else into `otherwise`. With Shift they come below what is selected. False when they suit nowhere.

class Selection;
namespace Timeline {
class CSource;
class CTimeObject;
} // namespace Timeline

bool PasteInsert(const Selection& objects, bool testOnly, Timeline::CTimeObject* otherwise = nullptr);
bool PasteClip(Timeline::CSource& clip, bool testOnly); // a picture or a title
