#pragma once

#include "platform/base/Object.h"
#include "platform/common/EventRouter.h"
#include "platform/kernel/RefCount.h"

namespace Story {

class CColumn;
class CLayout;
class CSelection;
class CStory;

struct CEvent {
    enum Number { Draw = 2, ShowCaret = 3, SelectionQuery = 4, StoryChanged = 5 };

    CStory* story = nullptr;
    CLayout* layout = nullptr;
    CColumn* column = nullptr;
    CSelection* selection = nullptr;
    int position = -1;  // of the caret
    bool shown = false; // is the caret to be seen?
};

// Tells what the user does to texts: through its virtual functions, which tell the listeners. Listeners are
// OCCallbackR1<const CEvent&>. User-interface thread only.
class CEventRouter : public CObject, public Kernel::CRefCount, public OCEventRouter {
public:
    virtual void Draw(const CEvent& event) { Send<const CEvent&>(CEvent::Draw, event); }
    virtual void ShowCaret(const CEvent& event) { Send<const CEvent&>(CEvent::ShowCaret, event); }
    virtual void OnChangeCaret(const CEvent&) {}
    virtual void OnChangeStory(const CEvent& event) { Send<const CEvent&>(CEvent::StoryChanged, event); }

    void Serialize(CArchive&) override {}
};

} // namespace Story
