#pragma once

// Exports a film that the engine has been told of to one file, and says how far it is.
//
//   Init, Start; messages come; Exit
//
// Of the thread of the window that is notified.

#include "engine/exporting/ExportConfig.h"
#include "engine/playback/Playable.h"
#include "engine/playback/RenderOptions.h"

namespace OrvanAV {

class CRenderEngine;

class CExportFile {
public:
    // What the window gets: a Notice in wParam, for a status its HRESULT in lParam.
    static constexpr UINT Message = 0x85DC;
    enum Notice : WPARAM { Notice_Started = 0, Notice_Finished = 2, Notice_Status = 3 };

    CExportFile(CExportConfig* config, const CString& path);
    ~CExportFile() { Exit(); }
    CExportFile(const CExportFile&) = delete;
    CExportFile& operator=(const CExportFile&) = delete;

    void Init(CRenderEngine* engine, const CTRange& range, int quality, bool useProxies); // quality: from 0 to 4
    bool Start(HWND window); // false: GetReason says why not
    void CutShort();         // the film ends here, and what there is becomes the file
    void Suspend();
    void Resume();
    void Exit(); // gives up what has not been written. The engine plays as before

    CTPos GetPos() const;      // on the timeline
    CString GetReason() const; // why it failed
    const CString& GetPathName() const { return m_path; }
    const CTRange& GetRange() const { return m_range; }

private:
    static void OnNotice(CPlayable*, NotifyMsg message, std::int64_t value, std::uintptr_t key);

    const Kernel::CPtr<CExportConfig> m_config;
    const CString m_path;
    Kernel::CPtr<CRenderEngine> m_engine;
    CTRange m_range;
    CAVQuality m_quality;
    CAVQuality m_oldQuality;
    HWND m_window = nullptr;
    bool m_isRunning = false;
};

} // namespace OrvanAV
