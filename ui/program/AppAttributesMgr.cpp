#include "ui/program/AppAttributesMgr.h"

#include "engine/foundation/TimeBase.h"
#include "platform/base/Archive.h"
#include "platform/base/File.h"
#include "platform/base/Path.h"
#include "platform/base/Resources.h"
#include "platform/base/Translation.h"
#include "platform/common/AppRegistry.h"
#include "platform/common/AppUserFile.h"
#include "platform/common/FileName.h"
#include "platform/common/KnownFiles.h"
#include "platform/kernel/Persist.h"
#include "platform/kernel/PtrMap.h"
#include "platform/windows/MessageBox.h"
#include "ui/program/Ids.h"
#include "ui/program/Notices.h"
#include "ui/program/Program.h"

#include <ctime>
#include <utility>

namespace {

// Of a folder or a template: settings and films hold it, so it is the same in every language.
CString GetFixedName(UINT id) {
    return Resources::FindText(id);
}

constexpr struct {
    const char16_t* name;
    int value;
} Numbers[] = {
    {u"Clean Shutdown", 1},
    {u"AutoUpdate Enabled", 1},
    {u"AutoUpdate Interval", 5},
    {u"TV Safe Borders", 0},
    {u"TV Safe Colour", static_cast<int>(0x80FF0000)},
    {u"TV Safe Percent", 10},
    {u"Stretch Pixels", 1},
    {u"Quantize To Frames", 1},
    {u"Scroll During Play", 1},
    {u"AutoSave Interval", 300000},
    {u"AutoSave Enabled", 1},
    {u"View Online Resources At Interval", 1},
    {u"View Online Resources Interval", 30},
    {u"Snap Pixels", 5},
    {u"Snapping On", 1},
    {u"Snap To Caret", 1},
    {u"Snap To Objects", 1},
    {u"Snap To Default Overlap", 1},
    {u"Snap To Zero", 1},
    {u"Snap To Markers", 1},
    {u"Snap To Grid", 0},
    {u"Dorava Media Category Confirm Delete", 1},
    {u"Dorava Media Item Confirm Delete", 1},
    {u"Preview Quality", 2},
    {u"Audio During Scrub", 1},
    {u"DV PreRoll", 2},
    {u"Use Startup Wizard", 1},
    {u"Preview Bg Color", 0x808080},
    {u"Max dB", 12},
    {u"Explorer Splitter", 0},
    {u"Explorer Scene Splitter", 0},
    {u"Show Posters", 1},
    {u"Show Masters", 0},
    {u"Media Preview", 1},
    {u"Media As List", 0},
    {u"Linking", 1},
    {u"Rippling", 0},
    {u"RippleMode", 0},
    {u"Timeline Above", 0},
    {u"Use Custom Filters", 0},
    {u"Show Waveforms", 1},
    {u"Use Proxy Files", 1},
    {u"Multi-threaded preview", 1},
    {u"DirectShow MPEG Import", 0},
    {u"DirectShow AVCHD Import", 0},
    {u"Use Preview Files", 1},
    {u"Auto Preview Files", 0},
    {u"NarrationX", -10000},
    {u"NarrationY", -10000},
    {u"Narration Mute", 1},
    {u"Capture Stops", 0},
    {u"Capture Minutes", 60},
    {u"Capture To Timeline", 0},
    {u"Capture Split By Shot", 0},
    {u"Storyboard Mode", 1},
    {u"Show Levels Meter", 1},
    {u"Chooser Dlg Width", 670},
    {u"Chooser Dlg Height", 540},
    {u"Category Dlg Splitter", 115},
    {u"Headers Splitter", 200},
    {u"Ruler Units", 1}, // time and frames
    {u"AutoTransitions", 1},
    {u"Move Caret When Pasting", 0},
    {u"Auto Extract Audio", 1},
    {u"Scene Detection Threshold", 50}, // percent
    {u"Video Cache Size", 0},           // megabytes; 0: as suits the computer
    {u"Full Screen Preview", 0},
    {u"Full Screen Monitor", 0},
    {u"Preview video on DV camera", 0},
    {u"Preview audio on DV camera", 0},
    {u"Preview in preview pane", 1},
    {u"DV Preview Format", -1}, // as suits the film
    {u"DV Preview Sync Offset", 0},
    {u"Capture Quality", 1}, // the usual one
    {u"RemovableDevices_ShowAll", 0},
    {u"Save Frame Format", 0},
    {u"Save Frame Transparent", 1},
    {u"Save Frame Stretch", 1},
    {u"Save Frame Add", 1},
    {u"Custom Disc Export Path", 0},
    {u"Advanced Disc Export", 0},
    {u"Advanced MP4 Export", 0},
    {u"Advanced YouTube Export", 0},
    {u"Object Style Preview Size", 30}, // pixels
    {u"UseGallerySourceNames", 0},
    {u"Last Run Build", 0},
};

// Of the engine's ticks, also where the name says "(ms)".
constexpr struct {
    const char16_t* name;
    std::int64_t seconds;
} Durations[] = {
    {u"Snap Grid Spacing (ms)", 1}, {u"Snap Grid Offset (ms)", 0}, {u"Image Duration", 5},
    {u"Proc Source Duration", 5},   {u"Overlap Duration", 1},      {u"Animation Duration", 1},
};

constexpr struct {
    const char16_t* name;
    const char16_t* value;
} Texts[] = {
    {u"PSP Upload Path", u"MP_ROOT\\100ANV01\\"},
    {u"Preview Files Paths", u""},
    {u"Disc Export Path", u""},
    {u"VST Plugins Path", u""},
    {u"Capture Camera", u""},
    {u"Capture Microphone", u""},
    {u"Crop Dialog Size", u"300, 400"},
    {u"Pan & Zoom Dialog Size", u"600, 400"},
};

CString Read(int area, const CString& section, const CString& name) {
    CString value;
    OCAppRegistry::Instance().GetRegistry(area)->Get(section, name, value);
    return value;
}

std::vector<CString> Split(const CString& list) {
    std::vector<CString> parts;
    for (int start = 0;;) {
        const CString part = list.Tokenize(u"|", start);
        if (part.IsEmpty()) {
            return parts;
        }
        parts.push_back(part);
    }
}

CString Join(const std::vector<CString>& parts) {
    CString list;
    for (const CString& part : parts) {
        list += (list.IsEmpty() ? u"" : u"|") + part;
    }
    return list;
}

} // namespace

