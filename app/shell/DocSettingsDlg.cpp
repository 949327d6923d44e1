#include "app/shell/DocSettingsDlg.h"

#include "app/document/AudioObjects.h"
#include "app/document/DocumentTemplates.h"
#include "app/document/Film.h"
#include "app/document/VideoObjects.h"
#include "engine/templates/TemplateChoice.h"
#include "platform/base/Translation.h"
#include "platform/uikit/EntryNameDlg.h"
#include "ui/controls/UiHelpers.h"
#include "ui/controls/ValueTexts.h"
#include "ui/program/AppAttributesMgr.h"

#include <algorithm>
#include <cmath>

using namespace OrvanAV;

namespace {

enum Control : UINT {
    DialogId = 114,
    ListId = 104,
    SaveId,
    DeleteId,
    FrameRateId,
    SampleRateId,
    WidthId,
    HeightId,
    PixelAspectId,
    ModifyId,
    InterlacingId
};

constexpr DWORD Tab = WS_VISIBLE | WS_TABSTOP;
constexpr Resources::DialogControl Controls[] = {
    {u"BUTTON", 0xFFFF, u"Templates", WS_VISIBLE | BS_GROUPBOX, 7, 5, 211, 142},
    {u"LISTBOX", ListId, u"", Tab | WS_BORDER | WS_VSCROLL | LBS_NOTIFY, 14, 18, 142, 122},
    {u"BUTTON", ModifyId, u"&Modify", Tab, 161, 18, 50, 14},
    {u"BUTTON", SaveId, u"&Save", Tab, 161, 36, 50, 14},
    {u"BUTTON", DeleteId, u"&Delete", Tab, 161, 54, 50, 14},
    {u"STATIC", 0xFFFF, u"&Width:", WS_VISIBLE, 7, 157, 70, 8},
    {u"EDIT", WidthId, u"", Tab | WS_BORDER, 82, 154, 48, 14},
    {u"STATIC", 0xFFFF, u"&Height:", WS_VISIBLE, 140, 157, 28, 8},
    {u"EDIT", HeightId, u"", Tab | WS_BORDER, 170, 154, 48, 14},
    {u"STATIC", 0xFFFF, u"Pixel aspect &ratio:", WS_VISIBLE, 7, 174, 72, 8},
    {u"EDIT", PixelAspectId, u"", Tab | WS_BORDER, 82, 171, 136, 14},
    {u"STATIC", 0xFFFF, u"&Frame rate:", WS_VISIBLE, 7, 191, 72, 8},
    {u"COMBOBOX", FrameRateId, u"", Tab | CBS_DROPDOWN, 82, 188, 136, 100},
    {u"STATIC", 0xFFFF, u"&Interlacing:", WS_VISIBLE, 7, 208, 72, 8},
    {u"COMBOBOX", InterlacingId, u"", Tab | CBS_DROPDOWNLIST, 82, 205, 136, 100},
    {u"STATIC", 0xFFFF, u"&Audio sampling rate:", WS_VISIBLE, 7, 225, 72, 8},
    {u"COMBOBOX", SampleRateId, u"", Tab | CBS_DROPDOWN, 82, 222, 136, 100},
    {u"BUTTON", IDOK, u"OK", Tab | BS_DEFPUSHBUTTON, 60, 245, 50, 14},
    {u"BUTTON", IDCANCEL, u"Cancel", Tab, 114, 245, 50, 14},
    {u"BUTTON", IDHELP, u"H&elp", Tab, 168, 245, 50, 14},
};
constexpr Resources::Dialog Dialogs[] = {
    {DialogId, u"Project Settings", WS_POPUP | WS_CAPTION | WS_SYSMENU, 225, 266, Controls}};
const Resources::Add addDialogs(Dialogs);

constexpr const char16_t* Untitled = ListText(u"(Untitled)");
constexpr double FrameRates[] = {12.5, 14.985, 23.976, 24, 25, 29.97, 30, 50, 59.94, 60};
constexpr double SampleRates[] = {8000, 11025, 12000, 16000, 22050, 24000, 32000, 44100, 48000, 96000};

// In the order of the list.
std::vector<const CMediaTemplate*> ListPresets(const CMediaTemplates& presets) {
    return CMediaTemplateVisitorTemplateByCategory().List(&presets);
}

} // namespace

