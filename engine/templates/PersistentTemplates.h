#pragma once

// A file of templates while the user works with it. Dialogs show and change a working copy; only what is committed gets
// into the master, which is what the file holds.

#include "engine/templates/MediaTemplates.h"

namespace OrvanAV {

class CPersistentMediaTemplates {
public:
    bool LoadTemplates(const CString& path); // false: it is empty now
    // The templates that come with the program, and the user's own from the file: so a new version brings its new ones,
    // and better old ones. False: the file could not be read, and lies beside its place under another name.
    bool LoadTemplates(const CString& path, std::unique_ptr<CMediaTemplates> shipped);
    // Begins with these instead of a file's; the next save writes them.
    void SetTemplates(std::unique_ptr<CMediaTemplates> templates);
    bool SaveTemplates(const CString& path); // writes only what has changed; after a failure that is still to be saved

    // The working copy; null while it is empty.
    CMediaTemplates* GetMediaTemplates() { return m_working.get(); }
    const CMediaTemplates* GetMediaTemplates() const { return m_working.get(); }

    // Each takes a template of the working copy; the master's counterpart is the one of the same name.
    bool CommitChanges(CMediaTemplate* changed); // a new one gets into folders of the same names
    bool RevertChanges(CMediaTemplate* changed); // another object takes its place. False: the master has none
    bool DeleteTemplate(CMediaTemplate* deleted);

private:
    CMediaTemplateObject* GetMasterFolder(const CMediaTemplateObject* folder); // made when it is missing

    std::unique_ptr<CMediaTemplates> m_master;
    std::unique_ptr<CMediaTemplates> m_working;
    bool m_isChanged = false;
};

// The folder of that name right below the parent, whatever the case of its letters; a new one when there is none.
CMediaTemplateObject* FindOrAddFolder(CMediaTemplateObject& parent, const CString& name);

} // namespace OrvanAV
