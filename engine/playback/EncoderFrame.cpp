#include "engine/playback/EncoderFrame.h"

#include "platform/media/ScaledPicture.h"

namespace OrvanAV {

namespace {

struct PictureTag : CMediaFrame::Tag {
    explicit PictureTag(std::shared_ptr<const DecodedPicture> encoded) : picture(std::move(encoded)) {}
    std::unique_ptr<Tag> Clone() const override { return std::make_unique<PictureTag>(picture); }

    const std::shared_ptr<const DecodedPicture> picture;
};

// A picture that came out of a file as the encoder wants it goes on as it is.
std::shared_ptr<const DecodedPicture> MakePicture(const CVideoFrame& frame, const PictureFormat& format) {
    const CBitmap& bitmap = *frame.GetBitmap();
    const CRect& shown = frame.GetValidRect();
    const std::shared_ptr<const DecodedPicture>& decoded = bitmap.GetPicture();
    if (decoded && decoded->GetSize() == format.size && shown == CRect({}, format.size)) {
        if (decoded->Fits(format)) {
            return decoded;
        }
        if (auto withFields = ScalePicture(*decoded, format, 2)) {
            return withFields;
        }
    }
    const BYTE* const top = bitmap.GetBits(shown.TopLeft());
    return top ? DecodedPicture::FromPixels(top, bitmap.GetRowByteInc(), bitmap.GetBytesPerPixel(), shown.Size(),
                                            format)
               : nullptr;
}

} // namespace

Kernel::CPtr<CVideoFrame> PrepareForEncoder(const CVideoFrame& frame, const PictureFormat& format) {
    const Kernel::CPtr<CVideoFrame> prepared = frame.Share(); // others may hold the frame too
    const std::shared_ptr<const DecodedPicture> picture = MakePicture(frame, format);
    prepared->AttachTag(std::make_unique<PictureTag>(picture));
    // Its pixels need not wait for the encoder too. The preview makes them again for the frames that it shows.
    if (picture && !frame.GetBitmap()->GetPicture() && frame.GetValidRect() == CRect({}, format.size)) {
        const Kernel::CPtr<CBitmap> waiting = frame.GetBitmap()->Fresh(format.size, false);
        waiting->SetPicture(picture);
        prepared->SetBitmap(waiting);
    }
    return prepared;
}

std::shared_ptr<const DecodedPicture> GetPictureFor(const CVideoFrame& frame, const PictureFormat& format) {
    for (int i = 0; i < frame.GetTagCount(); ++i) {
        const auto* const tag = dynamic_cast<const PictureTag*>(frame.GetTag(i));
        if (tag && tag->picture && tag->picture->Fits(format)) {
            return tag->picture;
        }
    }
    return MakePicture(frame, format);
}

} // namespace OrvanAV
