#include "engine/foundation/StreamInfo.h"

#include "platform/common/ArchiveHelpers.h"
#include "platform/media/MediaTypes.h"

#include <tuple>

namespace OrvanAV {

IMPLEMENT_DYNAMIC(CMediaStreamInfo, CObject)
IMPLEMENT_SERIAL(CAudioStreamInfo, CMediaStreamInfo, 1)
IMPLEMENT_SERIAL(CVideoStreamInfo, CMediaStreamInfo, 1)

namespace {

bool AlmostEqual(double a, double b) {
    return std::fabs(a - b) <= 0.000001;
}

unsigned int HashBits(double value) {
    const auto bits = std::bit_cast<std::uint64_t>(value);
    return static_cast<unsigned int>(bits) ^ static_cast<unsigned int>(bits >> 32);
}

template<class... T>
int CompareInOrder(const std::tuple<T...>& a, const std::tuple<T...>& b) {
    return a < b ? -1 : b < a;
}

// Copies a value and notes whether it changed.
template<class T>
void TakeOver(T& mine, const T& theirs, bool& changed) {
    changed |= !(mine == theirs);
    mine = theirs;
}

// These records take any version: a newer one is read as far as it is known.
std::int32_t SerializeVersion(CArchive& archive, std::int32_t current) {
    OCFF::Serialize(archive, current);
    return current;
}

} // namespace

// --- CPCMFormat ------------------------------------------------------------------------------------------------------
bool CPCMFormat::CopyReadOnlyAttributes(const CPCMFormat& file) {
    bool changed = false;
    TakeOver(m_bitsPerSample, file.m_bitsPerSample, changed);
    TakeOver(m_channelCount, file.m_channelCount, changed);
    return changed;
}

void CPCMFormat::FillWaveFormatEx(WAVEFORMATEX& format) const {
    format = {};
    format.nChannels = static_cast<WORD>(m_channelCount);
    format.nSamplesPerSec = static_cast<DWORD>(m_sampleRate);
    format.wBitsPerSample = static_cast<WORD>(m_bitsPerSample);
    format.nBlockAlign = static_cast<WORD>(m_bitsPerSample * m_channelCount / 8);
    format.nAvgBytesPerSec = format.nBlockAlign * format.nSamplesPerSec;
}

unsigned int CPCMFormat::GetHash() const {
    return static_cast<unsigned int>(m_sampleRate ^ m_bitsPerSample ^ m_channelCount);
}

void CPCMFormat::Serialize(CArchive& archive) {
    SerializeVersion(archive, 10);
    OCFF::Serialize(archive, m_sampleRate);
    OCFF::Serialize(archive, m_bitsPerSample);
    OCFF::Serialize(archive, m_channelCount);
}

// --- CDIBFormat ------------------------------------------------------------------------------------------------------
CSize CDIBFormat::GetSquarePixelSize() const {
    return {static_cast<int>(RoundHalfUp(GetSquareWidth())), m_height};
}

bool CDIBFormat::CopyReadOnlyAttributes(const CDIBFormat& file) {
    bool changed = false;
    TakeOver(m_pixelFormat, file.m_pixelFormat, changed);
    TakeOver(m_width, file.m_width, changed);
    TakeOver(m_height, file.m_height, changed);
    TakeOver(m_bottomUp, file.m_bottomUp, changed);
    return changed;
}

void CDIBFormat::FillBitmapInfoHeader(BITMAPINFOHEADER& header) const {
    header = {};
    header.biWidth = m_width;
    header.biHeight = m_bottomUp ? m_height : -m_height;
    header.biBitCount = static_cast<WORD>(GetBitsPerPixel());
}

unsigned int CDIBFormat::GetHash() const {
    return static_cast<unsigned int>(m_bottomUp ^ m_height ^ m_width) ^ HashBits(m_pixelAspect);
}

int CDIBFormat::Compare(const CDIBFormat& other) const {
    const int order = CompareInOrder(std::tie(m_pixelFormat, m_width, m_height, m_bottomUp),
                                     std::tie(other.m_pixelFormat, other.m_width, other.m_height, other.m_bottomUp));
    return order || AlmostEqual(m_pixelAspect, other.m_pixelAspect) ? order
           : m_pixelAspect < other.m_pixelAspect                    ? -1
                                                                    : 1;
}

void CDIBFormat::Serialize(CArchive& archive) {
    SerializeVersion(archive, 10);
    OCFF::SerializeAs<BYTE>(archive, m_pixelFormat);
    OCFF::Serialize(archive, m_width);
    OCFF::Serialize(archive, m_height);
    OCFF::Serialize(archive, m_pixelAspect);
    OCFF::Serialize(archive, m_bottomUp);
}

// --- CMediaStreamInfo ------------------------------------------------------------------------------------------------
bool operator==(const CMediaStreamInfo& a, const CMediaStreamInfo& b) {
    return a.GetRuntimeClass() == b.GetRuntimeClass() && a.Compare(b) == 0;
}
bool operator<(const CMediaStreamInfo& a, const CMediaStreamInfo& b) {
    return a.GetRuntimeClass() == b.GetRuntimeClass() ? a.Compare(b) < 0 : a.IsKindOf(RUNTIME_CLASS(CAudioStreamInfo));
}

int CMediaStreamInfo::Compare(const CMediaStreamInfo& other) const {
    const auto key = [](const CMediaStreamInfo& info) {
        return std::tuple(info.m_sampleCount, info.m_startTime, info.m_file.time.Value(), info.m_feature,
                          info.m_minerType);
    };
    return CompareInOrder(key(*this), key(other));
}

bool CMediaStreamInfo::CopyReadOnlyAttributes(const CMediaStreamInfo& file) {
    bool changed = false;
    TakeOver(m_sampleCount, file.m_sampleCount, changed);
    TakeOver(m_minerType, file.m_minerType, changed);
    TakeOver(m_file.time, file.m_file.time, changed);
    m_file.size = file.m_file.size;
    TakeOver(m_startTime, file.m_startTime, changed);
    TakeOver(m_feature, file.m_feature, changed);
    return changed;
}

unsigned int CMediaStreamInfo::GetHash() const {
    return static_cast<unsigned int>(m_feature ^ m_minerType) ^ static_cast<unsigned int>(m_sampleCount) ^
           m_file.time.dwHighDateTime ^ m_file.time.dwLowDateTime ^ m_startTime.GetHash();
}

void CMediaStreamInfo::Serialize(CArchive& archive) {
    const std::int32_t version = SerializeVersion(archive, 13);
    auto stored = static_cast<std::uint32_t>(m_sampleCount);
    OCFF::Serialize(archive, stored);
    m_sampleCount = stored;
    if (version > 10) {
        OCFF::SerializeAsDWord(archive, m_minerType);
    }
    if (version > 11) {
        OCFF::Serialize(archive, m_file.time);
    }
    if (version > 12) {
        OCFF::Serialize(archive, m_startTime);
    }
}

// --- CAudioStreamInfo ------------------------------------------------------------------------------------------------
int CAudioStreamInfo::Compare(const CMediaStreamInfo& sameKind) const {
    const auto& other = static_cast<const CAudioStreamInfo&>(sameKind);
    const int order = CMediaStreamInfo::Compare(other);
    return order ? order : CompareInOrder(std::tie(m_format), std::tie(other.m_format));
}

bool CAudioStreamInfo::CopyReadOnlyAttributes(const CAudioStreamInfo& file) {
    const bool changed = CMediaStreamInfo::CopyReadOnlyAttributes(file);
    return m_format.CopyReadOnlyAttributes(file.m_format) || changed;
}

unsigned int CAudioStreamInfo::GetHash() const {
    return CMediaStreamInfo::GetHash() ^ m_format.GetHash();
}

CTDur CAudioStreamInfo::GetDuration() const {
    CTDur duration(GetSampleCount());
    duration.SetToStandardRate(m_format.GetSampleRate());
    return duration;
}
CTimeXForm CAudioStreamInfo::GetScaleMedia2Std() const {
    return {GetScaleToStandard(m_format.GetSampleRate()), 0};
}

void CAudioStreamInfo::Serialize(CArchive& archive) {
    SerializeVersion(archive, 10);
    CMediaStreamInfo::Serialize(archive);
    m_format.Serialize(archive);
}

// --- CVideoStreamInfo ------------------------------------------------------------------------------------------------
bool CVideoStreamInfo::IsStatic() const {
    return AlmostEqual(m_frameRate, StillPicture);
}
bool CVideoStreamInfo::IsVariableRate() const {
    return AlmostEqual(m_frameRate, VariableRate);
}

int CVideoStreamInfo::Compare(const CMediaStreamInfo& sameKind) const {
    const auto& other = static_cast<const CVideoStreamInfo&>(sameKind);
    if (const int order = CMediaStreamInfo::Compare(other)) {
        return order;
    }
    if (m_interlacing != other.m_interlacing) {
        return m_interlacing < other.m_interlacing ? -1 : 1;
    }
    if (!AlmostEqual(m_frameRate, other.m_frameRate)) {
        return m_frameRate < other.m_frameRate ? -1 : 1;
    }
    const int order = CompareInOrder(std::tie(m_duration, m_rotation), std::tie(other.m_duration, other.m_rotation));
    return order ? order : m_format.Compare(other.m_format);
}

// The same file may be read better than when the film was saved: as other frames at another rate. A rate that the user
// has set changes their length, and leaves their count as it was but for a few that were counted anew.
static bool IsReadBetter(const CVideoStreamInfo& known, const CVideoStreamInfo& file) {
    const auto difference = [](double a, double b) { return std::fabs(a - b) / b; };
    const double ofLength = difference(known.GetDuration().GetSeconds(), file.GetDuration().GetSeconds());
    return known.GetFileVersion() == file.GetFileVersion() && ofLength < 0.15 &&
           ofLength < difference(known.GetSampleCount(), file.GetSampleCount());
}

bool CVideoStreamInfo::CopyReadOnlyAttributes(const CVideoStreamInfo& file) {
    if (IsReadBetter(*this, file)) {
        m_frameRate = file.m_frameRate;
        m_duration = file.m_duration;
    }
    const bool changed = CMediaStreamInfo::CopyReadOnlyAttributes(file);
    return m_format.CopyReadOnlyAttributes(file.m_format) || changed;
}

unsigned int CVideoStreamInfo::GetHash() const {
    return CMediaStreamInfo::GetHash() ^ m_format.GetHash() ^ m_duration.GetHash() ^
           static_cast<unsigned int>(m_rotation ^ m_interlacing) ^ HashBits(m_frameRate);
}

CTDur CVideoStreamInfo::GetDuration() const {
    return IsVariableRate() ? m_duration
           : IsStatic()     ? CTDur()
                            : GetScaleMedia2Std().ApplyTo(CTDur(GetSampleCount()), Round_Nearest);
}
CTPos CVideoStreamInfo::GetMediaEnd() const {
    return IsVariableRate() ? CTPos(m_duration) : IsStatic() ? CTPos() : CTPos(GetSampleCount());
}
CTimeXForm CVideoStreamInfo::GetScaleMedia2Std() const {
    return IsVariableRate() ? CTimeXForm() : CTimeXForm(GetScaleToStandard(m_frameRate), 0);
}

void CVideoStreamInfo::Serialize(CArchive& archive) {
    const std::int32_t version = SerializeVersion(archive, 3);
    CMediaStreamInfo::Serialize(archive);
    OCFF::Serialize(archive, m_frameRate);
    OCFF::SerializeAs<BYTE>(archive, m_interlacing);
    m_format.Serialize(archive);
    if (version > 1) {
        OCFF::Serialize(archive, m_duration);
    }
    if (version > 2) {
        OCFF::Serialize(archive, m_rotation);
    }
}

} // namespace OrvanAV
