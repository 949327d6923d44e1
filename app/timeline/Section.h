#pragma once

namespace TimelineUI {

enum class Section { Video, Audio }; // the two halves of the timeline

}
