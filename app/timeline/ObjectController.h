#pragma once

// Controllers of the film's own objects: masters and groups, tracks, clips.

#include "app/document/Media.h"
#include "app/timeline/Controller.h"
#include "app/timeline/TimeObjectUIState.h"

namespace TimelineUI {

class MediaDisplay;
class MediaStrip;

class ObjectController : public Controller {
public:
    explicit ObjectController(Timeline::CTimeObject& object) : m_object(object) {}
    ~ObjectController() override;

    Timeline::CTimeObject& GetTimeObject() const { return m_object; }
    Timeline::CMediaObject* GetMediaObject() const { return m_object.GetMediaObject(); }
    MediaStrip* GetMediaStrip() const; // null without a row

    void Attach(Control& control) override;
    CString GetName() const override { return m_object.GetName(); }
    Timeline::CRenamable* GetRenamable() const override { return &m_object; }
    Timeline::CSoloable* GetSoloable() const override { return GetMediaObject(); }
    bool IsSelectedBy(const Selection& selection) const override;
    void AcceptPaster(Timeline::CVisitor& paster) override { m_object.Accept(paster); }
    int GetImageIndex(bool muted) const override { return (muted ? 7 : 9) + GetMediaObject()->IsVideo(); }

    bool IsCollapsed() const override { return GetState().collapsed; }
    void SetCollapsed(bool collapsed) override { Set(GetState().collapsed, collapsed); }
    bool IsMinimised() const override { return GetState().minimised; }
    void SetMinimised(bool minimised) override { Set(GetState().minimised, minimised); }
    int GetRowHeight() const override { return GetState().rowHeight; }
    void SetRowHeight(int height) override { Set(GetState().rowHeight, height); }
    bool ShowsWaveforms() const { return GetState().showWaveforms; }
    void SetShowWaveforms(bool show) { Set(GetState().showWaveforms, show); }

    void OnUpdate(HintObject& hint) override;
    void Synchronise() override;

protected:
    virtual bool IsInitiallyMinimised() const { return false; }
    virtual std::unique_ptr<MediaStrip> CreateMediaStrip();
    std::unique_ptr<Header> CreateHeader() override;
    std::unique_ptr<Strip> CreateStrip() override;

private:
    CTimeObjectUIState& GetState() const;
    template<class T>
    void Set(T& field, T value);

    Timeline::CTimeObject& m_object;
};

class GroupController : public ObjectController {
public:
    using ObjectController::ObjectController;
    CString GetMenuName() const override { return u"Group"; }
    std::unique_ptr<Selection> CreateSelection() const override;

protected:
    bool IsInitiallyMinimised() const override { return true; }
    std::pair<double, double> GetColourOffsets() const override { return {-0.06, -0.06}; }
};

class TrackController : public ObjectController {
public:
    using ObjectController::ObjectController;
    Timeline::CTrack& GetTrack() const { return static_cast<Timeline::CTrack&>(GetTimeObject()); }
    CString GetMenuName() const override { return u"Track"; }
    std::unique_ptr<Selection> CreateSelection() const override;
    int GetDefaultRowHeight() const override { return 72; }
    bool HasChildren() const override { return false; } // clips lie in the track's own row

protected:
    std::unique_ptr<MediaStrip> CreateMediaStrip() override;
    std::pair<double, double> GetColourOffsets() const override { return {0.04, -0.04}; }
};

class SourceController : public ObjectController {
public:
    explicit SourceController(Timeline::CTimeObject& clip);
    ~SourceController() override;
    Timeline::CSource& GetSource() const { return static_cast<Timeline::CSource&>(GetTimeObject()); }
    CString GetMenuName() const override { return u"Source"; }
    std::unique_ptr<Selection> CreateSelection() const override;
    Timeline::CMutable* GetMutable() const override { return GetMediaObject(); }
    Timeline::CSoloable* GetSoloable() const override { return nullptr; } // only rows are soloed
    bool IsClipRow() const override { return true; }
    int GetDefaultRowHeight() const override { return 0; }
    void RepaintHeader() override; // it has none: the clip shows it

    void DrawMedia(CDC& dc, const CRect& rect); // in the strip of its track: frames, or the waveform
    void OnMediaReady(std::int64_t place);      // see MediaDisplay
    void UpdateMediaDisplay() override;
    void OnUpdate(HintObject& hint) override;

protected:
    std::unique_ptr<Header> CreateHeader() override { return nullptr; } // made with its first attribute row
    std::unique_ptr<Strip> CreateStrip() override { return nullptr; }
    std::pair<double, double> GetColourOffsets() const override { return {0.14, 0.06}; }

private:
    std::unique_ptr<MediaDisplay> m_media; // since the clip was first drawn, or last changed
};

std::unique_ptr<Controller> CreateObjectController(Timeline::CTimeObject& object);

} // namespace TimelineUI
