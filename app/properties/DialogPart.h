#pragma once

// The properties of timeline objects are put together from parts, one for each class that all selected objects have:
// a video clip is a time object, a video object, a clip, a file clip ... A part has its own controls and message map.

#include "app/properties/PropertyPage.h"
#include "platform/base/CmdTarget.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <memory>
#include <optional>
#include <vector>

class CArrangeItems;
class CKestravaCmd;
class CPartsDialog;
class HintObject;
class PropDlg;

enum PartSection {
    Section_Top,
    Section_Playback,
    Section_Video,
    Section_Audio, // few rows: below the next two, they would have to be scrolled to
    Section_Position,
    Section_Crop,
    Section_More,
    SectionCount
};

class CDialogPart : public CCmdTarget {
public:
    virtual void PlaceControls() = 0; // with AddToSection; the part has its objects, and nothing has a window yet
    virtual void InitControls() {}    // now all have
    virtual void UpdateControls() = 0;

    virtual bool CanMergeWith(const CDialogPart& other) const { return typeid(*this) == typeid(other); }
    virtual void MergeFrom(CDialogPart& other) = 0; // takes over its objects

    // As those of PropDlg
    virtual bool CanAddToLibrary(bool& /*toMediaPane*/) const { return false; }
    virtual void AddToLibrary() {}
    virtual void OnUpdate(HintObject&) {}
    virtual void OnRetire() {}
    virtual void GetContextCommands(std::vector<UINT>& /*commands*/) const {}
    virtual std::unique_ptr<PropDlg> CreateTabDialog(PropertyPage);

protected:
    CPartsDialog& GetOwner() const { return *m_owner; }
    void AddToSection(PartSection section, CArrangeItems& item, int id = 0);
    bool ExecuteCmd(CKestravaCmd* command);

private:
    friend class CPartsDialog;
    CPartsDialog* m_owner = nullptr;
};

// A part with a list of objects, which is never empty.
template<class T>
class TDialogPart : public CDialogPart {
public:
    void AddObject(T* object) { m_objects.push_back(object); }
    void MergeFrom(CDialogPart& other) override { m_objects = std::move(static_cast<TDialogPart&>(other).m_objects); }

protected:
    T& GetFirst() const { return *m_objects.front(); }
    T* GetSingle() const { return m_objects.size() == 1 ? m_objects.front() : nullptr; }

    // What `get` answers for all of the objects alike; nothing when they differ.
    template<class Get>
    auto GetCommon(Get get) const {
        const auto first = std::invoke(get, GetFirst());
        const bool same = std::ranges::all_of(m_objects, [&](T* object) {
            if constexpr (std::is_floating_point_v<decltype(first)>) {
                return std::abs(std::invoke(get, *object) - first) <= 1e-6;
            } else {
                return std::invoke(get, *object) == first;
            }
        });
        return same ? std::optional(first) : std::nullopt;
    }

    std::vector<T*> m_objects;
};

// How a common value is shown, and that there is none: an empty field, the state in between of a check box.
template<class Row, class V>
void ShowCommon(Row& row, const std::optional<V>& value) {
    if (value) {
        row.SetValue(*value);
    } else {
        row.ClearValue();
    }
}
inline int ToCheckState(std::optional<bool> value) {
    return value ? *value : 2;
}
