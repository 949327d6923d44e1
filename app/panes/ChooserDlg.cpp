#include "app/panes/ChooserDlg.h"

#include "app/panes/CategoryPane.h"
#include "app/panes/GalleriesPane.h"
#include "app/panes/PresetCells.h"
#include "app/program/MainWindow.h"
#include "ui/program/AppAttributesMgr.h"
#include "ui/program/Program.h"

using namespace OrvanUiGdi::TreeList;

namespace {

constexpr UINT DialogId = 520;
constexpr UINT ChooserId = 100;
constexpr int Margin = 5;
constexpr const char16_t* WidthSetting = u"Chooser Dlg Width";
constexpr const char16_t* HeightSetting = u"Chooser Dlg Height";
constexpr CSize LeastSize(340, 320);

enum : UINT { ChooseEffect = 522, ChooseEnvelope = 576, ChooseAnimation = 820, ChooseTransition = 919 };
constexpr Resources::Text Texts[] = {{ChooseEffect, u"Choose Effect"},
                                     {ChooseEnvelope, u"Choose Envelope"},
                                     {ChooseAnimation, u"Choose Animation"},
                                     {ChooseTransition, u"Choose Transition"}};
const Resources::Add addTexts(Texts);

constexpr DWORD Button = WS_VISIBLE | WS_TABSTOP;
constexpr Resources::DialogControl Controls[] = {
    {u"BUTTON", IDOK, u"&OK", Button | BS_DEFPUSHBUTTON, 0, 0, 50, 14},
    {u"BUTTON", IDCANCEL, u"&Cancel", Button, 0, 0, 50, 14},
    {u"BUTTON", IDHELP, u"&Help", Button, 0, 0, 50, 14},
};
constexpr Resources::Dialog Dialogs[] = {
    {DialogId, u"", WS_POPUP | WS_CAPTION | WS_SYSMENU | WS_THICKFRAME | WS_CLIPCHILDREN, 268, 150, Controls}};
const Resources::Add addDialogs(Dialogs);

CategoryPane* FindGallery(PaneId id) {
    return GetGalleriesPane()->FindGallery(id);
}

std::unique_ptr<CChooser> CreateFlatChooser(PaneId gallery) {
    return std::make_unique<CFlatCategoryChooser>(*FindGallery(gallery));
}

PaneId GetEffectsGallery(bool audio) {
    return audio ? Pane_AudioEffects : Pane_Effects;
}

std::unique_ptr<Folder> Copy(const Folder& folder) {
    auto copy = std::make_unique<Folder>();
    copy->SetLabel(folder.GetLabel());
    for (const Folder* inside : folder.GetFolders()) {
        copy->Add(Copy(*inside));
    }
    for (const Cell* cell : folder.GetCells()) {
        copy->Add(cell->Clone());
    }
    return copy;
}

} // namespace

BEGIN_MESSAGE_MAP(CChooserDlg, CDialog)
ON_MESSAGE(WM_SIZE, OnSize)
ON_MESSAGE(WM_GETMINMAXINFO, OnGetMinMaxInfo)
ON_MESSAGE(WM_DESTROY, OnDestroy)
ON_COMMAND(ChooserId, OnChoiceChanged)
ON_COMMAND(IDHELP, OnHelpButton)
END_MESSAGE_MAP()

CChooserDlg::CChooserDlg(std::unique_ptr<CChooser> chooser, UINT titleId, int helpTopic)
    : CDialog(DialogId), m_chooser(std::move(chooser)), m_titleId(titleId), m_helpTopic(helpTopic) {}

CChooserDlg::~CChooserDlg() = default;

bool CChooserDlg::OnInitDialog() {
    CDialog::OnInitDialog();
    SetWindowText(LoadResourceString(m_titleId));
    GetDlgItem(IDHELP)->EnableWindow(HasHelp());
    m_chooser->Create(this, ChooserId);
    OnChoiceChanged();
    const AppAttributesMgr& settings = GetAppAttributesMgr();
    SetWindowPos(nullptr, 0, 0, std::max<int>(settings.GetInt(WidthSetting), LeastSize.cx),
                 std::max<int>(settings.GetInt(HeightSetting), LeastSize.cy), SWP_NOMOVE | SWP_NOZORDER);
    Layout();
    CenterWindow();
    m_chooser->SetFocus();
    return false;
}

