#include "engine/templates/MediaTemplates.h"

#include "engine/templates/CodecTables.h"
#include "engine/templates/OptionIds.h"
#include "platform/common/XMLUtils.h"

#include <algorithm>
#include <pugixml.hpp>
#include <sstream>

namespace OrvanAV {

namespace {

using Group = CMediaTemplate::Group;
using Attribute = CMediaTemplate::Attribute;

// --- XML -------------------------------------------------------------------------------------------------------------
// What stands inside what.
struct Element {
    Group group;
    Group parent;
    const char* name;
};
constexpr Element elements[] = {{CMediaTemplate::VideoStream, CMediaTemplate::General, "video_stream"},
                                {CMediaTemplate::VideoCompression, CMediaTemplate::VideoStream, "video_compression"},
                                {CMediaTemplate::AudioStream, CMediaTemplate::General, "audio_stream"},
                                {CMediaTemplate::AudioCompression, CMediaTemplate::AudioStream, "audio_compression"},
                                {CMediaTemplate::Mux, CMediaTemplate::General, "mux"}};

void ReadGroup(const pugi::xml_node& node, Group group, CMediaTemplate& into) {
    for (const pugi::xml_node& child : node.children("attribute")) {
        const OCXMLUtils::CAttributeMap attributes(child);
        into.groups[group].push_back(
            {attributes.GetString("Name"), attributes.GetString("Value"), attributes.GetBool("ReadOnly")});
    }
    for (const Element& element : elements) {
        if (element.parent == group) {
            ReadGroup(node.child(element.name), element.group, into);
        }
    }
}

void WriteGroup(pugi::xml_node node, Group group, const CMediaTemplate& from) {
    for (const Attribute& attribute : from.groups[group]) {
        OCXMLUtils::CAttributeMap attributes(node.append_child("attribute"));
        attributes.SetString("Name", attribute.name);
        attributes.SetBool("ReadOnly", attribute.isReadOnly);
        attributes.SetString("Value", attribute.value);
    }
    for (const Element& element : elements) {
        if (element.parent == group) {
            const pugi::xml_node child = node.append_child(element.name);
            OCXMLUtils::CAttributeMap(child).SetString("Name", {});
            WriteGroup(child, element.group, from);
            if (!child.first_child()) {
                node.remove_child(child);
            }
        }
    }
}

std::string TextOf(const pugi::xml_node& node) {
    std::ostringstream text;
    node.print(text, "", pugi::format_raw);
    return text.str();
}

// --- Options ---------------------------------------------------------------------------------------------------------
// Which attribute an option is. Values of some have names; others are written as they are.
struct Row {
    Group group;
    const char16_t* name;
    const GUID& option;
    const ValueNames* names = nullptr;
    std::int32_t otherwise = 0; // for names that nobody knows
};
const Row rows[] = {
    {CMediaTemplate::General, u"TwoPassEncodingAudio", GUID_OptionTwoPassEncodingAudio},
    {CMediaTemplate::VideoStream, u"Export", GUID_OptionVideoExport},
    {CMediaTemplate::VideoStream, u"Size", GUID_OptionSize},
    {CMediaTemplate::VideoStream, u"Framerate", GUID_OptionFramerate},
    {CMediaTemplate::VideoStream, u"PixelAspectRatio", GUID_OptionPixelAspectRatio},
    {CMediaTemplate::VideoStream, u"Standard", GUID_OptionVideoStandard, &videoStandardNames},
    {CMediaTemplate::VideoStream, u"Interlacing", GUID_OptionInterlacing, &interlacingNames},
    {CMediaTemplate::VideoStream, u"MPGType", GUID_OptionMpgType, &mpegTypeNames},
    {CMediaTemplate::VideoStream, u"Mp4VideoType", GUID_OptionMp4VideoType, &mp4VideoTypeNames},
    {CMediaTemplate::VideoCompression, u"Compressor", GUID_OptionVideoCompressor},
    {CMediaTemplate::VideoCompression, u"Quality", GUID_OptionVideoQuality},
    {CMediaTemplate::VideoCompression, u"Bitrate", GUID_OptionVideoBitrate},
    {CMediaTemplate::VideoCompression, u"MinBitrate", GUID_OptionMinBitrate},
    {CMediaTemplate::VideoCompression, u"MaxBitrate", GUID_OptionMaxBitrate},
    {CMediaTemplate::VideoCompression, u"BitrateType", GUID_OptionVideoBitrateType, &bitrateTypeNames},
    {CMediaTemplate::VideoCompression, u"ColourDepth", GUID_OptionColourDepth, &colourDepthNames, 5},
    {CMediaTemplate::VideoCompression, u"KeyFrameInterval", GUID_OptionMovKeyFrameInterval},
    {CMediaTemplate::VideoCompression, u"KeyFrameInterval", GUID_OptionMp4KeyFrameInterval},
    {CMediaTemplate::VideoCompression, u"TwoPassEncodingVideo", GUID_OptionTwoPassEncodingVideo},
    {CMediaTemplate::VideoCompression, u"Profile", GUID_OptionProfile, &h264ProfileNames},
    {CMediaTemplate::VideoCompression, u"Level", GUID_OptionLevel, &h264LevelNames},
    {CMediaTemplate::AudioStream, u"Export", GUID_OptionAudioExport},
    {CMediaTemplate::AudioStream, u"SamplingRate", GUID_OptionSamplingRate},
    {CMediaTemplate::AudioStream, u"Bitdepth", GUID_OptionBitdepth},
    {CMediaTemplate::AudioStream, u"Channels", GUID_OptionChannels},
    {CMediaTemplate::AudioStream, u"MPGMode", GUID_OptionMpgMode},
    {CMediaTemplate::AudioStream, u"AudioType", GUID_OptionMpgAudioType, &mpegAudioTypeNames, MpegAudio_Layer2},
    {CMediaTemplate::AudioStream, u"AudioType", GUID_OptionMp4AudioType, &mp4AudioTypeNames},
    {CMediaTemplate::AudioCompression, u"Compressor", GUID_OptionAudioCompressor},
    {CMediaTemplate::AudioCompression, u"AverageBitrate", GUID_OptionAudioAverageBitrate},
    {CMediaTemplate::AudioCompression, u"Bitrate", GUID_OptionAudioBitrate},
    {CMediaTemplate::AudioCompression, u"BitrateType", GUID_OptionAudioBitrateType, &bitrateTypeNames},
    {CMediaTemplate::Mux, u"CompatibleAvi", GUID_OptionCompatibleAvi},
    {CMediaTemplate::Mux, u"InterleaveRate", GUID_OptionInterleaveRate},
    {CMediaTemplate::Mux, u"Type1DV", GUID_OptionType1DV},
    {CMediaTemplate::Mux, u"MPGType", GUID_OptionMuxMpgType, &mpegTypeNames},
    {CMediaTemplate::Mux, u"Streaming", GUID_OptionStreaming, &streamingNames},
    {CMediaTemplate::Mux, u"MP4Type", GUID_OptionMP4Type, &mp4TypeNames}};

constexpr const char16_t* profileName = u"Windows Media Profile";

CGraphOptions::Value Parse(const CString& text, CGraphOptions::OptionType type) {
    switch (type) {
    case CGraphOptions::OptionType::Bool:
        return _wtoi(text) != 0;
    case CGraphOptions::OptionType::Long:
        return static_cast<std::int32_t>(_wtoi(text));
    case CGraphOptions::OptionType::Double:
        return _wtof(text);
    case CGraphOptions::OptionType::Size: { // "(720, 576)"
        CString numbers = text;
        numbers.Remove(u'(');
        numbers.Remove(u')');
        const int comma = numbers.Find(u',');
        return CSize(_wtoi(numbers), comma < 0 ? 0 : _wtoi(CString(numbers.Mid(comma + 1)).Trim()));
    }
    default:
        return text;
    }
}

struct Formatter {
    CString operator()(bool value) const { return value ? u"1" : u"0"; }
    CString operator()(const CString& value) const { return value; }
    CString operator()(std::int32_t value) const { return Formatted(u"%d", value); }
    CString operator()(double value) const { return Formatted(u"%f", value); }
    CString operator()(const CSize& value) const { return Formatted(u"(%d, %d)", value.cx, value.cy); }

