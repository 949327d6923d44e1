#pragma once

// Flat buttons of a property dialog, with a picture, a text beside it, or both.

#include "platform/uikit/HotButtonBar.h"
#include "ui/controls/PngHotButton.h"
#include "ui/rows/DlgCtrl.h"

// One hot button in a bar of its own, which the keyboard reaches too. As large as the button needs.
class CHotButtonDlgCtrl : public TDlgCtrl<OUIHotButtonBar> {
public:
    void SetText(UINT textId);
    void SetText(const CString& text);
    CString GetText() const { return m_button.GetText(); }
    void SetCheck(int check) { m_button.SetCheck(check); } // 0, 1, or 2: in between
    int GetCheck() const { return m_button.GetCheck(); }

    bool PreTranslateMessage(MSG* message) override;

protected:
    // The tips are "prompt\ntip". The button is a member of the derived class.
    CHotButtonDlgCtrl(OUIFakeHotButton& button, UINT tipsId) : m_button(button), m_tipsId(tipsId) {}

    bool CreateWnd(int id, CWnd* parent) override;
    SizeLimits Measure() const override;

private:
    void OnPaint();
    void OnSize(UINT, int width, int height);
    void OnEnable(bool enable) { m_button.Enable(enable); }
    void OnFocusChanged(CWnd*) { Invalidate(false); }
    DECLARE_MESSAGE_MAP()

    OUIFakeHotButton& m_button;
    const UINT m_tipsId;
};

// Among the timeline's icons.
inline constexpr int SoloImage = 0;
constexpr int GetMuteImage(bool video, bool muted) {
    return (muted ? 7 : 9) + video;
}

class CImageButtonDlgCtrl : public CHotButtonDlgCtrl {
public:
    // The image is one of GetDialogIcons; -1: none. A click checks and unchecks one that toggles.
    explicit CImageButtonDlgCtrl(UINT tipsId, int image = -1, bool toggles = false);
    void SetImage(int image) { m_button.SetImage(image); }
    void SetImage(const OrvanUiGdi::ImageList& images, int image) { m_button.SetImage(images, image); }

private:
    PngHotButton m_button;
};
