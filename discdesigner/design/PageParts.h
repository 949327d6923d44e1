#pragma once

// What the galleries offer for each part of a page, and what choosing it does to the page.

#include "discdesigner/templates/XmlPage.h"

class XmlObjectDir;

enum class PagePart { Template, Background, Layout, Title, Thumbnails, Labels, Buttons };

// What it does follows from its class: a colour for the title, say, colours its letters. The title's text stays.
void ApplyObject(XmlPage& page, PagePart part, const XmlObject& object);
// Does the page have it?
bool UsesObject(const XmlPage& page, PagePart part, const XmlObject& object);

struct GalleryFolder {
    CString name;
    std::vector<Kernel::CPtr<XmlObject>> objects; // also those of the folders within
    std::vector<GalleryFolder> folders = {};
    bool isOfUser = false; // holds the user's own pictures, which the document knows
};
std::vector<GalleryFolder> GetGallery(PagePart part);
