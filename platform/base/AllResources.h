#pragma once

// All rows of a kind: for who collects the texts of the program, or looks for the key of a command.

#include "platform/base/Resources.h"

#include <vector>

namespace Resources {

template<class Row>
std::vector<const Row*> GetAll(); // of Text, Menu, Accelerators or Dialog, by number

} // namespace Resources
