#pragma once

// A picture as its decoder left it, most often in YUV. It is never changed, so it can be shared; pixels are made when
// somebody wants them, and a picture that is only written to another film never needs any.

#include "platform/base/Rect.h"

#include <memory>

struct AVFrame;

// What an encoder takes. It tells; nobody else has to know what its numbers mean.
struct PictureFormat {
    CSize size;
    int kind = 0;           // of pixels
    bool isHighDef = false; // the colours are those of high definition
    bool hasFields = false; // each of its two fields has colours of its own

    friend bool operator==(const PictureFormat&, const PictureFormat&) = default;
};

// The usual picture of cameras and decoders: all its brightness, then a quarter as many values of each colour.
struct YuvPlanes {
    const BYTE* rows[3] = {}; // the top row of each plane
    int rowBytes[3] = {};
    CSize size = {};
    bool isHighDef = false;    // the colours are those of high definition
    bool hasFullRange = false; // black is 0 and not 16
    bool hasFields = false;    // each of its two fields has colours of its own
};

class DecodedPicture {
public:
    explicit DecodedPicture(std::shared_ptr<const AVFrame> frame) : m_frame(std::move(frame)) {}
    // Of pixels as Write makes them, for an encoder. Null when there is no memory, or for kinds that cannot be made.
    static std::shared_ptr<const DecodedPicture> FromPixels(const BYTE* topRow, std::ptrdiff_t rowBytes,
                                                            int bytesPerPixel, const CSize& size,
                                                            const PictureFormat& format);
    static std::shared_ptr<const DecodedPicture> FromYuv(const YuvPlanes& planes); // a copy; null without memory
    bool Fits(const PictureFormat& format) const;                                  // it can be encoded as it is

    const AVFrame* Frame() const { return m_frame.get(); } // for the readers and writers of this folder
    CSize GetSize() const;
    std::size_t GetMemory() const;                             // bytes
    std::shared_ptr<const DecodedPicture> GetMirrored() const; // left and right exchanged; null for rare kinds

    // Of two fields the upper one, half as high, for those who show a single moment; else the whole picture.
    std::shared_ptr<const DecodedPicture> GetOneMoment() const;

    // Fills `size` pixels of 3 or 4 bytes (blue, green, red, alpha 255 unless the picture has its own), the picture
    // scaled to them. Rows lie rowBytes apart, from the top; negative when memory begins with the lowest. False for
    // kinds of pictures that cannot be converted.
    bool Write(BYTE* topRow, std::ptrdiff_t rowBytes, int bytesPerPixel, const CSize& size) const;

private:
    std::shared_ptr<const AVFrame> m_frame;
};
