#include "platform/windows/DocTemplate.h"

#include "platform/base/Resources.h"
#include "platform/base/Translation.h"
#include "platform/windows/Document.h"
#include "platform/windows/FileDialog.h"
#include "platform/windows/FrameWnd.h"
#include "platform/windows/Texts.h"
#include "platform/windows/WinApp.h"

IMPLEMENT_DYNAMIC(CDocTemplate, CCmdTarget)
IMPLEMENT_DYNAMIC(CDocManager, CCmdTarget)

CDocTemplate::CDocTemplate(UINT resourceId, const CRuntimeClass* documentClass, const CRuntimeClass* frameClass,
                           const CRuntimeClass* viewClass)
    : m_resourceId(resourceId), m_documentClass(documentClass), m_frameClass(frameClass), m_viewClass(viewClass) {}

CString CDocTemplate::GetDocString(DocStringIndex index) const {
    CString names = Resources::FindText(m_resourceId);
    for (int i = 0; i < index; ++i) {
        const int end = names.Find(u'\n');
        names = end < 0 ? CString() : names.Mid(end + 1);
    }
    const CString name = names.SpanExcluding(u"\n");
    const bool isRead = index == filterExt || index == regFileTypeId; // by programs, not by people
    return isRead ? name : Translated(name);
}
bool CDocTemplate::GetDocString(CString& text, DocStringIndex index) const {
    text = GetDocString(index);
    return !text.IsEmpty();
}

CDocument* CDocTemplate::CreateNewDocument() {
    auto* const document = dynamic_cast<CDocument*>(m_documentClass->CreateObject());
    if (document) {
        document->m_template = this;
        m_document = document;
    }
    return document;
}

CFrameWnd* CDocTemplate::CreateNewFrame(CDocument* document, CFrameWnd* other) {
    auto* const frame = dynamic_cast<CFrameWnd*>(m_frameClass->CreateObject());
    CCreateContext context{m_viewClass, document, this, other};
    const DWORD style = WS_OVERLAPPEDWINDOW | FWS_ADDTOTITLE;
    return frame && frame->LoadFrame(m_resourceId, style, nullptr, &context) ? frame : nullptr;
}

void CDocTemplate::InitialUpdateFrame(CFrameWnd* frame, CDocument* document, bool visible) {
    frame->InitialUpdateFrame(document, visible);
}

void CDocTemplate::SetDefaultTitle(CDocument* document) {
    CString title;
    document->SetTitle(GetDocString(title, docName) ? title : Translated(u"Untitled"));
}

CFrameWnd* CDocTemplate::GetOrMakeFrame() {
    if (m_document) {
        const auto& views = m_document->GetViews();
        return views.empty() ? nullptr : views.front()->GetParentFrame();
    }
    CDocument* const document = CreateNewDocument();
    CFrameWnd* const frame = document ? CreateNewFrame(document) : nullptr;
    if (!frame) {
        delete m_document; // null when its view took it along
    }
    return frame;
}

bool CDocTemplate::Fill(CDocument* document, const CString& path) {
    if (path.IsEmpty()) {
        SetDefaultTitle(document);
        return document->OnNewDocument();
    }
    const CWaitCursor wait;
    if (!document->OnOpenDocument(path)) {
        return false;
    }
    document->SetPathName(path);
    return true;
}

CDocument* CDocTemplate::OpenDocumentFile(const CString& path, bool visible) {
    if (m_document && !m_document->SaveModified()) {
        return nullptr;
    }
    const bool isNew = !m_document;
    CFrameWnd* const frame = GetOrMakeFrame();
    if (!frame) {
        return nullptr;
    }
    if (!Fill(m_document, path)) {
        if (isNew) {
            frame->DestroyWindow(); // and with it the document
        }
        return nullptr;
    }
    if (CWinApp* const app = AfxGetApp(); app && !app->m_pMainWnd) {
        app->m_pMainWnd = frame;
    }
    InitialUpdateFrame(frame, m_document, visible);
    return m_document;
}

// --- CDocManager ---------------------------------------------------------------------------------------------------
CDocManager::~CDocManager() = default;

void CDocManager::AddDocTemplate(std::unique_ptr<CDocTemplate> newTemplate) {
    m_templates.push_back(std::move(newTemplate));
}

void CDocManager::OnFileNew() {
    if (!m_templates.empty()) {
        m_templates.front()->OpenDocumentFile({});
    }
}

void CDocManager::OnFileOpen() {
    CString path;
    if (DoPromptFileName(path, StandardTexts::OpenTitle, OFN_HIDEREADONLY | OFN_FILEMUSTEXIST, true, nullptr)) {
        AfxGetApp()->OpenDocumentFile(path);
    }
}

CDocument* CDocManager::OpenDocumentFile(const CString& path) {
    CDocTemplate* best = nullptr; // that of the file's extension, or else the first
    for (const auto& docTemplate : m_templates) {
        const CString extension = docTemplate->GetDocString(CDocTemplate::filterExt);
        const bool fits = !extension.IsEmpty() && extension.CompareNoCase(path.Right(extension.GetLength())) == 0;
        best = fits || !best ? docTemplate.get() : best;
    }
    return best ? best->OpenDocumentFile(path) : nullptr;
}

bool CDocManager::DoPromptFileName(CString& path, UINT titleId, DWORD flags, bool open, CDocTemplate* only) {
    CString filter, extension;
    for (const auto& docTemplate : m_templates) {
        const CString ending = docTemplate->GetDocString(CDocTemplate::filterExt);
        if (!ending.IsEmpty() && (!only || only == docTemplate.get())) {
            filter += docTemplate->GetDocString(CDocTemplate::filterName) + u"|*" + ending + u"|";
            extension = extension.IsEmpty() ? ending.Mid(1) : extension;
        }
    }
    CFileDialog dialog(open, extension, path, flags, filter + u"|");
    dialog.title.LoadStringW(titleId);
    dialog.initialFolder = m_initialFolder;
    if (dialog.DoModal() != IDOK) {
        return false;
    }
    path = dialog.GetPathName();
    return true;
}
