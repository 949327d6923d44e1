// A plug-in that decodes pictures of a kind that nobody else knows. They are JPEG under another name.

#include <gst/gst.h>
#include <initializer_list>

namespace {

struct Decoder {
    GstBin base;
};
struct DecoderClass {
    GstBinClass base;
};
G_DEFINE_TYPE(Decoder, decoder, GST_TYPE_BIN)

void decoder_class_init(DecoderClass* type) {
    auto* const element = reinterpret_cast<GstElementClass*>(type);
    GstCaps* const input = gst_caps_from_string("video/x-avi-unknown");
    GstCaps* const output = gst_caps_from_string("video/x-raw");
    gst_element_class_add_pad_template(element, gst_pad_template_new("sink", GST_PAD_SINK, GST_PAD_ALWAYS, input));
    gst_element_class_add_pad_template(element, gst_pad_template_new("src", GST_PAD_SRC, GST_PAD_ALWAYS, output));
    gst_caps_unref(input);
    gst_caps_unref(output);
    gst_element_class_set_static_metadata(element, "Test Decoder", "Codec/Decoder/Video", "Decodes test films",
                                          "Tests");
}

void decoder_init(Decoder* decoder) {
    GstElement* const inner =
        gst_parse_bin_from_description("capssetter join=false replace=true caps=image/jpeg ! jpegdec", TRUE, nullptr);
    gst_bin_add(GST_BIN(decoder), inner);
    for (const char* const name : {"sink", "src"}) {
        GstPad* const pad = gst_element_get_static_pad(inner, name);
        gst_element_add_pad(GST_ELEMENT(decoder), gst_ghost_pad_new(name, pad));
        gst_object_unref(pad);
    }
}

gboolean Load(GstPlugin* plugin) {
    return gst_element_register(plugin, "testdecoder", GST_RANK_PRIMARY, decoder_get_type());
}

} // namespace

#define PACKAGE "test-decoder"
GST_PLUGIN_DEFINE(GST_VERSION_MAJOR, GST_VERSION_MINOR, testdecoder, "A decoder for tests", Load, "1.0", "LGPL",
                  PACKAGE, "https://example.org")
