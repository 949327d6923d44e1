#include "app/shell/OptionsPages.h"

#include "discdesigner/design/BurnPrefs.h"
#include "engine/foundation/MediaUtilities.h"
#include "engine/foundation/TimeBase.h"
#include "engine/mining/MpegCache.h"
#include "platform/base/Translation.h"
#include "platform/windows/Shell.h"
#include "ui/controls/ColourControls.h"
#include "ui/controls/UiHelpers.h"
#include "ui/controls/ValueTexts.h"
#include "ui/program/AppAttributesMgr.h"
#include "ui/program/PromptManager.h"

#include <cmath>

// --- COptionsPage ----------------------------------------------------------------------------------------------------
COptionsPage::COptionsPage(UINT templateId, std::initializer_list<CheckOption> checks,
                           std::initializer_list<NumberOption> numbers)
    : CPropertyPage(templateId) {
    const AppAttributesMgr& settings = GetAppAttributesMgr();
    for (const CheckOption& check : checks) {
        m_checks.push_back({check, settings.GetBool(check.setting)});
    }
    for (const NumberOption& number : numbers) {
        const double value = static_cast<double>(settings.GetLongLong(number.setting)) / number.unit;
        m_numbers.push_back(
            {number, std::clamp(number.isWhole ? std::floor(value) : value, number.least, number.most)});
    }
}

void COptionsPage::SaveSettings() {
    for (const Check& check : m_checks) {
        GetAppAttributesMgr().Set(check.setting, check.isTicked);
    }
    for (const Number& number : m_numbers) {
        GetAppAttributesMgr().Set(number.setting, std::int64_t{std::llround(number.value * number.unit)});
    }
}

bool COptionsPage::OnInitDialog() {
    for (const Number& number : m_numbers) {
        static_cast<CSpinButtonCtrl*>(GetDlgItem(number.field + 1))
            ->SetRange(static_cast<int>(std::ceil(number.least)), static_cast<int>(number.most));
    }
    CPropertyPage::OnInitDialog();
    EnableNumbers();
    return true;
}

void COptionsPage::DoDataExchange(CDataExchange* exchange) {
    for (Check& check : m_checks) {
        DDX_Check(exchange, check.box, check.isTicked);
    }
    for (Number& number : m_numbers) {
        if (!exchange->m_bSaveAndValidate || GetDlgItem(number.field)->IsWindowEnabled()) {
            number.Exchange(exchange);
        }
    }
}

void COptionsPage::Number::Exchange(CDataExchange* exchange) {
    if (isWhole) {
        int whole = static_cast<int>(value);
        DDX_Text(exchange, field, whole);
        DDV_MinMaxInt(exchange, whole, static_cast<int>(least), static_cast<int>(most));
        value = whole;
        return;
    }
    double typed = value;
    DDX_Text(exchange, field, typed);
    if (exchange->m_bSaveAndValidate && (typed < least || typed > most)) {
        AfxMessageBox(
            FormatTranslated(u"Please enter a number between %s and %s.", NumberToText(least), NumberToText(most)),
            MB_ICONEXCLAMATION);
        exchange->Fail();
    }
    value = typed;
}

void COptionsPage::EnableNumbers() {
    for (const Number& number : m_numbers) {
        const bool counts = !number.onlyWithCheck || IsDlgButtonChecked(number.onlyWithCheck);
        GetDlgItem(number.field)->EnableWindow(counts);
        GetDlgItem(number.field + 1)->EnableWindow(counts);
    }
}

