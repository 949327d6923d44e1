#pragma once

// Presets: cells that hold a transition, an effect, an animation or an envelope, ready to be dragged onto a clip. They
// show what they do on the sample pictures that came with the program.

#include "app/document/Selections.h"
#include "app/panes/GalleryCell.h"
#include "platform/base/Translation.h"

class CParamsCell : public GalleryCell {
public:
    // The label of a category's default preset is empty: it goes by the name of its folder.
    CString GetLabel() const override { return TranslatedName(m_label); }
    const CString& GetStoredLabel() const { return m_label; }
    void SetLabel(const CString& label) override { m_label = label; }
    CString GetText(int column) const override;
    void DrawIcon(CDC& dc, const CRect& rect) override { DrawThumbnail(dc, rect, m_thumbnailPosition); }
    HCURSOR GetCursorAndHint(CPoint point, CString& hint) override;

    virtual const Timeline::CEnvelope& GetEnvelope() const = 0;
    virtual const Selection& GetSelection() const = 0; // of the object, which stays the cell's
    virtual UINT GetDragHintId() const = 0;            // for the status bar

protected:
    // The thumbnail shows the preview at this fraction of its length.
    CParamsCell(const CString& label, double thumbnailPosition)
        : m_label(label), m_thumbnailPosition(thumbnailPosition) {}

private:
    CString m_label;
    double m_thumbnailPosition;
};

// Holds the object, and copies it with the cell.
template<class Self, class Object, class ObjectSelection, class Base = CParamsCell>
class PresetCellOf : public Base {
public:
    PresetCellOf(const Object& object, const CString& label, double thumbnailPosition = 0.5)
        : Base(label, thumbnailPosition), m_object(Copy(object)) {}
    PresetCellOf(const PresetCellOf& other) : Base(other), m_object(Copy(*other.m_object)) {}

    std::unique_ptr<OrvanUiGdi::TreeList::Cell> Clone() const override {
        return std::make_unique<Self>(static_cast<const Self&>(*this));
    }
    const Selection& GetSelection() const override { return m_selection; }

protected:
    static std::unique_ptr<Object> Copy(const Object& object) {
        return std::unique_ptr<Object>(static_cast<Object*>(object.Clone().release()));
    }

    const std::unique_ptr<Object> m_object;

private:
    const ObjectSelection m_selection{*m_object};
};

class TransitionCell : public PresetCellOf<TransitionCell, Timeline::CVideoTransition, TransitionSelection> {
public:
    using PresetCellOf::PresetCellOf;
    const Timeline::CEnvelope& GetEnvelope() const override { return *m_object->GetEnvelope(); }
    UINT GetDragHintId() const override;
    std::optional<Preview> BuildPreview(const PreviewTarget& target) override;
};

class AnimationCell : public PresetCellOf<AnimationCell, Timeline::CAnimation, AnimationSelection> {
public:
    using PresetCellOf::PresetCellOf;
    const Timeline::CEnvelope& GetEnvelope() const override { return *m_object->GetEnvelope(); }
    UINT GetDragHintId() const override;
    std::optional<Preview> BuildPreview(const PreviewTarget& target) override;
};

class EffectCell : public PresetCellOf<EffectCell, Timeline::CVideoEffect2, EffectSelection> {
public:
    // An effect that works on the edges of a picture is shown on one that is cut out by a mask.
    EffectCell(const Timeline::CVideoEffect2& effect, const CString& label, bool masked)
        : PresetCellOf(effect, label), m_masked(masked) {}
    const Timeline::CEnvelope& GetEnvelope() const override { return m_object->GetEnvelope(); }
    UINT GetDragHintId() const override;
    std::optional<Preview> BuildPreview(const PreviewTarget& target) override;

private:
    COLORREF GetBackdrop() const override { return m_masked ? RGB(150, 150, 150) : RGB(0, 0, 0); } // for shadows
    static std::optional<Preview> AddTrack(const PreviewTarget& target, Timeline::CSource& clip);
    static std::optional<Preview> BuildKeyPreview(const PreviewTarget& target, COLORREF colour);

    bool m_masked;
};

class AudioEffectCell : public PresetCellOf<AudioEffectCell, Timeline::CAudioEffect, EffectSelection> {
public:
    using PresetCellOf::PresetCellOf;
    const Timeline::CEnvelope& GetEnvelope() const override { return m_object->GetEnvelope(); }
    CString GetText(int column) const override;
    UINT GetDragHintId() const override;
    void DrawIcon(CDC& dc, const CRect& rect) override;
    std::optional<Preview> BuildPreview(const PreviewTarget&) override { return {}; }
};

class EnvelopeCell : public CParamsCell {
public:
    UINT GetDragHintId() const override;
    std::optional<Preview> BuildPreview(const PreviewTarget& target) override; // of those that change the picture

protected:
    using CParamsCell::CParamsCell;
};

class KeyframeEnvelopeCell
    : public PresetCellOf<KeyframeEnvelopeCell, Timeline::CKeyframeEnvelope, KeyframeEnvSelection, EnvelopeCell> {
public:
    using PresetCellOf::PresetCellOf;
    const Timeline::CEnvelope& GetEnvelope() const override { return *m_object; }
};

class NodeEnvelopeCell
    : public PresetCellOf<NodeEnvelopeCell, Timeline::CNodeEnvelope, NodeEnvSelection, EnvelopeCell> {
public:
    using PresetCellOf::PresetCellOf;
    const Timeline::CEnvelope& GetEnvelope() const override { return *m_object; }
    void DrawIcon(CDC& dc, const CRect& rect) override; // its curve
};
