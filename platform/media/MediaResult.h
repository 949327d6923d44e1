#pragma once

// How a reader answers. Stopped: the reader's stop flag was set meanwhile.
enum class MediaResult { Done, NothingThere, Failed, Stopped };