    template<class... Values>
    static CString Formatted(const char16_t* pattern, Values... values) {
        CString text;
        text.Format(pattern, values...);
        return text;
    }
};

} // namespace

bool CMediaTemplate::HasCategory(const CString& wanted) const {
    const CString all = u";" + category + u";";
    return CString(all).MakeLower().Find((u";" + CString(wanted).MakeLower() + u";").View()) >= 0;
}

CString CMediaTemplate::SaveAsXmlString() const {
    pugi::xml_document document;
    pugi::xml_node root = document.append_child("OrvanXML");
    OCXMLUtils::CAttributeMap(root).SetString("version", u"1.0");
    pugi::xml_node node = root.append_child("media_template");
    OCXMLUtils::CAttributeMap attributes(node);
    attributes.SetString("Name", name);
    attributes.SetString("Type", type);
    attributes.SetString("Category", category);
    attributes.SetBool("CustomTemplate", isCustom);
    attributes.SetString("Generic", generic);
    if (!fileExtension.IsEmpty()) {
        attributes.SetString("FileExtension", fileExtension);
    }
    WriteGroup(node, General, *this);
    if (pugi::xml_document embedded; embedded.load_string(embeddedXml.value.ToUtf8().c_str())) {
        pugi::xml_node child = node.append_child("embedded_xml");
        OCXMLUtils::CAttributeMap(child).SetString("Name", embeddedXml.name);
        OCXMLUtils::CAttributeMap(child).SetBool("ReadOnly", embeddedXml.isReadOnly);
        child.append_copy(embedded.first_child());
    }
    return CString::FromUtf8(TextOf(root));
}

bool CMediaTemplate::LoadFromXmlString(const CString& xml) {
    pugi::xml_document document;
    if (!document.load_string(xml.ToUtf8().c_str())) {
        return false;
    }
    const pugi::xml_node root = document.first_child();
    const pugi::xml_node node = root.first_child();
    if (!OCXMLUtils::ValidateNodeName(root, "OrvanXML") || !OCXMLUtils::ValidateNodeName(node, "media_template") ||
        OCXMLUtils::CAttributeMap(root).GetString("version") != u"1.0") {
        return false;
    }
    const OCXMLUtils::CAttributeMap attributes(node);
    *this = {};
    name = attributes.GetString("Name");
    type = attributes.GetString("Type");
    category = attributes.GetString("Category");
    isCustom = attributes.GetBool("CustomTemplate");
    generic = attributes.GetString("Generic");
    fileExtension = attributes.GetString("FileExtension");
    ReadGroup(node, General, *this);
    if (const pugi::xml_node child = node.child("embedded_xml"); child.first_child()) {
        const OCXMLUtils::CAttributeMap embedded(child);
        embeddedXml = {embedded.GetString("Name"), CString::FromUtf8(TextOf(child.first_child())),
                       embedded.GetBool("ReadOnly")};
    }
    return true;
}

void ReadTemplate(const CMediaTemplate& from, CExportOptions& options) {
    for (const Row& row : rows) {
        CGraphOptions::OptionType type;
        if (options.GetOptionType(row.option, type) != S_OK) {
            continue;
        }
        for (const Attribute& attribute : from.groups[row.group]) {
            if (attribute.name != row.name) {
                continue;
            }
            std::int32_t named = row.otherwise;
            if (row.names) {
                row.names->GetValue(attribute.value, named);
            }
            options.Set(row.option, row.names ? CGraphOptions::Value(named) : Parse(attribute.value, type));
            options.SetReadOnly(row.option, attribute.isReadOnly);
        }
    }
    if (from.embeddedXml.name == profileName) {
        options.Set(GUID_OptionWindowsMediaProfile, from.embeddedXml.value);
    }
    if (!from.fileExtension.IsEmpty()) {
        options.Set(GUID_OptionFileExtension, from.fileExtension);
    }
}

CMediaTemplate WriteTemplate(const CString& name, const CString& type, const CExportOptions& options) {
    CMediaTemplate made;
    made.name = name;
    made.type = type;
    made.fileExtension = options.GetOr(GUID_OptionFileExtension, CString());
    for (const Row& row : rows) {
        CGraphOptions::Value value;
        if (options.GetValue(row.option, value) == S_OK) {
            const CString text =
                row.names ? row.names->GetName(std::get<std::int32_t>(value)) : std::visit(Formatter(), value);
            made.groups[row.group].push_back({row.name, text});
        }
    }
    if (const CString profile = options.GetOr(GUID_OptionWindowsMediaProfile, CString()); !profile.IsEmpty()) {
        made.embeddedXml = {profileName, profile};
    }
    return made;
}

} // namespace OrvanAV
