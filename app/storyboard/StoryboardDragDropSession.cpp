#include "app/storyboard/StoryboardDragDropSession.h"

#include "app/program/MainWindow.h"
#include "app/storyboard/StoryboardControl.h"
#include "app/storyboard/StoryboardLayout.h"
#include "app/storyboard/Texts.h"
#include "ui/program/Program.h"

StoryboardDragDropSession::StoryboardDragDropSession(const SourceSelection& audio, const SourceSelection& video)
    : m_storyboard(*GetStoryboardControl()), m_audio(audio), m_video(video) {}

StoryboardDragDropSession::~StoryboardDragDropSession() {
    StoryboardDragDropSession::Leave();
    m_audio.DeleteObjects();
    m_video.DeleteObjects();
}

bool StoryboardDragDropSession::DragOver() {
    const std::optional<CPoint> pointer = GetPointer();
    if (pointer) {
        m_storyboard.AutoScrollTo(*pointer);
    } else {
        m_storyboard.StopAutoScroll();
    }
    return m_hasTarget = m_storyboard.GetLayout().UpdateDropFeedback(pointer, m_audio, m_video);
}

bool StoryboardDragDropSession::Drop() {
    m_storyboard.StopAutoScroll();
    if (!m_hasTarget && GetPointer()) { // only sounds are not taken everywhere
        const bool hasPictures = m_storyboard.GetLayout().GetSlots().GetCount() > 0;
        ShowStatusMessage(hasPictures ? Storyboard::Text_SoundsGoOnBars : Storyboard::Text_SoundsNeedPictures, 5000);
    }
    m_storyboard.GetLayout().DropFromSession(m_audio, m_video);
    return std::exchange(m_hasTarget, false);
}

void StoryboardDragDropSession::Leave() {
    m_storyboard.StopAutoScroll();
    m_hasTarget = m_storyboard.GetLayout().UpdateDropFeedback(std::nullopt, m_audio, m_video);
}