namespace {

constexpr DWORD Tab = WS_VISIBLE | WS_TABSTOP;
constexpr DWORD CheckBox = Tab | BS_AUTOCHECKBOX;
constexpr DWORD Field = Tab | WS_BORDER;
constexpr DWORD Arrows = WS_VISIBLE | UDS_ALIGNRIGHT | UDS_AUTOBUDDY | UDS_ARROWKEYS | UDS_SETBUDDYINT;

// --- General ---------------------------------------------------------------------------------------------------------
namespace General {
enum Control : UINT {
    Template = 136,
    MinutesId = 119,
    MinutesArrows,
    WizardId,
    WaveformsId = 124,
    ProxiesId = 126,
    PreviewId = 128,
    AutoSaveId = 131,
    ResetId = 1064,
};
constexpr Resources::DialogControl Controls[] = {
    {u"BUTTON", WizardId, u"&Use Startup Wizard", CheckBox, 7, 10, 290, 10},
    {u"BUTTON", AutoSaveId, u"Autosave document every", CheckBox, 7, 28, 102, 10},
    {u"EDIT", MinutesId, u"", Field, 112, 26, 36, 14},
    {u"msctls_updown32", MinutesArrows, u"", Arrows, 0, 0, 0, 0},
    {u"STATIC", 0xFFFF, u"minutes", WS_VISIBLE, 152, 29, 40, 8},
    {u"BUTTON", WaveformsId, u"Show audio waveforms automatically", CheckBox, 7, 46, 290, 10},
    {u"BUTTON", ProxiesId, u"Use proxy files for HD video", CheckBox, 7, 64, 290, 10},
    {u"BUTTON", PreviewId, u"Preview clips in media pane", CheckBox, 7, 82, 290, 10},
    {u"BUTTON", ResetId, u"Reset Warnings and Hints", Tab, 7, 102, 110, 14},
};
} // namespace General

class COptionsPageGeneral : public COptionsPage {
public:
    COptionsPageGeneral()
        : COptionsPage(General::Template,
                       {{General::WizardId, u"Use Startup Wizard"},
                        {General::AutoSaveId, u"AutoSave Enabled"},
                        {General::WaveformsId, u"Show Waveforms"},
                        {General::ProxiesId, u"Use Proxy Files"},
                        {General::PreviewId, u"Media Preview"}},
                       {{.field = General::MinutesId,
                         .setting = u"AutoSave Interval",
                         .least = 1,
                         .most = 120,
                         .unit = 60'000,
                         .onlyWithCheck = General::AutoSaveId}}) {}

private:
    void OnReset() {
        PromptManager::Instance().ResetAnswers();
        BurnPrefs discs;
        discs.invalidBurnDocSizeWarning = discs.invalidChapterLengthWarning = true;
        discs.WriteCU();
        NextDlgCtrl();
        GetDlgItem(General::ResetId)->EnableWindow(false);
    }
    DECLARE_MESSAGE_MAP()
};

BEGIN_MESSAGE_MAP(COptionsPageGeneral, COptionsPage)
ON_COMMAND(General::AutoSaveId, EnableNumbers)
ON_COMMAND(General::ResetId, OnReset)
END_MESSAGE_MAP()

// --- Editing ---------------------------------------------------------------------------------------------------------
namespace Editing {
enum Control : UINT {
    Template = 222,
    ImageId = 1011,
    ImageArrows,
    MadeClipId,
    MadeClipArrows,
    OverlapId,
    OverlapArrows,
};
constexpr Resources::DialogControl Controls[] = {
    {u"BUTTON", 0xFFFF, u"Default Durations (secs)", WS_VISIBLE | BS_GROUPBOX, 7, 5, 290, 70},
    {u"STATIC", 0xFFFF, u"Still Image", WS_VISIBLE, 14, 21, 90, 8},
    {u"EDIT", ImageId, u"", Field, 108, 18, 48, 14},
    {u"msctls_updown32", ImageArrows, u"", Arrows, 0, 0, 0, 0},
    {u"STATIC", 0xFFFF, u"CG Clip / Text Clip", WS_VISIBLE, 14, 39, 90, 8},
    {u"EDIT", MadeClipId, u"", Field, 108, 36, 48, 14},
    {u"msctls_updown32", MadeClipArrows, u"", Arrows, 0, 0, 0, 0},
    {u"STATIC", 0xFFFF, u"Overlap", WS_VISIBLE, 14, 57, 90, 8},
    {u"EDIT", OverlapId, u"", Field, 108, 54, 48, 14},
    {u"msctls_updown32", OverlapArrows, u"", Arrows, 0, 0, 0, 0},
};
} // namespace Editing

class COptionsPageEditing : public COptionsPage {
    static constexpr NumberOption Duration(int field, const char16_t* setting, double least) {
        return {field, setting, least, 3600, double(OrvanAV::TicksPerSecond), false};
    }

public:
    COptionsPageEditing()
        : COptionsPage(Editing::Template, {},
                       {Duration(Editing::ImageId, u"Image Duration", 0.001),
                        Duration(Editing::MadeClipId, u"Proc Source Duration", 0.001),
                        Duration(Editing::OverlapId, u"Overlap Duration", 0)}) {}
};

// --- Snapping --------------------------------------------------------------------------------------------------------
namespace Snapping {
enum Control : UINT {
    Template = 137,
    CaretId = 123,
    ObjectsId,
    OverlapId = 126,
    ZeroId,
    PixelsId,
    PixelsArrows,
    MarkersId,
};
constexpr Resources::DialogControl Controls[] = {
    {u"BUTTON", 0xFFFF, u"Snap To", WS_VISIBLE | BS_GROUPBOX, 7, 5, 290, 86},
    {u"BUTTON", ObjectsId, u"&Objects", CheckBox, 14, 18, 276, 10},
    {u"BUTTON", OverlapId, u"&Default Overlap", CheckBox, 14, 32, 276, 10},
    {u"BUTTON", ZeroId, u"Time &Zero", CheckBox, 14, 46, 276, 10},
    {u"BUTTON", CaretId, u"&Caret", CheckBox, 14, 60, 276, 10},
    {u"BUTTON", MarkersId, u"Markers", CheckBox, 14, 74, 276, 10},
    {u"STATIC", 0xFFFF, u"Sna&pping distance:", WS_VISIBLE, 7, 102, 72, 8},
    {u"EDIT", PixelsId, u"", Field, 82, 99, 36, 14},
    {u"msctls_updown32", PixelsArrows, u"", Arrows, 0, 0, 0, 0},
    {u"STATIC", 0xFFFF, u"pixels", WS_VISIBLE, 122, 102, 40, 8},
};
} // namespace Snapping

class COptionsPageSnapping : public COptionsPage {
public:
    COptionsPageSnapping()
        : COptionsPage(Snapping::Template,
                       {{Snapping::ObjectsId, u"Snap To Objects"},
                        {Snapping::OverlapId, u"Snap To Default Overlap"},
                        {Snapping::ZeroId, u"Snap To Zero"},
                        {Snapping::CaretId, u"Snap To Caret"},
                        {Snapping::MarkersId, u"Snap To Markers"}},
                       {{.field = Snapping::PixelsId, .setting = u"Snap Pixels", .least = 1, .most = 50}}) {}
};

// --- Preview ---------------------------------------------------------------------------------------------------------
namespace Preview {
enum Control : UINT {
    Template = 984,
    DelayId = 1028,
    DelayArrows,
    TelevisionId = 1031,
    TelevisionSoundId,
    PaneTooId,
    OpacitySliderId = 1034,
    OpacityId,
    SizeId = 1042,
    SizeArrows,
    BordersId,
    ColourId,
    TelevisionFormatId,
};
constexpr CRect ColourPlace(50, 24, 108, 38);
constexpr Resources::DialogControl Controls[] = {
    {u"BUTTON", BordersId, u"TV safe Border", CheckBox, 7, 8, 100, 10},
    {u"STATIC", 0xFFFF, u"Size (%):", WS_VISIBLE, 122, 9, 34, 8},
    {u"EDIT", SizeId, u"", Field, 159, 6, 36, 14},
    {u"msctls_updown32", SizeArrows, u"", Arrows, 0, 0, 0, 0},
    {u"STATIC", 0xFFFF, u"Colour:", WS_VISIBLE, 18, 27, 30, 8},
    {u"STATIC", 0xFFFF, u"Opacity:", WS_VISIBLE, 122, 27, 34, 8},
    {u"msctls_trackbar32", OpacitySliderId, u"", Tab, 156, 24, 94, 14},
    {u"EDIT", OpacityId, u"", Field, 254, 24, 36, 14},
    {u"BUTTON", TelevisionId, u"TV Preview (via DV)", CheckBox, 7, 47, 290, 10},
    {u"BUTTON", TelevisionSoundId, u"Preview audio on TV", CheckBox, 18, 60, 279, 10},
    {u"BUTTON", PaneTooId, u"Preview video in preview pane also", CheckBox, 18, 73, 279, 10},
    {u"STATIC", 0xFFFF, u"Convert non-DV video formats to:", WS_VISIBLE, 18, 90, 118, 8},
    {u"COMBOBOX", TelevisionFormatId, u"", Tab | CBS_DROPDOWNLIST, 139, 87, 110, 80},
    {u"STATIC", 0xFFFF, u"Synchronization offset (ms):", WS_VISIBLE, 18, 107, 118, 8},
    {u"EDIT", DelayId, u"", Field, 139, 104, 36, 14},
    {u"msctls_updown32", DelayArrows, u"", Arrows, 0, 0, 0, 0},
};
} // namespace Preview

class COptionsPreview : public COptionsPage {
public:
    COptionsPreview()
        : COptionsPage(Preview::Template,
                       {{Preview::BordersId, u"TV Safe Borders"},
                        {Preview::TelevisionId, u"Preview video on DV camera"},
                        {Preview::TelevisionSoundId, u"Preview audio on DV camera"},
                        {Preview::PaneTooId, u"Preview in preview pane"}},
                       {{.field = Preview::SizeId,
                         .setting = u"TV Safe Percent",
                         .least = 0,
                         .most = 40,
                         .onlyWithCheck = Preview::BordersId},
                        {.field = Preview::DelayId,
                         .setting = u"DV Preview Sync Offset",
                         .least = 0,
                         .most = 1000,
                         .onlyWithCheck = Preview::TelevisionId}}) {
        m_colour.SetColour(RGB(m_stored >> 16 & 0xFF, m_stored >> 8 & 0xFF, m_stored & 0xFF));
    }

