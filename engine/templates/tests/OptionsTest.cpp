#include "engine/templates/CodecTables.h"
#include "engine/templates/ExportOptions.h"
#include "engine/templates/MpegEstimates.h"
#include "engine/templates/OptionIds.h"

#include <gmock/gmock.h>

namespace OrvanAV {
namespace {

using testing::ElementsAre;

struct Observer final : CGraphOptionsEvents {
    Observer(std::string& log, char name, int priority, HRESULT answer)
        : log(log), name(name), priority(priority), answer(answer) {}
    std::int32_t GetPriority() const override { return priority; }
    HRESULT OnOptionsChanged(bool sends, bool rebuilds) override {
        log += name + std::string(sends ? "s" : "") + (rebuilds ? "r" : "");
        return answer;
    }

    std::string& log;
    char name;
    int priority;
    HRESULT answer;
};

TEST(Options, TellObserversOfRealChangesInTheOrderOfTheirPriority) {
    const Kernel::CPtr<CExportOptions> options(new CWavCaptureOptions);
    std::string log;
    Observer observers[] = {{log, 'A', 5, 7}, {log, 'B', 10, 5}, {log, 'C', 5, 0}};
    for (Observer& observer : observers) {
        options->AddObserver(&observer);
    }
    const unsigned int before = options->GetChangeCount();
    EXPECT_EQ(options->Set(GUID_OptionAudioDeviceName, CString(u"Line")), 7);
    EXPECT_EQ(std::exchange(log, {}), "BsrAsrCsr");
    options->Set(GUID_OptionAudioDeviceName, CString(u"LINE"));
    EXPECT_EQ(std::exchange(log, {}), "BAC");
    EXPECT_EQ(options->Set(GUID_OptionAudioDeviceName, CString(u"LINE")), S_OK);
    EXPECT_EQ(options->Set(GUID_OptionChannels, 2.0), DISP_E_TYPEMISMATCH);
    EXPECT_EQ(options->Set(GUID_OptionProfile, 1), E_NOTIMPL);
    EXPECT_EQ(log, "");
    EXPECT_EQ(options->GetChangeCount(), before + 2);
    EXPECT_EQ(options->RemoveObserver(&observers[0]), S_OK);
    EXPECT_TRUE(FAILED(options->RemoveObserver(&observers[0])));
}

TEST(Options, OfADeviceGoWithIt) {
    const Kernel::CPtr<CExportOptions> options(new CAviCaptureOptions);
    options->RegisterOption(GUID_OptionVideoBrightness, {.value = 50, .isRemovable = true});
    options->DeleteOptions(true);
    EXPECT_EQ(options->GetOr(GUID_OptionVideoBrightness, -1), -1);
    EXPECT_TRUE(options->GetOr(GUID_OptionPreviewViaCapturePin, false));
}

TEST(Options, OfMpegFollowTheTypeOfDisc) {
    const Kernel::CPtr<CExportOptions> options(new CMpgExportOptions);
    const auto listOf = [&](const GUID& id, OrvanMpegType type) {
        std::vector<std::int32_t> list;
        options->Set(GUID_OptionMpgType, type);
        options->GetList(id, list);
        return list;
    };
    EXPECT_THAT(listOf(GUID_OptionVideoBitrateType, Mpeg_VCD), ElementsAre(0));
    EXPECT_THAT(listOf(GUID_OptionMpgType, Mpeg_HDV2), ElementsAre(5, 6));
    EXPECT_THAT(listOf(GUID_OptionVideoStandard, Mpeg_2), ElementsAre(-1));
    EXPECT_THAT(listOf(GUID_OptionVideoStandard, Mpeg_DVD), ElementsAre(0, 2));
    CGraphOptions::Range<double> rates{};
    ASSERT_EQ(options->GetRange(GUID_OptionVideoBitrate, rates), S_OK);
    EXPECT_EQ(rates.max, 8e6);
}

TEST(MpegEstimates, FindTheRateThatFillsADisc) {
    EXPECT_EQ(EstimateMpegExportSize(6e6, 224e3, 3'600), 2'935'800'000u);
    const Kernel::CPtr<CExportOptions> options(new CMpgExportOptions);
    EXPECT_EQ(EstimateMpegExportSize(*options, CTDur(Seconds(8)), true, true, 1e6, false), 0u); // nothing is exported
    options->Set(GUID_OptionVideoExport, true);
    options->Set(GUID_OptionAudioExport, true);
    options->Set(GUID_OptionMpgAudioType, MpegAudio_AC3);
    options->Set(GUID_OptionAudioBitrate, 192e3);
    EXPECT_EQ(EstimateMpegExportSize(*options, CTDur(Seconds(8)), true, true, 1e6, false), 1'242'000u);
    const struct {
        OrvanMpegType type;
        ULONGLONG size;
        double seconds, rate;
    } cases[] = {{Mpeg_DVD, 4'700'000'000, 3'600, 7e6},
                 {Mpeg_DVD, 4'700'000'000, 7'200, 4'790'000},
                 {Mpeg_DVD, 1'000, 7'200, 1e6}, // the sound alone is too large
                 {Mpeg_DVD, 1'000, 0, 0},
                 {Mpeg_VCD, 1'000, 60, 1'150'000}};
    for (const auto& c : cases) {
        options->Set(GUID_OptionMpgType, c.type);
        EXPECT_EQ(EstimateMpegExportVideoBitRate(c.size, *options, CTDur(Seconds(c.seconds)), true), c.rate)
            << c.seconds;
    }
}

} // namespace
} // namespace OrvanAV
