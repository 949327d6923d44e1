#pragma once

// The headers of tracks, groups and drawn objects. A button opens the menu of their attributes; a row that is high
// enough has sliders for how loud or how opaque all of it is.

#include "app/timeline/Slider.h"
#include "app/timeline/UIHeader.h"

namespace Timeline {
class CAudioObject;
class CVideoObject;
} // namespace Timeline

namespace TimelineUI {

class ObjectController;

class ObjectHeader : public UIHeader {
public:
    explicit ObjectHeader(ObjectController& controller);

    void SetRect(const CRect& rect) override;
    void Refresh() override;
    void OnDraw(CDC& dc) override;
    void OnCommand(int id) override;

protected:
    void CreateExtraButtons() override;
    bool IsSelectionOwner() const override;
    ObjectController& GetObject() const;
    void CreateSlider(Slider& slider, int command, UINT labelId);
    CRect GetLineRect(int line) const; // 0 is the one below the name; empty when the row is too low

private:
    ButtonLayout m_attributes;
};

class AudioObjectHeader : public ObjectHeader {
public:
    using ObjectHeader::ObjectHeader;

    void SetRect(const CRect& rect) override;
    void Refresh() override;
    void OnCommand(int id) override;

protected:
    void CreateExtraButtons() override;

private:
    Timeline::CAudioObject& GetSound() const;

    GainSlider m_gain;
    Slider m_pan{std::make_unique<PanEnvMapper>()};
};

class VideoObjectHeader : public ObjectHeader {
public:
    using ObjectHeader::ObjectHeader;

    void SetRect(const CRect& rect) override;
    void Refresh() override;
    void OnCommand(int id) override;

protected:
    void CreateExtraButtons() override;

private:
    Timeline::CVideoObject& GetPicture() const;

    Slider m_opacity{std::make_unique<OpacityEnvMapper>()};
    ButtonLayout m_blendMode; // of tracks
};

} // namespace TimelineUI
