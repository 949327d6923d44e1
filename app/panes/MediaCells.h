#pragma once

// What the media pane shows: files, made pictures and titles. A cell owns its item of the media bin, and makes clips
// for the timeline of it.

#include "app/document/Media.h"
#include "app/document/MediaBin.h"
#include "engine/foundation/MediaFileStreams.h"
#include "engine/servers/PosterRequest.h"
#include "platform/uikit/TreeList.h"

// New clips, at the start of the timeline; each may be missing.
struct MediaClips {
    OrvanAV::CTDur duration; // of the longer one
    std::unique_ptr<Timeline::CSource> audio;
    std::unique_ptr<Timeline::CSource> video;
};

class CMediaCell : public OrvanUiGdi::TreeList::Cell {
public:
    static std::unique_ptr<CMediaCell> Create(std::unique_ptr<CMediaItemBase> item); // of the class that suits it

    CMediaItemBase& GetItem() const { return *m_item; }
    CString GetLabel() const override { return m_item->GetName(); }
    void SetLabel(const CString& label) override { m_item->SetName(label); }
    std::unique_ptr<Cell> Clone() const override { return Create(m_item->Clone()); }

    virtual bool HasVideo() const { return true; }
    virtual MediaClips CreateSources(bool onlyVideo) = 0; // `onlyVideo` leaves out files without pictures

protected:
    explicit CMediaCell(std::unique_ptr<CMediaItemBase> item) : m_item(std::move(item)) {}

private:
    const std::unique_ptr<CMediaItemBase> m_item;
};

// A file. What is in it is found out in the background, when the gallery says so.
class CMediaBinFileCell : public CMediaCell {
public:
    enum State { Waiting, Probing, Ready, Failed };

    explicit CMediaBinFileCell(std::unique_ptr<CMediaItem> item) : CMediaCell(std::move(item)) {}
    ~CMediaBinFileCell() override;

    const CString& GetPath() const { return GetMediaItem().GetPath(); }
    State GetState() const { return m_state; }
    void StartProbing(CWnd& gallery);                  // which gets WM_FILE_DESCRIBED
    bool OnFileDescribed(int request, bool succeeded); // false: of another cell
    void Restart();                                    // the file may have changed
    void OnPoster();                                   // a better one is there
    void ReleasePoster();                              // it is not seen any more; one that is there is kept

    // Null when there is none, when it is not known yet, or when the user does not want it.
    std::unique_ptr<OrvanAV::CVideoStreamInfo> GetVideoStreamInfo(int* stream = nullptr) const;
    std::unique_ptr<OrvanAV::CAudioStreamInfo> GetAudioStreamInfo(int* stream = nullptr) const;

    CString GetText(int column) const override; // name, duration, start and end of the used part
    CString GetTooltipText() override;
    void DrawIcon(CDC& dc, const CRect& rect) override;
    bool HasVideo() const override { return GetVideoStreamInfo() != nullptr; }
    MediaClips CreateSources(bool onlyVideo) override;

private:
    const CMediaItem& GetMediaItem() const { return static_cast<const CMediaItem&>(GetItem()); }
    OrvanAV::CTDur GetDuration() const;
    void WaitForDescription();
    bool DrawPoster(CDC& dc, const CRect& rect); // false: there is none yet, or never

    State m_state = Waiting;
    int m_request = 0;
    Kernel::CPtr<OrvanAV::CMediaFileStreamsInfo> m_streams; // null until they are known
    std::unique_ptr<OrvanAV::CFilePosterRequest> m_poster;
};

// A made picture, or a title.
class CMediaBinProcCell : public CMediaCell {
public:
    explicit CMediaBinProcCell(std::unique_ptr<CMediaItemBase> item) : CMediaCell(std::move(item)) {}
    void DrawIcon(CDC& dc, const CRect& rect) override;
    MediaClips CreateSources(bool onlyVideo) override;
};
