#include "platform/windows/Input.h"

#include "platform/windows/Picture.h"
#include "platform/windows/QtFocus.h"
#include "platform/windows/QtInput.h"

#include <QCursor>
#include <QGuiApplication>

#include <map>

namespace {

bool captureHasCursor = false;

QCursor MakeCursor(UINT id) {
    switch (id) {
    case IDC_ARROW:
        return Qt::ArrowCursor;
    case IDC_IBEAM:
        return Qt::IBeamCursor;
    case IDC_WAIT:
        return Qt::WaitCursor;
    case IDC_CROSS:
        return Qt::CrossCursor;
    case IDC_SIZENWSE:
        return Qt::SizeFDiagCursor;
    case IDC_SIZENESW:
        return Qt::SizeBDiagCursor;
    case IDC_SIZEWE:
        return Qt::SizeHorCursor;
    case IDC_SIZENS:
        return Qt::SizeVerCursor;
    case IDC_SIZEALL:
        return Qt::SizeAllCursor;
    case IDC_NO:
        return Qt::ForbiddenCursor;
    case IDC_HAND:
        return Qt::PointingHandCursor;
    }
    const PixelView picture = LoadPicture(Resources::Picture::Cursor, id)->GetPixels();
    if (!picture.bits) {
        return {};
    }
    const Resources::Picture* const row = Resources::FindPicture(Resources::Picture::Cursor, id);
    // The desktop shows them pixel by pixel, however fine the screen is.
    const bool isFine = picture.doubled && qGuiApp->devicePixelRatio() >= 1.5;
    const PixelView pixels = isFine ? picture.Doubled() : picture;
    const QImage image(pixels.bits, pixels.width, pixels.height, pixels.stride, QImage::Format_ARGB32);
    return QCursor(QPixmap::fromImage(image), row->hotX * (1 + isFine), row->hotY * (1 + isFine));
}

} // namespace

HCURSOR LoadCursorW(UINT id) {
    const bool exists = id >= IDC_ARROW || Resources::FindPicture(Resources::Picture::Cursor, id);
    return exists ? reinterpret_cast<HCURSOR>(std::uintptr_t{id}) : nullptr;
}

HCURSOR SetCursor(HCURSOR cursor) {
    static HCURSOR shown = nullptr;
    static std::map<HCURSOR, QCursor> pictures;
    auto picture = pictures.find(cursor);
    if (picture == pictures.end()) {
        picture = pictures.emplace(cursor, MakeCursor(static_cast<UINT>(reinterpret_cast<UINT_PTR>(cursor)))).first;
    }
    const Window* const window = Window::Find(GetHoveredWindow());
    if (GetCapture() && captureHasCursor) {
        QGuiApplication::changeOverrideCursor(picture->second);
    } else if (GetCapture()) {
        QGuiApplication::setOverrideCursor(picture->second); // also above other windows
        captureHasCursor = true;
    } else if (window && window->widget && !window->IsControl()) { // controls have their own
        window->widget->setCursor(picture->second);
    }
    return std::exchange(shown, cursor);
}

void CaptureEnded() {
    if (std::exchange(captureHasCursor, false)) {
        QGuiApplication::restoreOverrideCursor();
    }
}
