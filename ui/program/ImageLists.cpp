#include "ui/program/ImageLists.h"

const ImageLists::ImageList& ImageLists::Get(UINT picture, int count) {
    ImageList& list = m_lists[picture];
    if (list.IsEmpty()) {
        list.Create(count, picture);
    }
    return list;
}

ImageLists& GetImageLists() {
    static auto* const lists = new ImageLists;
    return *lists;
}
