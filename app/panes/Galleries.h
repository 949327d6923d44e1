#pragma once

// The five galleries and what they offer. A new transition, effect or animation is one more row in Galleries.cpp, once
// the engine can render it.

#include "app/panes/CategoryPane.h"

std::vector<std::unique_ptr<CategoryPane>> CreateGalleries(CFrameWnd* frame); // in the order of their buttons
