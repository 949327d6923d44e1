#include "ui/controls/TransportButton.h"

#include "platform/windows/DC.h"
#include "platform/windows/Look.h"
#include "platform/windows/Picture.h"
#include "ui/program/Ids.h"

#include <algorithm>

namespace {

constexpr struct {
    UINT command;
    UINT picture;
} Pictures[] = {{ID_GO_TO_START, 146}, {ID_GO_TO_PREVIOUS_FRAME, 143}, {ID_PLAY, 160},     {ID_PAUSE, 165},
                {ID_STOP, 163},        {ID_GO_TO_NEXT_FRAME, 154},     {ID_GO_TO_END, 149}};

} // namespace

bool TransportButton::Create(CWnd* parent, UINT command) {
    SetImageBorder(0, 0); // round: no edge around it
    m_parent = parent;
    Show(command);
    return true;
}

void TransportButton::Show(UINT command) {
    SetCommand(command);
    SetPicture(std::ranges::find(Pictures, command, [](const auto& entry) { return entry.command; })->picture);
    Invalidate();
}

void TransportButton::OnClick() {
    m_parent->GetParent()->SetFocus(); // the pane's: a name that is being typed is taken
    PngHotToolbarButton::OnClick();
}

void TransportButton::DrawBackground(CDC& dc) {
    DrawTransportStrip(dc, GetRect());
}

void DrawTransportStrip(CDC& dc, const CRect& control) {
    constexpr UINT Strip = 158;
    const PixelView picture = LoadPicture(Resources::Picture::Png, Strip)->GetPixels();
    const int middle = picture.width / 2;
    const int top = control.CenterPoint().y - picture.height / 2;
    dc.FillSolidRect(&control, GetSysColor(COLOR_3DFACE));
    dc.DrawPixels(picture.Part({middle, 0, middle + 1, picture.height}),
                  CRect(control.left, top, control.right, top + picture.height));
}
