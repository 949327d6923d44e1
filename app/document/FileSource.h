#pragma once

// What clips of a media file have besides sound or picture: the file, the part of it that is used, and where that part
// lies under the clip.
//
//   media      |-----[=======]----------|    the file, in media time; the used part is the media range
//   clip            [=======]                in the clip's own time, from the media start on
//
// A reversed clip plays the used part backwards. Depending on its repeat mode, a clip may be longer than what it uses.

#include "app/document/TimeObject.h"

#include <optional>
#include <utility>

class OCFileHunter;

namespace OrvanAV {
class CMediaFileStreamsInfo;
class CRenderEngine;
} // namespace OrvanAV

namespace Timeline {

class CKeyframeEnvelope;
class CSource;

class CFileSource : public virtual CBaseObject {
public:
    enum RepeatMode : std::int32_t { // stored
        RepeatNone,                  // never longer than its media
        RepeatStatic,                // may reach beyond its media, which stays somewhere under it
        RepeatLoop                   // the media repeats
    };

    virtual Visit_Result Accept(CVisitor& visitor);
    virtual Visit_Result Accept(CVisitor& visitor) const;

    const CString& GetFileName() const { return m_fileName; }
    void SetFileName(const CString& path);
    std::int32_t GetStreamIndex() const { return m_streamIndex; }
    bool SetFile(const CString& path, std::int32_t stream, bool check = false); // false: refused by CheckFile
    bool IsOffline() const { return m_offline; } // the file was not found, or cannot be read: it shows nothing
    void SetOffline(bool offline) { m_offline = offline; }

    std::int32_t GetTag() const { return m_tag; } // tells the clip from all others while the program runs; never 0

    bool IsReversed() const { return m_reverse; }
    void SetReverse(bool reverse) { m_reverse = reverse; }
    RepeatMode GetRepeatMode() const { return m_repeatMode; }
    void SetRepeatMode(RepeatMode mode) { m_repeatMode = mode; }
    OrvanAV::CTPos GetMediaStart() const { return m_mediaStart; }
    void SetMediaStart(OrvanAV::CTPos start) { m_mediaStart = start; }

    // --- What is used. With `applyReverse`, as a reversed clip shows it ---
    OrvanAV::CTDur GetMediaDuration() const; // of the whole stream; 0 while it is not known
    bool IsPartOfMedia() const;
    OrvanAV::CTRange GetMediaRange(bool applyReverse) const;
    OrvanAV::CTRange GetLocalMediaRange(bool applyReverse) const;    // in the clip's own time
    OrvanAV::CTRange GetTimelineMediaRange(bool applyReverse) const; // on the timeline
    OrvanAV::CTDur GetMediaOffset() const { return m_mediaStart - m_mediaRange.GetLeft(); }
    // Where the whole media would lie in the clip's own time; false while its duration is not known.
    bool GetWholeMediaRange(OrvanAV::CTRange& range, bool applyReverse) const;

    // Kept inside the media and at least a millisecond long, from its start or back from its end.
    void SetMediaRange(const OrvanAV::CTRange& range, bool keepStart);
    // The media has turned out to be so long. What that cuts off comes back when they are longer again, as after a copy
    // that was broken off and repeated, unless the clip was changed meanwhile. True when the range is another one now.
    bool ClampMediaRangeTo(OrvanAV::CTPos length);
    OrvanAV::CTDur GetCutOff() const; // so much of what the clip uses

    // --- What follows from a change of the clip ---
    void UpdateRepeat();                                  // brings the media back under the clip
    void TrimToMedia();                                   // cuts the clip to what its media covers
    void NarrowToRange(const OrvanAV::CTRange& range);    // the new range of the clip and the media move together
    bool BaseIsOtherStreamOf(const CSource& other) const; // sound and picture of one file

    // --- The file itself ---
    virtual UINT GetTypeNameID() const = 0; // text: "Video Clip"
    virtual bool CheckFile(const CString&, std::int32_t) const { return false; }
    // Takes over what a file turned out to be; true when the clip has changed. `offline` says whether it has a stream.
    virtual bool UpdateFromFileInfo(const OrvanAV::CMediaFileStreamsInfo& info, bool checkOnly, bool replaceAll,
                                    bool& offline) = 0;
    bool Locate(OCFileHunter& hunter); // true when the file has moved
    // What is in the file; null when it cannot be read. True when the clip has changed.
    bool TakeOver(const OrvanAV::CMediaFileStreamsInfo* info, bool replaceAll = false);
    // Each asks the engine what is in a file, which may take up to 30 seconds. Without an engine nothing changes.
    bool CanShow(const CString& path, OrvanAV::CRenderEngine* engine); // true, too, when nobody can tell
    void LookAtFile(OrvanAV::CRenderEngine* engine);                   // only what the file decides is taken over
    void RefreshFromFile(OrvanAV::CRenderEngine* engine); // all is taken over, also what the user may have set

protected:
    CFileSource() = default;
    CFileSource(const CFileSource& other);
    CFileSource& operator=(const CFileSource& other); // file and range, not whether it is offline
    void SerializeFile(CArchive& archive);
    void SetClipAndMediaRange(const OrvanAV::CTRange& range); // CSource::SetClipRange of file clips
    // A stream of its kind was found in the file. Only what the file decides is taken over, or everything.
    template<class Clip, class Info>
    bool TakeStream(Clip& clip, const Info& stream, int index, bool replaceAll) {
        bool changed = std::exchange(m_streamIndex, index) != index;
        if (replaceAll || !clip.GetStreamInfo()) {
            changed |= !clip.GetStreamInfo() || *clip.GetStreamInfo() != stream;
            clip.SetStreamInfo(stream);
        } else {
            Info taken(*clip.GetStreamInfo());
            changed |= taken.CopyReadOnlyAttributes(stream);
            clip.SetStreamInfo(taken);
        }
        return changed;
    }

private:
    static std::int32_t NextTag();
    CSource& GetClip();
    const CSource& GetClip() const;
    OrvanAV::CTRange MirrorInClip(const OrvanAV::CTRange& range) const;
    void ReadOldRepeatMode(CArchive& archive);
    bool ExtendsBeyondMedia(const OrvanAV::CTRange& clip, const OrvanAV::CTRange& media) const;

    struct UsedPart {
        OrvanAV::CTRange media;
        OrvanAV::CTPos start;
        friend bool operator==(const UsedPart&, const UsedPart&) = default;
    };
    struct Cut {
        UsedPart before, now;
    };
    UsedPart GetUncutPart() const;

    const std::int32_t m_tag = NextTag();
    CString m_fileName;
    std::int32_t m_streamIndex = -1;
    bool m_offline = false;
    OrvanAV::CTRange m_mediaRange;
    OrvanAV::CTPos m_mediaStart;
    std::optional<Cut> m_cut; // by ClampMediaRangeTo
    bool m_reverse = false;
    bool m_needsCheck = false; // read from a film that did not store all of the stream's description
    RepeatMode m_repeatMode = RepeatNone;
};

// A clip whose picture is made from settings: a colour, a shape.
class CProcSource : public virtual CBaseObject {
public:
    virtual Visit_Result Accept(CVisitor& visitor);
    virtual Visit_Result Accept(CVisitor& visitor) const;

    virtual CKeyframeEnvelope& GetParamsEnvelope() = 0;
    virtual const CKeyframeEnvelope& GetParamsEnvelope() const = 0;
};

} // namespace Timeline
