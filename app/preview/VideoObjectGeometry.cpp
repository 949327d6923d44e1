#include "app/preview/VideoObjectGeometry.h"

#include "app/document/CropAspect.h"
#include "app/document/DrawObjects.h"
#include "app/document/Effects.h"
#include "app/document/KestravaDoc.h"
#include "app/document/Transition.h"
#include "engine/effects/TextParams.h"
#include "engine/effects/colour/ChromaKey.h"
#include "engine/effects/colour/Mask.h"
#include "engine/parameters/CropParams.h"

using namespace OrvanAV;
using namespace Timeline;

namespace {

using Ancestors = CTreeIterator_Ancestors<const CVideoObject, const CTimeObject>;

// Null when the envelope is of other sets.
template<class Params>
Kernel::CPtr<Params> Evaluate(const CKeyframeEnvelope& envelope, CTPos time) {
    const Kernel::CPtr<CParams> params = envelope.GetFunction().Evaluate(time);
    return dynamic_cast<Params*>(params.Get());
}

Kernel::CPtr<CMotionParams> GetMotionAt(const CVideoObject& object, CTPos time) {
    const CKeyframeEnvelope& envelope = GetMotionEnvelope(object);
    const Kernel::CPtr<CMotionParams> motion = envelope.IsMuted() ? nullptr : Evaluate<CMotionParams>(envelope, time);
    return motion ? motion.Get() : new CMotionParams;
}

// As the renderer gets it.
template<class Params = CSourceParams>
Kernel::CPtr<Params> GetPicture(const CKeyframeEnvelope& envelope, CTPos time, const CDIBFormat& format) {
    const Kernel::CPtr<Params> picture = Evaluate<Params>(envelope, time);
    if (picture) {
        double x = envelope.GetSpatialScale(), y = x;
        picture->DoScale(x, y);
        picture->SetDIBFormat(format);
    }
    return picture;
}

// What a file's picture covers of the frame: not the bars beside it.
O2DDblRect GetCovered(const CVideoFileSource& clip, CTPos time, const O2DDblRect& frame) {
    const CKeyframeEnvelope& envelope = GetCropEnvelope(clip);
    const Kernel::CPtr<const CCropParams> crop = envelope.IsMuted() ? nullptr : Evaluate<CCropParams>(envelope, time);
    if (!crop) {
        return frame;
    }
    const O2DDblRect part = crop->GetDstRect(CropAspect(clip).source, frame.right / frame.bottom);
    return O2DLtScale(frame.right, frame.bottom).ApplyTo(part);
}

// Its opacity changes over time, or it is switched off now and then.
bool HasFade(const CVideoObject& object) {
    for (int kind = 0; kind < CEnvelopeGroup::SlotCount; ++kind) {
        const auto* const numbers =
            dynamic_cast<const Timeline::CNodeEnvelope*>(object.GetEnvelopeGroup()->GetEnvelope(kind));
        if (numbers && !numbers->IsDefault()) {
            return true;
        }
    }
    return false;
}

// Other effects soften its edge at most.
bool MakeHoles(const CEffectBase& effects) {
    if (const auto* const effect = dynamic_cast<const CEffect*>(&effects)) {
        const CParams* const params = effect->GetEnvelope().GetDefaultParams();
        return dynamic_cast<const Effects::CChromaKeyParams*>(params) ||
               dynamic_cast<const Effects::CMaskParams*>(params);
    }
    const CEffectBase* child = effects.GetChild();
    while (child && !MakeHoles(*child)) {
        child = child->GetRightSibling();
    }
    return child;
}

} // namespace

// Every clip is fitted into the film's frame before it moves, so the size of its own file does not count.
VideoObjectGeometry::VideoObjectGeometry(const CVideoObject& object, CTPos position)
    : m_object(object), m_position(position) {
    if (const CVideoStreamInfo* const film = GetOutermostVideoStreamInfo(*object.GetTimeObject())) {
        m_format = film->GetDIBFormat();
    }
}