BEGIN_MESSAGE_MAP(CDocSettingsDlg, DialogWithHelp)
ON_CONTROL(LBN_SELCHANGE, ListId, OnPreset)
ON_COMMAND(ModifyId, OnModify)
ON_COMMAND(SaveId, OnSave)
ON_COMMAND(DeleteId, OnDelete)
ON_CONTROL_RANGE(EN_CHANGE, WidthId, PixelAspectId, OnValueChanged)
ON_CONTROL_RANGE(CBN_EDITCHANGE, FrameRateId, SampleRateId, OnValueChanged)
ON_CONTROL_RANGE(CBN_SELCHANGE, FrameRateId, SampleRateId, OnValueChanged)
ON_CONTROL(CBN_SELCHANGE, InterlacingId, OnValueChanged)
ON_CONTROL_RANGE(EN_KILLFOCUS, WidthId, PixelAspectId, OnValueLeft)
ON_CONTROL_RANGE(CBN_KILLFOCUS, FrameRateId, SampleRateId, OnValueLeft)
END_MESSAGE_MAP()

CDocSettingsDlg::CDocSettingsDlg(Film& film)
    : DialogWithHelp(DialogId), m_film(film), m_video(*film.timeline->GetVideoMaster()->GetStreamInfo()),
      m_audio(*film.timeline->GetAudioMaster()->GetStreamInfo()) {
    if (!LoadDocumentTemplates(m_templates)) {
        AfxMessageBox(Translated(u"Error: Unable to open document templates."), MB_ICONERROR);
    }
    GetPresets().SetDefaultTemplateName(Untitled);
}

void CDocSettingsDlg::DoDataExchange(CDataExchange* exchange) {
    DDX_Control(exchange, ListId, m_list);
    DDX_Control(exchange, FrameRateId, m_frameRates);
    DDX_Control(exchange, InterlacingId, m_interlacings);
    DDX_Control(exchange, SampleRateId, m_sampleRates);
}

bool CDocSettingsDlg::OnInitDialog() {
    DialogWithHelp::OnInitDialog();
    for (const double rate : FrameRates) {
        m_frameRates.AddString(NumberToText(rate));
    }
    for (const double rate : SampleRates) {
        m_sampleRates.AddString(NumberToText(rate));
    }
    for (const char16_t* name : InterlacingNames) {
        m_interlacings.AddString(Translated(name));
    }
    CMediaTemplate* const first = FindMatch(nullptr);
    CMediaTemplate* named = first;
    while (named && !named->IsNamed(m_film.settingsTemplate)) {
        named = FindMatch(named);
    }
    CMediaTemplate* const preset = named ? named : first ? first : MakeUntitled();
    FillList();
    Select(preset);
    return true;
}

void CDocSettingsDlg::OnOK() {
    ReadValues();
    if (m_preset) {
        m_film.settingsTemplate = m_preset->GetName();
    }
    if (m_preset && m_preset->GetState() == CMediaTemplate::Unchanged) {
        GetAppAttributesMgr().Set(u"Default Document Template", m_preset->GetName());
    }
    DialogWithHelp::OnOK();
}

// What was saved or deleted stays so, also after Cancel.
void CDocSettingsDlg::EndDialog(int result) {
    if (!SaveDocumentTemplates(m_templates)) {
        AfxMessageBox(Translated(u"Error: Unable to save the document templates"), MB_ICONERROR);
    }
    DialogWithHelp::EndDialog(result);
}

