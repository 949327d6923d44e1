#include "app/document/FileSource.h"

#include "app/document/DocumentEngine.h"
#include "app/document/Media.h"
#include "app/document/MediaPaths.h"
#include "app/document/Timeline.h"
#include "engine/mining/ProxyManager.h"
#include "platform/common/FileHunter.h"
#include "platform/common/FileName.h"

#include <cmath>
#include <tuple>

namespace Timeline {

using namespace OrvanAV;

constexpr UINT FileNotFoundText = 673;

std::int32_t CFileSource::NextTag() {
    static std::int32_t last = 0;
    return ++last;
}

CFileSource::CFileSource(const CFileSource& other) : CBaseObject(other), m_offline(other.m_offline) {
    *this = other;
}

CFileSource& CFileSource::operator=(const CFileSource& other) {
    m_fileName = other.m_fileName;
    m_streamIndex = other.m_streamIndex;
    m_mediaRange = other.m_mediaRange;
    m_mediaStart = other.m_mediaStart;
    m_cut = other.m_cut;
    m_reverse = other.m_reverse;
    m_repeatMode = other.m_repeatMode;
    return *this;
}

// Every file source is part of a clip.
CSource& CFileSource::GetClip() {
    return static_cast<CSource&>(*GetTimeObject());
}
const CSource& CFileSource::GetClip() const {
    return static_cast<const CSource&>(*GetTimeObject());
}

void CFileSource::SetFileName(const CString& path) {
    m_fileName = OCFileName::ToUNC(path);
}

bool CFileSource::SetFile(const CString& path, std::int32_t stream, bool check) {
    if (check && !CheckFile(path, stream)) {
        return false;
    }
    SetFileName(path);
    m_streamIndex = stream;
    return true;
}

// --- What is used ----------------------------------------------------------------------------------------------------
CTDur CFileSource::GetMediaDuration() const {
    const CMediaStreamInfo* const stream = GetMediaObject()->GetStreamInfo();
    return stream ? stream->GetDuration() : CTDur();
}

bool CFileSource::IsPartOfMedia() const {
    return m_mediaRange.Size() < GetMediaDuration();
}

CTRange CFileSource::GetMediaRange(bool applyReverse) const {
    const CTDur duration = GetMediaDuration();
    if (!applyReverse || !m_reverse || duration == 0) {
        return m_mediaRange;
    }
    return {CTPos(duration) - CTDur(m_mediaRange.GetRight()), CTPos(duration) - CTDur(m_mediaRange.GetLeft())};
}

CTRange CFileSource::MirrorInClip(const CTRange& range) const {
    const CTRange clip = GetClip().GetRange();
    const CTPos ends = clip.GetLeft() + CTDur(clip.GetRight());
    return {ends - CTDur(range.GetRight()), ends - CTDur(range.GetLeft())};
}

CTRange CFileSource::GetLocalMediaRange(bool applyReverse) const {
    const CTRange range(m_mediaStart, m_mediaStart + m_mediaRange.Size());
    return applyReverse && m_reverse ? MirrorInClip(range) : range;
}

CTRange CFileSource::GetTimelineMediaRange(bool applyReverse) const {
    CTRange range = GetLocalMediaRange(applyReverse);
    GetClip().GetTimelineXForm().ApplyTo(range, Round_Nearest);
    return range;
}

bool CFileSource::GetWholeMediaRange(CTRange& range, bool applyReverse) const {
    const CTDur duration = GetMediaDuration();
    if (duration == 0) {
        return false;
    }
    const CTPos start(GetMediaOffset());
    range = CTRange(start, start + duration);
    if (applyReverse && m_reverse) {
        range = MirrorInClip(range);
    }
    return true;
}

void CFileSource::SetMediaRange(const CTRange& range, bool keepStart) {
    const CTDur least(Seconds(0.001)), duration = GetMediaDuration();
    CTPos start = range.GetLeft(), end = range.GetRight();
    if (duration != 0) {
        start = std::max(std::min(start, CTPos(duration - least)), CTPos(0));
        end = std::max(std::min(end, CTPos(duration)), CTPos(least));
    }
    if (keepStart) {
        end = std::max(end, start + least);
    } else {
        start = std::min(start, end - least);
    }
    m_mediaRange.SetRange(start, end);
}

CFileSource::UsedPart CFileSource::GetUncutPart() const {
    const UsedPart now{m_mediaRange, m_mediaStart};
    return m_cut && m_cut->now == now ? m_cut->before : now;
}

bool CFileSource::ClampMediaRangeTo(CTPos length) {
    const CTRange old = m_mediaRange;
    const UsedPart uncut = GetUncutPart();
    std::tie(m_mediaRange, m_mediaStart) = std::tie(uncut.media, uncut.start);
    if (m_mediaRange.GetLeft() >= length) {
        m_mediaRange.SetLeft(length - 1);
        m_mediaStart = m_mediaRange.GetLeft();
    }
    if (m_mediaRange.GetRight() > length) {
        m_mediaRange.SetRight(length);
    }
    m_cut.reset();
    if (m_mediaRange != uncut.media) {
        m_cut = {uncut, {m_mediaRange, m_mediaStart}};
    }
    return m_mediaRange != old;
}

CTDur CFileSource::GetCutOff() const {
    return GetUncutPart().media.GetRight() - m_mediaRange.GetRight();
}

// --- What follows from a change of the clip --------------------------------------------------------------------------
void CFileSource::SetClipAndMediaRange(const CTRange& range) {
    CSource& clip = GetClip();
    const CTRange old = clip.GetRange(), now = range & old;
    clip.SetRange(now);
    if (m_reverse) { // the media is mirrored in the middle of the clip, which has moved
        m_mediaStart += (now.GetLeft() - old.GetLeft()) + (now.GetRight() - old.GetRight());
    }
    UpdateRepeat();
    const CTRange media = GetLocalMediaRange(false);
    if (m_repeatMode == RepeatLoop && ExtendsBeyondMedia(now, media)) {
        return; // all of the used media goes on repeating
    }
    const CTDur offset = GetMediaOffset();
    SetMediaRange(
        {std::max(now.GetLeft(), media.GetLeft()) - offset, std::min(now.GetRight(), media.GetRight()) - offset},
        false);
    m_mediaStart = m_mediaRange.GetLeft() + offset;
}

// By more than a frame, since cuts lie on frames and media seldom end on one.
bool CFileSource::ExtendsBeyondMedia(const CTRange& clip, const CTRange& media) const {
    const CTimeline* const timeline = GetClip().GetTimeline();
    const CTDur frame =
        timeline ? GetClip().GetTimeMap().GetInverse().ApplyTo(timeline->GetVideoUnitDuration(), Round_Nearest)
                 : CTDur();
    return clip.GetLeft() < media.GetLeft() - frame || clip.GetRight() > media.GetRight() + frame;
}

void CFileSource::UpdateRepeat() {
    const CTRange clip = GetClip().GetRange(), media = GetLocalMediaRange(true);
    const CTDur length = media.Size();
    CTDur shift;
    if (m_repeatMode == RepeatStatic) {
        const CTDur least(Seconds(0.01)); // of the media, under the clip
        if (clip.GetLeft() > media.GetRight() - least) {
            shift = clip.GetLeft() - (media.GetRight() - least);
        } else if (clip.GetRight() < media.GetLeft() + least) {
            shift = clip.GetRight() - (media.GetLeft() + least);
        }
    } else if (m_repeatMode == RepeatLoop && length > 0) {
        // By whole repetitions, so that the clip shows the same as before.
        const auto inLengths = [&](CTPos end) {
            return static_cast<double>(CDouble128((end - media.GetLeft()).GetSamples()) /
                                       CDouble128(length.GetSamples()));
        };
        const double left = inLengths(clip.GetLeft()), right = inLengths(clip.GetRight());
        double count = clip.GetLeft() > media.GetLeft()     ? std::ceil(left)
                       : clip.GetRight() < media.GetRight() ? std::floor(right)
                                                            : 0;
        if (count - left >= right - count) {
            --count;
        }
        shift = (CDouble128(length.GetSamples()) * CDouble128(count)).Round();
    }
    m_mediaStart += m_reverse ? -shift : shift;
}

void CFileSource::TrimToMedia() {
    UpdateRepeat();
    const CTRange clip = GetClip().GetRange();
    if (CTRange(clip & GetLocalMediaRange(true)).Size() <
        CTDur(Seconds(0.001))) { // nothing would be left: they start together
        m_mediaStart = m_reverse ? clip.GetRight() - m_mediaRange.Size() : clip.GetLeft();
    }
    NarrowToRange(clip & GetLocalMediaRange(true));
}

void CFileSource::NarrowToRange(const CTRange& range) {
    CSource& clip = GetClip();
    const CTRange old = clip.GetRange();
    const CTPos oldStart = m_mediaRange.GetLeft();
    if (m_reverse) {
        // Where the media would begin, seen backwards: the clip's end shows its start.
        const CTPos end = old.GetLeft() + CTDur(old.GetRight()) - GetMediaOffset();
        SetMediaRange({CTPos(end - range.GetRight()), CTPos(end - range.GetLeft())},
                      range.GetRight() == old.GetRight());
        m_mediaStart += (range.GetLeft() - old.GetLeft()) + (range.GetRight() - old.GetRight());
    } else {
        const CTDur offset = GetMediaOffset();
        SetMediaRange({range.GetLeft() - offset, range.GetRight() - offset}, range.GetLeft() == old.GetLeft());
    }
    m_mediaStart += m_mediaRange.GetLeft() - oldStart;
    clip.SetRange(range);
}

bool CFileSource::BaseIsOtherStreamOf(const CSource& other) const {
    const auto* const file = dynamic_cast<const CFileSource*>(&other);
    return file && !file->m_fileName.IsEmpty() && file->GetMediaObject()->IsVideo() != GetMediaObject()->IsVideo() &&
           OCFileName::IsSameFileAs(m_fileName, file->m_fileName);
}

// --- The file itself -------------------------------------------------------------------------------------------------
bool CFileSource::CanShow(const CString& path, CRenderEngine* engine) {
    bool isOffline = false;
    if (const Kernel::CPtr<const CMediaFileStreamsInfo> info = engine ? GetFileFormats(engine, path) : nullptr) {
        UpdateFromFileInfo(*info, true, false, isOffline);
    }
    return !isOffline;
}

bool CFileSource::TakeOver(const CMediaFileStreamsInfo* info, bool replaceAll) {
    bool isOffline = true;
    const bool takesAll = std::exchange(m_needsCheck, false) || replaceAll;
    const bool hasChanged = info && UpdateFromFileInfo(*info, false, takesAll, isOffline);
    return std::exchange(m_offline, isOffline) != isOffline || hasChanged;
}

void CFileSource::RefreshFromFile(CRenderEngine* engine) {
    if (engine) {
        TakeOver(GetFileFormats(engine, m_fileName), true);
    }
}

void CFileSource::LookAtFile(CRenderEngine* engine) {
    if (engine) {
        TakeOver(GetFileFormats(engine, m_fileName));
    }
}

bool CFileSource::Locate(OCFileHunter& hunter) {
    CString title;
    title.LoadStringW(FileNotFoundText);
    const CMediaStreamInfo* const stream = GetMediaObject()->GetStreamInfo();
    const CString path = hunter.LocateFile(m_fileName, title, stream ? stream->GetModifiedTime() : FILETIME());
    CProxyManager::Instance().OnSourcePathChanged(m_fileName, path);
    return std::exchange(m_fileName, path) != path;
}

void CFileSource::SerializeFile(CArchive& archive) {
    std::int32_t version = 5;
    OCFF::Serialize(archive, version);
    CString path = archive.IsStoring() ? MakeRelative(m_fileName) : CString();
    OCFF::Serialize(archive, path);
    OCFF::Serialize(archive, m_streamIndex);
    UsedPart part = GetUncutPart(); // when the film is opened, the media may be whole again
    OCFF::Serialize(archive, part.media);
    OCFF::Serialize(archive, part.start);
    if (archive.IsLoading()) {
        std::tie(m_mediaRange, m_mediaStart) = std::tie(part.media, part.start);
    }
    if (version >= 4) {
        OCFF::SerializeAs<BYTE>(archive, m_repeatMode);
    } else {
        ReadOldRepeatMode(archive);
    }
    if (version >= 3) {
        OCFF::Serialize(archive, m_reverse);
    }
    if (archive.IsStoring()) {
        return;
    }
    if (version < 5) { // it was in the stream's own units
        GetMediaObject()->GetScaleMedia2Std().ApplyTo(m_mediaRange, Round_Nearest);
    }
    SetFileName(Resolve(path));
    m_needsCheck = version < 2;
}

// Media times were whole units of the stream, so a clip could begin half a unit before its media.
void CFileSource::ReadOldRepeatMode(CArchive& archive) {
    const CTDur unit = GetMediaObject()->GetScaleMedia2Std().ApplyTo(CTDur(1), Round_Nearest);
    const CTDur gap = m_mediaStart - GetClip().GetRange().GetLeft();
    if (gap > 0 && gap <= unit.GetSamples() / 2) {
        m_mediaRange.SetLeft(m_mediaRange.GetLeft() - 1);
        m_mediaStart -= unit;
    }
    bool repeats = false;
    archive >> repeats;
    m_repeatMode = repeats ? RepeatLoop : RepeatStatic;
    UpdateRepeat();
}

} // namespace Timeline
