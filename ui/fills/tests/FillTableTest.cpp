#include "ui/fills/FillTable.h"
#include "platform/common/AppUserFile.h"
#include "ui/fills/ObjectStyles.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

using namespace OrvanGDI;

namespace {

class FillTables : public testing::Test {
protected:
    FillTables() {
        OCAppUserFile::Instance().InitInstance(u"installed", u"FillTables");
        CString file;
        OCAppUserFile::Instance().GetUserRegFile(u"Settings", u"FillTableSolid", file);
        solidFile = file.ToUtf8();
        for (const auto& entry : std::filesystem::directory_iterator(solidFile.parent_path())) {
            std::filesystem::remove(entry);
        }
        tables.Load();
    }

    FillTableManager& tables = FillTableManager::Instance();
    std::filesystem::path solidFile;
};

TEST_F(FillTables, BeginWithAPaletteAndSomeTransparencies) {
    EXPECT_TRUE(std::filesystem::exists(solidFile));
    ASSERT_EQ(tables.GetSolidTable().GetCount(), 225);
    EXPECT_EQ(tables.GetSolidTable().IndexOf(CFillSolid(RGB(255, 128, 0))), 8);
    EXPECT_EQ(tables.GetSolidTable().IndexOf(CFillSolid(RGB(255, 0, 0))), 2); // the first of two
    ASSERT_EQ(tables.GetTransparencyTable().GetCount(), 60);
    for (int i = 0; i < 60; ++i) {
        const auto& gradient = dynamic_cast<const CFillGradient&>(tables.GetTransparencyTable().GetAt(i));
        EXPECT_TRUE(gradient.IsTransparency());
        EXPECT_EQ(GetGradientType(gradient), static_cast<GradientType>(i / 20));
        EXPECT_EQ(gradient.GetControls()[0] == O2DDblPoint(500, 500), i >= 20 && i % 20 < 10) << i;
    }
}

TEST_F(FillTables, AreKeptForTheNextStart) {
    const Cloned<CFillGradient> gradient = ChangeType(*CreateGradientFrom(CFillSolid(0xFF)), GradientType::Conical);
    FillTable& conical = tables.GetTable(GradientType::Conical);
    conical.Add(*gradient);
    tables.GetSolidTable().RemoveAt(0);
    tables.Save();
    conical.SetDefaults();
    tables.Load();
    EXPECT_EQ(conical.IndexOf(*gradient), conical.GetCount() - 1);
    EXPECT_EQ(tables.GetSolidTable().GetCount(), 224);
}

TEST_F(FillTables, ADamagedFileGivesTheDefaults) {
    using namespace std::string_literals;
    for (const std::string& bytes : {"\0\0\0\0\1\0\0\0\0\0"s /* no object */, "\0\0\0\0\377\377\377\177"s, "\0\0"s,
                                     "\377\377\377\377\0\0\0\0"s /* no version */}) {
        std::ofstream(solidFile) << bytes;
        tables.Load();
        EXPECT_EQ(tables.GetSolidTable().GetCount(), 225);
    }
}

TEST_F(FillTables, StylesAreKeptAsFarAsTheirFileIsWhole) {
    const std::filesystem::path file = solidFile.parent_path() / "ObjectStyles";
    std::filesystem::remove(file);
    CObjectStyles kept, read;
    read.Load();
    EXPECT_GT(read.styles.size(), 5U);
    for (const CObjectStyle& first : read.styles) { // nothing of the look before is left
        EXPECT_TRUE(first.effects && first.fill && first.transparency && first.pen);
    }
    kept.styles.resize(2);
    CObjectStyle& rich = kept.styles[1];
    rich = {CLayerEffects(), Cloned<CFill>(*CreateGradientFrom(CFillSolid(0xFF))), Cloned<CFill>(CTransparencyFlat(9)),
            OrvanAV::CPen(2000, RGB(1, 2, 3)), u"Liberation Serif"};
    rich.effects->GetEffect(Effect::OuterGlow)->SetOn(true);
    kept.Save();
    read.Load();
    EXPECT_TRUE(read.styles == kept.styles);

    std::filesystem::resize_file(file, std::filesystem::file_size(file) - 5);
    read.Load();
    EXPECT_TRUE(read.styles == std::vector<CObjectStyle>(1));
}

TEST(Gradients, OfLayerEffectsBecomeFillsWithAStopAtEachEnd) {
    const Kernel::CGradientSolid inner({{0.1, RGB(1, 2, 3)}, {0.9, RGB(9, 8, 7)}});
    const Cloned<CFillGradient> fill = ToFill(inner, false);
    EXPECT_EQ(fill->GetColourIntPairs(), (ColourIntPairs{{CRGBColour(RGB(1, 2, 3)), 0},
                                                         {CRGBColour(RGB(1, 2, 3)), 1000},
                                                         {CRGBColour(RGB(9, 8, 7)), 9000},
                                                         {CRGBColour(RGB(9, 8, 7)), GradientEnd}}));
    EXPECT_TRUE(*ToFill(FromFill(*fill), false) == *fill);
}

} // namespace
