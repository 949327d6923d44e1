#include "platform/uikit/Fonts.h"

#include "platform/windows/DC.h"
#include "platform/windows/Look.h"

#include <QFontDatabase>
#include <QStringList>

#include <algorithm>

namespace {

LOGFONTW BoldInterfaceFont() {
    LOGFONTW font = GetInterfaceFont();
    font.lfWeight = 700;
    return font;
}

CSize Measure(const OCGuiFontBase& font, const CString& text) {
    CClientDC dc(nullptr);
    dc.SelectObject(const_cast<OCGuiFontBase*>(&font));
    return dc.GetTextExtent(text);
}

} // namespace

CSize OCGuiFontBase::GetTextSize(const CString& text) const {
    return Measure(*this, text);
}
int OCGuiFontBase::GetFontHeight() const {
    return Measure(*this, u"X").cy;
}

OCGuiFont::OCGuiFont() : OCGuiFontBase(GetInterfaceFont()) {}
OCGuiFont& OCGuiFont::Instance() {
    static OCGuiFont font;
    return font;
}

OCBoldGuiFont::OCBoldGuiFont() : OCGuiFontBase(BoldInterfaceFont()) {}
OCBoldGuiFont& OCBoldGuiFont::Instance() {
    static OCBoldGuiFont font;
    return font;
}

const std::vector<CString>& OCInstalledFonts::GetFaceNames() {
    static const std::vector<CString> faces = [] {
        std::vector<CString> names;
        for (const QString& family : QFontDatabase::families()) {
            if (QFontDatabase::isSmoothlyScalable(family) && !QFontDatabase::isPrivateFamily(family)) {
                // A family that is installed twice is listed with its foundries, "Name [Foundry]".
                names.emplace_back(family.section(" [", 0, 0).toStdU16String().c_str());
            }
        }
        std::ranges::sort(names, [](const CString& a, const CString& b) { return a.CompareNoCase(b) < 0; });
        names.erase(std::unique(names.begin(), names.end()), names.end());
        return names;
    }();
    return faces;
}

int OCInstalledFonts::Find(const CString& faceName) {
    const std::vector<CString>& faces = GetFaceNames();
    const auto found =
        std::ranges::find_if(faces, [&](const CString& face) { return face.CompareNoCase(faceName) == 0; });
    return found == faces.end() ? -1 : static_cast<int>(found - faces.begin());
}

std::span<const int> GetFontSizes() {
    static constexpr int Sizes[] = {60,  70,  80,  90,  100, 110, 120, 140, 160, 180,  200,
                                    220, 240, 260, 280, 360, 480, 600, 720, 960, 1440, 2880};
    return Sizes;
}
