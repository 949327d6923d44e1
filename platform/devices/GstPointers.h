#pragma once

// Inside this folder: the library that speaks to cameras and microphones. It defines TRUE and FALSE, so our own headers
// come before its.

#include "platform/devices/CaptureDevices.h"

#include <gst/gst.h>
#include <memory>

struct GstUnref {
    void operator()(gpointer object) const { gst_object_unref(object); }
    void operator()(GstCaps* caps) const { gst_caps_unref(caps); }
    void operator()(GstStructure* structure) const { gst_structure_free(structure); }
};
template<class T>
using GstPointer = std::unique_ptr<T, GstUnref>;

GstPointer<GstDevice> FindCaptureDevice(CaptureKind kind, const CString& name); // null when it has gone

// What cameras deliver.
inline constexpr const char *RawPictures = "video/x-raw", *JpegPictures = "image/jpeg";
GstPointer<GstCaps> MakePictureCaps(const char* kind, const CameraFormat& format);
bool CanDeliver(const GstCaps* caps, const char* kind, const CameraFormat& format);

// Frames per second, as the library and television count them: 30000/1001.
struct GstRate {
    int numerator = 0, denominator = 1;
    explicit GstRate(double rate) { gst_util_double_to_fraction(rate, &numerator, &denominator); }
};
