#include "app/timeline/TimelineControl.h"

#include "app/document/KestravaDoc.h"
#include "app/edits/FilmCmds.h"
#include "app/edits/Paster.h"
#include "app/edits/Selected.h"
#include "app/edits/SelectionHolder.h"
#include "app/timeline/AttributeController.h"
#include "app/timeline/ControllerVisitor.h"
#include "app/timeline/MainLayout.h"
#include "app/timeline/SourceController.h"
#include "app/timeline/tools/Snapper.h"
#include "platform/base/Messages.h"
#include "platform/uikit/MemoryDC.h"
#include "platform/windows/Accelerators.h"
#include "platform/windows/Look.h"
#include "platform/windows/WinApp.h"
#include "ui/program/AppAttributesMgr.h"
#include "ui/program/Ids.h"
#include "ui/program/Program.h"

#include <set>

namespace TimelineUI {

using namespace OrvanAV;
using namespace Timeline;

namespace {

constexpr UINT AudioScrollId = 2, VideoScrollId = 3;
constexpr auto MastersSetting = u"Show Masters";

// The objects that look different when those of a selection have changed.
class OwnerCollector : public CVisitor {
public:
    std::vector<const CTimeObject*> owners;

    Visit_Result VisitTimeObject(CTimeObject* object) override { return Add(object); }
    Visit_Result VisitOwnable(COwnable* attribute) override { return Add(attribute->GetOwnerObject()); }
    Visit_Result VisitTransition(CTransition*) override { return Visit_Continue; } // posters show none
    Visit_Result Add(const CTimeObject* object) {
        const bool isInTitle = object && object->GetParent() && object->GetParent()->IsSource();
        owners.push_back(isInTitle ? object->GetParent() : object);
        return Visit_Continue;
    }
};

// Finds the rows that open when an envelope or an effect is selected.
class AttributeLocator : public CVisitor {
public:
    const CTimeObject* owner = nullptr;
    AttributeType type = AttributeType::Envelopes;

