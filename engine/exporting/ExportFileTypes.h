#pragma once

// The types of files that films are exported to. Each has the templates that come with the program, and the user's own
// from a file.
//
//   factory -> type of file -> CExportTemplate -> CExportFile

#include "engine/exporting/ExportTemplate.h"
#include "engine/templates/PersistentTemplates.h"
#include "platform/base/Translation.h"

namespace OrvanAV {

class CExportFileTypeInfo {
public:
    constexpr CExportFileTypeInfo(const char16_t* type, const char16_t* description, CExportOptions::FileType options)
        : m_type(type), m_description(description), m_options(options) {}
    static const CExportFileTypeInfo* Find(const CString& type); // in any case of letters; null: none can be written

    CString GetType() const { return m_type; } // in templates and films: "MP4"
    CString GetFileExtension() const { return GetType().MakeLower(); }
    CString GetFileDescription() const { return Translated(m_description); }
    CString GetFilterString() const { return GetFileDescription() + u" (*." + GetFileExtension() + u")"; }
    CExportOptions::FileType GetOptionsType() const { return m_options; }
    bool HasVideo() const { return GetType() != u"WAV" && GetType() != u"WMA"; }

private:
    const char16_t* m_type;
    const char16_t* m_description;
    CExportOptions::FileType m_options;
};

// Templates have indices in the order of their tree; -1 is none. The temporary one, which is in no file, comes last.
class CExportFileType {
public:
    CExportFileType(const CExportFileTypeInfo& info, const CString& xmlPath) : m_info(info), m_xmlPath(xmlPath) {}

    // Only templates of the sub-type, a category, get an index.
    void Init(const CString& subType);
    // Offers a template like the film, which is never saved, and takes its fields for discs.
    void SetFilm(const CVideoStreamInfo& video, const CAudioStreamInfo& audio);

    const CExportFileTypeInfo& GetFileTypeInfo() const { return m_info; }
    const CString& GetXMLPathName() const { return m_xmlPath; }
    CMediaTemplates& GetTemplates() { return *m_templates.GetMediaTemplates(); }
    const CMediaTemplate* GetTempMediaTemplate() const { return m_temporary.get(); } // may be null
    const CMediaTemplate* GetTemplate(int index) const;                              // may be null
    int GetTemplateIndex(const CString& name) const;                                 // not of the temporary one

    int FindNearestTemplateIndex(const CVideoStreamInfo& video, const CAudioStreamInfo& audio) const;
    int FindOrCreateTemporaryTemplate(const CMediaTemplate& wanted);

    // Select a template, and answer it. It is the type's until the next is selected; null when there is none such.
    CExportTemplate* SelectExporter(int index);
    CExportTemplate* SelectExporterFromTemplate(const CMediaTemplate* own);
    CExportTemplate* GetCurrentTemplate() const { return m_current.get(); }
    int GetCurrentTemplateIndex() const { return IndexOf(m_selected); }
    std::unique_ptr<CExportTemplate> CreateExporter(const CMediaTemplate& mediaTemplate) const;

    // --- Templates of the user's. Nothing is selected afterwards if the selected one has gone ---
    void ModifyTemplate(CMediaTemplate& copy) const; // marks it as the user's, with its original
    int ReplaceTemplate(const CMediaTemplate& changed, CMediaTemplateObject* folder); // the folder is for a new name
    bool DeleteTemplate(int index);
    bool SaveTemplates();

private:
    int GetCount() const;
    int IndexOf(const CMediaTemplate* own) const;
    void Deselect(const CMediaTemplate* gone);

    const CExportFileTypeInfo& m_info;
    const CString m_xmlPath;
    CString m_subType;
    InterlaceType m_filmFields = Interlace_None;
    CPersistentMediaTemplates m_templates;
    std::unique_ptr<CMediaTemplate> m_temporary;
    const CMediaTemplate* m_selected = nullptr;
    std::unique_ptr<CExportTemplate> m_current; // made of it
};

// The types that one kind of export offers, and where the file goes.
class CExportFileTypeFactoryXML {
public:
    // The folder is one of the user's; the formats are those of the film.
    CExportFileTypeFactoryXML(const CString& folder, const CVideoStreamInfo& video, const CAudioStreamInfo& audio)
        : m_folder(folder), m_video(video), m_audio(audio) {}
    virtual ~CExportFileTypeFactoryXML() = default;

    void AddFileType(const CString& type); // one that cannot be written is left out
    int GetFileTypeCount() const { return static_cast<int>(m_types.size()); }
    const CExportFileTypeInfo& GetFileTypeInfo(int index) const { return *m_types.at(static_cast<std::size_t>(index)); }
    int FindFileType(const CString& type) const; // -1: it is not offered

    CExportFileType* SelectFileType(int index); // null when there is none; the one before is gone
    CExportFileType* GetCurrentFileType() const { return m_current.get(); }
    int GetCurrentFileTypeIndex() const { return m_currentIndex; }

    const CString& GetPathName() const { return m_path; }
    void SetPathName(const CString& path) { m_path = path; }
    virtual bool ValidatePathName() const = 0; // tells the user why not

    const CVideoStreamInfo& GetVideoFormat() const { return m_video; }
    const CAudioStreamInfo& GetAudioFormat() const { return m_audio; }

protected:
    virtual CString GetSubType(const CString& type) const = 0; // empty: all templates

private:
    CString GetXMLPathName(int index) const;
    std::unique_ptr<CExportFileType> CreateFileType(int index) const;

    const CString m_folder;
    const CVideoStreamInfo m_video;
    const CAudioStreamInfo m_audio;
    std::vector<const CExportFileTypeInfo*> m_types;
    std::unique_ptr<CExportFileType> m_current;
    int m_currentIndex = -1;
    CString m_path;
};

} // namespace OrvanAV
