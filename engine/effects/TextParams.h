#pragma once

// A title: a column of text, drawn with the middle of its width and its first baseline on the middle of the frame. What
// moves it elsewhere is the transform of its layer.

#include "engine/effects/SourceParams.h"
#include "engine/text/TextAnimatorParams.h"
#include "engine/text/TextColumn.h"
#include "platform/raster/LayerEffects.h"

namespace OrvanAV::Sources {

class CTextParams : public CSourceParams {
public:
    // How the titles of the first films were placed. None of it moves what is drawn: when such a film is opened, it
    // becomes the motion and the effects of a clip.
    class CData {
    public:
        using Scroll_Dir = ScrollDirection;
        enum AlignH : std::int32_t { AlignH_Left, AlignH_Centre, AlignH_Right };
        enum AlignV : std::int32_t { AlignV_Top, AlignV_Middle, AlignV_Bottom };

        Scroll_Dir GetScroll() const { return m_scroll; }
        void SetScroll(Scroll_Dir scroll) { m_scroll = scroll; }
        bool IsHorzScroll() const { return m_scroll == Scroll_Left || m_scroll == Scroll_Right; }
        bool IsVertScroll() const { return m_scroll == Scroll_Up || m_scroll == Scroll_Down; }
        // Which point of the text's box lies on the align point, which is in fractions of the frame.
        AlignH GetAlignH() const { return m_alignH; }
        void SetAlignH(AlignH align) { m_alignH = align; }
        AlignV GetAlignV() const { return m_alignV; }
        void SetAlignV(AlignV align) { m_alignV = align; }
        const O2DDblPoint& GetAlignPoint() const { return m_alignPoint; }
        void SetAlignPoint(const O2DDblPoint& point) { m_alignPoint = point; }
        const CLayerEffects& GetLayerEffects() const; // of the whole title; read, but no longer stored

        bool operator==(const CData& other) const; // whatever their effects

    private:
        friend CTextParams;

        Scroll_Dir m_scroll = Scroll_None;
        AlignH m_alignH = AlignH_Centre;
        AlignV m_alignV = AlignV_Middle;
        O2DDblPoint m_alignPoint{0.5, 0.5};
        std::shared_ptr<const CLayerEffects> m_effects; // null for none: a title is copied for every frame
    };

    CTextParams() = default;               // without a column
    CTextParams(const CTextParams& other); // with the sharable form of its column
    CTextParams& operator=(const CTextParams&) = default;

    const CTextColumn* GetColumn() const { return m_column; } // may be null
    CTextColumn* GetWritableColumn();                         // user-interface thread; never null
    void SetText(const CString& text, int points);            // in the place of what is selected
    const CData& GetData() const { return m_data; }
    void SetData(const CData& data) { m_data = data; }

    // From story units to pixels: their size alone; placed on a frame, by default the film's; and with what the set has
    // taken over.
    O2DLtScale GetLogToDevScale() const;
    O2DLtGeneral GetTextTransform(const CSize* frame = nullptr) const;
    O2DLtPlanar GetFullTransform() const { return GetTextTransform() + GetTakenTransform(); }
    CRect GetTextRect() const;            // in pixels, without effects
    O2DDblPoint GetLogTextCentre() const; // in fractions of the frame
    // The point of the text's box and the point of the frame that the data lay on each other, in fractions of each.
    bool GetAlignPoints(O2DDblPoint& anchor, O2DDblPoint& framePoint, bool scrolling) const;
    O2DLtGeneral ConvertAlignment() const; // from where the title is drawn to where the data want it

    bool IsText() const override { return true; }
    bool IsResultCached() const override { return m_data.GetScroll() == Scroll_None; }
    bool IsUsingProgress() const override { return m_data.GetScroll() != Scroll_None; }
    CRect GetBBox(const CDIBFormat&, double) const override { return {}; }
    CRect GetSourceRect(const CAnimatorParams* animator) const override;

    CTextParams* Clone() const override { return new CTextParams(*this); }
    CTextParams* TweenParams(double progress, const CParams* other) const override;
    CParamsTarget* CreateTarget() const override;
    bool SetIntoTarget(CParamsTarget* target) const override;
    bool IsEqual(const CParams& other) const override; // with the very same column
    void Serialize(CArchive& archive) override;

protected:
    bool Transform(const O2DLtPlanar& offered, O2DLtPlanar& accepted) override;
    bool Scale(double factor) override { return Scale(factor, factor); }
    bool Scale(double x, double y) override;

private:
    CRect GetTextBox() const { return m_column ? m_column->GetTextBox() : CRect(); } // in story units

    Kernel::CPtr<CTextColumn> m_column;
    O2DLtScale m_extraScale;
    CData m_data;
};

class CTextSourceOp : public CSourceOp {
public:
    void SetAnimator(const Animators::CTextAnimatorParams* animator) { m_animator = animator; } // until set anew
    CRect GetDrawnRect() const;                                                                 // in the frame

protected:
    CmdResult RenderSource(SourceRenderTarget& target) override;

private:
    friend CTextParams;

    O2DLtPlanar GetPlacement() const; // from story units to the frame
    void Draw(CGDIContext& context, const O2DLtPlanar& placement) const;
    void Draw(CBitmap& bitmap, const O2DLtPlanar& placement, CBitmapAllocator* allocator) const;
    bool DrawKept(const SourceRenderTarget& target) const;

    Kernel::CPtr<const CTextColumn> m_column;
    O2DLtPlanar m_textTransform, m_accepted;
    CRect m_frameRect; // before what was accepted
    Kernel::CPtr<const Animators::CTextAnimatorParams> m_animator;
};

} // namespace OrvanAV::Sources
