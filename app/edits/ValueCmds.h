#pragma once

// Commands that give each object of a selection one value: gain, opacity, a name.

#include "app/document/KestravaCmd.h"
#include "app/document/SelectionCreators.h"
#include "app/edits/Exchange.h"

// Get and Set of a derived class say which value it is. Several changes of the same objects in a row are one step.
template<class T, class V>
class ValueCmd : public CKestravaCmd {
public:
    bool IsNoOp() const override {
        return std::ranges::all_of(m_objects, [this](const T* object) { return IsSame(Get(*object), m_value); });
    }
    bool CanMerge(OCCmd* newer) const override {
        return typeid(*newer) == typeid(*this) && static_cast<ValueCmd*>(newer)->m_objects.HoldsSame(m_objects);
    }
    const Selection* GetSelection() const override { return &m_objects; }

protected:
    explicit ValueCmd(V value) : m_value(std::move(value)) {}
    ValueCmd(const PtrSelection<T>& objects, V value) : m_objects(objects), m_value(std::move(value)) {}

    virtual V Get(const T& object) const = 0;
    virtual void Set(T& object, const V& value) const = 0;
    virtual bool IsSame(const V& a, const V& b) const { return a == b; }

    void Change() override {
        for (T* object : m_objects) {
            m_values.Keep(object, m_value);
        }
        Exchange();
    }
    void Exchange() override {
        m_values.Exchange([this](const T& object) { return Get(object); },
                          [this](T& object, const V& value) { Set(object, value); });
    }

    PtrSelection<T> m_objects;

private:
    const V m_value;
    SavedValues<T, V> m_values;
};

// Of the sound, or the picture, of time objects. Those that have none are left out.
template<class Media, class V>
class MediaValueCmd : public ValueCmd<Media, V> {
public:
    using ValueCmd<Media, V>::ValueCmd;
    void SetSelection(const Selection& objects) {
        using Creator = std::conditional_t<std::is_same_v<Media, Timeline::CAudioObject>, AudioObjectSelectionCreator,
                                           VideoObjectSelectionCreator>;
        Creator creator(this->m_objects);
        objects.Traverse(creator);
        for (Media* media : this->m_objects) {
            m_timeObjects.Add(media->GetTimeObject());
        }
    }
    const Selection* GetSelection() const override { return &m_timeObjects; }

private:
    TimeObjectSelection m_timeObjects;
};

class GainCmd : public MediaValueCmd<Timeline::CAudioObject, OrvanAV::CGain> {
public:
    explicit GainCmd(const OrvanAV::CGain& gain) : MediaValueCmd(gain) {}
    CString GetDescription(int lengthLimit) const override;

protected:
    OrvanAV::CGain Get(const Timeline::CAudioObject& object) const override { return object.GetGain(); }
    void Set(Timeline::CAudioObject& object, const OrvanAV::CGain& gain) const override { object.SetGain(gain); }
};

struct PanSetting {
    double position = 0; // -1 left, 1 right
    std::int32_t mode = 0;

    friend bool operator==(const PanSetting& a, const PanSetting& b) {
        return std::abs(a.position - b.position) <= 1e-6 && a.mode == b.mode;
    }
};

class PanCmd : public MediaValueCmd<Timeline::CAudioObject, PanSetting> {
public:
    explicit PanCmd(const PanSetting& pan) : MediaValueCmd(pan) {}
    CString GetDescription(int lengthLimit) const override;

protected:
    PanSetting Get(const Timeline::CAudioObject& object) const override {
        return {object.GetPan(), object.GetPanMode()};
    }
    void Set(Timeline::CAudioObject& object, const PanSetting& pan) const override {
        object.SetPan(pan.position, pan.mode);
    }
};

class OpacityCmd : public MediaValueCmd<Timeline::CVideoObject, double> {
public:
    explicit OpacityCmd(double opacity) : MediaValueCmd(opacity) {}
    CString GetDescription(int lengthLimit) const override;

protected:
    double Get(const Timeline::CVideoObject& object) const override { return object.GetOpacity(); }
    void Set(Timeline::CVideoObject& object, const double& opacity) const override { object.SetOpacity(opacity); }
    bool IsSame(const double& a, const double& b) const override { return std::abs(a - b) <= 1e-6; }
};

