#pragma once

// Which document, frame and view belong together, and the one place where documents are made and opened.

#include "platform/base/CmdTarget.h"
#include "platform/base/String.h"

#include <memory>
#include <vector>

class CDocument;
class CFrameWnd;

// Has one document at a time, which is filled again for the next file. One number names its menu, keys, icon, and the
// text with its names.
class CDocTemplate : public CCmdTarget {
    DECLARE_DYNAMIC(CDocTemplate)
public:
    CDocTemplate(UINT resourceId, const CRuntimeClass* documentClass, const CRuntimeClass* frameClass,
                 const CRuntimeClass* viewClass);

    // The parts of the text, which stand between line ends.
    enum DocStringIndex { windowTitle, docName, fileNewName, filterName, filterExt, regFileTypeId, regFileTypeName };
    CString GetDocString(DocStringIndex index) const;
    bool GetDocString(CString& text, DocStringIndex index) const; // false when it is empty

    UINT GetResourceId() const { return m_resourceId; }
    CDocument* GetDocument() const { return m_document; }

    virtual CDocument* CreateNewDocument(); // owned by its frame, see CDocument::m_bAutoDelete
    virtual CFrameWnd* CreateNewFrame(CDocument* document, CFrameWnd* other = nullptr);
    virtual void InitialUpdateFrame(CFrameWnd* frame, CDocument* document, bool visible = true);
    virtual void SetDefaultTitle(CDocument* document);
    // Without a path a new document. Null when it failed or the user cancelled.
    virtual CDocument* OpenDocumentFile(const CString& path, bool visible = true);

private:
    friend class CDocument;
    CFrameWnd* GetOrMakeFrame();
    bool Fill(CDocument* document, const CString& path);

    const UINT m_resourceId;
    const CRuntimeClass* const m_documentClass;
    const CRuntimeClass* const m_frameClass;
    const CRuntimeClass* const m_viewClass;
    CDocument* m_document = nullptr;
};
using CSingleDocTemplate = CDocTemplate;

// The program's templates, and the dialogs that open and save.
class CDocManager : public CCmdTarget {
    DECLARE_DYNAMIC(CDocManager)
public:
    ~CDocManager() override;

    void AddDocTemplate(std::unique_ptr<CDocTemplate> newTemplate);
    const std::vector<std::unique_ptr<CDocTemplate>>& GetTemplates() const { return m_templates; }

    virtual void OnFileNew();
    virtual void OnFileOpen();
    virtual CDocument* OpenDocumentFile(const CString& path);
    // Asks for a file; `path` is what the dialog shows first, and what was chosen. Without a template: of all kinds.
    virtual bool DoPromptFileName(CString& path, UINT titleId, DWORD flags, bool open, CDocTemplate* docTemplate);
    void SetInitialFolder(const CString& folder) { m_initialFolder = folder; } // of that dialog

private:
    CString m_initialFolder;
    std::vector<std::unique_ptr<CDocTemplate>> m_templates;
};
