#include "engine/exporting/GraphExporter.h"

#include "engine/exporting/DXWarehouse.h"
#include "engine/foundation/MediaUtilities.h"
#include "engine/templates/CodecTables.h"
#include "engine/templates/OptionIds.h"
#include "platform/base/Translation.h"

#include <algorithm>
#include <cmath>

namespace OrvanAV::DX {

namespace {

constexpr DWORD CheckFilesEvery = 1'000; // milliseconds

int BitRateOf(const WAVEFORMATEX& format) {
    return static_cast<int>(format.nAvgBytesPerSec * 8);
}

CString TextOf(const WAVEFORMATEX& format) {
    return PackAudioFormatString(BitRateOf(format), static_cast<int>(format.nSamplesPerSec), format.wBitsPerSample,
                                 format.nChannels);
}

bool IsErrorOfFile(HRESULT result) {
    return (static_cast<DWORD>(result) >> 16 & 0x1FFF) == 7;
}

} // namespace

CDShowExporter::~CDShowExporter() {
    EndThread();
    CDShowExporter::Close();
}

EncoderSettings& CDShowExporter::EncoderSettingsOf(GraphFilter* encoder) {
    return Query<IModuleConfig<EncoderSettings>>(encoder)->GetSettings();
}

MuxerSettings& CDShowExporter::MuxerSettingsOf(GraphFilter* mux) {
    return Query<IModuleConfig<MuxerSettings>>(mux)->GetSettings();
}

bool CDShowExporter::Refuse(const CString& reason) {
    Fail(ExportResult_NotBuilt, reason);
    return false;
}

// --- Formats ---------------------------------------------------------------------------------------------------------
bool CDShowExporter::Configure(CExportOptions* options) {
    m_isCapture = false;
    if (!options || !CExporter::Configure(options) || !ResolveAudioFormat()) {
        return false;
    }
    m_branches[VideoStream].type = CVideoSourceCallback::BuildMediaType(m_videoFormat);
    m_branches[AudioStream].type = BuildPcmMediaType(m_audioFormat);
    return HasVideo() || HasAudio() || Refuse(Translated(u"Neither video nor audio is exported with these settings."));
}

bool CDShowExporter::ConfigureCapture(CExportOptions* options, CWarehouse* video, const CMediaType& videoType,
                                      CWarehouse* audio, const CMediaType& audioType) {
    const bool isAccepted = Configure(options);
    m_isCapture = true;
    SetVideoSource(video);
    SetAudioSource(audio);
    m_branches[VideoStream].type = videoType;
    m_branches[AudioStream].type = audioType;
    return isAccepted;
}

// A compressor of sound has a list of formats. The options are given that list, and the format nearest to theirs.
bool CDShowExporter::ResolveAudioFormat() {
    const CString name = GetOption(GUID_OptionAudioCompressor, CString());
    const Filter compressor = CreateSystemDevice(GetAudioCompressors(), name);
    const std::vector<WAVEFORMATEX> formats =
        compressor ? Query<IAMStreamConfig>(compressor)->GetStreamCaps() : std::vector<WAVEFORMATEX>();
    std::vector<CString> texts(formats.size());
    std::ranges::transform(formats, texts.begin(), TextOf);
    m_options->SetList(GUID_OptionAudioCompressionFormat, texts);
    if (formats.empty()) {
        m_options->Set(GUID_OptionAudioCompressionFormat, CString());
        return name.IsEmpty() || compressor ||
               Refuse(FormatTranslated(u"There is no audio compressor \"%s\" on this computer.", name));
    }

    const CPCMFormat& own = m_audioFormat.GetPCMFormat();
    int bitRate = GetOption(GUID_OptionAudioAverageBitrate, 0), sampleRate = own.GetSampleRate(),
        bits = own.GetBitsPerSample(), channels = own.GetChannelCount();
    if (const CString text = GetOption(GUID_OptionAudioCompressionFormat, CString()); !text.IsEmpty()) {
        UnpackAudioFormatString(text, bitRate, sampleRate, bits, channels);
    }
    const WAVEFORMATEX chosen = std::ranges::min(formats, {}, [&](const WAVEFORMATEX& format) {
        return std::tuple(format.nChannels != channels, std::abs(std::int64_t{format.nSamplesPerSec} - sampleRate),
                          format.wBitsPerSample != bits, std::abs(std::int64_t{BitRateOf(format)} - bitRate));
    });
    m_options->Set(GUID_OptionSamplingRate, static_cast<std::int32_t>(chosen.nSamplesPerSec));
    m_options->Set(GUID_OptionBitdepth, chosen.wBitsPerSample == 8 ? 8 : 16);
    m_options->Set(GUID_OptionChannels, std::int32_t{chosen.nChannels});
    m_options->Set(GUID_OptionAudioAverageBitrate, BitRateOf(chosen));
    m_options->Set(GUID_OptionAudioCompressionFormat, TextOf(chosen));
    ReadStreamFormats();
    return true;
}

bool CDShowExporter::IsDV() const {
    return HasVideo() && GetOption(GUID_OptionVideoCompressor, CString()) == DvCompressor;
}

std::int32_t CDShowExporter::GetBitRate() const {
    constexpr int Dv = 28'886'480;
    if (IsDV()) {
        return Dv;
    }
    if (m_branches[VideoStream].encoder || m_branches[AudioStream].encoder) {
        return -1;
    }
    const CDIBFormat& picture = m_videoFormat.GetDIBFormat();
    const CPCMFormat& sound = m_audioFormat.GetPCMFormat();
    double rate = 0;
    if (HasVideo()) {
        const auto bytes =
            CBitmap::GetRequiredBufferSize(picture.GetWidth(), picture.GetHeight(), picture.GetBitsPerPixel());
        rate += 8 * static_cast<double>(bytes) * m_videoFormat.GetFrameRate();
    }
    if (HasAudio()) {
        rate += static_cast<double>(sound.GetSampleRate()) * sound.GetBitsPerSample() * sound.GetChannelCount();
    }
    return static_cast<std::int32_t>(std::min<double>(std::round(rate), std::numeric_limits<std::int32_t>::max()));
}

// --- Building --------------------------------------------------------------------------------------------------------
bool CDShowExporter::Open() {
    if (!BuildGraph(true)) {
        Close();
    }
    return m_graph != nullptr;
}

void CDShowExporter::Close() {
    StopCallbacks();
    m_graph = nullptr;
    m_mux = m_writer = nullptr;
    for (Branch& branch : m_branches) {
        branch.callback = nullptr;
        branch.encoder = nullptr;
        branch.output = nullptr;
    }
}

CDShowExporter::Filter CDShowExporter::Add(const GUID& classId) {
    const Filter filter = CoCreateInstance(classId);
    m_graph->AddFilter(filter);
    return filter;
}

bool CDShowExporter::Connect(OutputPin* from, InputPin* to) {
    return m_graph->ConnectDirect(from, to) || Refuse(m_graph->GetReason());
}

bool CDShowExporter::BuildGraph(bool allStreams) {
    Close();
    m_graph = std::make_unique<FilterGraph>();
    m_isBeforeLastPass = IsTwoPassVideo() && !allStreams;
    m_mux = CreateMux();
    return m_mux && (!HasVideo() || AddSource(VideoStream)) &&
           (!HasAudio() || m_isBeforeLastPass || AddSource(AudioStream)) && AddWriter();
}

bool CDShowExporter::AddSource(Stream stream) {
    const bool isVideo = stream == VideoStream;
    Branch& branch = m_branches[stream];
    CWarehouse* const warehouse = isVideo ? m_videoSource : m_audioSource;
    if (Copies(stream)) {
        return AddCopySource(stream);
    }
    if (dynamic_cast<CDXWarehouse*>(warehouse)) {
        branch.callback = new CDXSourceCallback(warehouse, this, stream);
    } else if (isVideo) {
        branch.callback = new CVideoSourceCallback(warehouse, this, m_previewWarehouse);
    } else {
        branch.callback = new CAudioSourceCallback(warehouse, this);
    }
    const Kernel::CPtr<CAVPushSource> source(new CAVPushSource);
    source->SetMediaType(branch.type);
    source->SetCallback(branch.callback);
    m_graph->AddFilter(source);

    if (!(isVideo ? AddVideoEncoder(branch.encoder) : AddAudioEncoder(branch.encoder)) ||
        (branch.encoder && !Connect(source->GetOutput(), branch.encoder->GetInput()))) {
        return false;
    }
    branch.output = branch.encoder ? branch.encoder->GetOutput() : source->GetOutput();
    if (!Connect(branch.output, m_mux->GetInput(GetMuxInput(stream)))) {
        return false;
    }
    const InputPin& taker = *source->GetOutput()->ConnectedTo();
    branch.codecName = taker.codecName;
    if (isVideo) {
        m_pictureFormat = taker.pictureFormat;
        branch.callback->SetPictureFormat(m_pictureFormat);
    }
    return true;
}

bool CDShowExporter::AddCopySource(Stream stream) {
    Branch& branch = m_branches[stream];
    const Kernel::CPtr<CCopySourceCallback> callback(
        new CCopySourceCallback(*m_copied[stream], this, stream, m_previewWarehouse));
    if (!callback->GetCopier()) {
        return Refuse(FormatTranslated(u"A part of the file \"%s\" could not be copied.", m_copied[stream]->path));
    }
    const Kernel::CPtr<CAVPushSource> source(new CAVPushSource);
    CMediaType type = branch.type;
    type.isCompressed = true;
    source->SetMediaType(type);
    source->SetCallback(callback);
    source->GetOutput()->codec = &callback->GetCopier()->GetCodec();
    m_graph->AddFilter(source);
    branch.callback = callback;
    branch.output = source->GetOutput();
    return Connect(branch.output, m_mux->GetInput(GetMuxInput(stream)));
}

bool CDShowExporter::AddCompressor(DeviceCategory category, const CString& name, Filter& encoder) {
    encoder = CreateSystemDevice(category, name);
    if (encoder) {
        m_graph->AddFilter(encoder);
    }
    return encoder || name.IsEmpty() ||
           Refuse(FormatTranslated(u"There is no compressor \"%s\" on this computer.", name));
}

bool CDShowExporter::AddVideoEncoder(Filter& encoder) {
    const bool isAdded =
        AddCompressor(DeviceCategory::VideoCompressor, GetOption(GUID_OptionVideoCompressor, CString()), encoder);
    if (const double quality = GetOption(GUID_OptionVideoQuality, -1.0); encoder && quality >= 0) {
        EncoderSettingsOf(encoder).quality = std::min(quality, 1.0);
    }
    return isAdded;
}

bool CDShowExporter::AddAudioEncoder(Filter& encoder) {
    const bool isAdded =
        AddCompressor(GetAudioCompressors(), GetOption(GUID_OptionAudioCompressor, CString()), encoder);
    if (encoder) {
        EncoderSettingsOf(encoder).bitRate = GetOption(GUID_OptionAudioAverageBitrate, 0);
    }
    return isAdded;
}

bool CDShowExporter::AddWriter() {
    m_writer = Add(CLSID_FileWriter);
    IFileSinkFilter& file = *Query<IFileSinkFilter>(m_writer);
    file.SetFileName(GetOption(GUID_OptionFileName, CString()), m_isCapture, GetExitEvent());
    const int streaming = GetOption(GUID_OptionStreaming, 0);
    file.SetIndexPlace(streaming == MovStreaming_FastStart             ? IFileSinkFilter::First
                       : streaming == MovStreaming_FastStartCompHeader ? IFileSinkFilter::FirstAndCompressed
                                                                       : IFileSinkFilter::FirstWhereThatIsEasy);
    file.SetLeastRoom(GetLeastRoom());
    MuxerSettingsOf(m_mux).isRecording = m_isCapture;
    // The multiplexer would gather the stream that is made faster: an hour of sound in a minute.
    if (m_branches[VideoStream].callback && m_branches[AudioStream].callback) {
        const Kernel::CPtr<CPushSourceCallbackSync> sync(new CPushSourceCallbackSync);
        for (const Branch& branch : m_branches) {
            branch.callback->SetSync(sync);
        }
    }
    return Connect(GetMuxOutputPin(*m_mux), m_writer->GetInput());
}

// --- Running ---------------------------------------------------------------------------------------------------------
HRESULT CDShowExporter::Export() {
    const HRESULT result = BuildGraph(false) ? RunPasses() : ExportResult_NotBuilt;
    if (FAILED(result)) {
        Fail(result, m_graph->GetReason());
    }
    Close();
    return result;
}

HRESULT CDShowExporter::RunPasses() {
    HRESULT result = RunPass();
    if (m_isBeforeLastPass && SUCCEEDED(result) && !IsAborted()) {
        if (!PrepareNextPass()) {
            return ExportResult_NoNextPass;
        }
        result = WaitForNextPass() ? RunPass() : S_OK;
    }
    if (FAILED(result) || (IsAborted() && !m_isCapture)) {
        return FAILED(result) ? result : ExportResult_Aborted;
    }
    IFileSinkFilter& file = *Query<IFileSinkFilter>(m_writer);
    result = file.Keep(&m_finishedPart);
    m_options->Set(GUID_OptionFileName, file.GetFileName());
    return result == S_FALSE ? ExportResult_Aborted : result;
}

HRESULT CDShowExporter::RunPass() {
    BeginPass();
    if (const HRESULT result = m_graph->Run(); FAILED(result)) {
        return IsErrorOfFile(result) ? result : ExportResult_NotStarted;
    }
    const HRESULT result = WaitForEnd();
    if (FAILED(result) || IsAborted()) { // one stream may be waiting for a frame, or for the other
        StopCallbacks();
    }
    m_graph->Stop();
    return result;
}

HRESULT CDShowExporter::WaitForEnd() {
    const HANDLE events[] = {GetExitEvent(), m_graph->GetEventHandle()};
    while (WaitForMultipleObjects(2, events, CheckFilesEvery) != WAIT_OBJECT_0) {
        const std::optional<GraphEventCode> event = m_graph->GetEvent();
        if (const HRESULT result = CheckNeededFiles(); FAILED(result) || event == EC_COMPLETE) {
            return result;
        }
        if (event) {
            return event == EC_USERABORT     ? ExportResult_UserAborted
                   : event == EC_DEVICE_LOST ? ExportResult_DeviceLost
                                             : ExportResult_Aborted;
        }
    }
    return S_OK;
}

void CDShowExporter::StopCallbacks() {
    for (const Branch& branch : m_branches) {
        if (branch.callback) {
            branch.callback->Stop();
        }
    }
}

// The encoder stays, with what it has learnt; what the first pass has written goes with its writer.
bool CDShowExporter::PrepareNextPass() {
    const Branch& video = m_branches[VideoStream];
    m_graph->RemoveFilter(m_writer);
    m_graph->RemoveFilter(m_mux);
    m_isBeforeLastPass = false;
    m_mux = CreateMux();
    EncoderSettingsOf(video.encoder).pass = EncoderSettings::SecondPass;
    return m_mux && Connect(video.output, m_mux->GetInput(GetMuxInput(VideoStream))) &&
           (!HasAudio() || AddSource(AudioStream)) && AddWriter();
}

// Only after the seek have the warehouses lost what was left of the first pass.
bool CDShowExporter::WaitForNextPass() {
    m_nextPassAsked.ResetEvent();
    m_flushed.ResetEvent();
    Notify(ExportResult_NextPass);
    return std::ranges::all_of(std::initializer_list<HANDLE>{m_nextPassAsked, m_flushed}, [this](HANDLE event) {
        const HANDLE events[] = {GetExitEvent(), event};
        return WaitForMultipleObjects(2, events, INFINITE) == WAIT_OBJECT_0 + 1;
    });
}

void CDShowExporter::EndFlush() {
    CExporter::EndFlush();
    m_flushed.SetEvent();
}

} // namespace OrvanAV::DX
