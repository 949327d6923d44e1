#pragma once

// What an export or a capture is told: values of several types, each under a number of its own (OptionIds.h). An option
// may say which values make sense; it takes others too. Dialogs are told when something changes.
//
// One thread at a time uses a set of options.

#include "platform/base/Rect.h"
#include "platform/base/String.h"
#include "platform/base/Types.h"
#include "platform/kernel/RefCount.h"

#include <functional>
#include <map>
#include <variant>
#include <vector>

namespace OrvanAV {

inline constexpr auto DISP_E_TYPEMISMATCH = static_cast<HRESULT>(0x80020005);

class CGraphOptionsEvents {
public:
    virtual std::int32_t GetPriority() const { return 0; } // the highest is told first
    // What was changed asks for a notice, or for another graph.
    virtual HRESULT OnOptionsChanged(bool sendOptionsChanged, bool rebuildGraph) = 0;

protected:
    ~CGraphOptionsEvents() = default;
};

class CGraphOptions : public Kernel::CRefCount {
public:
    enum class OptionType : std::int32_t { Bool, String, Long, Double, Size };
    using Value = std::variant<bool, CString, std::int32_t, double, CSize>; // in the order of the types

    template<class T>
    struct Range {
        T min, max, step, standard;
    };
    struct Option {
        Value value;
        bool sendsOptionsChanged = false;
        bool rebuildsGraph = false;
        std::function<std::vector<Value>()> list = {}; // none: whatever it takes
        std::function<Range<double>()> range = {};
        bool isReadOnly = false;  // for dialogs: it can be set all the same
        bool isRemovable = false; // it belongs to a device, and goes with it
    };

    // Anything but S_OK leaves the value as it was: E_NOTIMPL when there is no such option, DISP_E_TYPEMISMATCH when it
    // is of another type.
    template<class T>
    HRESULT Get(const GUID& id, T& value) const;
    HRESULT GetValue(const GUID& id, Value& value) const; // of any type
    template<class T>
    T GetOr(const GUID& id, T standard) const { // what the option holds, or the standard value
        Get(id, standard);
        return standard;
    }
    template<class T>
    HRESULT GetList(const GUID& id, std::vector<T>& values) const;
    HRESULT GetValues(const GUID& id, std::vector<Value>& values) const; // the list, of any type
    template<class T>
    HRESULT GetRange(const GUID& id, Range<T>& range) const;
    HRESULT GetOptionType(const GUID& id, OptionType& type) const;
    HRESULT IsReadOnly(const GUID& id, bool& isReadOnly) const;
    HRESULT SetReadOnly(const GUID& id, bool isReadOnly);

    // Tells the observers. If any of them object, answers the error of the last one.
    HRESULT Set(const GUID& id, const Value& value);
    HRESULT SetList(const GUID& id, const std::vector<CString>& values);

    void RegisterOption(const GUID& id, Option option); // replaces an option with the same id
    void DeleteOptions(bool removableOnly);
    unsigned int GetChangeCount() const { return m_changes; }

    void AddObserver(CGraphOptionsEvents* observer);
    HRESULT RemoveObserver(CGraphOptionsEvents* observer); // fails for one that is not there

private:
    const Option* Find(const GUID& id) const;
    Option* Find(const GUID& id) { return const_cast<Option*>(std::as_const(*this).Find(id)); }

    std::map<GUID, Option> m_options;
    std::vector<CGraphOptionsEvents*> m_observers; // the most urgent first
    unsigned int m_changes = 0;
};

template<class T>
HRESULT CGraphOptions::Get(const GUID& id, T& value) const {
    const Option* const option = Find(id);
    if (!option) {
        return E_NOTIMPL;
    }
    const T* const held = std::get_if<T>(&option->value);
    if (!held) {
        return DISP_E_TYPEMISMATCH;
    }
    value = *held;
    return S_OK;
}

template<class T>
HRESULT CGraphOptions::GetList(const GUID& id, std::vector<T>& values) const {
    const Option* const option = Find(id);
    if (!option || !option->list) {
        return E_NOTIMPL;
    }
    if (!std::holds_alternative<T>(option->value)) {
        return DISP_E_TYPEMISMATCH;
    }
    values.clear();
    for (const Value& value : option->list()) {
        values.push_back(std::get<T>(value));
    }
    return S_OK;
}

template<class T>
HRESULT CGraphOptions::GetRange(const GUID& id, Range<T>& range) const {
    const Option* const option = Find(id);
    if (!option || !option->range) {
        return E_NOTIMPL;
    }
    if (!std::holds_alternative<T>(option->value)) {
        return DISP_E_TYPEMISMATCH;
    }
    const Range<double> found = option->range();
    range = {static_cast<T>(found.min), static_cast<T>(found.max), static_cast<T>(found.step),
             static_cast<T>(found.standard)};
    return S_OK;
}

} // namespace OrvanAV
