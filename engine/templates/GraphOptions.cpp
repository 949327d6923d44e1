#include "engine/templates/GraphOptions.h"

#include <algorithm>

namespace OrvanAV {

const CGraphOptions::Option* CGraphOptions::Find(const GUID& id) const {
    const auto found = m_options.find(id);
    return found == m_options.end() ? nullptr : &found->second;
}

HRESULT CGraphOptions::GetOptionType(const GUID& id, OptionType& type) const {
    const Option* const option = Find(id);
    if (!option) {
        return E_NOTIMPL;
    }
    type = static_cast<OptionType>(option->value.index());
    return S_OK;
}

HRESULT CGraphOptions::GetValue(const GUID& id, Value& value) const {
    const Option* const option = Find(id);
    if (!option) {
        return E_NOTIMPL;
    }
    value = option->value;
    return S_OK;
}

HRESULT CGraphOptions::GetValues(const GUID& id, std::vector<Value>& values) const {
    const Option* const option = Find(id);
    if (!option || !option->list) {
        return E_NOTIMPL;
    }
    values = option->list();
    return S_OK;
}

HRESULT CGraphOptions::IsReadOnly(const GUID& id, bool& isReadOnly) const {
    const Option* const option = Find(id);
    if (!option) {
        return E_NOTIMPL;
    }
    isReadOnly = option->isReadOnly;
    return S_OK;
}

HRESULT CGraphOptions::SetReadOnly(const GUID& id, bool isReadOnly) {
    Option* const option = Find(id);
    if (!option) {
        return E_NOTIMPL;
    }
    option->isReadOnly = isReadOnly;
    return S_OK;
}

HRESULT CGraphOptions::Set(const GUID& id, const Value& value) {
    Option* const option = Find(id);
    if (!option) {
        return E_NOTIMPL;
    }
    if (option->value.index() != value.index()) {
        return DISP_E_TYPEMISMATCH;
    }
    if (option->value == value) {
        return S_OK;
    }
    // Another case of letters means the same to whoever reads it.
    const CString* const text = std::get_if<CString>(&value);
    const bool matters = !text || text->CompareNoCase(std::get<CString>(option->value)) != 0;
    const bool sends = matters && option->sendsOptionsChanged, rebuilds = matters && option->rebuildsGraph;
    option->value = value;
    ++m_changes;
    HRESULT result = S_OK;
    for (CGraphOptionsEvents* const observer : std::vector(m_observers)) {
        if (const HRESULT answer = observer->OnOptionsChanged(sends, rebuilds)) {
            result = answer;
        }
    }
    return result;
}

HRESULT CGraphOptions::SetList(const GUID& id, const std::vector<CString>& values) {
    Option* const option = Find(id);
    if (!option || !option->list) {
        return E_NOTIMPL;
    }
    if (!std::holds_alternative<CString>(option->value)) {
        return DISP_E_TYPEMISMATCH;
    }
    option->list = [list = std::vector<Value>(values.begin(), values.end())] { return list; };
    return S_OK;
}

void CGraphOptions::RegisterOption(const GUID& id, Option option) {
    m_options.insert_or_assign(id, std::move(option));
}

void CGraphOptions::DeleteOptions(bool removableOnly) {
    std::erase_if(m_options, [=](const auto& entry) { return !removableOnly || entry.second.isRemovable; });
}

void CGraphOptions::AddObserver(CGraphOptionsEvents* observer) {
    const auto lower = std::ranges::find_if(m_observers, [observer](const CGraphOptionsEvents* other) {
        return other->GetPriority() < observer->GetPriority();
    });
    m_observers.insert(lower, observer);
}

HRESULT CGraphOptions::RemoveObserver(CGraphOptionsEvents* observer) {
    constexpr DWORD NotFound = 1168;
    const auto found = std::ranges::find(m_observers, observer);
    if (found == m_observers.end()) {
        return HRESULT_FROM_WIN32(NotFound);
    }
    m_observers.erase(found);
    return S_OK;
}

} // namespace OrvanAV
