#pragma once

// CKestravaDoc: the open film and its file. The program has at most one.

#include "platform/uikit/AutoSave.h"
#include "platform/windows/Document.h"

class CKestravaDoc : public CDocument {
    DECLARE_DYNCREATE(CKestravaDoc)
public:
    CKestravaDoc();
    ~CKestravaDoc() override;

    void Serialize(CArchive& archive) override;
    std::unique_ptr<CFile> GetFile(const CString& path, UINT flags, CFileException* error) override;
    bool OnOpenDocument(const CString& path) override;
    bool OnSaveDocument(const CString& path) override;
    void DeleteContents() override;
    void SetModifiedFlag(bool modified = true) override;
    bool SaveCopy(const CString& path);          // the film keeps its own path, and its changes are still unsaved
    void SetAutoSave(bool on, int milliseconds); // how often that is done

private:
    void OnAutoSaveBackup();

    OCAutoSave m_autoSave;

    DECLARE_MESSAGE_MAP()
};

CKestravaDoc* GetOpenDocument(); // null before the first and after the last
