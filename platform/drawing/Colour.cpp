#include "platform/drawing/Colour.h"

#include "platform/common/ArchiveHelpers.h"

namespace OrvanGDI {

COLORREF CColour::GetRGB() const {
    const auto tinted = [this](int value) {
        return m_tint < 0 ? value * (100 + m_tint) / 100 : value + (255 - value) * m_tint / 100;
    };
    return RGB(tinted(GetRValue(m_colour)), tinted(GetGValue(m_colour)), tinted(GetBValue(m_colour)));
}

DWORD CColour::GetBGR() const {
    const COLORREF colour = GetRGB();
    return RGB(GetBValue(colour), GetGValue(colour), GetRValue(colour));
}

void CColour::Serialize(CArchive& archive) {
    OCFF::Serialize(archive, m_colour);
    OCFF::Serialize(archive, m_name);
    OCFF::Serialize(archive, m_tint);
    if (archive.IsLoading()) {
        SetTint(m_tint);
    }
}

} // namespace OrvanGDI
