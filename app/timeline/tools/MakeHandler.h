#pragma once

// The only place where the select tool meets the kinds of handlers.

#include "app/timeline/tools/Handler.h"

#include <memory>

class Selection;

namespace TimelineUI {

std::unique_ptr<Handler> MakeHandler(ToolLayout& area, const Selection* selection); // null: the mouse cannot edit that

} // namespace TimelineUI