// --- Presets ---------------------------------------------------------------------------------------------------------
CMediaTemplate* CDocSettingsDlg::FindPreset(const CString& name) {
    return CMediaTemplateVisitorGetTemplateFromName::StaticGetTemplate(&GetPresets(), name);
}

CMediaTemplate* CDocSettingsDlg::GetListed(int row) {
    const std::vector<const CMediaTemplate*> listed = ListPresets(GetPresets());
    return row >= 0 && row < std::ssize(listed) ? FindPreset(listed[static_cast<std::size_t>(row)]->GetName())
                                                : nullptr;
}

CMediaTemplate* CDocSettingsDlg::FindMatch(const CMediaTemplate* after) {
    return CMTStreamInfoMatch().MatchTemplate(&GetPresets(), m_video, m_audio, after, true);
}

CMediaTemplate* CDocSettingsDlg::MakeUntitled() {
    m_preset = nullptr; // the next line may delete it
    CMediaTemplate* const made =
        GetPresets().ReplaceTemplate(CMTStreamInfo::CreateTemplate(Untitled, m_video, m_audio));
    made->SetState(CMediaTemplate::Modified);
    return made;
}

void CDocSettingsDlg::FillList() {
    m_list.ResetContent();
    for (const CMediaTemplate* preset : ListPresets(GetPresets())) {
        m_list.AddString(TranslatedName(preset->GetName()));
    }
}

void CDocSettingsDlg::Select(CMediaTemplate* preset) {
    m_preset = preset;
    if (preset) {
        const std::vector<const CMediaTemplate*> listed = ListPresets(GetPresets());
        m_list.SetCurSel(static_cast<int>(std::ranges::find(listed, preset) - listed.begin()));
        ReadDocumentTemplate(*preset, m_video, m_audio);
    }
    ShowValues();
}

void CDocSettingsDlg::OnPreset() {
    ReadValues();
    Select(GetListed(m_list.GetCurSel()));
}

void CDocSettingsDlg::OnModify() {
    ReadValues();
    CMediaTemplate* const untitled = MakeUntitled();
    FillList();
    Select(untitled);
    GotoDlgCtrl(GetDlgItem(WidthId));
}

bool CDocSettingsDlg::ConfirmTwin() {
    const CMediaTemplate* twin = FindMatch(nullptr);
    if (twin == m_preset) {
        twin = FindMatch(twin);
    }
    return !twin || AfxMessageBox(FormatTranslated(u"This template is identical to '%s'. Save anyway?",
                                                   TranslatedName(twin->GetName())),
                                  MB_YESNO | MB_ICONQUESTION) == IDYES;
}

bool CDocSettingsDlg::AskForName() {
    for (CEntryNameDlg dialog(Translated(u"Save Preset"), Translated(u"&Preset name:"), Translated(Untitled), this);
         dialog.DoModal() == IDOK;) {
        if (m_preset->IsNamed(dialog.GetName()) || dialog.GetName() == Translated(Untitled)) {
            AfxMessageBox(Translated(u"Please choose a name for the template"), MB_ICONINFORMATION);
        } else if (FindPreset(dialog.GetName())) {
            AfxMessageBox(Translated(u"A template with that name already exists"), MB_ICONINFORMATION);
        } else {
            m_preset->SetName(dialog.GetName());
            return true;
        }
    }
    return false;
}

void CDocSettingsDlg::OnSave() {
    ReadValues();
    if (ConfirmTwin() && (!GetPresets().IsDefaultTemplate(*m_preset) || AskForName())) {
        m_preset->SetState(CMediaTemplate::Unchanged);
        m_templates.CommitChanges(m_preset);
        FillList();
        Select(m_preset);
        GotoDlgCtrl(&m_list);
    }
}

void CDocSettingsDlg::OnDelete() {
    const int row = m_list.GetCurSel();
    m_templates.DeleteTemplate(std::exchange(m_preset, nullptr));
    FillList();
    Select(GetListed(std::min(row, m_list.GetCount() - 1)));
    GotoDlgCtrl(&m_list);
}

