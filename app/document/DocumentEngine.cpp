#include "app/document/DocumentEngine.h"

using namespace OrvanAV;

Kernel::CPtr<const CMediaFileStreamsInfo> GetFileFormats(CRenderEngine*, const CString&) {
    return nullptr;
}
