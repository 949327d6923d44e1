// A plug-in that decodes pictures and sound of kinds that nobody else knows. They are JPEG and MP3 under other names.

#include <gst/gst.h>
#include <initializer_list>

namespace {

struct Decoder {
    GstBin base;
};
struct DecoderClass {
    GstBinClass base;
};

// What the two have in common.
void Describe(gpointer type, const char* name, const char* kind, const char* input, const char* output) {
    auto* const element = static_cast<GstElementClass*>(type);
    GstCaps* const inputCaps = gst_caps_from_string(input);
    GstCaps* const outputCaps = gst_caps_from_string(output);
    gst_element_class_add_pad_template(element, gst_pad_template_new("sink", GST_PAD_SINK, GST_PAD_ALWAYS, inputCaps));
    gst_element_class_add_pad_template(element, gst_pad_template_new("src", GST_PAD_SRC, GST_PAD_ALWAYS, outputCaps));
    gst_caps_unref(inputCaps);
    gst_caps_unref(outputCaps);
    gst_element_class_set_static_metadata(element, name, kind, "Decodes test films", "Tests");
}
void Fill(Decoder* decoder, const char* elements) {
    GstElement* const inner = gst_parse_bin_from_description(elements, TRUE, nullptr);
    gst_bin_add(GST_BIN(decoder), inner);
    for (const char* const name : {"sink", "src"}) {
        GstPad* const pad = gst_element_get_static_pad(inner, name);
        gst_element_add_pad(GST_ELEMENT(decoder), gst_ghost_pad_new(name, pad));
        gst_object_unref(pad);
    }
}

// --- Pictures ---
using PictureDecoder = Decoder;
using PictureDecoderClass = DecoderClass;
G_DEFINE_TYPE(PictureDecoder, picture_decoder, GST_TYPE_BIN)

void picture_decoder_class_init(PictureDecoderClass* type) {
    Describe(type, "Test Decoder", "Codec/Decoder/Video", "video/x-avi-unknown", "video/x-raw");
}
void picture_decoder_init(PictureDecoder* decoder) {
    Fill(decoder, "capssetter join=false replace=true caps=image/jpeg ! jpegdec");
}

// --- Sound ---
using SoundDecoder = Decoder;
using SoundDecoderClass = DecoderClass;
G_DEFINE_TYPE(SoundDecoder, sound_decoder, GST_TYPE_BIN)

void sound_decoder_class_init(SoundDecoderClass* type) {
    Describe(type, "Test Sound Decoder", "Codec/Decoder/Audio", "audio/x-avi-unknown", "audio/x-raw");
}
void sound_decoder_init(SoundDecoder* decoder) {
    Fill(decoder, "capssetter join=false replace=true "
                  "caps=audio/mpeg,mpegversion=1,layer=3,parsed=true,rate=44100,channels=2 ! mpg123audiodec");
}

gboolean Load(GstPlugin* plugin) {
    return gst_element_register(plugin, "testdecoder", GST_RANK_PRIMARY, picture_decoder_get_type()) &&
           gst_element_register(plugin, "testsounddecoder", GST_RANK_PRIMARY, sound_decoder_get_type());
}

} // namespace

#define PACKAGE "test-decoder"
GST_PLUGIN_DEFINE(GST_VERSION_MAJOR, GST_VERSION_MINOR, testdecoder, "Decoders for tests", Load, "1.0", "LGPL", PACKAGE,
                  "https://example.org")
