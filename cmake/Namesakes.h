#pragma once

// Headers of classes that have namesakes elsewhere. Where several sources are compiled as one, these come first: what
// they say must not depend on the namespaces that an earlier source uses.
#include "platform/raster/LayerEffects.h"
#include "platform/uikit/ImageList.h"
#include "platform/uikit/MemoryDC.h"
#include "platform/windows/DC.h"
#include "platform/windows/GdiObjects.h"
#include "platform/windows/Picture.h"