VideoObjectGeometry VideoObjectGeometry::At(const CVideoObject& object, CTPos timelineTime) {
    return {object, object.GetTimeObject()->GetTimelineXForm().GetInverse().ApplyTo(timelineTime, Round_Nearest)};
}

VideoObjectGeometry VideoObjectGeometry::AtCaret(const CVideoObject& object) {
    return At(object, GetOpenDocument()->GetCaret());
}

CTPos VideoObjectGeometry::GetTimeOf(const CTimeObject& other) const {
    const CTimeXForm toOther = m_object.GetTimeObject()->GetTimelineXForm() + other.GetTimelineXForm().GetInverse();
    return toOther.ApplyTo(m_position, Round_Nearest);
}

O2DDblRect VideoObjectGeometry::GetFrameRect() const {
    return {0, 0, m_format.GetSquareWidth(), static_cast<double>(m_format.GetHeight())};
}

bool VideoObjectGeometry::IsShown() const {
    for (Ancestors i(*m_object.GetTimeObject()); const CVideoObject* const object = i.Get(); i.Next()) {
        const CTimeObject& node = *object->GetTimeObject();
        const CTPos time = GetTimeOf(node);
        if (object->IsMuted() ||
            (node.IsSource() && (time < node.GetRange().GetLeft() || time >= node.GetRange().GetRight())) ||
            (object->GetSoloed() && !object->IsSoloed())) {
            return false;
        }
    }
    return true;
}

bool VideoObjectGeometry::IsOpaque() const {
    const auto* const file = dynamic_cast<const CVideoFileSource*>(&m_object);
    if (!file || file->IsOffline() || !file->GetStreamInfo() ||
        IsDrawnWithAlpha(file->GetStreamInfo()->GetDIBFormat().GetPixelFormat())) {
        return false;
    }
    for (const bool out : {false, true}) {
        const CTransition* const transition = file->GetTransition(out);
        if (transition && transition->GetLocalRange().Contains(m_position)) {
            return false;
        }
    }
    for (Ancestors i(*m_object.GetTimeObject()); const CVideoObject* const object = i.Get(); i.Next()) {
        if (object->GetOpacity() < 1 || object->GetBlendMode() != LayerBlend_Normal || HasFade(*object) ||
            MakeHoles(*object->GetEffectGroup())) {
            return false;
        }
    }
    return true;
}

// --- Its place -------------------------------------------------------------------------------------------------------
O2DDblRect VideoObjectGeometry::GetBounds() const {
    if (const auto* const text = dynamic_cast<const CTextObject*>(&m_object)) {
        const auto params = GetPicture<Sources::CTextParams>(text->GetTextEnvelope(), m_position, m_format);
        return params ? params->GetTextRect() : CRect();
    }
    if (const auto* const made = dynamic_cast<const CVideoProcSource*>(&m_object)) { // a shape may leave room
        if (const Kernel::CPtr<CSourceParams> params = GetPicture(made->GetParamsEnvelope(), m_position, m_format)) {
            return params->GetSourceRect(nullptr);
        }
    }
    const auto* const file = dynamic_cast<const CVideoFileSource*>(&m_object);
    return file ? GetCovered(*file, m_position, GetFrameRect()) : GetFrameRect();
}

Kernel::CPtr<CMotionParams> VideoObjectGeometry::GetMotion() const {
    return GetMotionAt(m_object, m_position);
}

O2DLtPlanar VideoObjectGeometry::GetMotionTransform(const CVideoObject& object) const {
    O2DLtPlanar transform;
    GetMotionAt(object, GetTimeOf(*object.GetTimeObject()))->GetComposed(transform, m_format);
    return transform;
}

O2DLtPlanar VideoObjectGeometry::GetOwnTransform() const {
    return GetMotionTransform(m_object);
}

