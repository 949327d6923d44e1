#pragma once

// Makes a graph smaller before it is configured and pulled. Its result stays the same.

#include "engine/video/Composite.h"

namespace OrvanAV::Cmd {

void MergeDuplicates(CComposite& graph);  // what several commands would make alike is made once
void RemoveDisjointed(CComposite& graph); // commands whose results nobody reads

} // namespace OrvanAV::Cmd
