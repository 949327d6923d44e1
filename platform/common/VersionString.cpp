#include "platform/common/VersionString.h"

namespace {

// Settings belong to a ProductVersion. Releases that go on with them only count up the last part of the FileVersion.
constexpr struct {
    std::u16string_view placeholder;
    std::u16string_view text;
} Values[] = {
    {u"%=CompanyShortName%", u"Orvan"}, {u"%=ProductName%", u"Kestrava"}, {u"%=InternalName%", u"Kestrava"},
    {u"%=VersionName%", u"2"},          {u"%=MajorVersion%", u"2"},       {u"%=ProductVersion%", u"2.0"},
    {u"%=FileVersion%", u"2.0.0.1"},
};

} // namespace

CString OCVersionString::Expand(const CString& text) {
    CString expanded = text;
    for (const auto& value : Values) {
        expanded.Replace(value.placeholder, value.text);
    }
    return expanded;
}
