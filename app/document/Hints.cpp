#include "app/document/Hints.h"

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
