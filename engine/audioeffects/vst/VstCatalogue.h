#pragma once

// The plug-ins for sound that are installed: one list for the whole process. Any thread may ask it.

#include "engine/audioeffects/vst/VstInstance.h"

#include <map>
#include <mutex>

namespace OrvanAV {

struct VstPluginInfo {
    CString name, path; // the file's
    std::int32_t id = 0;
};

class CVstCatalogue {
public:
    static CVstCatalogue& Instance();

    // Where plug-ins are looked for: in the folder, or, without one, where the system's packages put them.
    static std::vector<CString> GetFolders(const CString& chosen);

    // Finds what is in the folders and below. Each new file is opened once, to see what it is; the rest is known from
    // last time, from files in `memory`. A plug-in that has ended the program is not opened again: the answer names
    // those found out since the last time. Before the first engine, on the thread that starts the program.
    std::vector<CString> Refresh(const std::vector<CString>& folders, const CString& memory);

    std::vector<int> GetPluginIds() const; // of those that turn two channels into two; ascending
    // False when there is no such plug-in. The state is the one it starts with; it may be null.
    bool GetPluginInfo(int id, VstPluginInfo& info, Kernel::CPtr<const CVstState>& state) const;
    Kernel::CPtr<CVstInstance> Open(int id) const; // null when it is missing or cannot be opened

private:
    struct File {
        std::int64_t size = 0, time = 0; // when they change, it is another plug-in
        bool isUsable = false;
        std::int32_t id = 0;
        Kernel::CPtr<const CVstState> state;
    };
    using Files = std::map<CString, File>; // by path

    static File Try(const CString& path);
    static Files Load(const CString& path);
    static void Save(const CString& path, const Files& files);

    struct Plugin {
        VstPluginInfo info;
        Kernel::CPtr<const CVstState> state;
    };
    mutable std::mutex m_lock; // guards what follows
    std::map<int, Plugin> m_plugins;
};

} // namespace OrvanAV
