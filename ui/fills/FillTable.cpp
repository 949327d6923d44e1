#include "ui/fills/FillTable.h"

#include "platform/base/Translation.h"
#include "platform/common/ArchiveHelpers.h"
#include "ui/program/AppAttributesMgr.h"
#include "ui/program/Notices.h"

#include <random>

using namespace OrvanGDI;

namespace {

constexpr DWORD Palette[] = { // 0xRRGGBB
    0x000000, 0xFFFFFF, 0xFF0000, 0x00FF00, 0x0000FF, 0x00FFFF, 0xFF00FF, 0xFFFF00, 0xFF8000, 0x800000, 0x008000,
    0x808000, 0x000080, 0x800080, 0x008080, 0xFAFAFA, 0xF5F5F5, 0xEBEBEB, 0xDBDBDB, 0xCBCBCB, 0xBBBBBB, 0xA7A7A7,
    0x979797, 0x878787, 0x777777, 0x636363, 0x535353, 0x434343, 0x333333, 0x1F1F1F, 0x0F0F0F, 0x070707, 0x400040,
    0x5A005A, 0x6F0070, 0x850085, 0x9F009F, 0xB500B5, 0xCA00CF, 0xE000E5, 0xFF00FF, 0xFF20FF, 0xFF40FF, 0xFF5FFF,
    0xFF7FFF, 0xFF9FFF, 0xFFBAFF, 0xFFDAFF, 0xF0DAFF, 0xE5BAFF, 0xDA9FFF, 0xD07FFF, 0xCA5FFF, 0xBF40FF, 0xB520FF,
    0xAA00FF, 0x9A00E5, 0x8000CF, 0x7500B5, 0x60009F, 0x500085, 0x450070, 0x35005A, 0x2A0040, 0x000040, 0x00004F,
    0x00005B, 0x000067, 0x000073, 0x00007F, 0x00008B, 0x00009B, 0x0000A7, 0x0000B3, 0x0000BF, 0x0000CB, 0x0000D7,
    0x0000E3, 0x0000EF, 0x0000FF, 0x0005FF, 0x2025FF, 0x4040FF, 0x5F60FF, 0x8080FF, 0x9F9FFF, 0xBABFFF, 0xBADAFF,
    0x5CBCFC, 0x40B0FC, 0x20A8FC, 0x009CFC, 0x008CE4, 0x007CCC, 0x006CB4, 0x005C9C, 0x004040, 0x005858, 0x007070,
    0x008484, 0x009C9C, 0x00B4B4, 0x00CCCC, 0x00E4E4, 0x00FCFC, 0x20FCFC, 0x40FCFC, 0x5CFCFC, 0x7CFCF8, 0x9CFCFC,
    0xB8FCFC, 0xDAFFFF, 0xD8FCD8, 0xBCFCB8, 0x9CFC9C, 0x80FC7C, 0x60FC5C, 0x40FC40, 0x20FC20, 0x00FC00, 0x00FF00,
    0x00EF00, 0x00E300, 0x00D700, 0x07CB00, 0x07BF00, 0x07B300, 0x07A700, 0x079B00, 0x078B00, 0x077F00, 0x077300,
    0x076700, 0x075B00, 0x074F00, 0x044000, 0x609C00, 0x74B400, 0x80CC00, 0x90E400, 0xA0FC00, 0xB4FC20, 0xC4FC40,
    0xD0FC5C, 0xFCFCD8, 0xFCFCB8, 0xFCFC9C, 0xFCFC7C, 0xFCF85C, 0xFCF440, 0xFCF420, 0xFCF400, 0xE4D800, 0xCCC400,
    0xB4AC00, 0x9C9C00, 0x848400, 0x706C00, 0x585400, 0x404000, 0xFCA85C, 0xFC9840, 0xFC8820, 0xFC7800, 0xE46C00,
    0xCC6000, 0xB45400, 0x9C4C00, 0x754F2A, 0x6F4A25, 0x5F4020, 0x553F1F, 0x4A3A1A, 0x40301A, 0x3A2F15, 0x2A200F,
    0x80502F, 0x8A5A30, 0x905F35, 0x9F603A, 0xA0653F, 0xAA6A40, 0xB57045, 0xBF7A4A, 0xCA7F4F, 0xD08050, 0xDF8A55,
    0xEA8F5A, 0xF0955F, 0xFF9F60, 0xFFA50C, 0xFFB080, 0xFFBA90, 0xFFBF9F, 0xFFC5A5, 0xFFCFB0, 0xFFD5BF, 0xFFDAC5,
    0xFFE0D0, 0xFFEADF, 0xFFDADA, 0xFFBABA, 0xFF9F9F, 0xFF7F7F, 0xFF5F5F, 0xFF4040, 0xFF2020, 0xFF0000, 0xEF0000,
    0xE30000, 0xD70000, 0xCB0000, 0xBF0000, 0xB30000, 0xA70000, 0x9B0000, 0x8B0000, 0x7F0000, 0x730000, 0x670000,
    0x5B0000, 0x4F0000, 0x400000, 0x300000, 0x180000};

FillTable::Fills MakePalette() {
    FillTable::Fills fills;
    for (const DWORD colour : Palette) {
        fills.emplace_back(new CFillSolid(RGB(colour >> 16 & 0xFF, colour >> 8 & 0xFF, colour & 0xFF)));
    }
    return fills;
}

constexpr DWORD Gradients[][3] = {
    {0xFFE29A, 0xFF8C5A, 0xE0457B}, {0xFFF06A, 0xFFC13B, 0xFF8A1F}, {0xFFD9E6, 0xF28AB2, 0xB0417C},
    {0xE9D5FF, 0xA77BEA, 0x5B3AA8}, {0xE8FBFF, 0x5CC8E8, 0x2476B8}, {0xC9FFF0, 0x3FC9A9, 0x0E7C73},
    {0xE9FFB8, 0x8FD15A, 0x2F8F4E}, {0xFFF6CF, 0xE9BC4B, 0x9A661A}, {0xFFFFFF, 0xC3CDD6, 0x6D7A88},
    {0xFF6A4D, 0xC9255B, 0x4B1248}, {0x3A6EA5, 0x1F3B6B, 0x0D1B33}, {0x6B7280, 0x374151, 0x111827}};

// The same colours for each type: from the top to the bottom, or from the middle outwards.
template<GradientType type>
FillTable::Fills MakeGradients() {
    FillTable::Fills fills;
    for (const auto& colours : Gradients) {
        Cloned<CFillGradient> gradient = CreateGradient(type, false);
        if (type == GradientType::Linear) {
            gradient->SetControls({{500, 0}, {500, 1000}});
        }
        for (int position = 0; const DWORD colour : colours) {
            gradient->Add({CRGBColour(RGB(colour >> 16 & 0xFF, colour >> 8 & 0xFF, colour & 0xFF)), position});
            position += GradientEnd / 2;
        }
        fills.emplace_back(*gradient);
    }
    return fills;
}

// Twenty of each type, by chance, but the same for everybody. Of the round ones, the first ten are centred.
FillTable::Fills MakeTransparencies() {
    std::minstd_rand chance;
    const auto below = [&](unsigned limit) { return static_cast<double>(chance() % limit); };
    FillTable::Fills fills;
    for (const GradientType type : {GradientType::Linear, GradientType::Ellipse, GradientType::Conical}) {
        for (int i = 0; i < 20; ++i) {
            Cloned<CFillGradient> gradient = CreateGradient(type, true);
            const O2DDblPoint centre = i < 10 ? O2DDblPoint{500, 500} : O2DDblPoint{below(1000), below(1000)};
            if (type == GradientType::Linear) {
                constexpr O2DDblPoint Ends[] = {{0, 1000}, {1000, 1000}, {1000, 0}};
                gradient->SetControls({{0, 0}, Ends[chance() % std::size(Ends)]});
            } else if (type == GradientType::Ellipse) {
                gradient->SetControls({centre, centre + O2DDblPoint(1000, 0), centre + O2DDblPoint(0, 1000)});
            } else {
                gradient->SetControls({centre, centre + O2DDblPoint{below(1000), below(1000)}});
            }
            for (const int position : {1250, 3750}) {
                gradient->Add({CMonoColour(static_cast<BYTE>(below(255))), position});
            }
            fills.emplace_back(*gradient);
        }
    }
    return fills;
}

} // namespace

