#include "engine/templates/TemplateInterpreters.h"

#include "engine/templates/OptionIds.h"

#include <algorithm>

namespace OrvanAV {

namespace {

template<class... Values>
CString Formatted(const char16_t* pattern, Values... values) {
    CString text;
    text.Format(pattern, values...);
    return text;
}

struct Formatter {
    CString operator()(bool value) const { return value ? u"1" : u"0"; }
    CString operator()(const CString& value) const { return value; }
    CString operator()(std::int32_t value) const { return Formatted(u"%d", value); }
    CString operator()(double value) const { return Formatted(u"%f", value); }
    CString operator()(const CSize& value) const { return Formatted(u"(%d, %d)", value.cx, value.cy); }
};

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
        return CSize(_wtoi(numbers), comma < 0 ? 0 : _wtoi(numbers.Mid(comma + 1)));
    }
    default:
        return text;
    }
}

template<class Node>
bool IsIn(const CMediaTemplateSetting& setting) {
    return dynamic_cast<const Node*>(setting.GetParent()) != nullptr;
}

// Null when nothing is known about that kind of node.
template<class Node>
Node* AddNode(CMediaTemplateObject* parent, const CMediaTemplateInterpreter& interpreter) {
    if (!parent || interpreter.IsEmpty()) {
        return nullptr;
    }
    Node* const node = parent->Add(std::make_unique<Node>());
    interpreter.AddSettings(*node);
    return node;
}

} // namespace

// --- Which setting is which option -----------------------------------------------------------------------------------
using Interpreter = CMediaTemplateInterpreter;

const Interpreter CMTInterpreterVideoStream({{u"Export", GUID_OptionVideoExport},
                                             {u"Size", GUID_OptionSize},
                                             {u"Framerate", GUID_OptionFramerate},
                                             {u"PixelAspectRatio", GUID_OptionPixelAspectRatio},
                                             {u"Standard", GUID_OptionVideoStandard, &videoStandardNames},
                                             {u"Interlacing", GUID_OptionInterlacing, &interlacingNames}});
const Interpreter CMTInterpreterVideoStreamMpg(CMTInterpreterVideoStream,
                                               {{u"MPGType", GUID_OptionMpgType, &mpegTypeNames}});
const Interpreter CMTInterpreterAudioStream({{u"Export", GUID_OptionAudioExport},
                                             {u"SamplingRate", GUID_OptionSamplingRate},
                                             {u"Bitdepth", GUID_OptionBitdepth},
                                             {u"Channels", GUID_OptionChannels}});

