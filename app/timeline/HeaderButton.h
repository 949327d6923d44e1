#pragma once

// Boxes that headers are made of: a flat button, a picture. A click on a button is a command to the header.

#include "app/timeline/Layout.h"
#include "ui/controls/PngHotButton.h"

namespace TimelineUI {

class ButtonLayout : public Layout {
public:
    bool Create(Box* parent, UINT textId, UINT id, const OrvanUiGdi::ImageList& images, int image);
    void SetImage(int image) { m_button.SetImage(image); }
    void SetCheck(bool checked) { m_button.SetCheck(checked); }
    void SetColours(COLORREF light, COLORREF dark) { m_button.SetColours(light, dark); }

    void SetRect(const CRect& rect) override;
    void OnLButtonDown(UINT keys, CPoint point) override;
    void OnMouseMove(UINT keys, CPoint point) override { m_button.OnMouseMove(keys, point); }
    void OnLButtonUp(UINT keys, CPoint point) override;
    void OnMouseLeave() override { m_button.OnMouseLeave(); }
    HCURSOR GetCursorAndHint(CPoint point, CString& hint) override;
    CString GetTooltipText() override { return m_button.GetTooltip(); }
    void OnDraw(CDC& dc) override { m_button.Draw(dc); }

private:
    class HotButton : public PngHotButton {
    public:
        explicit HotButton(ButtonLayout& host) : m_host(host) {}
        void Invalidate() override { m_host.Invalidate(); }
        void DrawBackground(CDC&) override {} // that of the header shows
        void OnClick() override { m_host.OnCommand(static_cast<int>(GetId())); }

    private:
        ButtonLayout& m_host;
    };

    HotButton m_button{*this};
};

class ImageLayout : public Layout {
public:
    explicit ImageLayout(const OrvanUiGdi::ImageList& images) : m_images(images) {}
    void SetImage(int image); // -1: none
    void OnDraw(CDC& dc) override;

private:
    const OrvanUiGdi::ImageList& m_images;
    int m_image = -1;
};

} // namespace TimelineUI
