#pragma once

#include <functional>

// Does the work on a thread of its own, and waits. That thread, and all that it starts, get little of the processor
// while others need it, whatever priorities they ask for.
void RunBehindOthers(const std::function<void()>& work);
