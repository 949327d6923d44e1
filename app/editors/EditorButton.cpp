#include "app/editors/EditorButton.h"

#include "platform/base/Resources.h"
#include "ui/program/ImageLists.h"

namespace {

constexpr UINT Icons = 52400;
constexpr Resources::Picture Pictures[] = {{Resources::Picture::Png, Icons, "app/editors/buttons.png"}};
const Resources::Add addPictures(Pictures);

const OrvanUiGdi::ImageList& GetIcons() {
    static const auto* const icons = [] {
        auto* const list = new OrvanUiGdi::ImageList;
        list->Create(EditorButton::Solo, Icons);
        return list;
    }();
    return *icons;
}

} // namespace

// Solo and mute look as they do in the timeline.
EditorButton::EditorButton(UINT textId, Image image, UINT tipsId) : CImageButtonDlgCtrl(tipsId ? tipsId : textId) {
    SetText(textId);
    if (image < Solo) {
        SetImage(GetIcons(), image);
    } else {
        SetImage(GetImageLists().GetTimelineIcons(), SoloImage);
    }
}

void EditorButton::ShowMuted(bool video, bool muted) {
    SetCheck(muted);
    SetImage(GetImageLists().GetTimelineIcons(), GetMuteImage(video, muted));
}
