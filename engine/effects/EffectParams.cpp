#include "engine/effects/EffectParams.h"

#include "platform/common/ArchiveHelpers.h"

namespace OrvanAV {

template class CParamsEnvelope<CEffectParams, CEffectOp>;

namespace {

const Persist::Class<CParamsEnvelope<CEffectParams, CEffectOp>> enteredEnvelope{
    "class OrvanAV::CParamsEnvelope<class OrvanAV::CEffectParams,class OrvanAV::CEffectOp>"};

// A new bitmap for an area. Where it is larger than the picture it must be able to show nothing.
Kernel::CPtr<CBitmap> MakeBitmap(const CBitmap& like, const CRect& area, const CRect& picture, bool zero) {
    const bool beside = !((area & picture) == area);
    const PixelFormat format =
        beside && !IsDrawnWithAlpha(like.GetPixelFormat()) ? PixelFormat::Bgra32 : like.GetPixelFormat();
    const Kernel::CPtr<CBitmap> bitmap = new CBitmap(like.GetAlloc());
    return bitmap->CreateEx(area.Width(), area.Height(), format, zero || beside, like.IsTopDown()) && bitmap->GetBits()
               ? bitmap
               : nullptr;
}

// A frame for a bitmap that lies at `bitmapRect`, with the picture in `rect`.
Kernel::CPtr<CVideoFrame> Wrap(CBitmap* bitmap, const CRect& bitmapRect, const CRect& rect) {
    const Kernel::CPtr<CVideoFrame> frame = new CVideoFrame;
    frame->SetBitmap(bitmap);
    frame->SetLogicalRect(rect);
    frame->SetValidRect(rect - bitmapRect.TopLeft());
    return frame;
}

CRect ToBitmap(const CVideoFrame& frame, const CRect& rect) {
    return rect - frame.GetLogicalRect().TopLeft() + frame.GetValidRect().TopLeft();
}

} // namespace

void CEffectParams::Serialize(CArchive& archive) {
    std::int32_t schema = 12;
    OCFF::SerializeSchema(archive, schema);
    if (schema == 10) {
        CParams::Serialize(archive);
        return;
    }
    CVideoParams::Serialize(archive);
    if (schema == 12) {
        OCFF::Serialize(archive, m_objectTime);
    }
}

void CEffectParams::GetRequiredFrames(std::vector<CTPos>& offsets, std::vector<double>& weights) const {
    offsets.emplace_back();
    weights.push_back(1);
}

CmdResult CEffectOp::Apply(Kernel::CPtr<CVideoFrame>& output, CVideoFrame& input, CBitmapAllocator* allocator,
                           const CRect& requested) {
    const Kernel::CPtr<CBitmap> bitmap = input.GetBitmap();
    if (!bitmap) {
        return CmdFailed;
    }
    const CRect picture = input.GetLogicalRect(), valid = input.GetValidRect();
    const CRect bitmapRect = CRect(CPoint(), bitmap->Size()) + picture.TopLeft() - valid.TopLeft();
    if (!IsInPlace()) {
        OUTOFPLACESTRUCT work{MakeBitmap(*bitmap, requested, picture, true),
                              bitmap,
                              picture,
                              requested,
                              bitmapRect,
                              requested,
                              allocator};
        if (!work.output) {
            return CmdFailed;
        }
        const CmdResult result = ExecuteOutOfPlace(work);
        output = input.Share();
        output->SetBitmap(work.output);
        output->SetLogicalRect(work.requestedRect);
        output->SetValidRect(work.requestedRect - requested.TopLeft());
        return result;
    }

    INPLACESTRUCT work{bitmap, picture, requested, bitmapRect, allocator};
    const bool isShared = input.GetUseCount() > 1, isTooSmall = !((requested & bitmapRect) == requested);
    if (isShared && bitmap->GetPicture() && (requested & picture) == requested) {
        work.bitmap = bitmap->Clone(); // makes its own pixels of the decoded picture, which saves a copy
        if (!work.bitmap->GetBits()) {
            return CmdFailed;
        }
    } else if (isShared || isTooSmall) {
        work.bitmapRect = picture | requested;
        work.bitmap = MakeBitmap(*bitmap, work.bitmapRect, picture, false);
        if (!work.bitmap) {
            return CmdFailed;
        }
        const CPoint place = picture.TopLeft() - CSize(work.bitmapRect.left, work.bitmapRect.top);
        work.bitmap->BitBlt(place.x, place.y, valid.Width(), valid.Height(), *bitmap, valid.left, valid.top);
    }
    const CmdResult result = ExecuteInPlace(work);
    output = Wrap(work.bitmap, work.bitmapRect, work.requestedRect);
    return result;
}

CmdResult CEffectOp::ExecuteInPlace(INPLACESTRUCT& work) {
    const Kernel::CPtr<CVideoFrame> frame = Wrap(work.bitmap, work.bitmapRect, work.frameRect);
    const CmdResult result = Execute(*frame, *frame, work.allocator, work.requestedRect);
    if (result == CmdDone) {
        work.requestedRect = frame->GetLogicalRect();
    }
    return result;
}

CmdResult CEffectOp::ExecuteOutOfPlace(OUTOFPLACESTRUCT& work) {
    const Kernel::CPtr<CVideoFrame> output = Wrap(work.output, work.outputBitmapRect, work.requestedRect);
    const Kernel::CPtr<CVideoFrame> input = Wrap(work.input, work.inputBitmapRect, work.frameRect);
    const CmdResult result = Execute(*output, *input, work.allocator, work.requestedRect);
    if (result == CmdDone) {
        work.requestedRect = output->GetLogicalRect();
    }
    return result;
}

CmdResult CEffectOp::Execute(CVideoFrame& output, CVideoFrame& input, CBitmapAllocator* allocator, const CRect& rect) {
    const CRect to = ToBitmap(output, rect), from = ToBitmap(input, rect);
    const CmdResult result = ExecuteBitmaps(*output.GetBitmap(), *input.GetBitmap(), allocator, to, from);
    if (result == CmdDone) {
        output.SetValidRect(to);
        output.SetLogicalRect(rect);
    }
    return result;
}

} // namespace OrvanAV
