#pragma once

// Controllers of the film's own objects: masters and groups, tracks, the drawn objects of a title; clips are in
// SourceController.h. How the user has left their rows is stored with the film.

#include "app/document/Media.h"
#include "app/timeline/Controller.h"
#include "app/timeline/TimeObjectUIState.h"

namespace Timeline {
class CDrawObject;
}

namespace TimelineUI {

class AttributeController;
class DrawObjectStrip;
class EnvelopeStrip;
class MediaStrip;
class TrackMediaStrip;

class ObjectController : public Controller {
public:
    ~ObjectController() override;
    bool Accept(Visitor& visitor) override;

    Timeline::CTimeObject& GetTimeObject() const { return m_object; }
    Timeline::CMediaObject& GetMediaObject() const { return *m_object.GetMediaObject(); }
    bool IsAudio() const { return !GetMediaObject().IsVideo(); }
    Section GetSection() const { return IsAudio() ? Section::Audio : Section::Video; }
    virtual bool IsClip() const { return false; }
    MediaStrip* GetMediaStrip() const; // what draws its own row; null for a clip

    CString GetName() const override { return m_object.GetName(); }
    Timeline::CRenamable* GetRenamable() const override { return &m_object; }
    Timeline::CSoloable* GetSoloable() const override { return &GetMediaObject(); }
    bool IsSelectedBy(const Selection& selection) const override;
    void AcceptPaster(Timeline::CVisitor& paster) override { m_object.Accept(paster); }
    int GetImageIndex(bool muted) const override { return (muted ? 7 : 9) + !IsAudio(); }

    bool IsCollapsed() const override { return HasOwnRow() && GetState().collapsed; } // or nothing could unfold it
    void SetCollapsed(bool collapsed) override;
    bool IsMinimised() const override { return GetState().minimised; }
    void SetMinimised(bool minimised) override;
    int GetRowHeight() const override;
    void SetRowHeight(int height) override;
    int GetDefaultRowHeight() const override { return 72; }
    void SetNoOwnRow(bool none) override;
    bool ShowsWaveforms() const { return GetState().showWaveforms; }
    virtual void SetShowWaveforms(bool show);

    // --- Attribute rows. What the user opens closes the others, unless they are pinned; `quiet` does just what is
    // asked. The caller tells the windows with Hint_RowsRefreshed or Hint_RowsChanged. ---
    AttributeController* ShowAttribute(AttributeType type, bool quiet); // null: the object has none of this type
    void HideAttribute(AttributeType type, bool quiet);
    void HideAllAttributes(bool quiet);
    AttributeController* GetAttributeController(AttributeType type) const; // null unless it is shown
    std::vector<AttributeController*> GetAttributeControllers() const;
    Controller* GetAttributeFolder() const override { return m_folder.get(); }
    bool IsAttributePinned(AttributeType type) const { return GetState().pinned[static_cast<std::size_t>(type)]; }
    void SetAttributePinned(AttributeType type, bool pinned);
    bool HasActiveAttributes() const; // an envelope that does something, or an effect on its picture
    int GetAttributesImage() const;   // shows both that and whether rows are open; among the timeline's icons
    EnvelopeStrip* FindEnvelopeStrip(const Timeline::CEnvelope& envelope) const; // null unless a row shows it

    void Synchronise() override;
    virtual void ResetMediaDisplay() {} // the object looks or sounds differently now

protected:
    explicit ObjectController(Timeline::CTimeObject& object) : Controller(&object), m_object(object) {}

    void Attach(Control& control) override;
    void OnInserted() override;
    std::unique_ptr<Header> CreateHeader() override;
    std::unique_ptr<Strip> CreateStrip() override;
    virtual std::unique_ptr<MediaStrip> CreateMediaStrip() = 0;
    virtual std::unique_ptr<AttributeController> CreateAttributeController(AttributeType type); // or null
    virtual bool IsInitiallyMinimised() const { return false; }

private:
    class Folder;
    CTimeObjectUIState& GetState() const;
    template<class T>
    void Set(T& field, T value);

    Timeline::CTimeObject& m_object;
    std::unique_ptr<Controller> m_folder; // while any attribute row is open
};

class GroupController : public ObjectController {
public:
    explicit GroupController(Timeline::CGroup& group) : ObjectController(group) {}
    bool Accept(Visitor& visitor) override;

    CString GetMenuName() const override { return u"Group"; }
    std::unique_ptr<Selection> CreateSelection() const override;
    bool HasButtons() const override { return false; }

protected:
    std::unique_ptr<MediaStrip> CreateMediaStrip() override;
    bool IsInitiallyMinimised() const override { return true; }
    ColourOffsets GetColourOffsets() const override { return GroupColours; }
};

// A row on which things lie in time.
class BaseTrackController : public ObjectController {
public:
    CString GetMenuName() const override { return u"Track"; }
    bool HasChildren() const override { return false; } // they lie in its own row
    bool IsCollapsed() const override { return false; }

protected:
    using ObjectController::ObjectController;
    ColourOffsets GetColourOffsets() const override { return TrackColours; }
};

class TrackController : public BaseTrackController {
public:
    Timeline::CTrack& GetTrack() const { return static_cast<Timeline::CTrack&>(GetTimeObject()); }
    TrackMediaStrip& GetTrackStrip() const;
    std::unique_ptr<Selection> CreateSelection() const override;

protected:
    explicit TrackController(Timeline::CTrack& track) : BaseTrackController(track) {}
    std::unique_ptr<MediaStrip> CreateMediaStrip() override;
};

class AudioTrackController : public TrackController {
public:
    explicit AudioTrackController(Timeline::CTrack& track) : TrackController(track) {}
    bool Accept(Visitor& visitor) override;
};

class VideoTrackController : public TrackController {
public:
    explicit VideoTrackController(Timeline::CTrack& track) : TrackController(track) {}
    bool Accept(Visitor& visitor) override;
};

// Stands among the attribute rows of its title.
class DrawObjectController : public BaseTrackController {
public:
    explicit DrawObjectController(Timeline::CDrawObject& object);
    Timeline::CDrawObject& GetDrawObject() const;
    std::unique_ptr<Selection> CreateSelection() const override;

protected:
    std::unique_ptr<MediaStrip> CreateMediaStrip() override;
};

// Of the kind that suits the object.
std::unique_ptr<Controller> CreateObjectController(Timeline::CTimeObject& object);

} // namespace TimelineUI
