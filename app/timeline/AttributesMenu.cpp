#include "app/timeline/AttributesMenu.h"

#include "app/document/Hints.h"
#include "app/document/KestravaDoc.h"
#include "app/document/SelectionCreators.h"
#include "app/edits/Selected.h"
#include "app/program/MainWindow.h"
#include "app/timeline/ObjectController.h"
#include "app/timeline/Texts.h"
#include "app/timeline/TimelineControl.h"
#include "platform/base/Translation.h"
#include "platform/uikit/MenuMgr.h"
#include "ui/program/Ids.h"
#include "ui/program/Program.h"

using namespace Timeline;
using namespace TimelineUI;

namespace {

constexpr UINT IdsInSection = 1000;
Control& GetTimeline() {
    return *GetTimelineControl();
}

} // namespace

void CAttributesMenu::Show(CTimeObject& object, CPoint screen, CWnd* window) {
    if (!GetTimeline().FindObjectController(&object)) {
        return;
    }
    CAttributesMenu attributes(object);
    OUIPopupMenu menu;
    attributes.Fill(menu);
    const std::uint64_t state = GetOpenDocument()->GetCmdStack().GetState();
    const int chosen = menu.TrackPopupMenu(TPM_RIGHTBUTTON | TPM_RETURNCMD, screen.x, screen.y, window);
    if (chosen != 0 && state == GetOpenDocument()->GetCmdStack().GetState()) { // or its entries may have gone
        attributes.Choose(static_cast<UINT>(chosen));
    }
}

CAttributesMenu::CAttributesMenu(CTimeObject& object) : m_object(object) {
    object.Accept(*this);
    if (GetTimeline().FindObjectController(&object)->GetAttributeFolder()) {
        m_sections[HideSection].push_back({LoadResourceString(IDS_HIDE_ATTRIBUTES), nullptr, HidePicture});
    }
}

void CAttributesMenu::Fill(OUIPopupMenu& menu) const {
    for (UINT section = 0; section < m_sections.size(); ++section) {
        if (!m_sections[section].empty() && menu.GetMenuItemCount() > 0) {
            menu.AddSeparator();
        }
        UINT id = section * IdsInSection;
        for (const Entry& entry : m_sections[section]) {
            CString text = entry.text;
            text.Replace(u"&", u"&&");
            menu.AddItem(++id, text, entry.pictureOf);
        }
    }
}

void CAttributesMenu::Choose(UINT id) {
    const UINT section = id / IdsInSection;
    const Selection* const selection = m_sections[section][(id - 1) % IdsInSection].selection.get();
    if (section == HideSection) {
        GetTimeline().FindObjectController(&m_object)->HideAllAttributes(true);
    } else {
        GetTimeline().ShowAttributes(m_object, static_cast<AttributeType>(section));
    }
    if (selection) {
        SelectAndNotify(selection->Clone());
    }
    GetOpenDocument()->SendHint(Hint_RowsRefreshed);
    if (selection) {
        GetOpenDocument()->SendHint(Hint_AttributeSelected);
    }
}

// --- The entries -----------------------------------------------------------------------------------------------------
template<class Type, class Attribute>
Visit_Result CAttributesMenu::Add(Type type, Attribute& attribute, UINT pictureOf) {
    m_sections[static_cast<std::size_t>(type)].push_back({attribute.GetName(), SelectionOf(attribute), pictureOf});
    return Visit_Continue;
}

Visit_Result CAttributesMenu::AddClipRows(UINT textId, UINT pictureOf) {
    m_sections[static_cast<std::size_t>(AttributeType::ClipRows)].push_back(
        {LoadResourceString(textId), nullptr, pictureOf});
    return Visit_Continue;
}

Visit_Result CAttributesMenu::VisitEnvelope(CEnvelope* envelope) {
    return Add(AttributeType::Envelopes, *envelope,
               envelope->IsDefault() ? PlainEnvelopePicture : UINT{ID_APPLY_ENVELOPE});
}

Visit_Result CAttributesMenu::VisitEffect(CEffect* effect) {
    return Add(AttributeType::Effects, *effect, effect->IsAudio() ? ID_INSERT_AUDIO_EFFECT : ID_INSERT_VIDEO_EFFECT);
}

Visit_Result CAttributesMenu::VisitEffectGroup(CEffectGroup* group) {
    if (group->GetParent()) {
        Add(AttributeType::Effects, *group,
            group->IsAudio() ? ID_INSERT_AUDIO_EFFECT_GROUP : ID_INSERT_VIDEO_EFFECT_GROUP);
    }
    return CAttributeTraverser::VisitEffectGroup(group);
}

Visit_Result CAttributesMenu::VisitTransition(CTransition* transition) {
    if (transition->GetEnvelope()) {
        Add(AttributeType::Transitions, *transition, TransitionPicture);
        CString& text = m_sections[static_cast<std::size_t>(AttributeType::Transitions)].back().text;
        text =
            transition->IsOut() ? FormatTranslated(u"%s at the end", text) : FormatTranslated(u"%s at the start", text);
    }
    return Visit_Continue;
}

Visit_Result CAttributesMenu::VisitFileSource(CFileSource* clip) {
    return clip->GetMediaObject()->HasTimedStream() ? AddClipRows(IDS_IN_OUT_POINTS, InOutPicture) : Visit_Continue;
}

Visit_Result CAttributesMenu::VisitProcSource(CProcSource*) {
    return AddClipRows(IDS_CLIP_KEYFRAMES, KeyframesPicture);
}

Visit_Result CAttributesMenu::VisitTextObject(CTextObject* text) {
    CAttributeTraverser::VisitTextObject(text);
    return AddClipRows(IDS_CLIP_KEYFRAMES, KeyframesPicture);
}

Visit_Result CAttributesMenu::VisitDrawSource(CDrawSource* title) {
    for (CTimeObject* const object : GetChildren(*title)) {
        Add(AttributeType::DrawObjects, *object, ID_INSERT_TEXT);
    }
    return CAttributeTraverser::VisitDrawSource(title);
}
