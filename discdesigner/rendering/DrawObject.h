#pragma once

#include "discdesigner/rendering/RendererInfo.h"
#include "discdesigner/templates/XmlItems.h"
#include "engine/foundation/Bitmap.h"
#include "platform/drawing/GlyphOutlines.h"
#include "platform/geometry/DblQuad.h"
#include "platform/geometry/PolyCurve.h"
#include "platform/raster/LayerEffects.h"

// A chapter that moves on its button: from where, and for how long it has played.
struct PlayingChapter {
    OrvanAV::CTPos begin;
    OrvanAV::CTDur played;
};

// Something on a page, ready to be drawn. Each kind is also the object of the design that it shows: a title that is
// drawn is an XmlTitle, placed in the units of the page. Only its maker changes it, and only before giving it to
// others; from then on any thread can draw and measure it.
class DrawObject : public virtual XmlRefCount {
public:
    // Draws it onto the picture of a page, with 32 bits a pixel.
    virtual void Draw(OrvanGDI::CLtBitmap& page, const RendererInfo& info) const = 0;
    bool IsShown(const RendererInfo& info) const;

    // Where it lies on the page, in its units.
    struct Quads {
        O2DDblQuad frame = {};       // that it was given
        O2DDblQuad outline = {};     // of what is in it
        O2DDblQuad border = {};      // the same with its line
        O2DDblQuad effects = {};     // all that may be drawn; upright
        O2DLtGeneral transform = {}; // from its own plane, where the frame begins at 0
    };
    virtual Quads GetLogicalQuads() const { return {}; } // a background lies everywhere

    const CLayerEffects& GetLayerEffects() const { return m_effects; }
    void SetLayerEffects(const CLayerEffects& effects) { m_effects = effects; }
    bool GetVisible() const { return m_visible; }
    void SetVisible(bool visible) { m_visible = visible; }
    // Of a chapter in the layout, counted from 0. An empty one could have a chapter.
    int GetPlace() const { return m_place; }
    bool GetEmptyPlace() const { return m_emptyPlace; }
    void SetPlace(int place, bool empty) { m_place = place, m_emptyPlace = empty; }
    const std::optional<OrvanAV::CTPos>& GetPosterFrame() const { return m_posterFrame; } // of the chapter it shows
    const std::optional<PlayingChapter>& GetPlaying() const { return m_playing; }
    void SetPosterFrame(const OrvanAV::CTPos& time, const std::optional<PlayingChapter>& playing = {}) {
        m_posterFrame = time, m_playing = playing;
    }

private:
    CLayerEffects m_effects;
    std::optional<OrvanAV::CTPos> m_posterFrame;
    std::optional<PlayingChapter> m_playing;
    int m_place = 0;
    bool m_visible = true;
    bool m_emptyPlace = false;
};

// What is drawn on a layer of its own, with effects around it.
class OutlineDrawObject : public DrawObject {
public:
    void Draw(OrvanGDI::CLtBitmap& page, const RendererInfo& info) const override;
    Quads GetLogicalQuads() const override;

protected:
    struct Shape { // in the object's own plane
        CSize frame;
        O2DOutline outline;
        O2DOutline underline = {};
        std::vector<PlacedGlyph> emoji = {}; // which have colours of their own

        O2DDblRect GetBBox() const;
    };
    virtual Shape GetShape() const; // a rectangle that fills its frame
    virtual double GetBorderWidth() const { return 0; }
    virtual void DrawLayer(OrvanAV::CBitmap& layer, const Shape& shape, const O2DLtGeneral& toLayer,
                           const RendererInfo& info) const = 0;

    // The picture of its chapter, as large as its frame; null without.
    Kernel::CPtr<OrvanGDI::CLtBitmap> GetPoster(const RendererInfo& info) const;

private:
    virtual const XmlItem& GetItem() const = 0; // itself
    Quads GetLogicalQuads(const Shape& shape) const;
};
