#pragma once

#include "app/timeline/Strip.h"

namespace TimelineUI {

// Everything of a group, a track, a drawn object or a clip: its own row, which a media strip draws, and those below.
class ObjectStrip : public Strip {
public:
    ObjectStrip(Controller& controller, std::unique_ptr<MediaStrip> media); // a clip has none
    MediaStrip* GetMediaStrip() const { return m_media; }

    void SetRect(const CRect& rect) override;
    void OnDraw(CDC& dc) override { Layout::OnDraw(dc); }

private:
    MediaStrip* const m_media; // a box inside
};

// Brackets where the members of a group lie.
class GroupMediaStrip : public MediaStrip {
public:
    using MediaStrip::MediaStrip;
    void OnDraw(CDC& dc) override;
};

} // namespace TimelineUI