    void SaveSettings() override {
        COptionsPage::SaveSettings();
        const COLORREF colour = m_colour.GetColour();
        const auto alpha = static_cast<DWORD>((m_opacity * 255 + 50) / 100);
        const DWORD stored =
            alpha << 24 | DWORD{GetRValue(colour)} << 16 | DWORD{GetGValue(colour)} << 8 | GetBValue(colour);
        GetAppAttributesMgr().Set(u"TV Safe Colour", static_cast<int>(stored));
        GetAppAttributesMgr().Set(u"DV Preview Format", m_format - 1);
    }

private:
    bool OnInitDialog() override {
        CRect place = Preview::ColourPlace;
        MapDialogRect(&place);
        m_colour.Create(Tab, place, this, Preview::ColourId);
        auto& formats = *static_cast<CComboBox*>(GetDlgItem(Preview::TelevisionFormatId));
        for (const char16_t* const format : {ListText(u"As suits the film"), u"DV PAL", ListText(u"DV PAL Widescreen"),
                                             u"DV NTSC", ListText(u"DV NTSC Widescreen")}) {
            formats.AddString(Translated(format));
        }
        COptionsPage::OnInitDialog();
        OnChecks();
        return true;
    }
    void DoDataExchange(CDataExchange* exchange) override {
        COptionsPage::DoDataExchange(exchange);
        if (!exchange->m_bSaveAndValidate || IsDlgButtonChecked(Preview::BordersId)) {
            DDX_Text(exchange, Preview::OpacityId, m_opacity);
            DDV_MinMaxInt(exchange, m_opacity, 0, 100);
        }
        DDX_CBIndex(exchange, Preview::TelevisionFormatId, m_format);
    }

