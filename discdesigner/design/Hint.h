#pragma once

#include "platform/base/Object.h"

class Page;

// What has changed in the design: each command tells it to all views, with CView::OnUpdate and the number of hints.
class Hint : public CObject {
public:
    static constexpr long Number = 257;

    enum Type {
        ActivePage,
        Pages,   // the chapters were spread over them anew
        Look,    // what a page was given from a gallery
        Title,   // its text and style
        Labels,  // their style, or the name of a chapter
        Posters, // the pictures of chapters
        Places,  // of things on a page
        Selection,
        BurnDocSize,
        UserBackgrounds,
        GlobalApply // does what is chosen go to all pages?
    };

    explicit Hint(Type itsType, const Page* itsPage = nullptr, bool isImmediate = false)
        : type(itsType), page(itsPage), immediate(isImmediate) {}

    const Type type;
    const Page* const page; // null: any may have changed
    const bool immediate;   // the user is typing or dragging, and sees the page follow
};
