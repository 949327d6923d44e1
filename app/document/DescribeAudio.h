#pragma once

// What the descriptions of pictures and of sound share, and the sound that belongs to video clips.

#include "app/document/VideoObjects.h"
#include "engine/description/RenderUsers.h"

namespace Timeline {

// From a clip's own time to the time of its media, counted from the start of the used part.
void PushSourceTime(const CFileSource& file, const CSource& clip, OrvanAV::CRenderUser& user);
void PopSourceTime(const CFileSource& file, OrvanAV::CRenderUser& user);

// Describes the film's sound. Clips that keep their sound with their picture are heard through the master.
void DescribeSound(const CTimeline& timeline, OrvanAV::CAudioRenderUser& user);

} // namespace Timeline