void CChooserDlg::OnDestroy() {
    CRect window;
    GetWindowRect(&window);
    GetAppAttributesMgr().Set(WidthSetting, window.Width());
    GetAppAttributesMgr().Set(HeightSetting, window.Height());
    CDialog::OnDestroy();
}

void CChooserDlg::OnSize(UINT type, int width, int height) {
    CDialog::OnSize(type, width, height);
    if (m_chooser->m_hWnd) {
        Layout();
    }
}

void CChooserDlg::OnGetMinMaxInfo(MINMAXINFO* limits) {
    limits->ptMinTrackSize = {LeastSize.cx, LeastSize.cy};
}

void CChooserDlg::Layout() {
    CRect client, place;
    GetClientRect(&client);
    GetDlgItem(IDOK)->GetWindowRect(&place);
    place.OffsetRect(client.right - place.right, client.bottom - Margin - place.bottom);
    for (const int id : {IDHELP, IDCANCEL, IDOK}) {
        place.OffsetRect(-Margin, 0);
        GetDlgItem(id)->MoveWindow(place);
        place.OffsetRect(-place.Width(), 0);
    }
    m_chooser->MoveWindow(0, 0, client.Width(), place.top - Margin);
}

void CChooserDlg::OnChoiceChanged() {
    GetDlgItem(IDOK)->EnableWindow(m_chooser->GetChosen() != nullptr);
}

void CChooserDlg::OnOK() {
    if (const CParamsCell* const preset = m_chooser->GetChosen()) {
        m_chosen.reset(static_cast<CParamsCell*>(preset->Clone().release()));
        CDialog::OnOK();
    }
}

void CChooserDlg::OnHelpButton() {
    ShowHelp(m_helpTopic);
}

const Selection& CChooserDlg::GetChosen() const {
    return m_chosen->GetSelection();
}

// --- One for each gallery --------------------------------------------------------------------------------------------
CTransitionChooserDlg::CTransitionChooserDlg()
    : CChooserDlg(CreateFlatChooser(Pane_Transitions), ChooseTransition, 78) {}

const Timeline::CTransition& CTransitionChooserDlg::GetTransition() const {
    return *static_cast<const TransitionSelection&>(GetChosen()).GetSingle();
}

CAnimationChooserDlg::CAnimationChooserDlg() : CChooserDlg(CreateFlatChooser(Pane_Animations), ChooseAnimation, 128) {}

const Timeline::CAnimation& CAnimationChooserDlg::GetAnimation() const {
    return *static_cast<const AnimationSelection&>(GetChosen()).GetSingle();
}

bool CEffectChooserDlg::HasEffects(bool audio) {
    return FindGallery(GetEffectsGallery(audio)) != nullptr;
}

CEffectChooserDlg::CEffectChooserDlg(bool audio)
    : CChooserDlg(CreateFlatChooser(GetEffectsGallery(audio)), ChooseEffect, audio ? 130 : 77) {}

bool CEnvelopeChooserDlg::HasCategory(const CString& identifier) {
    return FindGallery(Pane_Envelopes)->FindCategoryFolder(identifier) != nullptr;
}

CEnvelopeChooserDlg::CEnvelopeChooserDlg(Filter filter)
    : CChooserDlg(std::make_unique<CTreeCategoryChooser>(true), ChooseEnvelope, 84), m_filter(std::move(filter)) {}

CEnvelopeChooserDlg::CEnvelopeChooserDlg(const CString& identifier)
    : CEnvelopeChooserDlg([=](const Timeline::CEnvelope& envelope) { return envelope.GetKindName() == identifier; }) {}

bool CEnvelopeChooserDlg::OnInitDialog() {
    CChooserDlg::OnInitDialog();
    TokenGalleryWnd& gallery = static_cast<CTreeCategoryChooser&>(GetChooser()).GetGallery();
    for (const Folder* folder : FindGallery(Pane_Envelopes)->GetGalleryWnd().GetRootFolder().GetFolders()) {
        if (m_filter(*static_cast<const CParamsFolder*>(folder)->GetCategory().envelope)) {
            gallery.GetRootFolder().Add(Copy(*folder));
        }
    }
    gallery.UpdateLayout();
    gallery.SetFocus();
    return false;
}

const Timeline::CEnvelope& CEnvelopeChooserDlg::GetEnvelope() const {
    return GetChosenCell().GetEnvelope();
}
