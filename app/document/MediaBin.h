#pragma once

// The media that a user has gathered for a film, or in the library for all films: files, made pictures and titles, in
// folders. The media pane shows it.

#include "app/document/DrawObjects.h"

#include <set>

class OCFileHunter;

class CMediaItemBase : public CPersist {
public:
    void Serialize(CArchive& archive) override;
    virtual std::unique_ptr<CMediaItemBase> Clone() const = 0;
    virtual bool Locate(OCFileHunter&) { return false; } // finds a file that has moved; true when it did

    const CString& GetName() const { return m_name; }
    void SetName(const CString& name) { m_name = name; }

private:
    CString m_name;
};

// What the user says of a file's streams instead of the file. Negative values leave it to the file.
struct StreamOverrides {
    double frameRate = -1;
    double pixelAspectRatio = -1;
    std::int32_t interlacing = -1;
    std::int32_t sampleRate = -1;
    std::int32_t rotation = -1; // in quarter turns
    bool useVideo = true;
    bool useAudio = true;

    void Serialize(CArchive& archive);
};

class CMediaItem : public CMediaItemBase {
public:
    CMediaItem() = default;
    explicit CMediaItem(const CString& path, const OrvanAV::CTRange& range = {}); // named as the file
    void Serialize(CArchive& archive) override;
    std::unique_ptr<CMediaItemBase> Clone() const override { return std::make_unique<CMediaItem>(*this); }
    bool Locate(OCFileHunter& hunter) override;

    const CString& GetPath() const { return m_path; }
    const OrvanAV::CTRange& GetRange() const { return m_range; } // the part that it stands for; empty: all
    void SetRange(const OrvanAV::CTRange& range) { m_range = range; }
    StreamOverrides& GetOverrides() { return m_overrides; }
    const StreamOverrides& GetOverrides() const { return m_overrides; }
    void ApplyStreamOverrides(OrvanAV::CVideoStreamInfo* video, OrvanAV::CAudioStreamInfo* audio) const;

private:
    CString m_path;
    OrvanAV::CTRange m_range;
    StreamOverrides m_overrides;
};

class CProcMediaItem : public CMediaItemBase {
public:
    CProcMediaItem() = default;
    explicit CProcMediaItem(const Timeline::CKeyframeEnvelope& params); // keeps a copy
    CProcMediaItem(const CProcMediaItem& other);
    void Serialize(CArchive& archive) override;
    std::unique_ptr<CMediaItemBase> Clone() const override { return std::make_unique<CProcMediaItem>(*this); }

    const Timeline::CKeyframeEnvelope* GetParamsEnvelope() const { return m_params.get(); }

private:
    std::unique_ptr<Timeline::CKeyframeEnvelope> m_params;
};

class CDrawSourceMediaItem : public CMediaItemBase {
public:
    CDrawSourceMediaItem() = default;
    explicit CDrawSourceMediaItem(const Timeline::CDrawSource& source); // keeps a copy, at no place and not linked
    CDrawSourceMediaItem(const CDrawSourceMediaItem& other);
    void Serialize(CArchive& archive) override;
    std::unique_ptr<CMediaItemBase> Clone() const override { return std::make_unique<CDrawSourceMediaItem>(*this); }

    const Timeline::CDrawSource* GetSource() const { return m_source.get(); }

private:
    std::unique_ptr<Timeline::CDrawSource> m_source;
};

class CMediaFolder : public CPersist {
public:
    explicit CMediaFolder(const CString& name = {}, bool collapsed = false) : m_name(name), m_collapsed(collapsed) {}
    void Serialize(CArchive& archive) override;
    bool Locate(OCFileHunter& hunter); // in all items here and below
    void AddFiles(std::set<CString>& paths) const;

    const CString& GetName() const { return m_name; }
    void SetName(const CString& name) { m_name = name; }
    bool IsCollapsed() const { return m_collapsed; }
    void SetCollapsed(bool collapsed) { m_collapsed = collapsed; }
    void DeleteContents();
    bool HasLostItems() const; // here or below, when it was read

    std::vector<std::unique_ptr<CMediaItemBase>> items;
    std::vector<std::unique_ptr<CMediaFolder>> folders;

private:
    CString m_name;
    bool m_collapsed;
    bool m_hasLostItems = false;
};

class CMediaBasket : public CMediaFolder {
public:
    explicit CMediaBasket(bool library = false) : m_library(library) {}
    void Serialize(CArchive& archive) override;
    bool IsLibrary() const { return m_library; } // of the user, for all films

private:
    bool m_library;
};
