// How the film's sound is described to the render engine.

#include "app/document/AudioObjects.h"

namespace Timeline {

using namespace OrvanAV;

void CAudioObject::RenderAudio(CAudioRenderUser*) const {}
void CAudioGroup::RenderAudio(CAudioRenderUser*) const {}
void CAudioMaster::RenderAudio(CAudioRenderUser*) const {}
void CAudioFileSource::RenderAudio(CAudioRenderUser*) const {}

} // namespace Timeline
