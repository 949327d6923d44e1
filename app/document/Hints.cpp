#include "app/document/Hints.h"

#include "app/shell/KestravaView.h"
#include "platform/windows/FrameWnd.h"

#include <algorithm>

CHintManager& CHintManager::Instance() {
    static CHintManager manager;
    return manager;
}

void CHintManager::BroadcastHint(HintObject& hint) {
    // A listener may go, and others with it, while it hears the hint.
    for (CHintObjectNotify* listener : std::vector(m_listeners)) {
        if (std::find(m_listeners.begin(), m_listeners.end(), listener) != m_listeners.end()) {
            listener->OnHint(hint);
        }
    }
}

CHintObjectNotify::CHintObjectNotify(CFrameWnd* frame) : m_frame(frame) {
    CHintManager::Instance().m_listeners.push_back(this);
}

CHintObjectNotify::~CHintObjectNotify() {
    std::erase(CHintManager::Instance().m_listeners, this);
}

CKestravaView* CHintObjectNotify::GetView() const {
    return m_frame ? dynamic_cast<CKestravaView*>(m_frame->GetActiveView()) : nullptr;
}
