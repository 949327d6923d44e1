#pragma once

// How values stand in the XML of menus: as attributes, each type in a form of its own.

#include "platform/base/Rect.h"
#include "platform/base/String.h"
#include "platform/geometry/Transforms.h"

#include <optional>
#include <span>
#include <vector>

// The attributes of one element.
class XmlAttributes {
public:
    const CString* Find(const CString& name) const; // whatever the case of its letters; null when there is none
    void Add(const CString& name, const CString& value) { m_all.emplace_back(name, value); }

    auto begin() const { return m_all.begin(); }
    auto end() const { return m_all.end(); }

private:
    std::vector<std::pair<CString, CString>> m_all;
};

// --- The forms. What cannot be read becomes 0, never an error -------------------------------------------------------
inline CString ToXml(const CString& text) {
    return text;
}
CString ToXml(bool value); // "True"; any other word is false
CString ToXml(std::int32_t value);
CString ToXml(double value);
CString ToXml(COLORREF colour); // red, green, blue
CString ToXml(const CSize& size);
CString ToXml(const O2DDblPoint& point);
CString ToXml(const O2DLtTranslate& translation);
CString ToXml(const O2DLtScale& scale);
CString ToXml(const O2DLtRotate& rotation);      // degrees, clockwise
CString ToXml(const std::vector<CString>& list); // with commas between

inline void FromXml(const CString& text, CString& value) {
    value = text;
}
void FromXml(const CString& text, bool& value);
void FromXml(const CString& text, std::int32_t& value);
void FromXml(const CString& text, double& value);
void FromXml(const CString& text, COLORREF& colour);
void FromXml(const CString& text, CSize& size);
void FromXml(const CString& text, O2DDblPoint& point);
void FromXml(const CString& text, O2DLtTranslate& translation);
void FromXml(const CString& text, O2DLtScale& scale);
void FromXml(const CString& text, O2DLtRotate& rotation);
void FromXml(const CString& text, std::vector<CString>& list);

// Lists with another character between. Blanks around an item do not count.
CString JoinXmlList(const std::vector<CString>& list, char16_t separator);
std::vector<CString> SplitXmlList(const CString& text, char16_t separator);

// An enumeration stands there by words: its header declares XmlWords GetXmlWords(TheEnumeration).
struct XmlWords {
    std::span<const char16_t* const> words; // by the numbers from 0; null for one without a word
    const char16_t* noWord = u"";           // what such a number is written as
    int unknown = 0;                        // what any other word is read as

    CString GetWord(int number) const;
    int GetNumber(const CString& word) const;
};
template<class Enumeration>
requires std::is_enum_v<Enumeration> CString ToXml(Enumeration value) {
    return GetXmlWords(value).GetWord(value);
}
template<class Enumeration>
requires std::is_enum_v<Enumeration>
void FromXml(const CString& text, Enumeration& value) {
    value = static_cast<Enumeration>(GetXmlWords(value).GetNumber(text));
}

// --- How a value takes its place among the attributes. Absent ones leave it as it is --------------------------------
template<class T>
void SaveXml(XmlAttributes& attributes, const CString& name, const T& value) {
    attributes.Add(name, ToXml(value));
}
template<class T>
void SaveXml(XmlAttributes& attributes, const CString& name, const std::optional<T>& value) {
    if (value) {
        SaveXml(attributes, name, *value);
    }
}
template<class T>
void LoadXml(const XmlAttributes& attributes, const CString& name, T& value) {
    if (const CString* const text = attributes.Find(name)) {
        FromXml(*text, value);
    }
}
template<class T>
void LoadXml(const XmlAttributes& attributes, const CString& name, std::optional<T>& value) {
    if (attributes.Find(name)) {
        LoadXml(attributes, name, value.emplace());
    }
}

// A value that an object keeps, with the name it has there.
class XmlField {
public:
    enum Place : unsigned { InLayouts = 1, InTemplates = 2, InExchange = 8, InArchives = 16, Everywhere = 31 };

    using LoadFunction = void (*)(const XmlAttributes& attributes, const CString& name, void* value);
    using SaveFunction = void (*)(XmlAttributes& attributes, const CString& name, const void* value);

    template<class T>
    XmlField(const CString& name, T& value, unsigned places = Everywhere)
        : XmlField(
              name, &value,
              [](const XmlAttributes& attributes, const CString& itsName, void* to) {
                  LoadXml(attributes, itsName, *static_cast<T*>(to));
              },
              [](XmlAttributes& attributes, const CString& itsName, const void* from) {
                  SaveXml(attributes, itsName, *static_cast<const T*>(from));
              },
              places) {}
    XmlField(const CString& name, void* value, LoadFunction load, SaveFunction save, unsigned places = Everywhere)
        : m_name(name), m_value(value), m_load(load), m_save(save), m_places(places) {}

    const CString& GetName() const { return m_name; }
    void Load(const XmlAttributes& attributes) const { m_load(attributes, m_name, m_value); }
    void Save(XmlAttributes& attributes, Place place) const {
        if (m_places & place) {
            m_save(attributes, m_name, m_value);
        }
    }

private:
    CString m_name;
    void* m_value;
    LoadFunction m_load;
    SaveFunction m_save;
    unsigned m_places;
};
