// The options, page by page.

#include "app/shell/InstalledValues.h"
#include "app/shell/tests/OpenFilm.h"
#include "discdesigner/design/BurnPrefs.h"
#include "platform/common/AppRegistry.h"
#include "platform/windows/PropertySheet.h"
#include "ui/program/AppAttributesMgr.h"
#include "ui/program/Ids.h"

namespace {

class Options : public OpenFilm {
protected:
    struct Entry {
        int page;
        int field;
        const char16_t* text;
    };
    static void Change(const std::vector<Entry>& entries, int button) {
        InDialog([] { Press(ID_OPTIONS); },
                 [&](CDialog& dialog) {
                     auto& sheet = dynamic_cast<CPropertySheet&>(dialog);
                     for (const Entry& entry : entries) {
                         ASSERT_TRUE(sheet.SetActivePage(entry.page)) << entry.page;
                         sheet.GetActivePage()->SetDlgItemText(entry.field, entry.text);
                     }
                     dialog.PostMessage(WM_COMMAND, static_cast<WPARAM>(button));
                 });
    }
    static std::int64_t Get(const char16_t* name) { return GetAppAttributesMgr().GetLongLong(name); }
};

TEST_F(Options, CountOnceTheyAreConfirmed) {
    GetAppAttributesMgr().Set(u"AutoSave Interval", 90'000); // it is shown as whole minutes
    const std::vector<Entry> entries = {{1, 1011, u"2.5"}, {2, 128, u"20"}, {6, 1152, u"60"}};
    const std::size_t types = GetAppAttributesMgr().VideoTypes.size();
    Change(entries, IDCANCEL);
    EXPECT_EQ(Get(u"Snap Pixels"), 5);
    EXPECT_EQ(Get(u"AutoSave Interval"), 90'000);

    Change(entries, IDOK);
    EXPECT_EQ(Get(u"Image Duration"), OrvanAV::TicksPerSecond * 5 / 2);
    EXPECT_EQ(Get(u"Snap Pixels"), 20);
    EXPECT_EQ(Get(u"Video Cache Size"), 60);
    EXPECT_EQ(Get(u"AutoSave Interval"), 60'000);
    // What nobody has touched is as it was.
    EXPECT_EQ(Get(u"Overlap Duration"), OrvanAV::TicksPerSecond);
    EXPECT_EQ(static_cast<DWORD>(Get(u"TV Safe Colour")), 0x80FF0000);
    EXPECT_EQ(GetAppAttributesMgr().VideoTypes.size(), types);
    // It is stored, whatever becomes of this run.
    int stored = 0;
    OCAppRegistry::Instance().GetRegistry(OCAppRegistry::User)->Get(u"Attributes", u"Snap Pixels", stored);
    EXPECT_EQ(stored, 20);
}

TEST_F(Options, TypesOfFilesThatWereRemovedStayAway) {
    const OCRegistry& user = *OCAppRegistry::Instance().GetRegistry(OCAppRegistry::User);
    user.Set(u"Attributes", u"VideoTypes", CString(u"mp4|own"));
    const auto startAgain = [&] {
        CString types;
        EnterInstalledValues();
        user.Get(u"Attributes", u"VideoTypes", types);
        return types;
    };
    EXPECT_EQ(startAgain(), u"mp4|own");
    user.Set(u"Attributes", u"Offered VideoTypes", CString(u"mp4|mov")); // by a version that knew no others
    EXPECT_EQ(startAgain().Left(16), u"mp4|own|m4v|mkv|");
}

TEST_F(Options, BringBackWhatTheUserWantedToSeeNoMore) {
    BurnPrefs discs;
    discs.invalidChapterLengthWarning = false;
    discs.WriteCU();
    InDialog([] { Press(ID_OPTIONS); },
             [](CDialog& dialog) {
                 dynamic_cast<CPropertySheet&>(dialog).GetActivePage()->SendMessage(WM_COMMAND, 1064);
                 dialog.PostMessage(WM_COMMAND, IDCANCEL);
             });
    EXPECT_TRUE(BurnPrefs().invalidChapterLengthWarning);
}

} // namespace
