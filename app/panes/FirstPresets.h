#pragma once

// What a category of a gallery offers until the user has presets of their own. One static object for each, in any file:
//
//   const FirstPresets<CInvertParams> invert{u"InvertEffect", {{u"Faint", [](auto& p) { p.SetOpacity(0.2); }}}};
//
// A preset without a label goes by the name of the category; one without a function has the class's first settings.

#include "app/panes/GalleryFile.h"
#include "platform/base/Translation.h"

class FirstPresetsBase {
public:
    static std::vector<Preset> Create(const CString& identifier); // none when nobody has entered any

protected:
    explicit FirstPresetsBase(const char16_t* identifier);
    ~FirstPresetsBase() = default;

    virtual void AddTo(std::vector<Preset>& presets) const = 0;
    Preset MakePreset(const char16_t* label, const OrvanAV::CParams& params) const;

private:
    const char16_t* m_identifier;
};

template<class Params>
class FirstPresets final : FirstPresetsBase {
public:
    struct Row {
        const char16_t* label = u"";
        void (*set)(Params&) = [](Params&) {};
    };
    FirstPresets(const char16_t* identifier, std::initializer_list<Row> rows)
        : FirstPresetsBase(identifier), m_rows(rows) {
        for (const Row& row : m_rows) {
            EnterListText(row.label);
        }
    }

private:
    void AddTo(std::vector<Preset>& presets) const override {
        for (const Row& row : m_rows) {
            const Kernel::CPtr<Params> params = new Params;
            row.set(*params);
            presets.push_back(MakePreset(row.label, *params));
        }
    }

    const std::vector<Row> m_rows;
};