AppAttributesMgr& GetAppAttributesMgr() {
    static auto* const settings = new AppAttributesMgr; // also read by what dies after main()
    return *settings;
}

// --- Defaults --------------------------------------------------------------------------------------------------------
AppAttributesMgr::AppAttributesMgr() {
    RegisterValues();
}

void AppAttributesMgr::RegisterValues() {
    for (const auto& key : Numbers) {
        AddKey(KeyInt{key.name, key.value});
    }
    for (const auto& key : Durations) {
        AddKey(KeyLongLong{key.name, key.seconds * OrvanAV::TicksPerSecond});
    }
    for (const auto& key : Texts) {
        AddKey(KeyString{key.name, key.value});
    }
}

void AppAttributesMgr::RegisterKeys() {
    RegisterValues();
    AddKey(KeyLongLong{u"Last Online Resource Check", std::time(nullptr)});
    RegisterFolders();
    RegisterTemplates();
}

void AppAttributesMgr::RegisterFolders() {
    const CString documents = OCFileName::GetCSIDL(CSIDL_PERSONAL);
    if (documents.IsEmpty()) {
        AfxMessageBox(Translated(u"Error: could not determine My Documents folder"), MB_ICONERROR);
        return;
    }
    const CString own = OCFileName::Join(documents, GetFixedName(IDS_PRODUCT_FOLDER));
    OCFileName::CreateFolder(own);
    for (const char16_t* name : {u"Capture Path", u"Export Path", u"Save Frame Path"}) {
        AddKey(KeyString{name, own});
    }
    for (const char16_t* name : {u"AddMedia Path", u"Document Path"}) {
        AddKey(KeyString{name, documents});
    }
    AddKey(KeyString{u"Proxy Path", OCFileName::Join(own, GetFixedName(IDS_PROXY_FOLDER))});
    AddKey(KeyString{u"Preview Files Path", OCFileName::Join(own, GetFixedName(IDS_PREVIEW_FOLDER))});
}

void AppAttributesMgr::RegisterTemplates() {
    const CString format = Read(OCAppRegistry::Machine, GetSection(), u"Default Video Format");
    const bool isNtsc = format.CompareNoCase(u"NTSC") == 0;
    const CString standard = GetFixedName(isNtsc ? IDS_NTSC_TEMPLATE : IDS_PAL_TEMPLATE);
    const CString wide = GetFixedName(isNtsc ? IDS_NTSC_WIDE_TEMPLATE : IDS_PAL_WIDE_TEMPLATE);
    AddKey(KeyString{u"Default Video Format", format});
    AddKey(KeyString{u"Standard Document Template", standard});
    AddKey(KeyString{u"Standard Widescreen Document Template", wide});
    AddKey(KeyString{u"Default Document Template", standard});
}