class BlendModeCmd : public MediaValueCmd<Timeline::CVideoObject, OrvanAV::LayerBlend> {
public:
    BlendModeCmd(const VideoObjectSelection& objects, OrvanAV::LayerBlend mode);
    CString GetDescription(int lengthLimit) const override;
    bool CanMerge(OCCmd*) const override { return false; }

protected:
    OrvanAV::LayerBlend Get(const Timeline::CVideoObject& object) const override { return object.GetBlendMode(); }
    void Set(Timeline::CVideoObject& object, const OrvanAV::LayerBlend& mode) const override {
        object.SetBlendMode(mode);
    }
};

// Mutes all of them, unless all are muted already: then they can be heard and seen again.
class MuteCmd : public ValueCmd<Timeline::CMutable, bool> {
public:
    explicit MuteCmd(const MutableSelection& objects);
    CString GetDescription(int lengthLimit) const override;
    bool CanMerge(OCCmd*) const override { return false; }
    void Notify(int hint) const override { SendHint(hint, m_objects, HowChanged::CameOrWent); }

protected:
    bool Get(const Timeline::CMutable& object) const override { return object.IsMuted(); }
    void Set(Timeline::CMutable& object, const bool& muted) const override { object.SetMuted(muted); }
};

// The same for solo. A muted object that is soloed can be heard again.
class SoloCmd : public CKestravaCmd {
public:
    explicit SoloCmd(const SoloableSelection& objects) : m_objects(objects) {}
    CString GetDescription(int lengthLimit) const override;
    bool IsNoOp() const override { return m_objects.IsEmpty(); }
    const Selection* GetSelection() const override { return &m_objects; }
    void Notify(int hint) const override { SendHint(hint, m_objects, HowChanged::CameOrWent); }

protected:
    void Change() override;
    void Exchange() override;

private:
    struct State {
        bool soloed, muted;
    };
    const SoloableSelection m_objects;
    SavedValues<Timeline::CSoloable, State> m_states;
};

class RenameCmd : public ValueCmd<Timeline::CRenamable, CString> {
public:
    RenameCmd(Timeline::CRenamable& object, const CString& name)
        : ValueCmd(PtrSelection<Timeline::CRenamable>(object), name), m_name(name) {}
    CString GetDescription(int lengthLimit) const override;
    bool CanMerge(OCCmd*) const override { return false; }

protected:
    CString Get(const Timeline::CRenamable& object) const override { return object.GetStoredName(); }
    void Set(Timeline::CRenamable& object, const CString& name) const override { object.SetName(name); }

private:
    const CString m_name;
};

// Whether a sound fades by factors instead of positions of a fader.
class CrossfadeModeCmd : public ValueCmd<Timeline::CAudioTransition, bool> {
public:
    CrossfadeModeCmd(Timeline::CAudioTransition& transition, bool fadeCurve)
        : ValueCmd(PtrSelection<Timeline::CAudioTransition>(transition), fadeCurve) {}
    CString GetDescription(int lengthLimit) const override;
    bool CanMerge(OCCmd*) const override { return false; }

protected:
    bool Get(const Timeline::CAudioTransition& transition) const override { return transition.IsFadeCurve(); }
    void Set(Timeline::CAudioTransition& transition, const bool& curve) const override {
        transition.SetFadeCurve(curve);
    }
};

// Switches whether a caption lasts as long as the clip that it stands under.
class AutoCaptionCmd : public ValueCmd<Timeline::CDrawSource, bool> {
public:
    explicit AutoCaptionCmd(Timeline::CDrawSource& caption)
        : ValueCmd(PtrSelection<Timeline::CDrawSource>(caption), !caption.IsMatchingClip()) {}
    CString GetDescription(int lengthLimit) const override;
    bool CanMerge(OCCmd*) const override { return false; }

protected:
    bool Get(const Timeline::CDrawSource& caption) const override { return caption.IsMatchingClip(); }
    void Set(Timeline::CDrawSource& caption, const bool& match) const override { caption.SetMatchingClip(match); }
};

// Of titles that run through the picture.
class ScrollDirectionCmd : public ValueCmd<Timeline::CDrawSource, std::int32_t> {
public:
    ScrollDirectionCmd(const PtrSelection<Timeline::CDrawSource>& titles, std::int32_t direction)
        : ValueCmd(titles, direction) {}
    CString GetDescription(int lengthLimit) const override;
    bool CanMerge(OCCmd*) const override { return false; }

protected:
    std::int32_t Get(const Timeline::CDrawSource& title) const override { return title.GetScrollDirection(); }
    void Set(Timeline::CDrawSource& title, const std::int32_t& direction) const override {
        title.SetScrollDirection(direction);
    }
};
