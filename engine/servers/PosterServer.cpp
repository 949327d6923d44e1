#include "engine/servers/PosterServer.h"

namespace OrvanAV {

CPosterServer::~CPosterServer() {
    Abort();
    WaitUntilFinished();
}

} // namespace OrvanAV
