#include "app/storyboard/Grid.h"

#include <cmath>

namespace Storyboard {

int Grid::GetExtent() const {
    if (count == 0) {
        return 0;
    }
    if (!wraps) {
        return (count + 1) * GetPitch(); // with the drop area
    }
    return std::max((count / columns + 1) * GetRowPitch() + Top, GetAudioRect(StoryboardSlotList::Music).bottom + Band);
}

CRect Grid::GetPictureRect(int index) const {
    const int column = wraps ? index % columns : index, row = wraps ? index / columns : 0;
    return {CPoint(Left + column * GetPitch(), Top + row * GetRowPitch()), picture};
}

CRect Grid::GetTransitionRect(int index) const {
    const CRect before = GetPictureRect(index - 1);
    return {CPoint(before.right + (Between - TransitionSize) / 2, before.top + (picture.cy - TransitionSize) / 2),
            CSize(TransitionSize, TransitionSize)};
}

CRect Grid::GetDropArea() const {
    const CRect rect = GetPictureRect(count);
    return rect + CPoint(rect.left > Left ? -25 : 0, 0);
}

CRect Grid::GetAudioRect(StoryboardSlotList::AudioRow row) const {
    constexpr int Pitch = 35, Height = 20;
    const int top = Top + picture.cy + Pitch * (row + 1);
    const bool isFree = !wraps || count < columns;
    return !isFree || count == 0 ? CRect() : CRect(Left, top, GetPictureRect(count - 1).right, top + Height);
}

CRect Grid::GetInsertMarkerRect(SlotBoundary place) const {
    const CRect cell = GetPictureRect(place.index);
    const bool atEnd = place.GetNext() % columns == 0 || place.GetNext() == count;
    const int distance = atEnd ? 10 : Between / 2;
    const int x = place.after ? cell.right + distance : cell.left - distance;
    return {x - 2, cell.top, x + 2, cell.bottom};
}

std::pair<int, int> Grid::GetSlotsIn(const CRect& area) const {
    const int first = wraps ? (area.top - Top) / GetRowPitch() * columns : (area.left - Left) / GetPitch();
    const int end = wraps ? (area.bottom / GetRowPitch() + 1) * columns + 1 : area.right / GetPitch() + 2;
    return {std::clamp(first, 0, count), std::clamp(end, 0, count)};
}

SlotBoundary Grid::GetInsertionPoint(CPoint point) const {
    if (count == 0) {
        return {};
    }
    const int first = wraps ? std::max<int>(point.y - Top + Band, 0) / GetRowPitch() * columns : 0;
    const int column = std::min(GetBoundaryIndex(point.x - Left), columns);
    if (first + column >= count) {
        return {count - 1, true};
    }
    const bool after = column == columns || (column > 0 && point.x < Left + column * GetPitch() - Between / 2);
    return {first + column - after, after};
}

int Grid::GetX(const SlotPosition& position) const {
    const double inSlot = position.inGap ? Between * (position.fraction - 1) : picture.cx * position.fraction;
    return position.index * GetPitch() + static_cast<int>(std::lround(inSlot));
}

int Grid::GetBoundaryIndex(int x) const {
    return std::clamp((x - picture.cx / 2 + GetPitch()) / GetPitch(), 0, count);
}

} // namespace Storyboard
