#include "engine/servers/WaveformServer.h"

namespace OrvanAV {

CWaveformServer::~CWaveformServer() {
    Abort();
    WaitUntilFinished();
}

} // namespace OrvanAV