O2DLtPlanar VideoObjectGeometry::GetTransform() const {
    O2DLtPlanar transform;
    for (Ancestors i(*m_object.GetTimeObject()); const CVideoObject* const object = i.Get(); i.Next()) {
        if (dynamic_cast<const CDrawSource*>(object)) {
            transform += m_frameOffset;
        }
        transform += GetMotionTransform(*object);
    }
    return transform;
}

O2DDblQuad VideoObjectGeometry::GetOutline() const {
    O2DDblQuad outline(GetBounds());
    outline.Transform(GetTransform());
    return outline;
}

O2DDblPoint VideoObjectGeometry::GetCentre() const {
    const Kernel::CPtr<CMotionParams> motion = GetMotion();
    const O2DDblRect frame = GetFrameRect();
    return GetTransform().ApplyTo(O2DDblPoint(motion->GetCentreX() * frame.right, motion->GetCentreY() * frame.bottom));
}

O2DLtPlanar VideoObjectGeometry::GetNewOwnTransform(const O2DLtBase& change) const {
    const O2DLtPlanar whole = GetTransform();
    O2DLtPlanar back;
    return whole.GetInverse(back) ? whole + change + back + GetOwnTransform() : O2DLtPlanar();
}

Kernel::CPtr<CMotionParams> VideoObjectGeometry::GetNewMotion(const O2DLtBase& change,
                                                              const O2DDblPoint& centre) const {
    O2DLtPlanar back;
    if (!(GetTransform() + change).GetInverse(back)) {
        return nullptr;
    }
    const Kernel::CPtr<CMotionParams> motion = GetMotion();
    motion->SetComposed(GetNewOwnTransform(change), back.ApplyTo(centre), m_format, motion->GetRotation());
    return motion;
}

// --- Titles that roll or crawl ---------------------------------------------------------------------------------------
const CDrawSource* VideoObjectGeometry::GetTitle() const {
    const auto* const part = dynamic_cast<const CDrawObject*>(&m_object);
    return part ? part->GetDrawSource() : dynamic_cast<const CDrawSource*>(&m_object);
}

CRect VideoObjectGeometry::GetContentRect(const CDrawSource& title) const {
    CRect content;
    for (const CTimeObject* part = title.GetChild(); part; part = part->GetRightSibling()) {
        const auto* const text = dynamic_cast<const CTextObject*>(part);
        if (const auto params = text ? GetPicture(text->GetTextEnvelope(), GetTimeOf(*part), m_format) : nullptr) {
            content |= GetMotionTransform(*text).ApplyToMaxRect(params->GetSourceRect(nullptr));
        }
    }
    return content;
}

CRect VideoObjectGeometry::GetCanvasRect() const {
    const CRect frame = GetFrameRect().Round();
    const CDrawSource* const title = GetTitle();
    CRect canvas = title ? GetContentRect(*title) : CRect();
    if (canvas.IsRectEmpty()) {
        return frame;
    }
    const int direction = title->GetScrollDirection();
    canvas.InflateRect(direction == Scroll_Left || direction == Scroll_Right ? frame.Width() : 0,
                       direction == Scroll_Up || direction == Scroll_Down ? frame.Height() : 0);
    return canvas;
}

// From just outside one edge of the frame to just outside the other.
O2DLtTranslate VideoObjectGeometry::GetFrameOffset() const {
    const CDrawSource* const title = GetTitle();
    const int direction = title ? title->GetScrollDirection() : Scroll_None;
    const CRect content = direction != Scroll_None ? GetContentRect(*title) : CRect();
    if (content.IsRectEmpty() || title->GetRange().IsEmpty()) {
        return {};
    }
    const double part = title->GetRange().GetParam(GetTimeOf(*title));
    const double t = direction == Scroll_Up || direction == Scroll_Left ? part : 1 - part;
    const CRect frame = GetFrameRect().Round();
    if (direction == Scroll_Up || direction == Scroll_Down) {
        return {0, TweenNumber(frame.bottom - content.top, frame.top - content.bottom, t)};
    }
    return {TweenNumber(frame.right - content.left, frame.left - content.right, t), 0};
}
