#include "ui/controls/PngHotButton.h"

#include "platform/uikit/BitmapManager.h"
#include "platform/uikit/ImageList.h"
#include "platform/windows/DC.h"
#include "platform/windows/Look.h"
#include "platform/windows/Picture.h"
#include "platform/windows/WinApp.h"
#include "ui/program/Program.h"

namespace {

class ButtonUpdate final : public CCmdUI {
public:
    explicit ButtonUpdate(OUIHotButtonBase& button) : m_button(button) { m_nID = button.GetId(); }
    void Enable(bool on) override { m_button.Enable(on); }
    void SetCheck(int check) override { m_button.SetCheck(check); }

private:
    OUIHotButtonBase& m_button;
};

} // namespace

bool PngHotButton::Create(UINT textId, UINT id, const OrvanUiGdi::ImageList& images, int image, CWnd* parent) {
    SetImage(images, image);
    return OUIFakeHotButton::Create(LoadResourceString(textId), {}, parent, id);
}

bool PngHotButton::Create(UINT textId, UINT id, UINT picture, CWnd* parent) {
    SetPicture(picture);
    return OUIFakeHotButton::Create(LoadResourceString(textId), {}, parent, id);
}

void PngHotButton::SetPicture(UINT picture) {
    m_picture = LoadPicture(Resources::Picture::Png, picture);
    SetImageSize({m_picture->Width(), m_picture->Height()});
}

void PngHotButton::SetImage(int image) {
    if (image != m_image) {
        m_image = image;
        if (m_images && image >= 0) {
            SetImageSize({m_images->GetWidth(), m_images->GetHeight()});
        }
        Invalidate();
    }
}

void PngHotButton::SetImage(const OrvanUiGdi::ImageList& images, int image) {
    m_images = &images;
    m_image = -1;
    SetImage(image);
}

void PngHotButton::DrawBackground(CDC& dc) {
    dc.FillSolidRect(&GetRect(), GetSysColor(COLOR_3DFACE));
}

void PngHotButton::DrawImage(CDC& dc, int x, int y) {
    if (m_picture) {
        const CRect place(CPoint(x, y), CSize(m_picture->Width(), m_picture->Height()));
        dc.DrawPixels(m_picture->GetPixels(), place, GetImageOpacity(), !IsEnabled());
    } else if (m_images) {
        using OrvanUiGdi::ImageList;
        m_images->Draw(dc, m_image, x, y, IsEnabled() ? ImageList::Normal : ImageList::Grey, GetImageOpacity());
    }
}

// --- PngHotToolbarButton ---------------------------------------------------------------------------------------------
bool PngHotToolbarButton::Create(CWnd* parent, UINT command) {
    m_parent = parent;
    SetCommand(command);
    return true;
}

void PngHotToolbarButton::SetCommand(UINT command, UINT notification) {
    m_notification = notification;
    if (command != m_id) {
        SetPicture(GetProgramWindow()->GetBitmapManager().GetBitmapId(command));
        SetTooltips(LoadResourceString(command));
        m_id = command;
        Invalidate();
    }
}

void PngHotToolbarButton::OnClick() {
    if (m_notification) {
        m_parent->SendMessage(WM_COMMAND, m_notification);
    } else {
        SendCommand(m_id);
    }
}

void PngHotToolbarButton::Update() {
    ButtonUpdate(*this).DoUpdate(AfxGetMainWnd(), !m_notification);
}
