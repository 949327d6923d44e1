#pragma once

// CDocument: what a program edits, with its file, and the views that show it. User-interface thread only.

#include "platform/base/CmdTarget.h"
#include "platform/base/File.h"

#include <memory>
#include <vector>

class CDocTemplate;
class CView;

class CDocument : public CCmdTarget {
    DECLARE_DYNAMIC(CDocument)
public:
    CDocument() = default;
    ~CDocument() override;
    CDocument(const CDocument&) = delete;
    CDocument& operator=(const CDocument&) = delete;

    CDocTemplate* GetDocTemplate() const { return m_template; }
    const CString& GetTitle() const { return m_title; }
    virtual void SetTitle(const CString& title);          // also in the frame's title
    const CString& GetPathName() const { return m_path; } // empty before the first save
    virtual void SetPathName(const CString& path, bool addToRecentFiles = true);
    void ClearPathName(); // untitled again; the list of recent files forgets it too
    virtual bool IsModified() { return m_modified; }
    virtual void SetModifiedFlag(bool modified = true) { m_modified = modified; }
    void UpdateFrameCounts(); // renews the titles of its frames

    // --- Its life. False: it failed, and the user has been told ---
    virtual bool OnNewDocument();                     // empties it
    virtual bool OnOpenDocument(const CString& path); // a damaged file leaves a new document, a missing one this
    virtual bool OnSaveDocument(const CString& path);
    virtual void OnCloseDocument(); // closes its frames; the document is gone afterwards unless it is kept
    virtual void DeleteContents() {}
    virtual bool SaveModified(); // asks whether to save changes; false when the user cancels
    virtual bool DoFileSave();
    // Without a path the user is asked for one. Without `replace` the document keeps the path that it had.
    virtual bool DoSave(const CString& path, bool replace = true);
    void OnFileSave() { DoFileSave(); }
    void OnFileSaveAs() { DoSave({}); }
    void OnFileClose();

    // The file to read from or to write to; null and a filled record when it cannot be opened. What is written must
    // not touch the old file before Close().
    virtual std::unique_ptr<CFile> GetFile(const CString& path, UINT flags, CFileException* error);
    virtual void ReportSaveLoadException(const CString& path, CException* exception, bool saving);

    // --- Views, in the order in which they were added ---
    void AddView(CView* view);
    void RemoveView(CView* view); // the last one closes the document
    const std::vector<CView*>& GetViews() const { return m_views; }
    void UpdateAllViews(CView* sender, LPARAM hint = 0, CObject* object = nullptr);

    bool OnCmdMsg(UINT id, int code, void* extra, HandlerInfo* info) override; // its own, then the template's

    bool m_bAutoDelete = true; // deletes itself when it is closed
    bool m_bEmbedded = false;

private:
    friend class CDocTemplate;
    bool AskForPath(CString& path);

    CDocTemplate* m_template = nullptr;
    CString m_title;
    CString m_path;
    bool m_modified = false;
    std::vector<CView*> m_views;

    DECLARE_MESSAGE_MAP()
};
