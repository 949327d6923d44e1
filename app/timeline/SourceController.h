#pragma once

// Controllers of clips. A clip has no row of its own, it lies in the strip of its track; it gets boxes only while
// attribute rows are open below that.

#include "app/timeline/MediaDisplay.h"
#include "app/timeline/ObjectController.h"

namespace TimelineUI {

class SourceController : public ObjectController {
public:
    bool Accept(Visitor& visitor) override;
    Timeline::CSource& GetSource() const { return static_cast<Timeline::CSource&>(GetTimeObject()); }
    TrackController& GetTrackController() const;

    CString GetMenuName() const override { return u"Source"; }
    std::unique_ptr<Selection> CreateSelection() const override;
    Timeline::CMutable* GetMutable() const override { return &GetMediaObject(); }
    Timeline::CSoloable* GetSoloable() const override { return nullptr; } // only rows are soloed
    bool IsClip() const override { return true; }
    bool IsClipRow() const override { return true; }
    int GetDefaultRowHeight() const override { return 0; }

    // --- What it looks or sounds like: in the strip of its track, and the whole file in its row of in and out points
    // ---
    MediaDisplay* GetMediaDisplay(MediaDisplay::Extent extent); // null: nothing is to be shown
    void InvalidateMedia(MediaDisplay::Extent extent, const MediaDisplay::Delivery& delivery); // a server has something
    void UpdateMediaDisplay() override;
    void ResetMediaDisplay() override;

protected:
    explicit SourceController(Timeline::CSource& clip);

    bool NeedsRows() const override { return false; }
    std::unique_ptr<MediaStrip> CreateMediaStrip() override;
    ColourOffsets GetColourOffsets() const override { return ClipColours; }
    virtual std::unique_ptr<MediaDisplay> CreateMediaDisplay(MediaDisplay::Extent extent) = 0;

private:
    Strip* GetStripOf(MediaDisplay::Extent extent) const; // null while that row is closed

    std::unique_ptr<MediaDisplay> m_displays[2]; // by extent; only while they can be seen
};

class AudioFileSourceController : public SourceController {
public:
    explicit AudioFileSourceController(Timeline::CSource& clip) : SourceController(clip) {}
    bool Accept(Visitor& visitor) override;
    void SetShowWaveforms(bool show) override; // also when the user has cancelled its peak file

protected:
    std::unique_ptr<AttributeController> CreateAttributeController(AttributeType type) override;
    std::unique_ptr<MediaDisplay> CreateMediaDisplay(MediaDisplay::Extent extent) override;
};

class VideoSourceController : public SourceController {
public:
    explicit VideoSourceController(Timeline::CSource& clip) : SourceController(clip) {}
    bool Accept(Visitor& visitor) override;

protected:
    std::unique_ptr<AttributeController> CreateAttributeController(AttributeType type) override;
    std::unique_ptr<MediaDisplay> CreateMediaDisplay(MediaDisplay::Extent extent) override;
};

class VideoFileSourceController : public VideoSourceController {
public:
    using VideoSourceController::VideoSourceController;

protected:
    std::unique_ptr<AttributeController> CreateAttributeController(AttributeType type) override;
};

class VideoProcSourceController : public VideoSourceController {
public:
    using VideoSourceController::VideoSourceController;

protected:
    std::unique_ptr<AttributeController> CreateAttributeController(AttributeType type) override;
};

class DrawSourceController : public VideoSourceController {
public:
    using VideoSourceController::VideoSourceController;

protected:
    std::unique_ptr<AttributeController> CreateAttributeController(AttributeType type) override;
};

} // namespace TimelineUI