namespace {

using Rows = std::vector<Interpreter::Row>;

const Interpreter::Row videoCompressor{u"Compressor", GUID_OptionVideoCompressor},
    videoQuality{u"Quality", GUID_OptionVideoQuality}, videoBitrate{u"Bitrate", GUID_OptionVideoBitrate},
    maxBitrate{u"MaxBitrate", GUID_OptionMaxBitrate},
    videoBitrateType{u"BitrateType", GUID_OptionVideoBitrateType, &bitrateTypeNames},
    twoPassVideo{u"TwoPassEncodingVideo", GUID_OptionTwoPassEncodingVideo},
    audioCompressor{u"Compressor", GUID_OptionAudioCompressor}, audioBitrate{u"Bitrate", GUID_OptionAudioBitrate};

const Interpreter CMTInterpreterVideoCompressionAvi({videoCompressor, videoQuality});
const Interpreter CMTInterpreterAudioCompressionAvi({audioCompressor,
                                                     {u"AverageBitrate", GUID_OptionAudioAverageBitrate}});
const Interpreter CMTInterpreterMuxAvi({{u"CompatibleAvi", GUID_OptionCompatibleAvi},
                                        {u"InterleaveRate", GUID_OptionInterleaveRate},
                                        {u"Type1DV", GUID_OptionType1DV}});

const Interpreter CMTInterpreterVideoCompressionMpg(
    {videoBitrate, {u"MinBitrate", GUID_OptionMinBitrate}, maxBitrate, videoBitrateType});
const Interpreter CMTInterpreterAudioStreamMpg(CMTInterpreterAudioStream, {{u"MPGMode", GUID_OptionMpgMode},
                                                                           {u"AudioType", GUID_OptionMpgAudioType,
                                                                            &mpegAudioTypeNames, MpegAudio_Layer2}});
const Interpreter CMTInterpreterAudioCompressionMpg({audioBitrate,
                                                     {u"BitrateType", GUID_OptionAudioBitrateType, &bitrateTypeNames}});
const Interpreter CMTInterpreterMuxMpg(Rows{{u"MPGType", GUID_OptionMuxMpgType, &mpegTypeNames}});

const Interpreter CMTInterpreterVideoCompressionMov({videoCompressor,
                                                     videoQuality,
                                                     videoBitrate,
                                                     {u"KeyFrameInterval", GUID_OptionMovKeyFrameInterval},
                                                     {u"ColourDepth", GUID_OptionColourDepth, &colourDepthNames, 5}});
const Interpreter CMTInterpreterMuxMov(Rows{{u"Streaming", GUID_OptionStreaming, &streamingNames}});

const Interpreter CMTInterpreterVideoStreamMp4(CMTInterpreterVideoStream,
                                               {{u"Mp4VideoType", GUID_OptionMp4VideoType, &mp4VideoTypeNames}});
const Interpreter CMTInterpreterVideoCompressionMp4({videoBitrate,
                                                     maxBitrate,
                                                     {u"KeyFrameInterval", GUID_OptionMp4KeyFrameInterval},
                                                     twoPassVideo,
                                                     videoBitrateType,
                                                     {u"Profile", GUID_OptionProfile, &h264ProfileNames},
                                                     {u"Level", GUID_OptionLevel, &h264LevelNames}});
const Interpreter CMTInterpreterAudioStreamMp4(CMTInterpreterAudioStream,
                                               {{u"AudioType", GUID_OptionMp4AudioType, &mp4AudioTypeNames}});
const Interpreter CMTInterpreterAudioCompressionMp4(Rows{audioBitrate});
const Interpreter CMTInterpreterMuxMp4(Rows{{u"MP4Type", GUID_OptionMP4Type, &mp4TypeNames}});

const Interpreter CMTInterpreterWm(Rows{{u"TwoPassEncodingAudio", GUID_OptionTwoPassEncodingAudio},
                                        twoPassVideo,
                                        {u"PixelAspectRatio", GUID_OptionPixelAspectRatio},
                                        {u"Interlacing", GUID_OptionInterlacing}},
                                   Rows{{u"Windows Media Profile", GUID_OptionWindowsMediaProfile}});

// By the type of MPEG, and of MP4.
const ValueNames mpegCategories{
    0, {u"MPEG1", u"MPEG2", u"MPEG1;VCD", u"MPEG2;SVCD", u"MPEG2;DVD", u"MPEG2;HDV", u"MPEG2;HDV"}};
const ValueNames mp4Categories{0, {u"Mp4", u"Mp4;iPod", u"Mp4;PSP", u"Mp4;3GP", u"Mp4;ISMA"}};

} // namespace

CMediaTemplateVisitorFile::Interpreters CMediaTemplateVisitorFile::GetInterpreters(CExportOptions::FileType type) {
    switch (type) {
    case CExportOptions::Avi:
        return {{},
                CMTInterpreterVideoStream,
                CMTInterpreterVideoCompressionAvi,
                CMTInterpreterAudioStream,
                CMTInterpreterAudioCompressionAvi,
                CMTInterpreterMuxAvi};
    case CExportOptions::Mpeg:
        return {{},
                CMTInterpreterVideoStreamMpg,
                CMTInterpreterVideoCompressionMpg,
                CMTInterpreterAudioStreamMpg,
                CMTInterpreterAudioCompressionMpg,
                CMTInterpreterMuxMpg};
    case CExportOptions::Wav:
        return {.audioStream = CMTInterpreterAudioStream, .audioCompression = CMTInterpreterAudioCompressionAvi};
    case CExportOptions::WindowsMediaVideo:
    case CExportOptions::WindowsMediaAudio:
        return {.general = CMTInterpreterWm};
    case CExportOptions::QuickTime:
        return {{},
                CMTInterpreterVideoStream,
                CMTInterpreterVideoCompressionMov,
                CMTInterpreterAudioStream,
                CMTInterpreterAudioCompressionAvi,
                CMTInterpreterMuxMov};
    case CExportOptions::Mp4:
        return {{},
                CMTInterpreterVideoStreamMp4,
                CMTInterpreterVideoCompressionMp4,
                CMTInterpreterAudioStreamMp4,
                CMTInterpreterAudioCompressionMp4,
                CMTInterpreterMuxMp4};
    case CExportOptions::ImageList:
        return {.videoStream = CMTInterpreterVideoStream};
    }
    return {};
}

Visit_Result CMediaTemplateVisitorFile::VisitMediaTemplate(CMediaTemplate* written) {
    if (m_type == CExportOptions::Mpeg) {
        const std::int32_t type = GetSource().GetOr(GUID_OptionMpgType, 0);
        written->SetCategory(mpegCategories.GetName(type));
        written->SetFileExtension(type == Mpeg_HDV1 || type == Mpeg_HDV2 ? u"m2t" : u"");
    } else if (m_type == CExportOptions::Mp4) {
        written->SetCategory(mp4Categories.GetName(GetSource().GetOr(GUID_OptionMP4Type, 0)));
    }
    return Visit_Continue;
}

