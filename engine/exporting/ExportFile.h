#pragma once

// Exports a film that the engine has been told of to one file, and says how far it is.
//
//   Init, Start; messages come; Exit
//
// Of the thread of the window that is notified.

#include "engine/exporting/ExportConfig.h"
#include "engine/exporting/ExportUtils.h"
#include "engine/foundation/RenderOptions.h"
#include "engine/playback/Playable.h"

#include <functional>

namespace OrvanAV {

class CRenderEngine;

// The number of the first picture that shows nothing from before a moment of the film, at this rate.
std::int64_t GetFirstPicture(CTPos position, double rate);

class CExportFile {
public:
    // What the window gets: a Notice in wParam, for a status its HRESULT in lParam. ExportResult_NextPass asks for
    // Restart; after every other status the export has finished.
    static constexpr UINT Message = 0x85DC;
    enum Notice : WPARAM { Notice_Started = 0, Notice_Finished = 2, Notice_Status = 3 };

    CExportFile(CExportConfig* config, const CString& path);
    ~CExportFile();
    CExportFile(const CExportFile&) = delete;
    CExportFile& operator=(const CExportFile&) = delete;

    void Init(CRenderEngine* engine, const CTRange& range, int quality, bool useProxies); // quality: from 0 to 4
    void SetNeededFiles(NeededFiles files); // as they are now, with times of the timeline
    void SetMissingFiles(std::set<CString> files) { m_missingFiles = std::move(files); } // the film does without them
    void SetChapters(std::vector<CTPos> chapters) { m_chapters = std::move(chapters); }  // the same
    void SetRoom(ULONGLONG bytes) { m_room = bytes; }                                    // see FindCopiedStreams
    // Start finds out by itself what goes out as it is, which can take minutes. Who has windows runs this on another
    // thread, where it may outlast the export, and hands over the answer. The engine may not have this film yet.
    using CopySearch = std::function<CopiedStreams(const std::atomic<bool>& stop)>;
    CopySearch GetCopySearch(const Kernel::CPtr<Rec::CRecList>& pictures,
                             const Kernel::CPtr<Rec::CRecList>& sound) const;
    void SetCopied(const CopiedStreams& copied) { m_copied = copied; }
    using Listener = std::function<void(Notice, HRESULT)>; // on threads of the engine
    bool Start(Listener listener);                         // false: GetReason says why not
    bool Start(HWND window);
    void Restart();  // for the next pass
    void CutShort(); // the film ends a moment from here, and what there is becomes the file
    void Suspend();
    void Resume();
    // Gives up what has not been written. The engine has its rate, quality and position again; its end is the owner's.
    void Exit();

    CTPos GetPos() const;       // on the timeline
    double GetProgress() const; // from 0 to 1, over all passes
    double GetFinishedPart() const { return m_isRunning ? m_config->GetExporter()->GetFinishedPart() : -1; }
    CString GetReason() const { return m_config->GetReason(); } // why it failed
    const CString& GetPathName() const { return m_path; } // afterwards, where it is: its folder may have been moved
    CString GetFolder() const { return m_config->GetExporter()->GetFolder(); } // afterwards; see there

private:
    static void OnNotice(CPlayable*, NotifyMsg message, std::int64_t value, std::uintptr_t key);

    const Kernel::CPtr<CExportConfig> m_config;
    CString m_path;
    Kernel::CPtr<CRenderEngine> m_engine;
    CTRange m_range;
    CAVQuality m_quality;
    NeededFiles m_neededFiles;
    FileVersions m_fileVersions;
    std::set<CString> m_missingFiles;
    std::vector<CTPos> m_chapters;
    ULONGLONG m_room = 0;
    std::optional<CopiedStreams> m_copied;
    Listener m_listener;
    bool m_isRunning = false;
    int m_passesDone = 0;
    struct {
        CAVQuality quality;
        double rate = 1;
        CTPos position;
    } m_before;
};

} // namespace OrvanAV
