#pragma once

#include "discdesigner/templates/MenuResources.h"

MenuPlaces GetInstalledMenus(); // those that come with the program