    Visit_Result VisitEnvelope(Timeline::CEnvelope* envelope) override {
        const CMediaObject* const media = envelope->GetMediaObject();
        const int kind = envelope->GetKind();
        if (media && kind != Timeline::CEnvelope::NoKind && media->GetEnvelopeGroup()->GetEnvelope(kind) == envelope) {
            owner = envelope->GetOwnerObject();
        }
        return Visit_Stop;
    }
    Visit_Result VisitEffectBase(CEffectBase* effect) override {
        owner = effect->GetOwnerObject();
        type = AttributeType::Effects;
        return Visit_Stop;
    }
};

void ReleaseCaptureIn(OUI::Box& box) {
    box.ReleaseCapture();
    for (OUI::Box* inner = box.GetChild(); inner; inner = inner->GetRightSibling()) {
        ReleaseCaptureIn(*inner);
    }
}

} // namespace

// A box may lose its row while it handles an event, also in a menu or a wait that lets other events through.
class Control::EventScope {
public:
    explicit EventScope(Control& control) : m_control(control) { ++m_control.m_eventDepth; }
    ~EventScope() {
        if (--m_control.m_eventDepth == 0) {
            std::exchange(m_control.m_retired, {});
        }
    }

private:
    Control& m_control;
};

BEGIN_MESSAGE_MAP(Control, BaseTimelineControl)
ON_MESSAGE(WM_SIZE, OnSize)
ON_MESSAGE(WM_PAINT, OnPaint)
ON_MESSAGE(WM_MBUTTONDOWN, OnMButtonDown)
ON_MESSAGE(PosterReady, OnPosterReady)
ON_MESSAGE(FilePosterReady, OnFilePosterReady)
ON_MESSAGE(WaveformReady, OnWaveformReady)
END_MESSAGE_MAP()

Control::Control()
    : m_layout(std::make_unique<MainLayout>()), m_root(std::make_unique<RootController>(*this)),
      m_keys(LoadAccelerators(IDR_TIMELINE_KEYS)), m_showMasters(GetAppAttributesMgr().GetBool(MastersSetting)) {
    SetRoot(m_layout.get());
}
Control::~Control() {
    m_root->Clear();
    DestroyAcceleratorTable(m_keys);
    GetAppAttributesMgr().Set(MastersSetting, m_showMasters);
}

bool Control::Create(CWnd* parent, UINT id) {
    if (!BaseTimelineControl::Create(parent, id) || !m_videoScroll.Create(this, VideoScrollId) ||
        !m_audioScroll.Create(this, AudioScrollId)) {
        return false;
    }
    m_videoScroll.ShowWindow(SW_SHOWNA);
    m_audioScroll.ShowWindow(SW_SHOWNA);
    m_layout->CreateChildren();
    return true;
}

LRESULT Control::WindowProc(UINT message, WPARAM wParam, LPARAM lParam) {
    const EventScope event(*this);
    return BaseTimelineControl::WindowProc(message, wParam, lParam);
}

bool Control::PreTranslateMessage(MSG* message) {
    const EventScope event(*this);
    return TranslateAccelerator(AfxGetMainWnd()->m_hWnd, m_keys, message) ||
           BaseTimelineControl::PreTranslateMessage(message);
}

CRenderEngine* Control::GetRenderEngine() const {
    return ::GetRenderEngine();
}

CTRange Control::GetSelectionRange() const {
    const SourceSelection* const clips = GetSelectedClips(false);
    return clips ? clips->GetRange() : CTRange();
}

std::optional<BaseControl::SelectionMenu> Control::FindSelectionMenu() {
    const SourceSelection* const clips = GetSelectedClips(false);
    const Strip* const strip = clips ? FindMediaStrip(clips->GetAt(0)->GetParent()) : nullptr;
    if (!strip) {
        return std::nullopt;
    }
    const CRect seen = strip->RangeToRect(clips->GetAt(0)->GetTimelineRange()) & strip->GetRowRect();
    return SelectionMenu{clips->GetSingle() ? u"Source" : u"SourceMulti",
                         seen.CenterPoint() + strip->GetAncestorOffset()};
}

void Control::Paste(const Selection& copied) {
    CmdTransaction step(GetOpenDocument(), {});
    if (!PasteAt(copied, GetCaretPos())) {
        return ShowStatusMessage(IDS_NOT_POSSIBLE, 3000);
    }
    if (!dynamic_cast<const SourceSelection*>(&copied)) {
        return;
    }
    if (GetAppAttributesMgr().GetBool(u"Move Caret When Pasting")) {
        step.Do(Kernel::CPtr<MoveCaretCmd>(new MoveCaretCmd(GetEndOfPasted())));
    }
    ScrollToPos(GetCaretPos()); // who has looked elsewhere sees where they went
}

// --- Its parts -------------------------------------------------------------------------------------------------------
BaseTimeLayout& Control::GetTimeBox() {
    return GetTimeLayout();
}
TimeLayout& Control::GetTimeLayout() const {
    return m_layout->GetTimeLayout();
}
ToolLayout& Control::GetToolLayout() const {
    return GetTimeLayout().GetToolLayout();
}
HeadersLayout& Control::GetHeaders(Section section) const {
    return m_layout->GetHeaders(section);
}
StripsLayout& Control::GetStrips(Section section) const {
    return GetToolLayout().GetStrips(section);
}
void Control::ShowTime(const CString& text) {
    m_layout->GetTimeDisplay().SetText(text);
}

// --- Layout ----------------------------------------------------------------------------------------------------------
void Control::OnSize(UINT, int width, int height) {
    if (width > 0 && height > 0) {
        // A film that fills the window goes on doing so; it is opened before the window has its size.
        const CTRange film(0, GetOpenDocument() ? GetOpenDocument()->GetExtent().GetRight() : 0);
        const bool fills = !film.IsEmpty() && TimeToX(0) == 0 &&
                           std::abs(TimeToX(film.GetRight()) - GetTimeLayout().GetRect().Width()) <= 1;
        Relayout();
        if (fills) {
            ZoomToRange(film);
        }
    }
}

void Control::Relayout() {
    CRect client;
    GetClientRect(&client);
    const int barWidth = GetSystemMetrics(SM_CXVSCROLL), barHeight = GetSystemMetrics(SM_CYHSCROLL);
    m_layout->SetRect({0, 0, client.right - barWidth, client.bottom});
    for (const Section section : {Section::Video, Section::Audio}) {
        const CRect rows = m_layout->GetSectionRect(section);
        CSimpleScrollBar& bar = GetSectionScrollBar(section);
        bar.MoveWindow(rows.right, rows.top, barWidth, rows.Height());
        bar.SetRange(0, std::max(GetSectionHeight(section), 1));
    }
    const CRect axis = GetTimeLayout().GetRect();
    GetScrollBar().MoveWindow(axis.left, client.bottom - barHeight, axis.Width(), barHeight);
    UpdateScrollBar();
    OnViewChanged();
    Invalidate();
}

void Control::OnPaint() {
    CPaintDC paint(this);
    const CRect dirty = paint.m_ps.rcPaint;
    if (!dirty.IsRectEmpty()) {
        OUIMemoryDC dc(paint, dirty);
        const int right = m_layout->GetRect().right;
        dc.FillSolidRect(right, dirty.top, dirty.right - right, dirty.Height(), GetSysColor(COLOR_BTNFACE));
        PaintBoxes(dc);
        DrawDragImage(dc);
    }
}

void Control::OnViewChanged() {
    m_root->UpdateMediaDisplay();
}

int Control::GetSectionHeight(Section section) const {
    const Controller* const rows = m_root->GetSection(section);
    return rows ? rows->GetTotalHeight() : 0;
}

void Control::SetShowMasters(bool show) {
    if (std::exchange(m_showMasters, show) != show) {
        m_root->SetShowMasters(show);
        GetOpenDocument()->SendHint(Hint_RowsChanged);
    }
}

// --- Scrolling up and down -------------------------------------------------------------------------------------------
void Control::OnVScrollPos(int position, CSimpleScrollBar* bar) {
    m_layout->SetSectionScroll(bar == &m_audioScroll ? Section::Audio : Section::Video, position);
    OnViewChanged();
    Invalidate();
}

void Control::ScrollSection(Section section, int by) {
    GetSectionScrollBar(section).SetPos(by, false, true);
}

// As little as it takes; of a row that is higher than the section, the top.
void Control::EnsureRowVisible(const Controller& row, Section section) {
    const HeadersLayout& headers = GetHeaders(section);
    const CRect rect = row.GetHeader()->GetRectAsAncestor(&headers);
    ScrollSection(section, std::min<int>(rect.top, std::max<int>(rect.bottom - headers.GetRect().Height(), 0)));
}

// What was pasted or chosen elsewhere may lie on rows that are scrolled away.
void Control::ShowSelectedClips() {
    const SourceSelection* const clips = GetSelectedClips(false);
    if (!clips) {
        return;
    }
    std::set<const ObjectController*> rows;
    for (const CSource* const clip : *clips) {
        const ObjectController* const row = FindObjectController(clip->GetParent());
        if (row && row->IsVisible() && row->GetHeader()) {
            rows.insert(row);
        }
    }
    for (const Section section : {Section::Video, Section::Audio}) {
        const HeadersLayout& headers = GetHeaders(section);
        const auto isSeen = [&](const ObjectController* row) {
            const CRect rect = row->GetHeader()->GetRectAsAncestor(&headers);
            return row->GetSection() == section && rect.bottom > 0 && rect.top < headers.GetRect().Height();
        };
        const auto first = std::ranges::find(rows, section, &ObjectController::GetSection);
        if (first != rows.end() && std::ranges::none_of(rows, isSeen)) {
            EnsureRowVisible(**first, section);
        }
    }
}

bool Control::AutoScrollToPoint(const CRect& rect, CPoint& point, int marginX, int marginY, int mode, Section section) {
    m_scrolled = section;
    return AutoScrollToPoint(rect, point, marginX, marginY, mode);
}

void Control::OnMButtonDown(UINT keys, CPoint point) {
    m_scrolled = point.y >= m_layout->GetSectionRect(Section::Audio).top ? Section::Audio : Section::Video;
    BaseControl::OnMButtonDown(keys, point);
}

int Control::FilterVerticalStep(int step) {
    const CSimpleScrollBar& bar = GetSectionScrollBar(m_scrolled);
    return (step < 0 ? bar.GetPos() > 0 : bar.GetPos() < bar.GetMaximum() - bar.GetPage()) ? step : 0;
}

void Control::AutoScrollStep() {
    BaseTimelineControl::AutoScrollStep();
    if (GetVerticalStep()) {
        ScrollSection(m_scrolled, GetVerticalStep());
    }
}

// --- The film --------------------------------------------------------------------------------------------------------
void Control::UpdateDuration() {
    CTPos end = GetOpenDocument()->GetExtent().GetRight();
    for (const CMarker* const marker : GetOpenDocument()->GetMarkers().GetAll()) {
        if (!marker->IsInfinitePos()) {
            end = std::max(end, marker->GetPos());
        }
    }
    SetDuration(CTDur(end));
}

// Whatever an edit or a selection has changed, all that can be seen is painted again: that is as quick as scrolling.
void Control::OnHint(HintObject& hint) {
    UpdateRows(hint);
    m_layout->OnHint(hint);
    switch (hint.GetID()) {
    case Hint_Playing:
        return Follow(true);
    case Hint_Paused:
        return Follow(false);
    case Hint_NewDocument:
        AfxGetMainWnd()->PostMessage(WM_COMMAND, ID_TIMELINE_ZOOM_ALL);
        [[fallthrough]];
    case Hint_AfterChange:
    case Hint_AfterMarkerChange:
        UpdateDuration();
        [[fallthrough]];
    case Hint_DocumentEmptied:
    case Hint_RowHeight:
    case Hint_RowsRefreshed:
    case Hint_RowsChanged:
        Relayout();
        // The film is shorter for a moment while its end is dragged.
        if (GetCapture() != this) {
            ClampScroll();
        }
        return;
    default:
        if (hint.IsAboutSelection()) {
            Invalidate();
        }
    }
}

void Control::UpdateRows(const HintObject& hint) {
    switch (hint.GetID()) {
    case Hint_AfterLinking:
        SelectionHolder::Current()->RefreshLinked();
        break;
    case Hint_SelectionChanged:
        UpdatePropertyView();
        break;
    case Hint_Selected:
        ShowSelectedClips();
        break;
    case Hint_DocumentEmptied: // what is selected dies with it
        SelectionHolder::Current()->Unselect(nullptr);
        m_root->Clear();
        SetDuration(0);
        SetXForm({FirstScale, 0});
        break;
    case Hint_NewDocument:
        m_root->Build();
        break;
    case Hint_AfterChange:
        m_root->Synchronise();
        if (!hint.WasOnlyMoved()) { // clips that have only moved keep their posters
            ResetMediaDisplays(hint.GetSelection());
        }
        break;
    case Hint_RowsChanged:
        m_root->Synchronise();
        HideAttributesWhere([](const AttributeController& rows) { return rows.IsEmpty(); }, true);
        break;
    case Hint_FormatChanged:
    case Hint_CustomFilters:
    case Hint_MediaFileChanged:
    case Hint_TextEditingEnded:
        ResetMediaDisplays(nullptr);
        Invalidate();
        break;
    }
}

void Control::ResetMediaDisplays(const Selection* changed) {
    if (!changed) {
        for (const auto& [object, controller] : m_controllers) {
            controller->ResetMediaDisplay();
        }
        return;
    }
    OwnerCollector collector;
    changed->Traverse(collector);
    collector.Add(changed->GetOwner());
    for (const CTimeObject* const object : collector.owners) {
        if (ObjectController* const controller = FindObjectController(object)) {
            controller->ResetMediaDisplay();
        }
    }
}

// --- Attribute rows --------------------------------------------------------------------------------------------------
// One by one: closing a row takes others with it, and may send hints.
template<class Test>
void Control::HideAttributesWhere(Test test, bool quiet) {
    const auto isToGo = [&](const Controller& row) {
        const auto* const rows = row.GetStrip() ? dynamic_cast<const AttributeController*>(&row) : nullptr;
        return rows && (quiet || !rows->IsPinned()) && test(*rows);
    };
    while (const auto* const rows = static_cast<AttributeController*>(FindRow(*m_root, isToGo))) {
        rows->GetOwner().HideAttribute(rows->GetType(), quiet);
    }
}

AttributeController* Control::ShowAttributes(const CTimeObject& object, AttributeType type) {
    if (!FindObjectController(&object) && object.GetParent() && object.GetParent()->IsSource()) {
        ShowAttributes(*object.GetParent(), AttributeType::DrawObjects);
    }
    ObjectController* const owner = FindObjectController(&object);
    if (!owner) {
        return nullptr;
    }
    const bool wasShown = owner->GetAttributeController(type);
    HideAttributesWhere(
        [&](const AttributeController& rows) { return &rows.GetOwner() != owner && !rows.Holds(*owner); }, false);
    AttributeController* const rows = owner->ShowAttribute(type, false);
    if (rows) {
        rows->Reveal();
    }
    Relayout();
    if (rows && !wasShown) {
        EnsureRowVisible(*rows, owner->GetSection());
    }
    return rows;
}

void Control::UpdatePropertyView() {
    const Selection* const selection = GetSelected();
    AttributeLocator locator;
    if (selection && selection->GetCount() == 1) {
        selection->Traverse(locator);
    }
    if (locator.owner) {
        ShowAttributes(*locator.owner, locator.type);
    }
}

void Control::RefreshSelectedAttribute() {
    UpdatePropertyView();
    GetOpenDocument()->SendHint(Hint_RowsRefreshed);
}

// --- Controllers and their boxes -------------------------------------------------------------------------------------
void Control::Register(ObjectController& controller) {
    m_controllers[&controller.GetTimeObject()] = &controller;
}
// An object that has moved may have got its new controller before the old one goes.
void Control::Forget(const ObjectController& controller) {
    const auto found = m_controllers.find(&controller.GetTimeObject());
    if (found != m_controllers.end() && found->second == &controller) {
        m_controllers.erase(found);
    }
}

ObjectController* Control::FindObjectController(const CTimeObject* object) const {
    const auto found = m_controllers.find(object);
    return found != m_controllers.end() ? found->second : nullptr;
}
MediaStrip* Control::FindMediaStrip(const CTimeObject* object) const {
    const ObjectController* const controller = FindObjectController(object);
    return controller ? controller->GetMediaStrip() : nullptr;
}
EnvelopeStrip* Control::FindEnvelopeStrip(const Timeline::CEnvelope& envelope) const {
    const ObjectController* const controller = FindObjectController(envelope.GetOwnerObject());
    return controller ? controller->FindEnvelopeStrip(envelope) : nullptr;
}

void Control::Retire(OUI::Box* box) {
    if (box) {
        ReleaseCaptureIn(*box);
        box->Detach();
        m_retired.emplace_back(box);
    }
}

// --- What the servers have made --------------------------------------------------------------------------------------
// The clip may have gone meanwhile: then it has no controller.
static LRESULT Deliver(const Control& control, LPARAM clip, MediaDisplay::Delivery delivery,
                       std::initializer_list<MediaDisplay::Extent> extents) {
    ReplyMessage(0); // the server goes on
    ObjectController* const controller = control.FindObjectController(reinterpret_cast<const CTimeObject*>(clip));
    if (controller && controller->IsClip()) {
        for (const MediaDisplay::Extent extent : extents) {
            static_cast<SourceController*>(controller)->InvalidateMedia(extent, delivery);
        }
    }
    return 0;
}

LRESULT Control::OnPosterReady(WPARAM record, LPARAM clip) {
    const auto& poster = *reinterpret_cast<const POSTERNOTIFY*>(record);
    return Deliver(*this, clip, {poster.id, poster.time.GetSamples()}, {MediaDisplay::Clip});
}
LRESULT Control::OnFilePosterReady(WPARAM record, LPARAM clip) {
    const auto& poster = *reinterpret_cast<const FILEPOSTERNOTIFY*>(record);
    return Deliver(*this, clip, {poster.id, poster.time.GetSamples()}, {MediaDisplay::WholeFile});
}
LRESULT Control::OnWaveformReady(WPARAM record, LPARAM clip) {
    const auto& tiles = *reinterpret_cast<const WAVEFORMNOTIFY*>(record);
    return Deliver(*this, clip, {tiles.id, tiles.start}, {MediaDisplay::Clip, MediaDisplay::WholeFile});
}

} // namespace TimelineUI
