#include "app/timeline/SourceController.h"

#include "app/document/Selections.h"
#include "app/timeline/AttributeController.h"
#include "app/timeline/ControllerVisitor.h"
#include "app/timeline/PosterFrames.h"
#include "app/timeline/TimelineControl.h"
#include "app/timeline/TrackMediaStrip.h"
#include "app/timeline/WaveformDisplay.h"
#include "engine/playback/RenderEngine.h"

namespace TimelineUI {

using namespace Timeline;

SourceController::SourceController(CSource& clip) : ObjectController(clip) {
    Controller::SetNoOwnRow(true);
}

bool SourceController::Accept(Visitor& visitor) {
    return visitor.VisitSourceController(*this);
}

TrackController& SourceController::GetTrackController() const {
    return static_cast<TrackController&>(*const_cast<Controller*>(GetParent()));
}

std::unique_ptr<Selection> SourceController::CreateSelection() const {
    return std::make_unique<SourceSelection>(GetSource());
}

std::unique_ptr<MediaStrip> SourceController::CreateMediaStrip() {
    return nullptr;
}

// --- What it looks or sounds like ------------------------------------------------------------------------------------
Strip* SourceController::GetStripOf(MediaDisplay::Extent extent) const {
    if (extent == MediaDisplay::Clip) {
        return &GetTrackController().GetTrackStrip();
    }
    const AttributeController* const rows = GetAttributeController(AttributeType::ClipRows);
    return rows ? rows->GetChild()->GetStrip() : nullptr;
}

MediaDisplay* SourceController::GetMediaDisplay(MediaDisplay::Extent extent) {
    std::unique_ptr<MediaDisplay>& display = m_displays[extent];
    if (IsAudio() && !ShowsWaveforms()) {
        display = nullptr;
    } else if (!display) {
        display = CreateMediaDisplay(extent);
    }
    return display.get();
}

void SourceController::InvalidateMedia(MediaDisplay::Extent extent, const MediaDisplay::Delivery& delivery) {
    const Strip* const strip = m_displays[extent] ? GetStripOf(extent) : nullptr;
    if (strip) {
        strip->InvalidateRect(m_displays[extent]->OnReceived(delivery, strip->GetLocalRect()));
    }
}

// What has scrolled out of sight is called off.
void SourceController::UpdateMediaDisplay() {
    for (const auto extent : {MediaDisplay::Clip, MediaDisplay::WholeFile}) {
        if (std::unique_ptr<MediaDisplay>& display = m_displays[extent]) {
            const Strip* const strip = GetStripOf(extent);
            if (!strip || strip->GetVisibleRect().IsRectEmpty() || !display->KeepVisible(strip->GetLocalRect())) {
                display = nullptr;
            }
        }
    }
}

void SourceController::ResetMediaDisplay() {
    for (std::unique_ptr<MediaDisplay>& display : m_displays) {
        display = nullptr;
    }
}

// --- The kinds -------------------------------------------------------------------------------------------------------
bool AudioFileSourceController::Accept(Visitor& visitor) {
    return visitor.VisitAudioFileSourceController(*this);
}
void AudioFileSourceController::SetShowWaveforms(bool show) {
    if (show) {
        const CString& path = dynamic_cast<const CFileSource&>(GetSource()).GetFileName();
        GetControl().GetRenderEngine()->GetWaveformServer()->GetFileWriter().ClearFailed(path);
    }
    ResetMediaDisplay();
    SourceController::SetShowWaveforms(show);
}
std::unique_ptr<AttributeController> AudioFileSourceController::CreateAttributeController(AttributeType type) {
    if (type == AttributeType::ClipRows) {
        return std::make_unique<SourceAttributeControllerWrapper>(*this);
    }
    return SourceController::CreateAttributeController(type);
}
std::unique_ptr<MediaDisplay> AudioFileSourceController::CreateMediaDisplay(MediaDisplay::Extent extent) {
    return std::make_unique<WaveformDisplay>(GetControl(), GetSource(), extent);
}

bool VideoSourceController::Accept(Visitor& visitor) {
    return visitor.VisitVideoSourceController(*this);
}
std::unique_ptr<AttributeController> VideoSourceController::CreateAttributeController(AttributeType type) {
    if (type == AttributeType::Transitions) {
        return std::make_unique<TransitionController>(*this);
    }
    return SourceController::CreateAttributeController(type);
}
std::unique_ptr<MediaDisplay> VideoSourceController::CreateMediaDisplay(MediaDisplay::Extent extent) {
    return CreatePosterFrames(GetControl(), GetSource(), extent);
}

std::unique_ptr<AttributeController> VideoFileSourceController::CreateAttributeController(AttributeType type) {
    if (type == AttributeType::ClipRows && GetMediaObject().HasTimedStream()) {
        return std::make_unique<SourceAttributeControllerWrapper>(*this);
    }
    return VideoSourceController::CreateAttributeController(type);
}

std::unique_ptr<AttributeController> VideoProcSourceController::CreateAttributeController(AttributeType type) {
    if (type == AttributeType::ClipRows) {
        return std::make_unique<SourceAttributeControllerWrapper>(*this);
    }
    return VideoSourceController::CreateAttributeController(type);
}

std::unique_ptr<AttributeController> DrawSourceController::CreateAttributeController(AttributeType type) {
    if (type == AttributeType::DrawObjects) {
        return std::make_unique<DrawObjectsController>(*this);
    }
    return VideoSourceController::CreateAttributeController(type);
}

} // namespace TimelineUI