// --- FillTable -------------------------------------------------------------------------------------------------------
int FillTable::IndexOf(const CFill& fill) const {
    const auto found = std::ranges::find_if(m_fills, [&](const Cloned<CFill>& entry) { return *entry == fill; });
    return found == m_fills.end() ? -1 : static_cast<int>(found - m_fills.begin());
}

void FillTable::RemoveAt(int index) {
    if (index >= 0 && index < GetCount()) {
        m_fills.erase(m_fills.begin() + index);
    }
}

void FillTable::Load() {
    CString setAside;
    if (!LoadSettingsObject(m_name, *this, &setAside)) {
        TellOfDamage(Translated(u"Colours or gradients were damaged. They are as they were at first."), setAside);
        SetDefaults();
        Save();
    }
}

void FillTable::Save() const {
    SaveSettingsObject(m_name, *this);
}

void FillTable::Serialize(CArchive& archive) {
    std::int32_t schema = 0, count = GetCount();
    OCFF::SerializeSchema(archive, schema);
    OCFF::Serialize(archive, count);
    if (archive.IsStoring()) {
        for (const Cloned<CFill>& fill : m_fills) {
            archive.WriteObject(fill.Get());
        }
        return;
    }
    archive.CheckCount(static_cast<DWORD>(count), sizeof(WORD));
    m_fills.clear();
    while (GetCount() < count) {
        if (!m_fills.emplace_back(archive.ReadOwned<CFill>().release())) {
            m_fills.clear();
            archive.Fail(CArchiveException::badIndex);
        }
    }
}

// --- FillTableManager ------------------------------------------------------------------------------------------------
FillTableManager& FillTableManager::Instance() {
    static FillTableManager manager;
    return manager;
}

void FillTableManager::ForEach(auto operation) {
    for (FillTable* const table : {&m_solid, &m_gradients[0], &m_gradients[1], &m_gradients[2], &m_transparencies}) {
        (table->*operation)();
    }
}

FillTableManager::FillTableManager()
    : m_solid(u"FillTableSolid", MakePalette), m_gradients{{u"FillTableLinear", MakeGradients<GradientType::Linear>},
                                                           {u"FillTableEllipse", MakeGradients<GradientType::Ellipse>},
                                                           {u"FillTableConical", MakeGradients<GradientType::Conical>}},
      m_transparencies(u"TransTableGradient", MakeTransparencies) {
    ForEach(&FillTable::SetDefaults);
}

void FillTableManager::Load() {
    ForEach(&FillTable::Load);
}

void FillTableManager::Save() {
    ForEach(&FillTable::Save);
}
