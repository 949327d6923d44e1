#pragma once

#include "discdesigner/design/DesignHistory.h"
#include "discdesigner/shell/BurnUIStatusBar.h"
#include "discdesigner/shell/RemoteControl.h"
#include "platform/uikit/BitmapManager.h"
#include "platform/uikit/ToolBarManager.h"
#include "platform/windows/SplitterWnd.h"

class BurnView;
class GalleryTree;
class SwatchView;

// The designer's window.
class BurnUIMainFrame : public OUIFrameWnd {
public:
    BurnUIMainFrame(BurnDoc& document, CWnd* owner);
    ~BurnUIMainFrame() override;

    bool Create();
    BurnDoc& GetDoc() const { return m_document; }
    BurnView& GetView() const { return *m_view; }
    GalleryTree& GetTree() const { return *m_tree; }
    SwatchView& GetGallery() const { return *m_gallery; }
    DesignHistory& GetHistory() { return m_history; }

    void TryMenu(bool on); // with a remote control in place of the galleries
    void ShowWriteMenu();  // below its button

    // Ends the modal loop, if the user does not want to go on after all.
    void Leave(unsigned result = 0);

    bool PreTranslateMessage(MSG* message) override;
    bool OnCmdMsg(UINT id, int code, void* extra, HandlerInfo* info) override; // the command targets first
    bool PreCreateWindow(CREATESTRUCTW& create) override;
    void OnUpdateFrameTitle(bool) override { OUIFrameWnd::OnUpdateFrameTitle(false); }
    void RecalcLayout(bool notify = true) override;

protected:
    bool OnCreateClient(CREATESTRUCTW* create, CCreateContext* context) override;
    int OnCreate(CREATESTRUCTW* create);
    void OnClose() { Leave(); }
    void OnDestroy();
    void OnGetMinMaxInfo(MINMAXINFO* info);
    void OnMove(int, int);
    void OnActivateApp(bool active, DWORD);
    void OnInitMenuPopup(CMenu* menu, UINT index, bool system);
    LRESULT OnKickIdle(WPARAM, LPARAM);
    DECLARE_MESSAGE_MAP()

private:
    void EndTyping();
    void AdjustMenu();
    void AddToolBar();
    void FitToolBar();
    bool CanWrite(UINT command) const; // ID_WRITE_DVD or ID_WRITE_VCD, for the program that is asked to do it
    CString GetPlaceText() const;      // in the menu, or the chapter that plays

    BurnDoc& m_document;
    DesignHistory m_history;
    CWnd* const m_owner;
    std::vector<std::unique_ptr<CCmdTarget>> m_targets;

    OUIBitmapManager m_pictures;
    OUIToolBarManager m_toolBars{u"MainFrame Bar State"};
    BurnUIStatusBar m_statusBar;
    CSplitterWnd m_columns, m_rows; // the page beside the galleries; folders above what is in one
    RemoteControl m_remote;
    BurnView* m_view = nullptr; // views delete themselves
    SwatchView* m_gallery = nullptr;
    std::unique_ptr<GalleryTree> m_tree;
    CString m_prompt; // about what is under the mouse on the page
};

// Lets the user design the menu of this document. Afterwards the document has given back what came of it. Answers
// BurnUI::ResultUserBurnDVD or ResultUserBurnVCD when the user left to write such a disc.
unsigned RunMenuDesigner(BurnDoc& document, CWnd* parent);