    void OnChecks() {
        EnableNumbers();
        for (const int id : {Preview::ColourId, Preview::OpacitySliderId, Preview::OpacityId}) {
            GetDlgItem(id)->EnableWindow(IsDlgButtonChecked(Preview::BordersId));
        }
        for (const int id : {Preview::TelevisionSoundId, Preview::PaneTooId, Preview::TelevisionFormatId}) {
            GetDlgItem(id)->EnableWindow(IsDlgButtonChecked(Preview::TelevisionId));
        }
    }
    void OnOpacityTyped() {
        static_cast<CSliderCtrl*>(GetDlgItem(Preview::OpacitySliderId))
            ->SetPos(_wtoi(GetDlgItemText(Preview::OpacityId)));
    }
    void OnOpacityMoved(WPARAM, LPARAM) {
        const int opacity = static_cast<CSliderCtrl*>(GetDlgItem(Preview::OpacitySliderId))->GetPos();
        if (opacity != _wtoi(GetDlgItemText(Preview::OpacityId))) {
            SetDlgItemText(Preview::OpacityId, FormatText(u"%d", opacity));
        }
    }
    DECLARE_MESSAGE_MAP()

    const DWORD m_stored = static_cast<DWORD>(GetAppAttributesMgr().GetInt(u"TV Safe Colour"));
    int m_opacity = static_cast<int>(((m_stored >> 24) * 100 + 127) / 255);                   // in percent
    int m_format = std::clamp(GetAppAttributesMgr().GetInt(u"DV Preview Format"), -1, 3) + 1; // 0: as suits the film
    CColourRect m_colour;
};

BEGIN_MESSAGE_MAP(COptionsPreview, COptionsPage)
ON_COMMAND(Preview::BordersId, OnChecks)
ON_COMMAND(Preview::TelevisionId, OnChecks)
ON_CONTROL(EN_CHANGE, Preview::OpacityId, OnOpacityTyped)
ON_MESSAGE(WM_HSCROLL, OnOpacityMoved)
END_MESSAGE_MAP()

// --- Advanced --------------------------------------------------------------------------------------------------------
namespace Advanced {
enum Control : UINT { Template = 943, ResetId = 1151, CacheId, IndexesId = 1155 };
constexpr Resources::DialogControl Controls[] = {
    {u"BUTTON", 0xFFFF, u"Video Cache Size", WS_VISIBLE | BS_GROUPBOX, 7, 5, 290, 34},
    {u"EDIT", CacheId, u"", Field, 14, 18, 36, 14},
    {u"STATIC", 0xFFFF, u"MB", WS_VISIBLE, 54, 21, 20, 8},
    {u"BUTTON", ResetId, u"Reset", Tab, 84, 18, 50, 14},
    {u"BUTTON", IndexesId, u"Show Index Files", Tab, 7, 48, 80, 14},
};
} // namespace Advanced

class COptionsPageAdvanced : public COptionsPage {
public:
    COptionsPageAdvanced() : COptionsPage(Advanced::Template) {
        OrvanAV::GetVideoCacheLimits(m_least, m_most, m_automatic);
        const int stored = GetAppAttributesMgr().GetInt(u"Video Cache Size");
        m_cache = std::min(std::max(stored ? stored : m_automatic, m_least), m_most);
    }

