#include "platform/devices/GstPictures.h"

std::shared_ptr<const DecodedPicture> CopyPicture(GstBuffer* buffer, const GstVideoInfo& info) {
    GstVideoFrame frame;
    if (!gst_video_frame_map(&frame, &info, buffer, GST_MAP_READ)) {
        return nullptr;
    }
    YuvPlanes planes{.size = {info.width, info.height},
                     .isHighDef = info.colorimetry.matrix == GST_VIDEO_COLOR_MATRIX_BT709,
                     .hasFullRange = info.colorimetry.range == GST_VIDEO_COLOR_RANGE_0_255,
                     .hasFields = GST_VIDEO_INFO_IS_INTERLACED(&info) != 0};
    for (guint i = 0; i < 3; ++i) {
        planes.rows[i] = static_cast<const BYTE*>(GST_VIDEO_FRAME_PLANE_DATA(&frame, i));
        planes.rowBytes[i] = GST_VIDEO_FRAME_PLANE_STRIDE(&frame, i);
    }
    std::shared_ptr<const DecodedPicture> picture = DecodedPicture::FromYuv(planes);
    gst_video_frame_unmap(&frame);
    return picture;
}
