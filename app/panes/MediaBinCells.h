#pragma once

// What the media pane shows: each cell owns an item of the kind that films and the library store, in folders.

#include "app/document/MediaBin.h"
#include "app/panes/FileCell.h"

class CMediaBinCell {
public:
    static std::unique_ptr<CMediaCell> Create(const CMediaItemBase& item); // of the class that suits it, with a copy
    virtual const CMediaItemBase& GetItem() const = 0;

protected:
    ~CMediaBinCell() = default;
};

template<class Base, class ItemClass>
class MediaBinCellOf : public Base, public CMediaBinCell {
public:
    explicit MediaBinCellOf(const ItemClass& item) : m_item(item) {}

    const ItemClass& GetItem() const override { return m_item; }
    CString GetLabel() const override { return m_item.GetName(); }
    void SetLabel(const CString& label) override { m_item.SetName(label); }
    std::unique_ptr<OrvanUiGdi::TreeList::Cell> Clone() const override { return CMediaBinCell::Create(m_item); }

protected:
    ItemClass m_item;
};

// Its streams are as the user wants them: turned, for example, or left out.
class CMediaBinFileCell : public MediaBinCellOf<CFileCell, CMediaItem> {
public:
    using MediaBinCellOf::MediaBinCellOf;

    const CString& GetPath() const override { return m_item.GetPath(); }
    OrvanAV::CTRange GetUsedRange() const override { return m_item.GetRange(); }
    std::unique_ptr<OrvanAV::CVideoStreamInfo> GetVideoStreamInfo(int* stream = nullptr) const override;
    std::unique_ptr<OrvanAV::CAudioStreamInfo> GetAudioStreamInfo(int* stream = nullptr) const override;
    void SetItem(const CMediaItem& item);
};

// A picture that the engine makes.
class CMadeCell : public CMediaCell {
public:
    bool HasVideo() const override { return true; }
    void DrawIcon(CDC& dc, const CRect& rect) override { DrawThumbnail(dc, rect, 0.5); }
    std::optional<Preview> BuildPreview(const PreviewTarget& target) override;
    MediaClips CreateSources(bool onlyVideo) override;

private:
    virtual std::unique_ptr<Timeline::CSource> CreateClip() const = 0; // null when the item has lost its content
};

class CMediaBinProcCell : public MediaBinCellOf<CMadeCell, CProcMediaItem> {
public:
    using MediaBinCellOf::MediaBinCellOf;

private:
    std::unique_ptr<Timeline::CSource> CreateClip() const override;
};

class CMediaBinDrawSourceCell : public MediaBinCellOf<CMadeCell, CDrawSourceMediaItem> {
public:
    using MediaBinCellOf::MediaBinCellOf;

private:
    std::unique_ptr<Timeline::CSource> CreateClip() const override;
};

class CMediaBinFolder : public OrvanUiGdi::TreeList::Folder {
public:
    explicit CMediaBinFolder(const CString& label = {}, bool readOnly = false, bool collapsed = false);
    bool CanDropItems() const override { return !m_readOnly; }

private:
    const bool m_readOnly;
};
