#pragma once

// What the servers send to the windows that wait for them. The record is on the server's stack: copy it, call
// ReplyMessage(0) so that the server can go on, then order again, which is now answered at once.

#include "engine/foundation/TimeBase.h"
#include "platform/base/Rect.h"
#include "platform/base/String.h"

namespace OrvanAV {

// The window that gets a server's messages, or null, and a value of its own that comes with them.
struct ServerClient {
    HWND window = nullptr;
    LPARAM parameter = 0;
};

// The record's address is in wParam, the parameter of the client in lParam.
inline constexpr UINT PosterReady = 0x8329;     // of a film: POSTERNOTIFY
inline constexpr UINT FilePosterReady = 0x832A; // FILEPOSTERNOTIFY
inline constexpr UINT WaveformReady = 0x832B;   // WAVEFORMNOTIFY

struct POSTERNOTIFY {
    bool hasFrame = false; // false: there is no such picture
    std::uint32_t key = 0; // of the picture's source
    std::int32_t id = -1;  // of the order
    CTPos time;
    CSize size; // as ordered
};
struct FILEPOSTERNOTIFY : POSTERNOTIFY {
    CString path;
};

struct WAVEFORMNOTIFY {
    std::int32_t id = -1;   // of the order
    std::int64_t start = 0; // the pixels that were ordered
    std::int64_t length = 0;
};

} // namespace OrvanAV
