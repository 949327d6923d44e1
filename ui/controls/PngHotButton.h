#pragma once

// Small flat buttons with one of the program's pictures.

#include "platform/uikit/HotButton.h"

#include <memory>

class Picture;
namespace OrvanUiGdi {
class ImageList;
}

class PngHotButton : public OUIFakeHotButton {
public:
    using OUIFakeHotButton::OUIFakeHotButton;

    // Its texts by their number, 0: none. The list must outlive the button; an image of -1 is none.
    bool Create(UINT textId, UINT id, const OrvanUiGdi::ImageList& images, int image, CWnd* parent);
    bool Create(UINT textId, UINT id, UINT picture, CWnd* parent);
    void SetImage(int image);
    void SetImage(const OrvanUiGdi::ImageList& images, int image);

    void DrawBackground(CDC& dc) override;
    void DrawImage(CDC& dc, int x, int y) override;

protected:
    void SetPicture(UINT picture);

private:
    const OrvanUiGdi::ImageList* m_images = nullptr;
    int m_image = -1;
    std::shared_ptr<const Picture> m_picture; // instead of a list
};

// Stands for a command as a tool bar's button does: with its picture, its texts and its state.
class PngHotToolbarButton : public PngHotButton {
public:
    using PngHotButton::PngHotButton;

    bool Create(CWnd* parent, UINT command);
    // With a notification, a click sends that number to the button's parent instead of the command to the main window.
    void SetCommand(UINT command, UINT notification = 0);
    void Update(); // its state; to be called when nothing else happens

    void OnClick() override;

private:
    UINT m_notification = 0;
};