// --- Values ----------------------------------------------------------------------------------------------------------
void CDocSettingsDlg::ReadValues() {
    if (!m_preset || !m_preset->IsCustomTemplate()) {
        return;
    }
    const auto read = [this](int id, double value) { return NumberFromText(GetDlgItemText(id), value); };
    const auto readWhole = [&](int id, int value) { return static_cast<int>(std::lround(read(id, value))); };
    const CVideoStreamInfo videoBefore = m_video;
    const CAudioStreamInfo audioBefore = m_audio;
    CDIBFormat& frame = m_video.GetDIBFormat();
    frame.SetFrameSize({readWhole(WidthId, frame.GetWidth()), readWhole(HeightId, frame.GetHeight())});
    frame.SetPixelAspectRatio(read(PixelAspectId, frame.GetPixelAspectRatio()));
    m_video.SetFrameRate(read(FrameRateId, m_video.GetFrameRate()));
    m_video.SetInterlacingType(static_cast<InterlaceType>(m_interlacings.GetCurSel()));
    m_audio.GetPCMFormat().SetSampleRate(readWhole(SampleRateId, m_audio.GetPCMFormat().GetSampleRate()));
    LimitProjectFormats(m_video, m_audio);
    if (m_video != videoBefore || m_audio != audioBefore) {
        CMTStreamInfo::SetStreamSettings(m_video, m_audio, *m_preset);
        m_preset->SetState(CMediaTemplate::Modified);
    }
}

std::map<int, CString> CDocSettingsDlg::GetValueTexts() const {
    const CDIBFormat& frame = m_video.GetDIBFormat();
    return {{WidthId, NumberToText(frame.GetWidth())},
            {HeightId, NumberToText(frame.GetHeight())},
            {PixelAspectId, NumberToText(frame.GetPixelAspectRatio())},
            {FrameRateId, NumberToText(m_video.GetFrameRate())},
            {SampleRateId, NumberToText(m_audio.GetPCMFormat().GetSampleRate())}};
}

void CDocSettingsDlg::ShowValues() {
    m_isShowing = true;
    for (const auto& [id, text] : GetValueTexts()) {
        if (GetDlgItemText(id) != text) {
            SetDlgItemText(id, text);
        }
    }
    m_interlacings.SetCurSel(m_video.GetInterlacingType());
    m_isShowing = false;
    UpdateButtons();
}

void CDocSettingsDlg::UpdateButtons() {
    const bool isCustom = m_preset && m_preset->IsCustomTemplate();
    const bool isNamed = m_preset && !GetPresets().IsDefaultTemplate(*m_preset);
    for (const int id : {WidthId, HeightId, PixelAspectId, FrameRateId, InterlacingId, SampleRateId}) {
        GetDlgItem(id)->EnableWindow(isCustom);
    }
    GetDlgItem(ModifyId)->EnableWindow(isNamed);
    GetDlgItem(DeleteId)->EnableWindow(isNamed && isCustom);
    GetDlgItem(SaveId)->EnableWindow(isCustom && m_preset->GetState() == CMediaTemplate::Modified);
}

void CDocSettingsDlg::OnValueChanged() {
    const auto isShown = [this](const auto& value) { return GetDlgItemText(value.first) == value.second; };
    const bool differs =
        !std::ranges::all_of(GetValueTexts(), isShown) || m_interlacings.GetCurSel() != m_video.GetInterlacingType();
    if (differs && !m_isShowing && m_preset && m_preset->IsCustomTemplate()) {
        m_preset->SetState(CMediaTemplate::Modified);
        UpdateButtons();
    }
}

void CDocSettingsDlg::OnValueLeft() {
    if (!m_isShowing && ContinueModal()) {
        ReadValues();
        ShowValues();
    }
}
