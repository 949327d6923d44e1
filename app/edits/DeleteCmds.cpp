#include "app/edits/DeleteCmds.h"

#include "app/document/Film.h"
#include "app/document/Hints.h"
#include "app/document/KestravaDoc.h"
#include "app/document/SelectionCreators.h"
#include "app/edits/ClipEdits.h"
#include "app/edits/SelectionHolder.h"
#include "app/edits/Texts.h"

using namespace OrvanAV;
using namespace Timeline;

// --- DeleteTimeObjectCmd ---------------------------------------------------------------------------------------------
DeleteTimeObjectCmd::DeleteTimeObjectCmd(const Selection& objects) {
    TimeObjectSelectionCreator creator(m_objects);
    objects.Traverse(creator);
    for (CTimeObject* object : m_objects) {
        m_parents.Add(object->GetParent());
    }
}

CString DeleteTimeObjectCmd::GetDescription(int) const {
    return DescribeEdit(Text_DeleteOf, Text_Delete, m_objects);
}

void DeleteTimeObjectCmd::Change() {
    SourceMarkerGetter getter;
    for (CTimeObject* object : m_objects) {
        if (CKestravaDoc* const document = GetOpenDocument()) {
            document->UnqueueForDeletion(object);
        }
        getter.Traverse(object);
    }
    m_markers = MarkerSelection(getter.markers);
    m_markerLists.Save();
    for (const CMarker* marker : m_markers) {
        CurrentFilm()->markers.Remove(marker);
    }
    m_out.TakeOut(m_objects.GetAll());
    CurrentFilm()->timeline->TidyLinks(&m_links);
}

void DeleteTimeObjectCmd::Exchange() {
    m_markerLists.Exchange();
    m_out.Exchange(m_objects.GetAll());
    if (m_out.IsOut()) {
        m_links.Apply();
    } else {
        m_links.Revert();
    }
}

void DeleteTimeObjectCmd::TellBefore() const {
    if (!m_out.IsOut()) {
        Unselect(m_objects);
    }
    Notify(Hint_BeforeChange);
    SendHint(Hint_BeforeChange, m_markers);
}

void DeleteTimeObjectCmd::TellAfter() const {
    SendHint(Hint_AfterChange, m_parents, HowChanged::CameOrWent);
    SendHint(Hint_AfterChange, m_markers);
    Notify(Hint_RowsChanged);
    if (!m_links.IsEmpty()) {
        Notify(Hint_AfterLinking);
    }
}

void IdleDeletePending(CKestravaDoc& film) {
    if (const auto queued = film.TakeQueuedForDeletion(); !queued.empty()) {
        ExecuteCmd(new DeleteTimeObjectCmd(TimeObjectSelection(std::vector(queued.begin(), queued.end()))), &film);
    }
}

// --- DeleteSourceCmd -------------------------------------------------------------------------------------------------
void DeleteSourceCmd::Do() {
    RippleEdit edit(m_clips);
    DeleteTimeObjectCmd::Do();
    edit.Finish();
}

// --- DeleteEffectCmd -------------------------------------------------------------------------------------------------
DeleteEffectCmd::DeleteEffectCmd(const Selection& effects) {
    EffectBaseSelectionCreator creator(m_effects);
    effects.Traverse(creator);
    for (CEffectBase* effect : m_effects) {
        m_owners.Add(effect->GetOwnerObject());
    }
}

CString DeleteEffectCmd::GetDescription(int) const {
    return DescribeEdit(Text_DeleteEffectOf, Text_DeleteEffects, m_effects);
}

void DeleteEffectCmd::TellBefore() const {
    if (!m_out.IsOut()) {
        Unselect(m_effects);
    }
    Notify(Hint_BeforeChange);
}

void DeleteEffectCmd::TellAfter() const {
    SendHint(Hint_AfterChange, m_owners, HowChanged::CameOrWent);
    Notify(Hint_RowsChanged);
}
