#pragma once

// The user's settings, by name: GetAppAttributesMgr().GetBool(u"Rippling"). Their defaults stand in
// AppAttributesMgr.cpp, except for the few that depend on what is on the screen: those come from whoever reads them.
// User-interface thread only.

#include "platform/base/Rect.h"
#include "platform/common/AttributesMgr.h"

#include <vector>

class CPersist;

class AppAttributesMgr : public OCAttributesMgr {
public:
    AppAttributesMgr(); // registers all settings with defaults; some depend on the computer, and follow when loaded

    // Extensions in small letters, without a dot.
    std::vector<CString> VideoTypes; // see SetVideoTypes
    std::vector<CString> AudioTypes;
    std::vector<CString> ImageTypes;

    CString GetSection() const override { return u"Attributes"; }
    void SetVideoTypes(const std::vector<CString>& types);
    void LoadConfiguration(const CString& section) override;

protected:
    void RegisterKeys() override;

private:
    void RegisterValues();
    void RegisterFolders();
    void RegisterTemplates();
};

AppAttributesMgr& GetAppAttributesMgr();

// A setting that names a folder, which exists afterwards. One that cannot be made is replaced by the documents folder.
CString GetFolderSetting(const CString& key);

// Where parts of films lie that were rendered beforehand: new ones in the first of these folders, others where the user
// wanted them before.
std::vector<CString> GetPreviewFolders();

// Two numbers in one setting, such as the size of a dialog; 0, 0 when there are none.
void SetPairSetting(const CString& key, CSize pair);
CSize GetPairSetting(const CString& key);

// Whole objects, each in a file of the user's own. False when it cannot be written, or there is nothing good to read. A
// file that is damaged, or of a newer version, is kept beside its place: `setAside` gets its name then.
bool LoadSettingsObject(const CString& fileName, CPersist& object, CString* setAside = nullptr);
bool SaveSettingsObject(const CString& fileName, const CPersist& object);
bool LoadObjectFile(const CString& path, CPersist& object); // such a file anywhere
