#pragma once

#include <functional>

// Calls it on a thread of its own, and waits. That thread, those that it creates, and their own in turn stand behind
// all others: for work that can wait, whatever priorities its classes ask for.
void RunBehindOthers(const std::function<void()>& work);
