#pragma once

// One frame of each clip that can be seen. It is ordered when it is first drawn; the server tells the window.

#include "platform/base/Rect.h"

#include <functional>
#include <map>
#include <memory>

class CDC;
class CWnd;
namespace Timeline {
class CSource;
}

namespace Storyboard {

class Posters {
public:
    Posters();
    ~Posters();

    void Draw(CDC& dc, const CRect& rect, const Timeline::CSource& clip, const CWnd& window); // over what is there
    bool OnReceived(LPARAM clip, std::int32_t order);                             // false: nobody waits for it any more
    void KeepOnly(const std::function<bool(const Timeline::CSource*)>& isWanted); // the clips may have gone
    void Clear();

private:
    class Poster;
    std::map<const Timeline::CSource*, std::unique_ptr<Poster>> m_posters;
};

} // namespace Storyboard
