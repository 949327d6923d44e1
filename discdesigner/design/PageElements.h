#pragma once

// The things on a page that the user can select, and where they lie.

#include "discdesigner/rendering/DrawObject.h"

#include <algorithm>

struct PageElement {
    enum Kind { None, Title, Label, Thumbnail, Button };
    Kind kind = None;
    int index = 0; // of the place in the layout, of labels and thumbnails; of a button, its XmlButton::Action

    XmlButton::Action GetAction() const { return kind == Button ? XmlButton::Action(index) : XmlButton::None; }
    friend bool operator==(const PageElement&, const PageElement&) = default;
};

class PageSelection { // in the order in which they were selected
public:
    bool IsSelected(const PageElement& element) const { return std::ranges::find(m_elements, element) != end(); }
    void Add(const PageElement& element) {
        if (!IsSelected(element)) {
            m_elements.push_back(element);
        }
    }
    bool Remove(const PageElement& element) { return std::erase(m_elements, element) > 0; }
    void Clear() { m_elements.clear(); }

    bool IsEmpty() const { return m_elements.empty(); }
    std::vector<PageElement>::const_iterator begin() const { return m_elements.begin(); }
    std::vector<PageElement>::const_iterator end() const { return m_elements.end(); }

    friend bool operator==(const PageSelection&, const PageSelection&) = default;

private:
    std::vector<PageElement> m_elements;
};

PageElement GetElement(const DrawObject& object); // None: it is the background
const DrawObject* FindDrawObject(const std::vector<Kernel::CPtr<DrawObject>>& objects,
                                 const PageElement& element); // or null

// Where everything lies on a page, in its units, from the lowest to the highest.
class PageDrawObjectPositions {
public:
    struct Place {
        PageElement element;
        DrawObject::Quads quads;
        O2DDblPoint anchor;      // by which it is held: see XmlTransform::TranslateAlign
        bool hasChapter = false; // of a thumbnail or a label
        bool isVisible = true;   // false: a thumbnail in a menu without pictures
    };

    PageDrawObjectPositions() = default;
    // An empty title, or the empty name of a chapter, takes the room of a word: else nobody could click on it.
    explicit PageDrawObjectPositions(const std::vector<Kernel::CPtr<DrawObject>>& objects);

    const std::vector<Place>& GetPlaces() const { return m_places; }
    const Place* Find(const PageElement& element) const; // null: there is none

    // --- What a disc cannot have. `safe`: what is seen of the page. The answers are indices of places in the layout
    // ---
    std::vector<int> GetThumbnailsOutsideSafeArea(CRect safe) const;
    std::vector<int> GetOverlappingThumbnails() const; // with any other one

private:
    std::vector<std::pair<int, CRect>> GetThumbnails() const; // that are seen

    std::vector<Place> m_places;
};