// --- Between the runs ------------------------------------------------------------------------------------------------
void AppAttributesMgr::LoadConfiguration(const CString& section) {
    OCAttributesMgr::LoadConfiguration(section);
    VideoTypes = Split(Read(OCAppRegistry::User, section, u"VideoTypes"));
    if (VideoTypes.empty()) {
        AfxMessageBox(IDS_NO_FILE_TYPES, MB_ICONWARNING);
        VideoTypes = Split(Read(OCAppRegistry::Machine, section, u"VideoTypes"));
    }
    AudioTypes = Split(Read(OCAppRegistry::Machine, section, u"AudioTypes"));
    ImageTypes = Split(Read(OCAppRegistry::Machine, section, u"ImageTypes"));
    Set(u"AutoTransitions", true);
    if (GetString(u"Document Path", {}).IsEmpty()) {
        Set(u"Document Path", OCFileName::GetCSIDL(CSIDL_PERSONAL));
    }
}

void AppAttributesMgr::SetVideoTypes(const std::vector<CString>& types) {
    VideoTypes = types;
    Set(u"VideoTypes", Join(types));
}

// --- Settings that are more than a value -----------------------------------------------------------------------------
CString GetFolderSetting(const CString& key) {
    CString folder = GetAppAttributesMgr().GetString(key);
    const bool isSilent = !folder.IsEmpty() && KnownFiles::IsSilent(folder);
    if (!folder.IsEmpty() && !isSilent && OCFileName::CreateFolder(folder)) {
        return folder;
    }
    folder = OCFileName::GetCSIDL(CSIDL_PERSONAL);
    if (folder.IsEmpty()) {
        folder = GetTempPathW();
    }
    if (!isSilent) { // else it is taken again as soon as its drive answers
        GetAppAttributesMgr().Set(key, folder);
    }
    return folder;
}

std::vector<CString> GetPreviewFolders() {
    AppAttributesMgr& settings = GetAppAttributesMgr();
    const CString current = settings.GetString(u"Preview Files Path");
    std::vector<CString> folders = Split(settings.GetString(u"Preview Files Paths"));
    std::erase(folders, current);
    folders.insert(folders.begin(), current);
    settings.Set(u"Preview Files Paths", Join(folders));
    return folders;
}

void SetPairSetting(const CString& key, CSize pair) {
    CString text;
    text.Format(u"%d, %d", pair.cx, pair.cy);
    GetAppAttributesMgr().Set(key, text);
}

CSize GetPairSetting(const CString& key) {
    const CString text = GetAppAttributesMgr().GetString(key);
    const int comma = text.Find(u',');
    return comma < 0 ? CSize() : CSize(_wtoi(text.Left(comma)), _wtoi(text.Mid(comma + 1)));
}

bool LoadSettingsObject(const CString& fileName, CPersist& object, CString* setAside) {
    CString path;
    if (!OCAppUserFile::Instance().GetUserRegFile(u"Settings", fileName, path)) {
        return false;
    }
    if (LoadObjectFile(path, object)) {
        return true;
    }
    const CString kept = SetAside(path);
    if (setAside) {
        *setAside = kept;
    }
    return false;
}

bool LoadObjectFile(const CString& path, CPersist& object) {
    CFile file;
    if (!file.Open(path, CFile::modeRead | CFile::shareDenyWrite) || file.GetLength() == 0) {
        return false;
    }
    try {
        CArchive archive(&file, CArchive::load);
        const Persist::CPtrMapsSession session(archive);
        object.Serialize(archive);
        return true;
    } catch (CException* exception) {
        exception->Delete();
        return false;
    }
}

static bool Holds(const CString& path, const std::vector<BYTE>& content) {
    CFile file;
    if (!file.Open(path, CFile::modeRead) || file.GetLength() != content.size()) {
        return false;
    }
    std::vector<BYTE> there(content.size());
    return file.Read(there.data(), static_cast<UINT>(there.size())) == there.size() && there == content;
}

// Only what has changed is written, since that waits for the disk.
bool SaveSettingsObject(const CString& fileName, const CPersist& object) {
    CString path;
    if (!OCAppUserFile::Instance().GetUserRegFile(u"Settings", fileName, path)) {
        return false;
    }
    try {
        CSharedFile memory;
        CArchive archive(&memory, CArchive::store | CArchive::bNoFlushOnDelete);
        {
            const Persist::CPtrMapsSession session(archive);
            archive << object;
        }
        archive.Close();
        std::vector<BYTE> content(memory.GetLength());
        memory.SeekToBegin();
        memory.Read(content.data(), static_cast<UINT>(content.size()));
        if (!Holds(path, content)) {
            CReplaceFile file;
            file.OpenOrThrow(path, CFile::modeCreate | CFile::modeWrite);
            file.Write(content.data(), static_cast<UINT>(content.size()));
            file.Close();
        }
        return true;
    } catch (CException* exception) {
        static bool isTold = false;
        CString reason;
        exception->GetErrorMessage(reason);
        exception->Delete();
        if (!std::exchange(isTold, true)) {
            TellWhenReady(FormatTranslated(u"Your settings and presets cannot be kept for the next time:\n%s", reason));
        }
        return false;
    }
}