Kernel::CPtr<CExportOptions> ReadTemplate(const CMediaTemplate& from, CExportOptions::FileType type) {
    const Kernel::CPtr<CExportOptions> options = CExportOptions::Create(type);
    if (options) {
        CMediaTemplateVisitorFile(type, *options).Read(from);
    }
    return options;
}

// --- CMediaTemplateInterpreter ---------------------------------------------------------------------------------------
CMediaTemplateInterpreter::CMediaTemplateInterpreter(const CMediaTemplateInterpreter& base, const Rows& more)
    : CMediaTemplateInterpreter(base) {
    m_attributes.insert(m_attributes.end(), more.begin(), more.end());
}

const Interpreter::Row* CMediaTemplateInterpreter::Find(const CMediaTemplateSetting& setting) const {
    const Rows& rows = dynamic_cast<const CMediaTemplateEmbeddedXml*>(&setting) ? m_embedded : m_attributes;
    const auto found = std::ranges::find_if(rows, [&](const Row& row) { return setting.GetName() == row.name; });
    return found == rows.end() ? nullptr : &*found;
}

void CMediaTemplateInterpreter::SetOption(const CMediaTemplateSetting& from, CGraphOptions& options) const {
    const Row* const row = Find(from);
    CGraphOptions::OptionType type;
    if (!row || FAILED(options.GetOptionType(row->option, type))) {
        return;
    }
    options.SetReadOnly(row->option, from.IsReadOnly());
    if (row->names) {
        std::int32_t value = row->otherwise;
        row->names->GetValue(from.GetValue(), value);
        options.Set(row->option, value);
    } else {
        options.Set(row->option, Parse(from.GetValue(), type));
    }
}

void CMediaTemplateInterpreter::GetOption(const CGraphOptions& options, CMediaTemplateSetting& into) const {
    const Row* const row = Find(into);
    if (row && row->names) {
        into.SetValue(row->names->GetName(options.GetOr(row->option, row->otherwise)));
    } else if (CGraphOptions::Value value; row && SUCCEEDED(options.GetValue(row->option, value))) {
        into.SetValue(std::visit(Formatter(), value));
    }
}

void CMediaTemplateInterpreter::AddSettings(CMediaTemplateObject& node) const {
    for (const Row& row : m_attributes) {
        node.Add(std::make_unique<CMediaTemplateAttribute>(row.name));
    }
    for (const Row& row : m_embedded) {
        node.Add(std::make_unique<CMediaTemplateEmbeddedXml>(row.name));
    }
}

// --- CMediaTemplateVisitorInterpreter --------------------------------------------------------------------------------
const Interpreter& CMediaTemplateVisitorInterpreter::InterpreterOf(const CMediaTemplateSetting& setting) const {
    return IsIn<CMediaTemplateVideoStream>(setting)        ? m_interpreters.videoStream
           : IsIn<CMediaTemplateVideoCompression>(setting) ? m_interpreters.videoCompression
           : IsIn<CMediaTemplateAudioStream>(setting)      ? m_interpreters.audioStream
           : IsIn<CMediaTemplateAudioCompression>(setting) ? m_interpreters.audioCompression
           : IsIn<CMediaTemplateMux>(setting)              ? m_interpreters.mux
                                                           : m_interpreters.general;
}

Visit_Result CMediaTemplateVisitorInterpreter::Take(const CMediaTemplateSetting& setting) {
    if (m_target) {
        InterpreterOf(setting).SetOption(setting, *m_target);
    }
    return Visit_Continue;
}

Visit_Result CMediaTemplateVisitorInterpreter::Give(CMediaTemplateSetting& setting) {
    InterpreterOf(setting).GetOption(m_source, setting);
    return Visit_Continue;
}

std::unique_ptr<CMediaTemplate> CMediaTemplateVisitorInterpreter::Create(const CString& name) {
    auto made = std::make_unique<CMediaTemplate>(name);
    m_interpreters.general.AddSettings(*made);
    AddNode<CMediaTemplateVideoCompression>(AddNode<CMediaTemplateVideoStream>(made.get(), m_interpreters.videoStream),
                                            m_interpreters.videoCompression);
    AddNode<CMediaTemplateAudioCompression>(AddNode<CMediaTemplateAudioStream>(made.get(), m_interpreters.audioStream),
                                            m_interpreters.audioCompression);
    AddNode<CMediaTemplateMux>(made.get(), m_interpreters.mux);
    Write(*made);
    return made;
}

} // namespace OrvanAV
