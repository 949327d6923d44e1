#include "app/edits/LinkCmds.h"

#include "app/document/Film.h"
#include "app/document/Hints.h"
#include "app/document/SelectionCreators.h"
#include "app/edits/Texts.h"
#include "ui/program/Program.h"

using namespace Timeline;

void CLinkCmd::Change() {
    const std::int32_t id = GetGroupId();
    for (CSource* clip : m_selection) {
        m_ids.Keep(clip, id);
    }
    Exchange();
}

// What was left alone in a group has its old id back before the others change, and loses it after them.
void CLinkCmd::Exchange() {
    if (m_done) {
        m_tidied.Revert();
    }
    m_ids.Exchange([](const CSource& clip) { return clip.GetLinkID(); },
                   [](CSource& clip, std::int32_t id) { clip.SetLinkID(id); });
    m_done = !m_done;
    if (m_done) {
        CurrentFilm()->timeline->TidyLinks(&m_tidied);
    }
}

void CLinkCmd::TellBefore() const {
    Notify(Hint_BeforeLinking);
}
void CLinkCmd::TellAfter() const {
    Notify(Hint_AfterLinking);
}

void TidyLinksCmd::Change() {
    CurrentFilm()->timeline->TidyLinks(&m_tidied);
    m_done = true;
}

void TidyLinksCmd::Exchange() {
    if (m_done) {
        m_tidied.Revert();
    } else {
        m_tidied.Apply();
    }
    m_done = !m_done;
}

void TidyLinksCmd::TellAfter() const {
    if (!m_tidied.IsEmpty()) {
        Notify(Hint_AfterLinking);
    }
}

CString CCreateLinkCmd::GetDescription(int) const {
    return LoadResourceString(Text_CreateLink);
}
bool CCreateLinkCmd::IsValid() const {
    const auto isInGroup = [this](const CSource* clip) {
        return clip->GetLinkID() != CSource::NotLinked && clip->GetLinkID() == m_selection.GetAt(0)->GetLinkID();
    };
    if (m_selection.GetCount() < 2 || !std::ranges::all_of(m_selection, isInGroup)) {
        return m_selection.GetCount() > 1;
    }
    SourceSelection group = m_selection;
    AddLinkedClips(group);
    return group.GetCount() > m_selection.GetCount();
}
std::int32_t CCreateLinkCmd::GetGroupId() {
    return CurrentFilm()->timeline->GetLinkIDs().Allocate();
}

CString CAddLinkCmd::GetDescription(int) const {
    return LoadResourceString(Text_AddLink);
}

bool CAddLinkCmd::IsValid() const {
    const std::int32_t id = FindGroup();
    return id >= 0 && std::ranges::any_of(m_selection, [](const CSource* clip) { return clip->GetLinkID() < 0; }) &&
           std::ranges::all_of(m_selection,
                               [&](const CSource* clip) { return clip->GetLinkID() < 0 || clip->GetLinkID() == id; });
}

std::int32_t CAddLinkCmd::FindGroup() const {
    const auto linked = std::ranges::find_if(m_selection, [](const CSource* clip) { return clip->GetLinkID() >= 0; });
    return linked == m_selection.end() ? CSource::NotLinked : (*linked)->GetLinkID();
}

CString CRemoveLinkCmd::GetDescription(int) const {
    return LoadResourceString(Text_RemoveLink);
}
bool CRemoveLinkCmd::IsValid() const {
    return std::ranges::any_of(m_selection, [](const CSource* clip) { return clip->GetLinkID() >= 0; });
}

void CClearLinkCmd::SetSelection(const SourceSelection& clips) {
    CRemoveLinkCmd::SetSelection(clips);
    AddLinkedClips(m_selection);
}
CString CClearLinkCmd::GetDescription(int) const {
    return LoadResourceString(Text_ClearLink);
}
