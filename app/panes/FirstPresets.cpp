#include "app/panes/FirstPresets.h"

namespace {

std::vector<const FirstPresetsBase*>& GetAll() {
    static std::vector<const FirstPresetsBase*> all;
    return all;
}

} // namespace

FirstPresetsBase::FirstPresetsBase(const char16_t* identifier) : m_identifier(identifier) {
    GetAll().push_back(this);
}

std::vector<Preset> FirstPresetsBase::Create(const CString& identifier) {
    std::vector<Preset> presets;
    for (const FirstPresetsBase* entered : GetAll()) {
        if (identifier == entered->m_identifier) {
            entered->AddTo(presets);
        }
    }
    return presets;
}

Preset FirstPresetsBase::MakePreset(const char16_t* label, const OrvanAV::CParams& params) const {
    return {label, std::make_unique<Timeline::CKeyframeEnvelope>(nullptr, &params, m_identifier)};
}
