#pragma once

// Tells listeners of numbered events, without knowing them. One thread only.

#include <algorithm>
#include <cassert>
#include <functional>
#include <map>
#include <memory>
#include <vector>

class OCCallback {
public:
    explicit OCCallback(const void* owner) : owner(owner) {}
    virtual ~OCCallback() = default;

    const void* const owner;
};

// A member function with one argument: OCCallbackR1(this, &CView::OnStoryChanged).
template<class Argument>
class OCCallbackR1 : public OCCallback {
public:
    template<class Owner>
    OCCallbackR1(Owner* owner, bool (Owner::*function)(Argument))
        : OCCallback(owner), m_call([=](Argument argument) { return (owner->*function)(argument); }) {}
    bool operator()(Argument argument) const { return m_call(argument); }

private:
    std::function<bool(Argument)> m_call;
};

class OCEventRouter {
public:
    template<class Argument>
    void AddListener(int event, const OCCallbackR1<Argument>& callback) {
        m_listeners.emplace(event, std::make_shared<OCCallbackR1<Argument>>(callback));
    }
    void RemoveListener(int event, const void* owner) {
        std::erase_if(m_listeners, [=](const auto& l) { return l.first == event && l.second->owner == owner; });
    }

    // Whether any listener answered true. Listeners may come and go meanwhile. The argument's type belongs to the
    // event.
    template<class Argument>
    bool Send(int event, Argument argument) const {
        const auto [first, last] = m_listeners.equal_range(event);
        std::vector<std::weak_ptr<OCCallback>> listeners;
        std::transform(first, last, std::back_inserter(listeners), [](const auto& l) { return l.second; });
        bool answer = false;
        for (const auto& listener : listeners) {
            if (const auto callback = listener.lock()) {
                const auto* typed = dynamic_cast<OCCallbackR1<Argument>*>(callback.get());
                assert(typed);
                answer |= (*typed)(argument);
            }
        }
        return answer;
    }

private:
    std::multimap<int, std::shared_ptr<OCCallback>> m_listeners;
};