    void SaveSettings() override {
        GetAppAttributesMgr().Set(u"Video Cache Size", m_cache == m_automatic ? 0 : m_cache);
    }

private:
    void DoDataExchange(CDataExchange* exchange) override {
        DDX_Text(exchange, Advanced::CacheId, m_cache);
        DDV_MinMaxInt(exchange, m_cache, m_least, m_most);
    }
    void OnReset() {
        m_cache = m_automatic;
        UpdateData(false);
    }
    void OnIndexes() { ShellOpen(OrvanAV::CMpegCache::Instance().GetFolderPath()); }
    DECLARE_MESSAGE_MAP()

    int m_least = 0, m_most = 0, m_automatic = 0;
    int m_cache = 0; // in megabytes
};

BEGIN_MESSAGE_MAP(COptionsPageAdvanced, COptionsPage)
ON_COMMAND(Advanced::ResetId, OnReset)
ON_COMMAND(Advanced::IndexesId, OnIndexes)
END_MESSAGE_MAP()

// ---------------------------------------------------------------------------------------------------------------------
constexpr int Width = 312, Height = 120;
constexpr Resources::Dialog Dialogs[] = {
    {General::Template, u"General", WS_CHILD, Width, Height, General::Controls},
    {Editing::Template, u"Editing", WS_CHILD, Width, Height, Editing::Controls},
    {Snapping::Template, u"Snapping", WS_CHILD, Width, Height, Snapping::Controls},
    {Preview::Template, u"Preview", WS_CHILD, Width, Height, Preview::Controls},
    {Advanced::Template, u"Advanced", WS_CHILD, Width, Height, Advanced::Controls},
};
const Resources::Add addDialogs(Dialogs);

} // namespace

OptionsPages CreateOptionsPages() {
    OptionsPages pages;
    pages.push_back(std::make_unique<COptionsPageGeneral>());
    pages.push_back(std::make_unique<COptionsPageEditing>());
    pages.push_back(std::make_unique<COptionsPageSnapping>());
    pages.push_back(CreateFileTypesPage());
    pages.push_back(CreateFoldersPage());
    pages.push_back(std::make_unique<COptionsPreview>());
    pages.push_back(std::make_unique<COptionsPageAdvanced>());
    return pages;
}
