#include "platform/media/EncoderFilter.h"

#include "platform/base/Path.h"
#include "platform/base/Translation.h"
#include "platform/common/FileName.h"

#include <cerrno>

EncoderFilter::~EncoderFilter() {
    if (!m_notesFolder.IsEmpty()) {
        OCFileName::DeleteDirectory(m_notesFolder);
    }
}

std::vector<WAVEFORMATEX> EncoderFilter::GetStreamCaps() const {
    constexpr WORD Mp3 = 0x55;
    std::vector<WAVEFORMATEX> formats;
    if (m_settings.codec != "libmp3lame") {
        return formats;
    }
    for (const DWORD sampleRate : {48'000U, 44'100U, 32'000U, 24'000U, 22'050U, 16'000U}) {
        for (const WORD channels : {WORD{2}, WORD{1}}) {
            for (const DWORD kilobits : {32U, 48U, 64U, 96U, 128U, 160U, 192U, 256U, 320U}) {
                if (sampleRate >= 32'000 || kilobits <= 160) {
                    formats.push_back({Mp3, channels, sampleRate, kilobits * 1'000 / 8, 1});
                }
            }
        }
    }
    return formats;
}

bool EncoderFilter::Accepts(InputPin& pin, const CMediaType& type) {
    const CString refusal = Encoder::Examine(type, m_settings, pin);
    return refusal.IsEmpty() || Refuse(refusal);
}

CMediaType EncoderFilter::Offer(const OutputPin&) {
    CMediaType type = GetInput()->ConnectionMediaType();
    type.isCompressed = true;
    return type;
}

HRESULT EncoderFilter::Start() {
    if (m_settings.pass == EncoderSettings::FirstPass && m_notesFolder.IsEmpty()) {
        m_notesFolder.Format(u"%spasses-%08x", GetTempPathW(), CoCreateGuid().Data1);
        CreateFolder(m_notesFolder);
    }
    const auto deliver = [this](AVPacket& packet) {
        return FAILED(GetOutput()->Deliver({.packet = &packet})) ? -EIO : 0;
    };
    m_encoder = Encoder::Create(GetInput()->ConnectionMediaType(), m_settings, deliver,
                                ToNative(OCFileName::Join(m_notesFolder, u"notes")));
    GetOutput()->codec = &m_encoder->GetCodec();
    const InputPin* const next = GetOutput()->ConnectedTo();
    return Check(m_encoder->Open(next ? next->needs : ContainerNeeds()));
}

void EncoderFilter::Stop() {
    GetOutput()->codec = nullptr;
    m_encoder = nullptr;
}

HRESULT EncoderFilter::EndOfStream(InputPin&) {
    const HRESULT result = Check(m_encoder->Finish());
    return FAILED(result) ? result : GetOutput()->DeliverEnd();
}

// The notes of a first pass can take a gigabyte for an hour.
bool EncoderFilter::HasRoomForNotes() const {
    return m_notesFolder.IsEmpty() || HasRoom(GetTempPathW(), 1 << 20);
}

HRESULT EncoderFilter::Check(int result) {
    if (result >= 0) {
        return S_OK;
    }
    return Fail(
        HasRoomForNotes()
            ? Encoder::DescribeFailure(GetInput()->codecName, result)
            : FormatTranslated(u"The disk is full: the first of two passes keeps its notes in \"%s\". Make room "
                               u"there, or export in one pass.",
                               GetTempPathW()));
}
